#include "fonts/glyphs/glyph_picture.h"

#include "fontengine/caches.h"
#include "fonts/programs/test_type1.h"

#include <gtest/gtest.h>

namespace {

// The width of a bar of 120 units.
int WidthAt(int size, const std::string& forceBold) {
    const Parts font = MakeType1("/FontName /Test def /Encoding StandardEncoding def",
                                 "/StdVW [120] def /ForceBold " + forceBold + " def",
                                 {{".notdef", "0 250 hsbw endchar"},
                                  {"I", "50 250 hsbw 0 120 vstem 0 vmoveto 120 hlineto 700 vlineto "
                                        "-120 hlineto closepath endchar"}});
    const std::string file = font.clear + Encrypt(font.secret, 55665);
    const FSProgramPtr program =
        FSOpenFontProgram({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    const FixedMatrix matrix = {size * kFixedOne, 0, 0, -size * kFixedOne, 0, 0};
    FEMatrixEntry* at =
        FEMatrixCacheLookup(1, {matrix.a, 0, 0, matrix.d, program->CacheKey(), 0, 0}, program->Engine());
    FEBitmapHandle picture;
    int64_t work = 0;
    FSGetGlyphPicture({*program, program->ByName("I"), matrix, {}, *at, work}, 0, 0, {0, -99, 99, 99},
                      &picture);
    at->useCount--;
    return picture.width;
}

// Where the stems of a bold font come out a pixel wide, the font may ask for another one.
TEST(GlyphPictures, KeepBoldTextBold) {
    FECacheSetLimits(1 << 20, 1 << 18, 4096);
    FEFontRecCacheInit();
    EXPECT_EQ(WidthAt(10, "false"), 1);
    EXPECT_EQ(WidthAt(10, "true"), 2);
    EXPECT_EQ(WidthAt(16, "true"), 2);
    FEFontRecCacheShutdown();
}

} // namespace
