/*
 * Checks path shortening, the conversions of colors and zooms to texts and back, and the
 * recoloring of a bitmap. The path cases run without a fixture, while the other tests run on
 * ViewerTest. Where a text stands for exactly one value, the test writes it and reads it back.
 */
#include "shell/utilities.h"

#include "docmodel/navigation/annotations.h"
#include "platform/windows/drawing/drawing.h"
#include "shell/test_viewer.h"

namespace {

using Utilities = ViewerTest;

TEST(ShortPaths, KeepTheirRootAndTheLastNames) {
    // The limit gives way to the root and the last name: the first result has 17 characters
    // although 15 are allowed. In the second case, "FOUR" fits because the result has exactly 22.
    const struct {
        std::string path;
        int32_t longest;
        const char* shortened;
    } cases[] = {
        {"C:\\ONE\\TWO\\THREE\\FOUR\\REPORT.PDF", 15, "C:\\...\\REPORT.PDF"},
        {"C:\\ONE\\TWO\\THREE\\FOUR\\REPORT.PDF", 22, "C:\\...\\FOUR\\REPORT.PDF"},
        {"C:\\DOCUMENTS\\LETTERS\\OLD\\FAMILY\\REPORT.PDF", 36, "C:\\DOCUMENT...\\OLD\\FAMILY\\REPORT.PDF"},
        {"/C/ONE/TWO/THREE/A.PDF", 14, "/C/.../A.PDF"},
        {"C:\\A.PDF", 8, "C:\\A.PDF"},
        {"A-VERY-LONG-NAME.PDF", 5, "A-VERY-LONG-NAME.PDF"},
    };
    // Each case is copied, because UILShortenPath edits the text in place.
    for (auto [path, longest, shortened] : cases)
        EXPECT_STREQ(UILShortenPath(path.data(), longest, path[0] == '/' ? '/' : '\\'), shortened);
}

TEST_F(Utilities, NameColorsAndZooms) {
    char text[64];
    PDColorSpec color = {1, {kFixedOne, kFixedOne, 0}};
    UILColorName(&color, text, sizeof text);
    EXPECT_STREQ(text, "Yellow");
    color = {0, {kFixedHalf}};
    EXPECT_EQ(UILColorToRGB(&color), 0x808080u);
    UILColorName(&color, text, sizeof text);
    UILColorFromName(text, &color); // this name does not stand for a particular color
    EXPECT_EQ(color.value[0], kFixedHalf);
    UILColorFromName("Cyan", &color);
    EXPECT_EQ(UILColorToRGB(&color), 0x00FFFFu);

    for (auto [type, zoom] :
         {std::pair{kZoomFixed, kFixedOne * 3 / 2}, {kZoomFitHeight, 0}, {kZoomFitVisible, 0}}) {
        // None of the cases has this type, so a text that is not understood fails the test.
        UIZoomType readType = kZoomFitPage;
        Fixed readZoom = 0;
        UILZoomText(type, zoom, text, sizeof text);
        UILZoomFromText(text, &readType, &readZoom);
        EXPECT_EQ(std::pair(readType, readZoom), std::pair(type, zoom)) << text;
    }
}

TEST_F(Utilities, SwapAColorOfASmallBitmap) {
    const HPS space = GpiCreatePS(DevOpenDC(OD_MEMORY));
    BITMAPINFO2 info = {{3, 1, 1, 4}, {0x000000, 0xCCCCCC, 0xFFFFFF}};
    // Three pixels with the palette indexes 1, 0 and 1. The swap makes them 2, 0 and 2. The last
    // half byte is padding and is not compared.
    uint8_t bits[4] = {0x10, 0x10};
    GpiSetBitmap(space, GpiCreateBitmap(space, &info.header, bits, &info));
    UILSwapBitmapColor(space, &info, CLR_PALEGRAY, CLR_WHITE);
    GpiQueryBitmapBits(space, 0, 1, bits, &info);
    EXPECT_EQ(bits[0], 0x20);
    EXPECT_EQ(bits[1] >> 4, 2);
}

} // namespace
