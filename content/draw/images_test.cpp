/*
 * Draws small made-up images on pages and compares the pixels, one letter each, and the reported
 * problems with tables of expectations. The small cases wrap an image in a page, draw it into a
 * port 12 pixels wide, and then look at the lowest rows and at `reports`. The large ones use a
 * port of 150 x 120 pixels. Several of them keep the bytes of one drawing and require the same
 * bytes from slices, from the cache or from a file that is still arriving. The last two tests call
 * the sample decoder and the inline image reader directly, without drawing. The clock is set
 * through a global function, so a test that installs its own takes it out again before that clock
 * goes out of scope.
 */
#include "content/draw/image_record.h"
#include "content/draw/inline_image.h"
#include "content/draw/test_draw.h"
#include "filters/filters.h"
#include "objects/containers.h"
#include "objects/test_file.h"
#include "objects/test_trickle.h"
#include "platform/control/clock.h"
#include "support/own_atoms.h"

using namespace std::string_literals;

namespace {

// Builds image streams and pages around them. The tables rely on the page of PageWith(): the image
// is at the lower left, and a red mark is at the lower right.
class Images : public DrawTest {
protected:
    LumObj Image(std::string_view samples, const std::string& entries) {
        return Stream(samples, "/Subtype /Image " + entries);
    }
    // Returns a page with an image in its corner, which is 4 x 2 pixels large by default.
    LumObj PageWith(LumObj image, const std::string& place = "4 0 0 2 0 0 cm") {
        // The red set before `q` is also the color that image masks paint with. The rectangle
        // after `Q` becomes the "RR" at the end of the lowest row, which shows that drawing went
        // on behind the image with the graphics state restored.
        const LumObj page = Page("1 0 0 rg q " + place + " /X Do Q 10 0 2 1 re f");
        AddResource(page, atom::XObject, "X", image);
        return page;
    }
    // A row of the picture takes kWidth letters and one separator, so the text starts behind the
    // first kHeight - count rows. Two rows of 12 letters are 25 characters: the second row starts
    // at 13, and its last two letters at 23.
    std::string LowestRows(int count) const {
        return Picture().substr(size_t((kHeight - count) * (kWidth + 1)));
    }
};

// Samples often contain zero bytes. A string made from a plain literal would end at the first of
// them, so the samples are listed as numbers.
std::string Bytes(std::initializer_list<int> values) {
    std::string bytes;
    for (int value : values) bytes += char(value);
    return bytes;
}

// Images in color have the samples black, red, green and blue. The second row has them in reverse order.
TEST_F(Images, EveryDepthAndKindOfSamples) {
    const std::string size = "/Width 4 /Height 2 ", eight = size + "/BitsPerComponent 8 ";
    const std::string rgb =
        Bytes({0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 0, 0, 0});
    // The bracket at the end closes the array that each case opens with "[ /Indexed", so a /Decode
    // entry can follow the palette.
    const std::string palette = "<000000 FF0000 00FF00 0000FF> ]";
    // Rows start at whole bytes. 0x50 is 0101 0000, so a row of four 1-bit samples is 0 1 0 1, and
    // the low four bits are padding: "K.K." in gray, but "R.R." as a mask, where 0 paints. 0x1B is
    // 00 01 10 11, the indexes 0 to 3. In RGB with one bit per component, 0x11 0x10 is 000 100 010
    // 001 and four bits of padding, which gives "KRGB". The index 9 is above the highest index 3
    // and gets the last color, blue.
    const struct {
        std::string samples, entries;
        const char* picture;
    } cases[] = {
        {rgb, eight + "/ColorSpace /DeviceRGB", "KRGB|BGRK"},
        {rgb, eight + "/ColorSpace /DeviceRGB /Decode [ 1 0 1 0 1 0 ]", ".CMY|YMC."},
        {Bytes({0x11, 0x10, 0x2A, 0x00}), size + "/BitsPerComponent 1 /ColorSpace /DeviceRGB", "KRGB|BGRK"},
        {Bytes({0x50, 0xA0}), size + "/BitsPerComponent 1 /ColorSpace /DeviceGray", "K.K.|.K.K"},
        {Bytes({0x50, 0xA0}), size + "/BitsPerComponent 1 /ColorSpace /DeviceGray /Decode [ 1 0 ]",
         ".K.K|K.K."},
        {Bytes({0x50, 0xA0}), size + "/ImageMask true", "R.R.|.R.R"},
        {Bytes({0x50, 0xA0}), size + "/ImageMask true /Decode [ 1 0 ]", ".R.R|R.R."},
        {Bytes({0x1B, 0xE4}), size + "/BitsPerComponent 2 /ColorSpace [ /Indexed /DeviceRGB 3 " + palette,
         "KRGB|BGRK"},
        {Bytes({0x01, 0x23, 0x32, 0x10}),
         size + "/BitsPerComponent 4 /ColorSpace [ /Indexed /DeviceRGB 3 " + palette, "KRGB|BGRK"},
        {Bytes({0, 1, 2, 3, 3, 2, 1, 0}), eight + "/ColorSpace [ /Indexed /DeviceRGB 3 " + palette,
         "KRGB|BGRK"},
        {Bytes({0, 1, 2, 9, 9, 2, 1, 0}), eight + "/ColorSpace [ /Indexed /DeviceRGB 3 " + palette,
         "KRGB|BGRK"},
        {Bytes({0x1B, 0xE4}),
         size + "/BitsPerComponent 2 /ColorSpace [ /Indexed /DeviceRGB 3 " + palette + " /Decode [ 3 0 ]",
         "BGRK|KRGB"},
        {Bytes({0x50, 0xA0}),
         size + "/BitsPerComponent 1 /ColorSpace [ /Separation /All /DeviceGray /Identity ]", "K.K.|.K.K"},
        {Bytes({0x50, 0xA0}),
         size + "/BitsPerComponent 1 /ColorSpace [ /Separation /All /DeviceGray /Identity ] /Decode [ 1 0 ]",
         ".K.K|K.K."},
        {Bytes({0x1B, 0xE4}),
         size + "/BitsPerComponent 2 /ColorSpace [ /Indexed [ /Separation /All /DeviceGray /Identity ] 3 "
                "<FF00FF80> ]",
         ".K.-|-.K."},
        {Bytes({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) + std::string(16, '\0'),
         eight + "/ColorSpace /DeviceCMYK", "....|...."},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Draw(PageWith(Image(each.samples, each.entries))), "");
        EXPECT_EQ(reports, "") << each.entries;
        const std::string rows = LowestRows(2);
        // The image covers only the first four columns, so four letters are taken from each of the
        // two rows.
        EXPECT_EQ(rows.substr(0, 4) + "|" + rows.substr(13, 4), each.picture) << each.entries;
    }
}

// Each letter is the color of a pixel, such as K for black. A hidden pixel is ".", the white of the paper.
// Without its mask, the image has the rows "KRGB" and "BGRK".
TEST_F(Images, AreDrawnThroughTheirMasks) {
    const std::string gray = "/BitsPerComponent 8 /ColorSpace /DeviceGray ", size = "/Width 4 /Height 2 ";
    // In the first case, the mask values 127, 0, 255, 255 turn black into gray, hide red, and keep
    // green and blue: "-.GB". The value 0x40 starts with the bits 0 1, which /Decode [ 1 0 ]
    // inverts, so the left half of the image stays and the right half is hidden. The array [ 1 2 ]
    // hides the indexes 1 and 2, red and green. A mask that cannot be used is reported, and the
    // image is drawn without it. Where only a row of the mask is lacking, that row of the image
    // stays visible.
    const struct {
        RTAtom key;
        std::string samples, entries; // without `entries`, the image is its own SMask
        const char *picture, *reports = "";
    } cases[] = {
        {atom::SMask, Bytes({127, 0, 255, 255, 255, 0, 255, 0}), size + gray, "-.GB|B.R."},
        {atom::SMask, "\x40", "/Width 2 /Height 1 /Decode [ 1 0 ] /ColorSpace /DeviceGray", "KR..|BG.."},
        {atom::Mask, Bytes({0x50, 0xA0}), size + "/ImageMask true", "K.G.|.G.K"},
        {atom::Mask, "", "[ 1 2 ]", "K..B|B..K"},
        {atom::SMask, Bytes({0, 0, 0, 0}), size + gray, "....|BGRK", "2007001E()"}, // lacks a row
        {atom::Mask, "", "[ 1 2 1 2 ]", "KRGB|BGRK", "2007003E()"},
        {atom::SMask, "x", size + gray + "/Filter /JPXDecode", "KRGB|BGRK", "2007003E()"},
        {atom::SMask, "", "", ".r??|??r."},
    };
    for (const auto& each : cases) {
        const LumObj image =
            Image(Bytes({0x1B, 0xE4}), size + "/BitsPerComponent 2 /ColorSpace [ /Indexed "
                                              "/DeviceRGB 3 <000000 FF0000 00FF00 0000FF> ]");
        // A mask comes in three forms: the image itself, an array of color ranges, or another
        // image stream. In the first form, the dictionary refers to its own stream, and drawing
        // must still come to an end.
        const LumObj mask = each.entries.empty()     ? image
                            : each.entries[0] == '[' ? Parse(each.entries)
                                                     : Image(each.samples, each.entries);
        LumDictPut(LumStreamDict(image), each.key, mask);
        EXPECT_EQ(Draw(PageWith(image)), "");
        EXPECT_EQ(reports, each.reports) << each.entries;
        const std::string rows = LowestRows(2);
        EXPECT_EQ(rows.substr(0, 4) + "|" + rows.substr(13, 4), each.picture) << each.entries;
    }
}

// Inline images are read from the content stream itself, so each case also checks where reading
// resumes. After an error, the reader returns to the start of the image and skips to the next EI
// between blanks. If there is none, it goes on just behind the data, if it got that far.
TEST_F(Images, InTheContentItself) {
    const std::string place = "1 0 0 rg q 4 0 0 2 0 0 cm ", rest = " Q 10 0 2 1 re f";
    // Unencoded data that is too short swallows the content behind it. With the samples 0, 255, 0,
    // 255, the eight bytes that are read end with " EI ". No EI follows them, so the samples are
    // cut back to four bytes, and the problem is reported as short data instead of a lacking EI.
    // One stray token before EI is accepted, but two are reported. The five bytes from /AHx fill
    // one row and a part of the next, and only the full row is drawn.
    const struct {
        std::string image;
        const char *picture, *reports;
    } cases[] = {
        {"BI /W 4 /H 2 /IM true ID \x50\xA0 EI", "R.R.|.R.R", ""},
        {"BI /W 4 /H 2 /BPC 2 /CS [ /I /RGB 3 <000000FF000000FF000000FF> ] ID \x1B\xE4\nEI", "KRGB|BGRK", ""},
        {"BI /W 4 /H 2 /BPC 1 /CS /CMYK /D [ 1 0 1 0 1 0 1 0 ] ID " + Bytes({0xFF, 0xFF, 0xFF, 0xFF}) + " EI",
         "....|....", ""},
        {"BI /W 4 /H 2 /BPC 1 /CS /Mine /F [ /AHx ] ID 50 A0 > EI", "K.K.|.K.K", ""},
        {"BI /W 4 /H 2 /BPC 1 /CS /G ID \x50\xA0\nstray EI", "K.K.|.K.K", ""},
        // If the data ends too early, the rows that were read are drawn.
        {"BI /W 4 /H 2 /BPC 8 /CS /G /F /AHx ID 00FF00FF00> EI", "K.K.|....", "2007001E()"},
        {"BI /W 4 /H 2 /BPC 8 /CS /G ID " + Bytes({0, 255, 0, 255}) + " EI", "K.K.|....", "2007001E()"},
        {"BI /W 4 /H 2 /BPC 1 /CS /G ID \x50\xA0 one two EI", "K.K.|.K.K", "20070025()"},
        {"BI /W 4 /H 2 /BPC 1 /CS /G ID \x50\xA0", "K.K.|.K.K", "20070025()"}, // EI is missing
        {"BI /W 4 /H 2 /BPC 2 /IM true ID \x50\xA0 EI", "....|....", "20070033()"},
        {"BI /W 4 /H 2 /BPC 1 /CS /Nobodys ID \x50\xA0 EI", "....|....", "20070037(Nobodys)"},
        {"BI /W 4 /H 2 /BPC 1 /CS /G /F /Zip ID \x50\xA0 EI", "....|....", "20070026()"},
        {"BI /W 4 /H 2 /BPC 3 /CS /G ID \x50\xA0 EI", "....|....", "20070008()"},
    };
    for (const auto& each : cases) {
        const LumObj page = Page(place + each.image + rest);
        // The name in /CS is looked up in the resources of the page. /Nobodys has no entry there,
        // and the report for it contains the name.
        AddResource(page, atom::ColorSpace, "Mine", Parse("/DeviceGray"));
        EXPECT_EQ(Draw(page), "");
        EXPECT_EQ(reports, each.reports) << each.image;
        const std::string rows = LowestRows(2);
        EXPECT_EQ(rows.substr(0, 4) + "|" + rows.substr(13, 4), each.picture) << each.image;
        // With the lower row starting at 13, the characters from 23 on are its last two columns,
        // where the red mark must be.
        EXPECT_EQ(rows.substr(23), "RR") << each.image; // the rest of the page is drawn
    }
}

// Two samples are stretched to eight pixels. Without /Interpolate, each fills exactly four of
// them. With it, the outer two pixels on each side keep their color, and the four between them
// change gradually.
TEST_F(Images, LargeSamplesKeepTheirEdgesUnlessTheyAreToBeInterpolated) {
    const std::string entries = "/Width 2 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray";
    Draw(PageWith(Image(Bytes({0, 128}), entries), "8 0 0 2 0 0 cm"));
    EXPECT_EQ(LowestRows(1), "KKKK----..RR");
    Draw(PageWith(Image(Bytes({0, 128}), entries + " /Interpolate true"), "8 0 0 2 0 0 cm"));
    EXPECT_EQ(LowestRows(1), "KK????" + "--..RR"s);
}

TEST_F(Images, InUnitsTooSmallForFixedNumbers) {
    const LumObj image = Image(Bytes({0}), "/Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray");
    // 0.0078125 is 1/128, so the two scalings leave a unit of 1/16384 pixel in x. The last matrix
    // undoes this: 81920 / 16384 is a width of 5, and 49152 / 16384 is an offset of 3, hence
    // "...KKKKK". Both numbers are beyond the range of a 16.16 fixed number, which ends below
    // 32768.
    Draw(PageWith(image, "0.0078125 0 0 1 0 0 cm 0.0078125 0 0 1 0 0 cm 81920 0 0 2 49152 0 cm"));
    EXPECT_EQ(LowestRows(1), "...KKKKK..RR");
}

TEST_F(Images, ThatCannotBeDrawn) {
    // There are different outcomes. If the filter cannot decode the data, a gray area takes the
    // place of the image, unless the image has a mask. If the dictionary is unusable, nothing is
    // drawn. The abbreviations /CS and /I, which inline images may use, are not accepted here. The
    // size of 50000000 x 2000000000 pixels with 4 bytes each would be 4 * 10^17 bytes, and is
    // refused. The size in the last case is accepted, but one byte does not fill a row of 125000
    // bytes, so there is no row to draw.
    const struct {
        std::string samples, entries;
        const char *row, *reports;
    } cases[] = {
        {"\x50", "/Width 4 /Height 2 /ColorSpace /DeviceGray /Filter /JPXDecode", "----......RR",
         "20070026()"},
        {"\x50", "/Width 4 /Height 2 /ImageMask true /Filter /JBIG2Decode", "----......RR", "20070026()"},
        // The last two of these progressive JPEG images have masks. A gray area could hide what is below
        // them.
        {"\xFF\xD8\xFF\xC2", "/Width 4 /Height 2 /ColorSpace /DeviceGray /Filter /DCTDecode", "----......RR",
         "2007001E()"},
        {"\xFF\xD8\xFF\xC2", "/Width 4 /Height 2 /ColorSpace /DeviceGray /Filter /DCTDecode /SMask << >>",
         "?????.....RR", "2007001E()"},
        {"\xFF\xD8\xFF\xC2", "/Width 4 /Height 2 /ColorSpace /DeviceGray /Filter /DCTDecode /Mask [0 9]",
         "?????.....RR", "2007003E()2007001E()"},
        {"\x50", "/Width 4 /Height 2 /CS /DeviceGray", "..........RR", "20070008()"},
        {"\x50", "/Width 4 /Height 2 /ColorSpace [ /I /DeviceRGB 0 <000000> ]", "..........RR",
         "20070037()20070008()"},
        {"\x50", "/Width 4 /Height 2 /ColorSpace /Pattern", "..........RR", "20070037()20070008()"},
        {"\x50", "/Width 4 /Height 2 /Decode [ 0 1 0 1 0 1 0 1 0 1 ]", "..........RR",
         "20070027()20070008()"},
        {"\x50", "/Width 50000000 /Height 2000000000 /BitsPerComponent 8 /ColorSpace /DeviceCMYK",
         "..........RR", "20070008()"},
        {"\x50", "/Width -4 /Height 2 /ColorSpace /DeviceGray", "..........RR", "20070008()"},
        {"\x50", "/Width 4 /Height 2 /BitsPerComponent 1", "..........RR", "20070037()"},
        // The sizes are much larger than the data.
        {"\x50", "/Width 1000000 /Height 2147483647 /ColorSpace /DeviceGray", "..........RR", "2007001E()"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Draw(PageWith(Image(each.samples, each.entries))), "") << each.entries;
        EXPECT_EQ(LowestRows(1), each.row) << each.entries;
        EXPECT_EQ(reports, each.reports) << each.entries;
    }
    // Without large images, the limit is 128 KB of samples. 1024 rows of 128 bytes are exactly
    // 0x20000 bytes and are drawn. One more row gives 0x20080 bytes, and the gray area appears.
    // The data is long enough for both heights, so only the limit makes the difference.
    PDGetDrawPreferences()->largeImages = false;
    for (int height : {1024, 1025}) { // 128 KB, and a little more
        const std::string size = "/Width 1024 /Height " + std::to_string(height);
        Draw(PageWith(Image(std::string(0x20080, '\0'), size + " /ColorSpace /DeviceGray")));
        EXPECT_EQ(LowestRows(1), height == 1024 ? "KKKK......RR" : "----......RR");
    }
}

// --- Large ones ----------------------------------------------------------------------------

std::string Scan(int width, int height, int bytesPerPixel) {
    std::string samples;
    // Within a pixel of three bytes, the components are 1, 2 and 3 times the same value, reduced
    // to a byte. For example, pixel 10 of row 4 has the value 10 + 2, which gives 12, 24 and 36.
    // The gradient runs both ways, so shifted or repeated rows change the picture.
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width * bytesPerPixel; x++)
            samples += char(bytesPerPixel ? (x / 3 + y / 2) * (1 + x % 3) : 0);
    return samples;
}
std::string Bits(int width, int height) {
    std::string bits;
    // Of every 40 rows, the first 25 have a pattern and the other 15 are white, a little like
    // lines of text. The mask 0x3C limits black to the middle four bits of a byte, so the outer
    // two bits on either side are always white.
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x += 8)
            bits += char(y % 40 < 25 ? ~((x + y) * 0x9E3779B1u >> 24 & 0x3C) : 0xFF);
    return bits;
}

class LargeImages : public Images {
protected:
    void SetUp() override {
        Images::SetUp();
        // This replaces the port made by the inherited SetUp(), which therefore must run first.
        SetPort(150, 120);
    }
    // Both kinds are larger than 128 KB. The scan has 2611 rows of 100 bytes, 261100 bytes in all.
    // The photo has 800 * 611 * 3 = 1466400 bytes, and a soft mask of 488800 bytes, so two images
    // must advance together.
    LumObj Large(bool isScan) {
        if (isScan) return Image(Bits(800, 2611), "/Width 800 /Height 2611 /ColorSpace /DeviceGray");
        const std::string size = "/Width 800 /Height 611 /BitsPerComponent 8 ";
        const LumObj photo = Image(Scan(800, 611, 3), size + "/ColorSpace /DeviceRGB");
        LumDictPut(LumStreamDict(photo), atom::SMask,
                   Image(Scan(800, 611, 1), size + "/ColorSpace /DeviceGray"));
        return photo;
    }
};

// A clock that advances at each call, so that each band takes some time.
struct FastClock : platform::ManualClock {
    uint64_t Milliseconds() override { return now++; }
    uint64_t now = 0;
};

TEST_F(LargeImages, AreEqualInSlicesAndFromTheCache) {
    for (const bool isScan : {false, true}) {
        for (const int16_t smooth : {0, 1}) {
            PDGetDrawPreferences()->antialiasLevel = smooth;
            const LumObj page = PageWith(Large(isScan), "130.5 0 0 101.7 7 9 cm");
            EXPECT_EQ(Draw(page), "");
            // This drawing without slices and without a clock of its own is the reference for the
            // others.
            const std::vector<uint8_t> whole = port->bytes;
            EXPECT_GT(std::count(whole.begin(), whole.end(), uint8_t(0xFF)), 4000);

            FastClock clock;
            platform::SetClock(&clock);
            DrawAgain({.tickBudget = 1});
            platform::SetClock(nullptr);
            // Without this check, the comparison below could succeed just because the drawing was
            // never interrupted.
            EXPECT_GT(slices, 3);
            EXPECT_TRUE(port->bytes == whole);
            // A slice can end in the middle of an image. Once all slices are done, no saved
            // graphics state may be left on the port.
            EXPECT_EQ(DRWCurrentGStateLevel(port->port), 0);

            PDDrawInitImageCache(4 << 20);
            // The first drawing fills the cache, and the second one can use it. Both must match
            // the reference.
            for (int i = 0; i < 2; i++) {
                DrawAgain();
                EXPECT_TRUE(port->bytes == whole);
            }
            EXPECT_EQ(reports, "");
        }
    }
}

TEST_F(LargeImages, GiveUpWithTheRun) {
    PDDrawInitImageCache(4 << 20);
    FastClock clock;
    platform::SetClock(&clock);
    Open(PageWith(Large(false), "130 0 0 101 0 0 cm"));
    // The budget is used up after a few calls of the clock, so a single run stops within the
    // image. The reset then drops the progress of that run.
    PDContentMachineAttach(machine, {.port = port->port, .matrix = &matrix, .tickBudget = 3});
    PDContentMachineRun(machine, nullptr);
    EXPECT_FALSE(PDContentMachineGetStatus(machine).finished);
    PDContentMachineReset(machine);
    platform::SetClock(nullptr);
    DrawAgain(); // the half image in the cache must not be used
    // The image covers the columns 0 to 129 and reaches down to the bottom of the port, so this
    // pixel is near its last corner. It would stay white if the rows ended where the first run
    // stopped.
    EXPECT_EQ(port->At(129, 118) == 0xFFFFFF, false);

    int calls = 0;
    // Returns true from the fourth call on. The counter is passed by its address, so it must live
    // until the run has ended.
    PDRunSetup setup = {.cancel = [](RTWord data) -> RTBool { return ++*reinterpret_cast<int*>(data) > 3; },
                        .cancelData = reinterpret_cast<RTWord>(&calls),
                        .port = port->port,
                        .matrix = &matrix};
    PDContentMachineReset(machine);
    PDContentMachineAttach(machine, setup);
    PDContentMachineRun(machine, nullptr);
    EXPECT_TRUE(PDContentMachineGetStatus(machine).canceled);
}

// Scans are smoothed in bands.
TEST_F(LargeImages, SmoothScansHaveNoSeams) {
    // The same scan is drawn twice: as an XObject, and as an inline image whose samples are all in
    // memory. A seam between bands would show as a difference between the two.
    PDGetDrawPreferences()->antialiasLevel = 1;
    const std::string bits = Bits(800, 611);
    for (int size : {30, 75, 110, 150, 290, 500}) {
        // The sizes range from strong reduction to images that reach beyond the port. The height
        // is rounded down, so 30 gives 22.
        const std::string place = std::to_string(size) + " 0 0 " + std::to_string(size * 3 / 4) + " 0 0 cm";
        Draw(PageWith(Image(bits, "/Width 800 /Height 611 /ColorSpace /DeviceGray"), place));
        const std::vector<uint8_t> bands = port->bytes;
        // The content must end with the same red mark as PageWith(), because all bytes of the two
        // ports are compared.
        Draw("q " + place + " BI /W 800 /H 611 /CS /G ID " + bits + " EI Q 1 0 0 rg 10 0 2 1 re f");
        int worst = 0;
        for (size_t i = 0; i < bands.size(); i++)
            worst = std::max(worst, std::abs(bands[i] - port->bytes[i]));
        // Rounding may differ slightly between the two ways, so a difference of 2 in a byte is
        // accepted.
        EXPECT_LE(worst, 2) << size;
    }
}

TEST_F(LargeImages, SmoothScansEndWithTheirRows) {
    PDGetDrawPreferences()->antialiasLevel = 1;
    for (int width = 401; width < 409; width++) {
        std::string row(size_t(width + 7) / 8, '\xFF');
        // Sets the padding bits to black and keeps the real pixels white. For a width of 401, 401
        // % 8 is 1, and the low byte of 0xFF00 >> 1 is 0x80: one white pixel and seven black bits.
        // At 408, there is no padding.
        if (width % 8) row.back() = char(0xFF00 >> width % 8);
        std::string rows;
        for (int y = 0; y < 99; y++) rows += row;
        for (int size : {30, 90, 140}) {
            const std::string entries =
                "/Width " + std::to_string(width) + " /Height 99 /ColorSpace /DeviceGray";
            Draw(PageWith(Image(rows, entries), std::to_string(size) + " 0 0 30 0 0 cm"));
            const std::string picture = Picture();
            // All pixels except the two of the red mark must be white. If padding were smoothed
            // into the last column, the right edge would turn gray, and the count would be lower.
            EXPECT_EQ(std::count(picture.begin(), picture.end(), '.'), 150 * 120 - 2) << width << " " << size;
        }
    }
}

// If data is missing, the existing rows are drawn. The problem is reported once.
TEST_F(LargeImages, ShortData) {
    for (const bool isCached : {false, true}) {
        if (isCached) PDDrawInitImageCache(4 << 20);
        // These are 300 of the 600 rows. The image is as high as the port, 120 pixels, so the data
        // ends at row 60 of the port: row 57 has color, and row 62 is still white.
        const std::string half = Scan(800, 300, 3);
        Draw(PageWith(Image(half, "/Width 800 /Height 600 /BitsPerComponent 8 /ColorSpace /DeviceRGB"),
                      "120 0 0 120 0 0 cm"));
        EXPECT_EQ(reports, "2007001E()");
        EXPECT_NE(port->At(50, 57), 0xFFFFFFu);
        EXPECT_EQ(port->At(50, 62), 0xFFFFFFu);
        const std::vector<uint8_t> first = port->bytes;
        // Drawing again must give the same picture without a second report, with and without the
        // cache.
        DrawAgain();
        EXPECT_EQ(reports, "");
        EXPECT_TRUE(port->bytes == first);
    }
}

TEST_F(LargeImages, WaitForTheirData) {
    const std::string samples = Scan(80, 61, 3),
                      contents = "1 0 0 rg q 90 0 0 90 5 5 cm /X Do Q 0 0 2 1 re f",
                      image = " /Subtype /Image /Width 80 /Height 61 /BitsPerComponent 8 ";
    const auto stream = [](const std::string& data, const std::string& entries) {
        return "<< /Length " + std::to_string(data.size()) + entries + " >> stream\n" + data + "\nendstream";
    };
    TestFile file;
    // The color space and the soft mask are objects of their own behind the image, so each of them
    // can be lacking when the image is about to be drawn. The page is the root of the document.
    // The mask uses the same samples, of which it needs only the first 80 * 61 bytes.
    file.Add({{1, "<< /Contents 2 0 R /Resources << /XObject << /X 3 0 R >> >> >>"},
              {2, stream(contents, "")},
              {3, stream(samples, image + "/ColorSpace 4 0 R /SMask 5 0 R")},
              {4, "/DeviceRGB"},
              {5, stream(samples, image + "/ColorSpace /DeviceGray")}},
             "/Root 1 0 R");
    PDDrawInitImageCache(4 << 20);
    std::vector<uint8_t> whole;
    // The complete file must come first, because its picture is what the arriving file is compared
    // with.
    for (const bool isMissing : {false, true}) {
        ArrivingFile served(file.text);
        Open(LumDocGetRoot(served.doc));
        if (isMissing) served.Lose();
        EXPECT_EQ(DrawAgain({.flags = kRunArriving}), "");
        // Many slices are expected exactly if data has to be waited for, which shows that the
        // second pass really did wait.
        EXPECT_EQ(slices > 100, isMissing);
        EXPECT_EQ(reports, "");
        if (!isMissing) whole = port->bytes;
        EXPECT_TRUE(port->bytes == whole);
        // The machine draws from the document of `served`, which ends with this pass, so it is
        // destroyed first. The exchange leaves a null pointer instead of a dangling one.
        PDContentMachineDestroy(std::exchange(machine, nullptr));
    }
}

// An image that covers the update area needs no white below it, unless rows of the image are missing.
TEST_F(LargeImages, AreTheirOwnBackground) {
    // The image covers the rows 50 to 119 of the port. Its 400 bytes are 40 of 80 rows, so the
    // data ends at about row 85, within this area.
    const Rect16 area = {10, 60, 60, 110};
    const std::pair<const char*, char> cases[] = {{"/ColorSpace /DeviceGray", 'K'},
                                                  {"/ColorSpace /DeviceGray /Mask [ 0 0 ]", '.'},
                                                  {"/ImageMask true", 'R'}};
    for (const auto& [kind, color] : cases) {
        Open(PageWith(Image(std::string(400, '\0'), "/Width 80 /Height 80 "s + kind), "70 0 0 70 0 0 cm"));
        // The port is red at first, so a part that was neither erased nor drawn can be seen.
        port->Color(1, 0, 0);
        port->Rect(0, 0, 150, 120);
        DRWFill(port->port);
        PDContentMachineAttach(
            machine, {.port = port->port, .updateRect = &area, .matrix = &matrix, .flags = kRunErase});
        PDContentMachineRun(machine, nullptr);
        EXPECT_EQ(Letter(port->At(30, 65)), color) << kind;
        // The image covers this pixel, but its row is lacking, so the white background must appear
        // here after all. The next check is outside the update area, where the red must remain.
        EXPECT_EQ(Letter(port->At(30, 100)), '.');
        EXPECT_EQ(Letter(port->At(100, 60)), 'R');
    }
}

// --- For printing and for clients ----------------------------------------------------------

TEST_F(Images, DecodeOfSamples) {
    // With [ 1 0 ], 0x01 becomes 0xFE. With [ 0 0.5 ], 0x80 becomes 0x40. For indexes, [ 0 15 ] is
    // the identity at 4 bits, and [ 1 16 ] adds 1 to each half of a byte, so 0x12 becomes 0x23.
    const struct {
        const char* entries;
        bool isIdentity;
        std::string samples, result;
    } cases[] = {
        {"/BitsPerComponent 8 /ColorSpace /DeviceGray", true, "\x01\x80", "\x01\x80"},
        {"/BitsPerComponent 8 /ColorSpace /DeviceGray /Decode [ 0 1 ]", true, "\x01\x80", "\x01\x80"},
        {"/BitsPerComponent 8 /ColorSpace /DeviceGray /Decode [ 1 0 ]", false, "\x01\x80", "\xFE\x7F"},
        {"/BitsPerComponent 8 /ColorSpace /DeviceGray /Decode [ 0 0.5 ]", false, "\x02\x80", "\x01\x40"},
        {"/BitsPerComponent 4 /ColorSpace [ /Indexed /DeviceRGB 15 <> ] /Decode [ 0 15 ]", true, "\x12\x34",
         "\x12\x34"},
        {"/BitsPerComponent 4 /ColorSpace [ /Indexed /DeviceRGB 1 <000000FFFFFF> ] /Decode [ 1 16 ]", false,
         "\x12\x34", "\x23\x45"},
    };
    for (const auto& each : cases) {
        Open(Page(""));
        PDImageRec image;
        const std::string dict = "<< /Width 2 /Height 1 "s + each.entries + " >>";
        if (RTTry([&] { PDImageReadDict(&image, Parse(dict), false, {}, machine); })) continue;
        EXPECT_EQ(PDImageDecodeIsIdentity(&image), each.isIdentity) << each.entries;
        std::string samples = each.samples;
        // Decoding happens in place and goes by the length given here, not by the size of the
        // image: the cases with 4 bits pass four samples for an image of two pixels.
        PDImageDecodeSamples(&image, reinterpret_cast<uint8_t*>(samples.data()), int32_t(samples.size()));
        EXPECT_EQ(samples, each.result) << each.entries;
    }
}

TEST_F(Images, ReadByClients) {
    // Appends each piece to the string behind `text`. Returning false would end the calls, but the
    // reader would still go on to the end of the data.
    const auto add = [](const void* bytes, int32_t length, RTWord text) -> RTBool {
        reinterpret_cast<std::string*>(text)->append(static_cast<const char*>(bytes), size_t(length));
        return true;
    };
    // The hexadecimal data has ten bytes, but the image needs only eight. The client gets
    // "abcdefgh", while the range in `info` includes all the encoded data up to ">".
    const std::string text = " /W 4 /H 2 /BPC 8 /CS /G /F /AHx ID 61626364 65666768 696A> EI Q";
    const RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
    std::string data;
    PDInlineImageInfo info;
    EXPECT_EQ(PDPageStmGetInlineImage(stm.get(), doc, {}, add, reinterpret_cast<RTWord>(&data), &info),
              int32_t(text.size() - 2));
    EXPECT_EQ(data, "abcdefgh");
    EXPECT_EQ(text.substr(size_t(info.start), size_t(info.behind - info.start)), "61626364 65666768 696A>");
    EXPECT_EQ(LumDictGetInteger(info.dict, atom::W, 0), 4);
    // After a success, the dictionary belongs to the caller. If the function raises an error, it
    // has destroyed the dictionary itself, so nothing is destroyed after the second call.
    LumObjDestroyTree(info.dict);

    const std::string shorter = "/W 4 /H 2 /BPC 8 /CS /G /F /AHx ID 61626364> EI Q";
    const RTStmPtr other(RTMemStmRdOpen(shorter.data(), int32_t(shorter.size())));
    // Four of eight bytes are an error here, although a page would draw the rows that exist. The
    // null callback shows that the length is checked even if the client does not want the data.
    EXPECT_RAISES(kContentImageShort, PDPageStmGetInlineImage(other.get(), doc, {}, nullptr, 0, &info));
}

} // namespace
