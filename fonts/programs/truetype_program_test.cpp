/*
 * Opens an installed monospaced font and checks its glyph count, units, box, encoding and widths,
 * then expects no program from a truncated file or an empty span. The tests need the font at the
 * path in Read. If it is missing, Read returns no bytes, and ASSERT_TRUE ends the first test.
 */
#include "fonts/programs/font_program.h"

#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

namespace {

std::vector<uint8_t> Read(const char* name) {
    std::ifstream file(std::string("/usr/share/fonts/truetype/dejavu/") + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(TrueTypeProgram, ReadsAFont) {
    const std::vector<uint8_t> bytes = Read("DejaVuSansMono.ttf");
    const FSProgramPtr program = FSOpenFontProgram(bytes);
    ASSERT_TRUE(program);
    const FSFontProgram& font = *program;
    EXPECT_GT(font.GlyphCount(), 3000);
    auto& rec = dynamic_cast<const FETTRec&>(font.Rec());
    EXPECT_EQ(rec.unitsPerEm, 2048);
    // ReadFont multiplies each side by 1000 and divides it by the units per em, so 1028
    // corresponds to about 2105 units of 2048.
    EXPECT_EQ(FixedRound(rec.bbox[3]), 1028) << "in thousandths";
    EXPECT_NE(rec.encoding['A'], 0);
    EXPECT_EQ(rec.encoding['B'], rec.encoding['A'] + 1);

    std::unique_ptr<FETransform> at;
    ASSERT_EQ(font.Engine().NewTransform(rec, 0, {20 * kFixedOne, 0, 0, -20 * kFixedOne, 0, 0}, {0, 0, 1},
                                         nullptr, &at),
              kFEDone);
    FEGlyphMetrics metrics;
    FEBuildRequest request = {&metrics};
    for (char letter : {'i', 'W'}) {
        ASSERT_EQ(font.Engine().Metrics(*at, font.Glyph(rec.encoding[uint8_t(letter)]), request), kFEDone);
        // The width is a fraction of an em, about 0.602, although the transform scales by 20.
        EXPECT_EQ(metrics.width.h, FixedDiv(1233, 2048)) << "all as wide";
    }
}

TEST(TrueTypeProgram, RefusesWhatIsNoFont) {
    std::vector<uint8_t> bytes = Read("DejaVuSansMono.ttf");
    bytes.resize(1000);
    EXPECT_FALSE(FSOpenFontProgram(bytes)) << "cut off";
    EXPECT_FALSE(FSOpenFontProgram(std::span<const uint8_t>()));
}

} // namespace
