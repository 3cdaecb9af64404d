#include "fonts/glyphs/glyph_picture.h"

#include "fontengine/caches.h"
#include "fontengine/work.h"
#include "fonts/programs/test_type1.h"

#include <gtest/gtest.h>

namespace {

// Returns the picture of the letter I with 1 bit for each pixel. `glyph` is its program.
FEBitmapHandle PictureAt(int size, const std::string& privateValues, const char* glyph) {
    const Parts font = MakeType1("/FontName /Test def /Encoding StandardEncoding def", privateValues,
                                 {{".notdef", "0 250 hsbw endchar"}, {"I", glyph}});
    const std::string file = font.clear + Encrypt(font.secret, 55665);
    const FSProgramPtr program =
        FSOpenFontProgram({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    const FixedMatrix matrix = {size * kFixedOne, 0, 0, -size * kFixedOne, 0, 0};
    FEMatrixEntry* at =
        FEMatrixCacheLookup(1, {matrix.a, 0, 0, matrix.d, program->CacheKey(), 0, 0}, program->Engine());
    FEBitmapHandle picture;
    FSGetGlyphPicture({*program, program->ByName("I"), matrix, {}, *at}, 0, 0, {0, -999, 999, 99}, &picture);
    at->useCount--;
    return picture;
}

// Returns the width in pixels of a letter I that is 120 units wide.
int WidthAt(int size, const std::string& forceBold) {
    return PictureAt(
               size, "/StdVW [120] def /ForceBold " + forceBold + " def",
               "50 250 hsbw 0 120 vstem 0 vmoveto 120 hlineto 700 vlineto -120 hlineto closepath endchar")
        .width;
}

// If the stems of a bold font would be one pixel wide, the font can demand a second pixel.
TEST(GlyphPictures, KeepBoldTextBold) {
    FECacheSetLimits(1 << 20, 1 << 18, 4096);
    FEFontRecCacheInit();
    EXPECT_EQ(WidthAt(10, "false"), 1);
    EXPECT_EQ(WidthAt(10, "true"), 2);
    EXPECT_EQ(WidthAt(16, "true"), 2);
    FEFontRecCacheShutdown();
}

// The triangle has 496 x 528 pixels. The engine's bitmaps cannot be larger.
TEST(GlyphPictures, StayAsTheyAreIfTheyCannotGetBolder) {
    FECacheSetLimits(1 << 20, 1 << 18, 1 << 16);
    FEFontRecCacheInit();
    const FEBitmapHandle picture =
        PictureAt(100, "/StdVW [12] def /ForceBold true def",
                  "0 0 hsbw 0 vmoveto 4960 hlineto -4960 5280 rlineto closepath endchar");
    EXPECT_EQ(picture.width, 496);
    EXPECT_EQ(picture.height, 528);
    EXPECT_EQ(picture.rowBytes, 62);
    FEFontRecCacheShutdown();
}

// The engine refuses this size. The stem goes from 400 to 1360 pixels, and the clip ends at 999.
TEST(GlyphPictures, AreMadeAtEverySize) {
    FECacheSetLimits(1 << 20, 1 << 18, 4096);
    FEFontRecCacheInit();
    const FEBitmapHandle picture =
        PictureAt(8000, "", "50 250 hsbw 0 vmoveto 120 hlineto 700 vlineto -120 hlineto closepath endchar");
    EXPECT_EQ(picture.width, 599);
    EXPECT_EQ(picture.xOrigin, -400);
    FEFontRecCacheShutdown();
}

// Text with too much estimated work is given up. So the estimate must not be much too high for ordinary
// letters, or much too low for a hostile font.
TEST(GlyphPictures, TellHowMuchWorkTheyAre) {
    FECacheSetLimits(1 << 20, 1 << 18, 4096);
    FEFontRecCacheInit();
    std::string moves;
    for (int i = 0; i < 10'000; i++) moves += "0 hmoveto ";
    struct {
        std::string start;
        int64_t least, most; // nanoseconds
    } const kCases[] = {{"", 1000, 50'000}, {moves, 100'000, 2'000'000}};
    for (const auto& [start, least, most] : kCases) {
        const std::string glyph =
            "0 500 hsbw " + start + "500 hlineto 500 vlineto -500 hlineto closepath endchar";
        const int64_t before = FEWork::done;
        PictureAt(10, "", glyph.c_str());
        EXPECT_GT(FEWork::done - before, least);
        EXPECT_LT(FEWork::done - before, most);
    }
    FEFontRecCacheShutdown();
}

} // namespace
