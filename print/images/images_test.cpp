/*
 * Prints small PDF pages with one image each and checks what comes out. Samples makes the image
 * data, Encoded can put it through a filter, and ImagePage wraps it in a page with numbered
 * objects. Job turns the page into PostScript and Printed runs that on a test printer. The
 * resulting Paper is compared with a reference drawing or probed at single points. Some tests also
 * search the job's text, to see which way of writing the image was chosen.
 */
#include "filters/filters.h"
#include "print/test_printer.h"

#include <functional>

namespace {

// The width is odd, so that most rows of small samples end within a byte.
constexpr int kWidth = 21, kHeight = 20;
// Sets a green fill, which shows where an image mask paints, and places the image at x 8 to 92 and
// y 10 to 90. With 21 x 20 samples, each sample covers 4 x 4 units.
const std::string kPlace = "0 0.5 0 rg 84 0 0 80 8 10 cm ";

// Returns the samples of an image with broad bands, which differ for each component.
std::string Samples(int bits, int components) {
    std::string bytes;
    for (int y = 0; y < kHeight; y++) {
        // Each row begins at a whole byte: 21 samples of 1 bit take 3 bytes, the last 3 bits being
        // unused.
        std::string row(size_t((kWidth * components * bits + 7) / 8), '\0');
        for (int i = 0; i < kWidth * components; i++) {
            // A band is 7 samples wide and 5 rows high. Its number from 0 to 15 is spread to 0 to
            // 255 by the factor 17, and then the high bits are kept. For x = 7 and y = 0, the
            // first component is 5, which gives 85 with 8 bits and 5 with 4 bits.
            const int sample =
                ((i / components / 7 * 5 + y / 5 * 3 + i % components * 7) % 16 * 17) >> (8 - bits);
            row[size_t(i * bits / 8)] |= char(sample << (8 - bits - i * bits % 8));
        }
        bytes += row;
    }
    return bytes;
}

// `open` gets the stream that appends to the result, and returns an encoder that writes to it.
std::string Encoded(const std::string& data, const std::function<RTStm*(RTStm*)>& open) {
    std::string coded;
    const auto append = [](void* bytes, int32_t count, RTWord to) {
        // The word carries the address of `coded`, so that string must outlive the streams. The
        // returned count tells the stream that all bytes were taken.
        reinterpret_cast<std::string*>(to)->append(static_cast<char*>(bytes), size_t(count));
        return count;
    };
    // The temporary RTStmPtr is destroyed at the end of this statement, before `coded` is
    // returned, so the encoder can still deliver its last bytes.
    PSWriteBytes(RTStmPtr(open(RTProcStmWrOpen(append, reinterpret_cast<RTWord>(&coded)))).get(), data.data(),
                 int32_t(data.size()));
    return coded;
}

// The image is object 5 and the tint function is object 6. An object that a test appends is number
// 7. The function goes from no ink at 0 to the CMYK color 00 C0 FF 10 at 1.
TestPage ImagePage(int bits, const std::string& entries, const std::string& data) {
    return {
        kPlace + "/I Do",
        "/XObject << /I 5 0 R >>",
        {TestStream("/Subtype /Image /Width 21 /Height 20 /BitsPerComponent " + std::to_string(bits) + " " +
                        entries,
                    data),
         TestStream(
             "/FunctionType 0 /Domain [0 1] /Range [0 1 0 1 0 1 0 1] /Size [2] /BitsPerSample 8 /Filter /AHx",
             "00000000 00C0FF10>")}};
}

// The table has all 256 entries, so each sample of up to 8 bits finds one. The first digits repeat
// only after 13 bytes: 00, 70, 10, 80 and so on.
std::string Palette(const char* base, int components) {
    std::string table;
    for (int i = 0; i < 256 * components; i++) table += "0123456789ABCDEF"[i * 7 % 13] + std::string("0");
    return std::string("/ColorSpace [/Indexed /") + base + " 255 <" + table + ">]";
}

const std::string kGray = "/ColorSpace /DeviceGray", kRGB = "/ColorSpace /DeviceRGB",
                  kCMYK = "/ColorSpace /DeviceCMYK";
// #28 stands for an opening parenthesis. Unescaped, it would unbalance a PostScript string that
// contains the colorant's name.
const std::string kTints = "/ColorSpace [/Separation /Warm#28 /DeviceCMYK 6 0 R]";

class Images : public PrinterTest {
protected:
    void ExpectAsDrawn(const TestPage& page, std::initializer_list<PDPrintParams> jobs,
                       double tolerance = 0.02) {
        const Paper reference = Reference(page);
        for (const PDPrintParams& params : jobs) {
            const std::string job = Job(page, params);
            EXPECT_LT(Printed(job).DifferenceFrom(reference), tolerance)
                << page.objects[0].substr(0, 150) << "\nlevel " << params.languageLevel << ", binary "
                << params.binaryData;
            // Without binary data, the job must be plain 7-bit text. Where char is signed, bytes
            // from 128 up are negative, so one comparison rejects both them and zeros.
            if (params.binaryData) continue;
            EXPECT_TRUE(std::ranges::all_of(job, [](char byte) { return byte > 0; }));
        }
    }
};

TEST_F(Images, OfEveryDepthAndColorSpaceComeOut) {
    const struct {
        int bits, components;
        std::string entries;
    } cases[] = {
        {1, 1, kGray},
        {2, 1, kGray + " /Decode [1 0]"},
        {8, 1, kGray + " /Decode [0.2 0.7]"},
        {1, 1, "/ImageMask true"},
        {1, 1, "/ImageMask true /Decode [1 0]"},
        {4, 3, kRGB},
        {8, 3, kRGB + " /Decode [1 0 0 1 0 0.5]"},
        {8, 4, kCMYK},
        {1, 1, Palette("DeviceRGB", 3)},
        {4, 1, Palette("DeviceCMYK", 4)},
        {8, 1, Palette("DeviceGray", 1)},
        {8, 1, kTints},
    };
    for (const auto& [bits, components, entries] : cases)
        ExpectAsDrawn(ImagePage(bits, entries, Samples(bits, components)), {AtLevel(1), AtLevel(2)});
    // With this range, a sample s of the second or third component stands for s - 128.
    ExpectAsDrawn(
        ImagePage(8, "/ColorSpace [/Lab << /WhitePoint [0.9642 1 0.8249] /Range [-128 127 -128 127] >>]",
                  Samples(8, 3)),
        {AtLevel(1), AtLevel(2)}, 0.05);
}

TEST_F(Images, GoAsTheyAreStoredWhereThePrinterHasTheFilter) {
    const std::string rgb = Samples(8, 3);
    const std::string jpeg = Encoded(rgb, [](RTStm* to) {
        return DCTEncodeStmOpen(to, {kWidth, kHeight, 3});
    });
    const std::string fax = Encoded(
        Samples(1, 1), [](RTStm* to) { return CCITTFaxEncodeStmOpen(to, {.k = -1, .columns = kWidth}); });
    // A filter array names the first decoder first. Text jobs therefore have ASCII85Decode in
    // front, and the fax parameters then need a null for it. Flate data is expected to be
    // compressed anew with LZW, because printers have FlateDecode only from level 3.
    const struct {
        TestPage page;
        const char *binary, *text; // what the job contains about filters
    } cases[] = {
        {ImagePage(8, kRGB + " /Filter /DCTDecode", jpeg), "/Filter /DCTDecode ",
         "/Filter [/ASCII85Decode /DCTDecode ]"},
        {ImagePage(8, kRGB + " /Filter [/ASCII85Decode /DCTDecode]", Encoded(jpeg, ASCII85EncodeStmOpen)),
         "/Filter [/ASCII85Decode /DCTDecode ]", "/Filter [/ASCII85Decode /DCTDecode ]"},
        {ImagePage(1, kGray + " /Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 21 >>", fax),
         "/DecodeParms <<", "/DecodeParms [null <<"},
        {ImagePage(8, kRGB + " /Filter /RunLengthDecode",
                   Encoded(rgb, [](RTStm* to) { return RunLengthEncodeStmOpen(to); })),
         "/Filter [/LZWDecode /RunLengthDecode ]", "/Filter [/ASCII85Decode /LZWDecode /RunLengthDecode ]"},
        {ImagePage(8, kRGB + " /Filter /FlateDecode",
                   Encoded(rgb, [](RTStm* to) { return FlateEncodeStmOpen(to); })),
         "/Filter /LZWDecode ", "/Filter [/ASCII85Decode /LZWDecode ]"},
    };
    for (const auto& [page, binary, text] : cases) {
        EXPECT_HAS(Job(page), binary);
        EXPECT_HAS(Job(page, {.binaryData = false}), text);
        // PostScript level 1 has no filters, so there the image must come out without the entries
        // checked above.
        ExpectAsDrawn(page, {AtLevel(1), AtLevel(2), {.binaryData = false}, {.noCompression = true}});
    }
}

TEST_F(Images, InOutsideFilesCanBeLeftToThePrinter) {
    Write("a (b.raw", Samples(8, 1));
    // The parenthesis in the file name must be escaped here and again in the job.
    const TestPage page = ImagePage(8, kGray + " /F (a \\(b.raw)", "");
    // ID is followed at once by EI, so the job holds none of the image's data, only the operators
    // that open the file.
    EXPECT_HAS(Job(page, {.noCompression = true, .externalImageData = true}),
               "a \\(b.raw) (r) file\r\nID EI ");
    EXPECT_LT(Printed(Job(page)).DifferenceFrom(Reference(ImagePage(8, kGray, Samples(8, 1)))), 0.02);
}

TEST_F(Images, AreGrayOnAPrinterWithoutColor) {
    // Makes `where` deny that colorimage exists, while other names still reach the real operator
    // through //where. If the job calls colorimage all the same, the undefined name `none` causes
    // an error.
    const std::string forget =
        "/where { dup /colorimage eq { pop false } { //where } ifelse } def /colorimage { none } def";
    const std::string red = [] {
        std::string pixels;
        for (int i = 0; i < kWidth * kHeight; i++) pixels += std::string("\xFF\0\0", 3);
        return pixels;
    }();
    const auto [r, g, b] = Printed(Job(ImagePage(8, kRGB, red), AtLevel(1)), forget).At(50, 50);
    // Red counts 30 percent: 0.3 * 255 = 76.5.
    EXPECT_NEAR(r, 77, 2);
    EXPECT_TRUE(r == g && g == b);
}

// The bar after the damaged image must be printed, and nothing in the image's data may be executed.
TEST_F(Images, ThatAreDamagedDoNotTakeTheJobWithThem) {
    const std::string jpeg = Encoded(Samples(8, 3), [](RTStm* to) {
        return DCTEncodeStmOpen(to, {kWidth, kHeight, 3});
    });
    // If the printer took this for code, EI would end the image early and quit would end the job
    // before its page is printed.
    const std::string code = "\r\nEI (escaped) = quit\r\n";
    for (TestPage page :
         {ImagePage(8, kRGB, "short"), ImagePage(8, kRGB + " /Filter /DCTDecode", jpeg + code),
          ImagePage(8, kRGB + " /Filter /DCTDecode", jpeg.substr(0, jpeg.size() - 60) + code),
          ImagePage(8, kRGB + " /Filter /AHx", "808080>" + code),
          ImagePage(8, kRGB + " /Filter /JPXDecode", code),
          ImagePage(1, kGray + " /Filter /CCF /DecodeParms << /K -1 /Columns 21 /Rows (x) >>",
                    "\xFF" + code)}) {
        // The q and Q keep the image's matrix and green fill away from the bar, which lies below
        // the image, at y 0 to 5.
        page.content = "q " + page.content + " Q 0 0 100 5 re f";
        for (const PDPrintParams& params :
             {AtLevel(1), AtLevel(2), {.binaryData = false}, {.noCompression = true}}) {
            const Paper paper = Printed(Job(page, params));
            ASSERT_EQ(paper.Pages(), 1) << page.objects[0].substr(0, 120);
            EXPECT_EQ(paper.At(50, 2)[0], 0);
        }
    }
}

TEST_F(Images, AreClippedToTheOpaquePartOfTheirMasks) {
    // The mask becomes object 7. The lower half of the page is blue, so that it shows wherever the
    // image is clipped away.
    const auto pageWith = [](const std::string& key, const std::string& entries, const std::string& mask) {
        TestPage page = ImagePage(8, kRGB + key + " 7 0 R", Samples(8, 3));
        page.objects.push_back(TestStream("/Subtype /Image " + entries, mask));
        page.content = "0 0 1 rg 0 0 100 50 re f " + page.content;
        return page;
    };
    ExpectAsDrawn(pageWith("/Mask", "/Width 21 /Height 20 /ImageMask true", Samples(1, 1)),
                  {AtLevel(1), AtLevel(2)});
    std::string dots; // every other sample is opaque
    // A checkerboard leaves nothing to join: 168 * 160 / 2 = 13440 rectangles, which is within the
    // limit of level 2.
    for (int y = 0; y < 160; y++) dots += std::string(21, y % 2 ? '\x55' : '\xAA');
    ExpectAsDrawn(pageWith("/Mask", "/Width 168 /Height 160 /ImageMask true", dots), {AtLevel(2)});
    // A printer of level 1 has room for 1500 points in the current path and the clip together.
    std::string separate; // 210 dots
    // These dots exceed the 125 rectangles of level 1, so blocks of 2 x 2 samples are tried. Each
    // block has one dot, so all blocks join into one rectangle, and the samples between the dots
    // must be painted white.
    for (int y = 0; y < 20; y++) separate += std::string(6, y % 2 ? '\xFF' : '\xAA');
    // The procedures are for moveto, lineto, curveto and closepath. A rectangle counts as 1 + 3 +
    // 1 = 5 points.
    const std::string count = " { pop pop 1 add } dup { 6 { pop } repeat 3 add } { 1 add } pathforall ";
    // This page has no blue area, because the white painted between the dots would hide it.
    TestPage onWhite = pageWith("/Mask", "/Width 42 /Height 20 /ImageMask true", separate);
    onWhite.content = kPlace + "/I Do";
    // The new clip counts the current path, clips, and adds the points of the resulting clip path.
    // The gsave and grestore keep clippath from replacing the job's own path.
    Printed(Job(onWhite, AtLevel(1)), "/clip { 0" + count + "//clip gsave clippath" + count +
                                          "grestore 1500 gt { (limitcheck) = } if } def");
    ExpectAsDrawn(onWhite, {AtLevel(1)}); // with all dots, and white between them
    // At level 1, an image with very fine details hides too much of the page around them. The user is warned.
    std::string details;
    for (int i = 0; i < 21 * 160; i++) details += char(i * i / 7);
    const PDDocPtr doc(Open(TextOf(pageWith("/Mask", "/Width 168 /Height 160 /ImageMask true", details))));
    // Level 2 goes first, because both runs share the document and an error from level 1 could be
    // counted again.
    for (const int level : {2, 1}) {
        TestClient(doc.get(), AtLevel(level)).Print();
        EXPECT_EQ(PDDocGetNumErrors(doc.get()), level == 1);
    }
    // An opacity of 0x50 is below half, so the image is left out and the blue stays visible.
    // Missing rows count as opaque, so the image then covers it.
    for (const std::string mask : {"\x50\x50", ""}) { // the first is faint, the second lacks its data
        const TestPage page = pageWith("/SMask", "/Width 2 /Height 1 /BitsPerComponent 8 " + kGray, mask);
        EXPECT_EQ(Printed(Job(page)).At(50, 30) == (std::array{0, 0, 255}), !mask.empty());
    }
}

// A gray area could hide what is below an image with a mask.
TEST_F(Images, ThatCannotBeDecodedAreGrayUnlessTheyHaveAMask) {
    for (const std::string mask : {"", "/Mask [0 9]", "/SMask 5 0 R"}) {
        const TestPage page = ImagePage(8, kGray + " /Filter /JPXDecode " + mask, "");
        EXPECT_EQ(Printed(Job(page)).At(50, 50)[0] == 255, !mask.empty()) << mask;
    }
}

// The plates are combined by adding their inks, so the page to compare with does the same.
TEST_F(Images, AndPathsAreTheSumOfTheirFourPlates) {
    // Turns each of the first three inks into light as 1 - (ink + black), but not below 0. The
    // color 0.1 0.5 0.9 0.1 becomes 0.8 0.4 0.
    const std::string plain = "/setcmykcolor { 3 { 4 -1 roll 1 index add 1 exch sub dup 0 lt { pop 0 } if "
                              "exch } repeat pop setrgbcolor } def";
    const struct {
        int bits, components;
        std::string entries, painter;
    } cases[] = {
        {8, 1, kGray, "\nimage\r"}, {4, 3, kRGB, "\nBI\r"}, {8, 1, Palette("DeviceRGB", 3), "\nBI\r"}};
    const auto together = [&](const std::string& job) {
        Paper plates[4], sum;
        for (int ink = 0; ink < 4; ink++)
            plates[ink] = Printed(job, "userdict /PDFPlate " + std::to_string(ink) + " put");
        // Red, green and blue come from the cyan, magenta and yellow plates, each with black
        // added. Values of 200 and 155 are inks of 55 and 100, which leave 200 + 155 - 255 = 100.
        for (size_t i = 0; i < plates[0].bytes.size(); i++)
            sum.bytes +=
                char(std::max(uint8_t(plates[i % 3].bytes[i]) + uint8_t(plates[3].bytes[i]) - 255, 0));
        return sum;
    };
    for (const auto& [bits, components, entries, painter] : cases) {
        TestPage page = ImagePage(bits, entries, Samples(bits, components));
        page.content = "0.1 0.5 0.9 0.1 k 0 0 100 50 re f 0.9 0.2 0.4 rg 0 50 50 50 re f " + page.content;
        const std::string job = Job(page, {.separations = true});
        EXPECT_HAS(job, painter);
        EXPECT_LT(together(job).DifferenceFrom(Printed(Job(page, AtLevel(1)), plain)), 0.01)
            << entries.substr(0, 40);
    }

    // The point 50, 60 lies in column 10 and row 7 of the image, where the first component is 5 +
    // 3 = 8, or 0x88. As a tint, this gives 0x88 / 0xFF of each ink of the function, such as 0x66
    // of the magenta 0xC0.
    const struct {
        TestPage page;
        std::array<int, 4> inks;
    } inked[] = {
        {ImagePage(8, kCMYK, Samples(8, 4)), {0x88, 0xFF, 0x66, 0xDD}},
        {ImagePage(4, kCMYK, Samples(4, 4)), {0x88, 0xFF, 0x66, 0xDD}},
        {ImagePage(8, kTints, Samples(8, 1)), {0, 0x66, 0x88, 0x09}},
        {ImagePage(8, "/ColorSpace [/Separation /All /DeviceCMYK 6 0 R]", Samples(8, 1)),
         {0x88, 0x88, 0x88, 0x88}},
    };
    for (const auto& [page, inks] : inked) {
        const std::string job = Job(page, {.separations = true});
        // The job must also run where no plate has been chosen.
        EXPECT_EQ(Printed(job).Pages(), 1);
        for (size_t ink = 0; ink < 4; ink++)
            EXPECT_NEAR(255 -
                            Printed(job, "userdict /PDFPlate " + std::to_string(ink) + " put").At(50, 60)[0],
                        inks[ink], 2);
    }
}

} // namespace
