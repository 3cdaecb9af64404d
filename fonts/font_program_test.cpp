// Real fonts through the whole engine.
#include "fonts/font_program.h"

#include "fontengine/caches.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <map>

namespace {

const std::string kFonts = "/usr/share/fonts/type1/urw-base35/";

FSFontProgram Load(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    return FSFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

class Glyphs : public testing::Test {
protected:
    // The limits are set before the cache is initialised, and the destructor shuts the cache down,
    // so that each test starts afresh.
    Glyphs() {
        FECacheSetLimits(1 << 20, 1 << 18, 4096);
        FEFontRecCacheInit();
    }
    ~Glyphs() override { FEFontRecCacheShutdown(); }

    static FERunShape Shape(const FSFontProgram& font, char letter, int size) {
        std::unique_ptr<FETransform> at;
        // Rows count downwards while glyph coordinates go up, hence the negative height: a row
        // above the baseline has a negative number.
        const FixedMatrix matrix = {IntToFixed(size), 0, 0, -IntToFixed(size), 0, 0};
        EXPECT_EQ(font.Engine().NewTransform(font.Rec(), 0, matrix, {0x16A09, 0x16A09, 1}, nullptr, &at), 0);
        FERunShape shape;
        FEBuildRequest request;
        int result = font.Engine().BuildShape(*at, font.Glyph(font.Rec().encoding[uint8_t(letter)]), request, &shape);
        EXPECT_EQ(result, kFECollect);
        return shape;
    }

    // Columns of the runs in a row.
    static std::vector<std::pair<int, int>> Row(const FERunShape& shape, int row) {
        // Each row is stored as its number of runs, followed by a start and an end for each run.
        // To skip a row with two runs, the pointer moves by 1 + 2 * 2 = 5 values. The caller must
        // ask for a row between ymin and yend.
        const int16_t* runs = shape.runs.data();
        for (int y = shape.ymin; y < row; y++) runs += 1 + 2 * *runs;
        std::vector<std::pair<int, int>> result;
        for (int i = 0; i < *runs; i++) result.push_back({runs[1 + 2 * i], runs[2 + 2 * i]});
        return result;
    }
};

// What makes text look even at the sizes of a screen.
TEST_F(Glyphs, AreEvenAtSmallSizes) {
    for (const char* name : {"NimbusSans-Regular", "NimbusSans-Bold", "NimbusRoman-Regular", "NimbusRoman-Bold",
                             "NimbusMonoPS-Regular", "C059-Roman", "URWGothic-Book", "URWBookman-Light"}) {
        FSFontProgram font = Load(kFonts + name + ".t1");
        ASSERT_TRUE(font);
        for (int size = 9; size <= 24; size++) {
            SCOPED_TRACE(std::string(name) + " at " + std::to_string(size));
            // Stems, in the row in the middle of the letters without a crossbar there.
            std::map<int, std::string> widths;
            for (char letter : std::string("HIlmnu")) {
                FERunShape shape = Shape(font, letter, size);
                // The crossbar of H lies near its middle, so H is measured below it. At size 24,
                // this is row -5 for H and row -7 for the other letters.
                int row = letter == 'H' ? -size / 6 - 1 : -size * 3 / 10;
                // Groups the letters by the width of their stems. If all stems are equally wide,
                // the map ends up with a single entry.
                for (auto [from, to] : Row(shape, row)) widths[to - from] += letter;
            }
            std::string all;
            for (auto& [width, letters] : widths) all += std::to_string(width) + ":" + letters + " ";
            EXPECT_EQ(widths.size(), 1u) << all;

            // The letter m has three stems, and the two gaps between them must be equal.
            auto m = Row(Shape(font, 'm', size), -size * 3 / 10);
            ASSERT_EQ(m.size(), 3u);
            EXPECT_EQ(m[1].first - m[0].second, m[2].first - m[1].second);

            std::map<int, std::string> tops, bottoms;
            // These letters have neither ascenders nor descenders, so they should share one top
            // row and one bottom row.
            for (char letter : std::string("acemnorsuvwxz")) {
                FERunShape shape = Shape(font, letter, size);
                tops[shape.ymin] += letter;
                bottoms[shape.yend] += letter;
            }
            std::string rows;
            for (auto& [row, letters] : tops) rows += std::to_string(row) + ":" + letters + " ";
            for (auto& [row, letters] : bottoms) rows += std::to_string(row) + ":" + letters + " ";
            // The product is 1 only if each map has exactly one entry.
            EXPECT_EQ(tops.size() * bottoms.size(), 1u) << rows;
        }
    }
}

} // namespace
