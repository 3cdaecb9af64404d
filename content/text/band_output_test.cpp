/*
 * Draws the letters "Hg" twice, once by running page content into the port and once by calling a
 * text server on a presentation space, and demands the same pixels from both. The fixture keeps
 * one 24-bit bitmap selected in a memory presentation space during the whole test. Bits() turns
 * that bitmap into letters as Picture() does for the port, so the results compare as strings.
 */
#include "content/text/test_text.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"

namespace {

class BandOutput : public TextTest {
protected:
    static constexpr int kWidth = 2400, kHeight = 300;

    void SetUp() override {
        setenv("PM_SCREEN", "640x480", 1);
        TextTest::SetUp();
        device_ = DevOpenDC(OD_MEMORY);
        ps = GpiCreatePS(device_);
        const BITMAPINFOHEADER2 header = {kWidth, kHeight, 1, 24};
        bitmap_ = GpiCreateBitmap(ps, &header);
        GpiSetBitmap(ps, bitmap_);
    }
    void TearDown() override {
        // The bitmap is deselected first, because one that is still selected in a presentation
        // space cannot be deleted.
        GpiSetBitmap(ps, 0);
        GpiDeleteBitmap(bitmap_);
        GpiDestroyPS(ps);
        DevCloseDC(device_);
        TextTest::TearDown();
    }

    // Returns a letter for each pixel of the bitmap's top left corner, in the same way as Picture().
    std::string Bits(int width, int height) {
        // A row takes 2400 * 3 = 7200 bytes, a multiple of 4, so the rows have no padding that the
        // index below would have to skip.
        std::vector<uint8_t> rows(size_t(kWidth) * 3 * kHeight);
        BITMAPINFO2 info = {{kWidth, kHeight, 1, 24}, {}};
        EXPECT_EQ(GpiQueryBitmapBits(ps, 0, kHeight, rows.data(), &info), kHeight);
        std::string picture;
        for (int y = 0; y < height; y++) {
            if (y > 0) picture += '|';
            for (int x = 0; x < width; x++) {
                // The bottom row is stored first, so y = 0 reads row 299. The bytes of a pixel are
                // blue, green, red.
                const uint8_t* pixel = &rows[size_t((kHeight - 1 - y) * kWidth + x) * 3];
                picture += Letter(uint32_t(pixel[2] << 16 | pixel[1] << 8 | pixel[0]));
            }
        }
        return picture;
    }

    HPS ps = 0;

private:
    HDC device_ = 0;
    HBITMAP bitmap_ = 0;
};

// The first text is small enough for a band. The masks of the second one are drawn one by one.
TEST_F(BandOutput, DrawsTextAsAPortDoes) {
    auto font = [&] { return Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"); };
    PDFont* helvetica = PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, font(), kNoAtom));
    const std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> screen(
        FSTextServerCreateRaster(RTWord(ps)), FSTextServerDestroy);
    struct {
        int width, height, size, advance; // `advance` of the H is in ems
    } constexpr kCases[] = {{60, 40, 30, 1}, {kWidth, kHeight, 300, 7}};
    for (auto& one : kCases) {
        SetPort(one.width, one.height);
        // The number in TJ is subtracted from the advance of the H, which is 722. In the first
        // case -278 gives 722 + 278 = 1000, one em. In the second, -6278 gives seven ems, or 2100
        // pixels.
        const std::string contents = "BT /F " + std::to_string(one.size) + " Tf 3 " +
                                     std::to_string(one.height / 4) + " Td [ (H) " +
                                     std::to_string(722 - 1000 * one.advance) + " (g) ] TJ ET";
        ASSERT_EQ(DrawText(TextPage(contents, {font()})), "");

        const RECTL all = {0, 0, kWidth, kHeight};
        // The bitmap still holds the text of the previous case.
        WinFillRect(ps, &all, CLR_WHITE);
        const FixedPoint advances[2] = {{IntToFixed(one.advance), 0}, {}};
        const Fixed size = IntToFixed(one.size);
        // Rows count downward here, hence -size. The baseline 10 units above the bottom of the
        // small page is at 40 - 10 = 30.
        const FSTextRun run = {helvetica,
                               reinterpret_cast<const uint8_t*>("Hg"),
                               2,
                               {size, 0, 0, -size, IntToFixed(3), IntToFixed(one.height - one.height / 4)},
                               advances};
        EXPECT_TRUE(FSTextServerShow(screen.get(), run, {0, 0, int16_t(one.width), int16_t(one.height)}));
        EXPECT_TRUE(Bits(one.width, one.height) == Picture()) << one.size;
    }
}

} // namespace
