// Tests that the programs of real fonts make small text look even.
#include "fontengine/truetype/char_map.h"
#include "fontengine/truetype/scaler.h"
#include "fontengine/truetype/test_font.h"

#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <set>

namespace {

// Keeps one font for all its sizes. SetSize must come before Draw, which dereferences `at_`, and
// Draw before Stems, which reads the last shape.
class RealFont {
public:
    explicit RealFont(const std::string& name) {
        std::ifstream file("/usr/share/fonts/truetype/dejavu/" + name, std::ios::binary);
        rec_ = TestFont::Open({std::istreambuf_iterator<char>(file), {}});
        map_.Select(TTSTables(*rec_), 3, 1);
    }
    void SetSize(int size) {
        // The negative y scale turns the font's upward axis into rows that count downward, so
        // `ymin` is a letter's top and rows above the baseline are negative.
        const FixedMatrix matrix = {IntToFixed(size), 0, 0, -IntToFixed(size), 0, 0};
        ASSERT_EQ(engine_.NewTransform(*rec_, 0, matrix, {0x16A09, 0x16A09, 1}, nullptr, &at_), kFEDone);
    }
    void Draw(char letter) {
        FEBuildRequest request = {&metrics};
        ASSERT_EQ(engine_.BuildShape(*at_, {*rec_, 0, map_.Glyph(uint8_t(letter))}, request, &shape),
                  kFEDone);
    }
    // Returns the widths of all runs in a row.
    std::vector<int> Stems(int row) const {
        // A row is stored as its number of runs, then a start and an end for each, so two runs
        // take five values. Rows are skipped one by one from `ymin`, and `row` must lie within the
        // shape.
        const int16_t* runs = shape.runs.data();
        for (int y = shape.ymin; y < row; y++) runs += 1 + 2 * *runs;
        std::vector<int> widths;
        for (int i = 0; i < *runs; i++) widths.push_back(runs[2 + 2 * i] - runs[1 + 2 * i]);
        return widths;
    }

    FERunShape shape;
    FEGlyphMetrics metrics;

private:
    FEEngine& engine_ = *FENewEngineTT();
    std::unique_ptr<FETTRec> rec_;
    FECharMap map_;
    std::unique_ptr<FETransform> at_;
};

TEST(Hinting, MakesSmallTextEven) {
    for (const char* name :
         {"DejaVuSans.ttf", "DejaVuSans-Bold.ttf", "DejaVuSerif.ttf", "DejaVuSansMono.ttf"}) {
        RealFont font(name);
        for (int size = 9; size <= 36; size++) {
            SCOPED_TRACE(std::string(name) + " at " + std::to_string(size));
            font.SetSize(size);
            std::set<int> stems, tops, bottoms;
            for (char letter : std::string("HIlmnu")) {
                font.Draw(letter);
                // H is cut below its crossbar, which would count as one wide run. At size 12 both
                // formulas give row -3, at size 36 they give -7 and -10.
                int row = letter == 'H' ? -size / 6 - 1 : -size * 3 / 10;
                for (int width : font.Stems(row)) stems.insert(width);
                // The advance is in 16.16, so a low half of zero means whole pixels.
                EXPECT_EQ(font.metrics.deviceWidth.h & 0xFFFF, 0);
            }
            for (char letter : std::string("acemnorsuvwxz")) {
                font.Draw(letter);
                tops.insert(font.shape.ymin);
                bottoms.insert(font.shape.yend);
            }
            EXPECT_EQ(stems.size(), 1u) << testing::PrintToString(stems);
            EXPECT_EQ(tops.size(), 1u) << testing::PrintToString(tops);
            EXPECT_EQ(bottoms.size(), 1u) << testing::PrintToString(bottoms);
        }
    }
}

} // namespace
