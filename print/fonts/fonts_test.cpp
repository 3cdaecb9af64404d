/*
 * Prints small documents and checks the fonts in the resulting PostScript, either by searching its
 * text or by drawing it. Page and Composite build the documents, Boxes makes a TrueType program
 * with simple shapes, and ExpectAsDrawn compares the printed page with a direct drawing of the
 * same page. The last two tests call the exported functions for font downloading and font
 * information without printing a page. Several tests read installed fonts, and the object numbers
 * written in the documents depend on the order of `objects`.
 */
#include "fontengine/truetype/test_font.h"
#include "print/fonts/font_manager.h"
#include "print/test_printer.h"
#include "support/memory.h"

namespace {

// The tests need the Type 1 and OpenType fonts in the urw-base35 folders below this one.
const std::string kURW = "/usr/share/fonts/";

class Fonts : public PrinterTest {
protected:
    // Returns a page that shows `text` in a font. The font is object 5, its descriptor 6, and its program 7.
    static TestPage Page(const std::string& text, const std::string& font, const std::string& key,
                         const std::string& program, const std::string& programEntries = "") {
        // `text` stands between BT and ET. A test that has to leave the text object therefore
        // begins its text with ET and ends it with BT. Objects that a test adds later are numbered
        // from 8.
        return {
            "BT /F 24 Tf 5 70 Td " + text + " ET",
            "/Font << /F 5 0 R >>",
            {"<< /Type /Font " + font + " >>",
             "<< /Type /FontDescriptor /FontName /X /Flags 4 /FontBBox [0 0 1000 1000] " + key + " 7 0 R >>",
             TestStream(programEntries, program)}};
    }

    // The last coordinate goes from 100 to 900 and then starts again, so neighboring glyphs look
    // different. The same code in the next part of a split font is 255 glyphs away, and 255 % 9 is
    // 3, so a mix-up of parts also shows: glyph 0 reaches to 100, glyph 255 to 400.
    static std::string Boxes(int count) {
        TestFont program;
        for (int i = 0; i < count; i++) program.Add({TestFont::Box(100, 0, 700, 100 + i % 9 * 100)}, 800);
        const std::vector<uint8_t> file = program.File();
        return {file.begin(), file.end()};
    }

    // The default width of 900 differs from the 800 in the program of Boxes, so text is spaced
    // correctly only if the width comes from the document.
    static std::string Composite(const char* cmap, const std::string& more = "/CIDToGIDMap /Identity",
                                 const char* ordering = "Identity") {
        return std::string("/Subtype /Type0 /BaseFont /X /Encoding /") + cmap +
               " /DescendantFonts [<< /Type /Font /Subtype /CIDFontType2 /BaseFont /X /FontDescriptor 6 0 R "
               "/DW 900"
               " /CIDSystemInfo << /Registry (Adobe) /Ordering (" +
               ordering + ") /Supplement 0 >> " + more + " >>]";
    }

    // Prints at PostScript levels 1 and 2, since data is encoded differently for them. The
    // drawings may differ slightly, hence the limit of 0.06. The page must have at least one
    // object, because a failure message shows the first.
    void ExpectAsDrawn(const TestPage& page) {
        const Paper reference = Reference(page);
        for (const int level : {1, 2})
            EXPECT_LT(Printed(Job(page, AtLevel(level))).DifferenceFrom(reference), 0.06) << page.objects[0];
    }
};

// Covers a Type 1 program and a bare CFF program with the same font dictionary. The codes 1 to 3
// get their glyphs only through /Differences, so the text shows Aring, g, ampersand and Aring
// again.
TEST_F(Fonts, ThatAreEmbeddedShowTheirOwnGlyphs) {
    // In a PDF name, #20 is a blank and #28 an opening parenthesis. Neither can stand in a plain
    // PostScript name, so this checks how names are written.
    const std::string font =
        "/Subtype /Type1 /BaseFont /An#20odd#28name /FontDescriptor 6 0 R /FirstChar 1 /LastChar 3"
        " /Widths [900 700 800] /Encoding << /Differences [1 /Aring /g /ampersand] >>";
    const std::string openType = ReadFile(kURW + "opentype/urw-base35/Z003-MediumItalic.otf");
    // Finds the entry of the table "CFF " in the directory at the start of the OpenType file.
    // After the tag come a checksum, the offset at byte 8 and the length at byte 12, each a
    // big-endian number of four bytes.
    const size_t entry = openType.find("CFF ");
    const auto number = [&](size_t at) {
        size_t value = 0;
        for (size_t i = 0; i < 4; i++) value = value << 8 | uint8_t(openType[at + i]);
        return value;
    };
    ExpectAsDrawn(Page("<01020301> Tj", font, "/FontFile", ReadFile(kURW + "type1/urw-base35/P052-Bold.t1")));
    ExpectAsDrawn(Page("<01020301> Tj", font, "/FontFile3",
                       openType.substr(number(entry + 8), number(entry + 12)), "/Subtype /Type1C"));
}

TEST_F(Fonts, WithManyGlyphsBecomeSeveral) {
    std::string all;
    // Shows the glyphs 1 to 599, each as a two-byte code. Together they need three parts, with
    // 255, 255 and 89 glyphs, which is why three font programs are expected below.
    for (int glyph = 1; glyph < 600; glyph++) {
        char code[8];
        std::snprintf(code, sizeof code, "%04X", glyph);
        all += code;
    }
    // Text render mode 3 draws nothing, so the long text makes the job use every glyph without
    // covering the visible text.
    const std::string hidden = "3 Tr <" + all + "> Tj 0 Tr 0 0 Td 28 TL ";
    // The codes 0020 have two bytes, so the word spacing of 9 must not widen them, although their
    // value is that of a space. The strings also change parts in the middle: 0005 is in the first
    // part, 0101 in the second and 0250 in the third. The operators ' and " show text too, and
    // have to be converted like Tj and TJ.
    const TestPage page =
        Page(hidden + "9 Tw [<00020020> -200 <02500005>] TJ <0101012000030100> ' 0 3 <00080251> \"",
             Composite("Identity-H"), "/FontFile2", Boxes(600));
    ExpectAsDrawn(page);
    EXPECT_EQ(Count(Job(page), "eexec"), 3);
    // In vertical writing the number in TJ moves the text along the y axis: 300 at 24 points is
    // 7.2 units downward.
    ExpectAsDrawn(
        Page("45 25 Td 2 Tc [<00020008> 300 <0005>] TJ", Composite("Identity-V"), "/FontFile2", Boxes(9)));
}

TEST_F(Fonts, ThatAreCompositeServeFormsWithoutAFontOfTheirOwn) {
    // The page sets the font before it calls the form. The form has no Tf and empty resources, so
    // its codes can be converted only with the font that it inherits from the page.
    TestPage page = Page("ET /X Do BT", Composite("Identity-H"), "/FontFile2", Boxes(9));
    page.resources += " /XObject << /X 8 0 R >>";
    page.objects.push_back(
        TestStream("/Subtype /Form /BBox [0 0 100 100] /Resources << >>", "BT 5 20 Td <00080002> Tj ET"));
    ExpectAsDrawn(page);
}

TEST_F(Fonts, ThatAFormTakesFromSeveralCallersAreAllSent) {
    // The form 11 uses /F but has no resources, so its font depends on the caller: object 5
    // through the form 9, and object 8 through the form 10. Both fonts have to be sent, though the
    // text that uses them is the same.
    TestPage page =
        Page("ET /A Do 1 0 0 1 50 0 cm /B Do BT", Composite("Identity-H"), "/FontFile2", Boxes(9));
    const auto caller = [](const char* font) {
        return TestStream(std::string("/Subtype /Form /BBox [0 0 100 100] /Resources << /Font << /F ") +
                              font + " >> /XObject << /X 11 0 R >> >>",
                          "/X Do");
    };
    page.resources += " /XObject << /A 9 0 R /B 10 0 R >>";
    page.objects.insert(
        page.objects.end(),
        {"<< /Type /Font " + Composite("Identity-H") + " >>", caller("5 0 R"), caller("8 0 R"),
         TestStream("/Subtype /Form /BBox [0 0 100 100]", "BT /F 24 Tf 5 20 Td <0008> Tj ET")});
    const Paper paper = Printed(Job(page));
    // The text starts at x = 5, so x = 15 is inside the first box. The second call is moved by 50,
    // which puts the same place at x = 65. The value 0 is black.
    EXPECT_EQ(paper.At(15, 25)[0], 0);
    EXPECT_EQ(paper.At(65, 25)[0], 0);
}

// /A and /C have the same encoding, while /B and /D each have another. Three font programs are
// therefore expected for four fonts.
TEST_F(Fonts, OfOneNameAreSentOnceIfTheyAreAlikeAndElseApart) {
    const auto font = [](const char* glyph) {
        return std::string(
                   "<< /Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats /Encoding << /Differences [65 /") +
               glyph + "] >> >>";
    };
    const TestPage page = {"BT 5 40 Td /A 24 Tf (A) Tj /B 24 Tf (A) Tj /C 24 Tf (A) Tj /D 24 Tf (A) Tj ET",
                           "/Font << /A " + font("a73") + " /B " + font("a35") + " /C " + font("a73") +
                               " /D " + font("a110") + " >>"};
    const PDDocPtr doc(Open(TextOf(page)));
    const std::string job = TestClient(doc.get()).Print();
    EXPECT_EQ(Count(job, "eexec"), 3);
    EXPECT_LT(Printed(job).DifferenceFrom(Reference(page)), 0.06);
    // Prints the same open document with a new client. The jobs must be equal to the byte, so
    // nothing that the first job leaves in the document's fonts may change the second.
    EXPECT_TRUE(TestClient(doc.get()).Print() == job) << "the next job is the same";
}

// The program has a valid first line and then the operator quit, which would end the interpreter
// if it reached the printer. The text must still appear, in a substitute font, and the document
// must record the error.
TEST_F(Fonts, ThatAreDamagedAreReportedAndSubstituted) {
    const PDDocPtr doc(Open(TextOf(Page(
        "(Hello) Tj", "/Subtype /Type1 /BaseFont /Broken /Encoding /WinAnsiEncoding /FontDescriptor 6 0 R",
        "/FontFile", "%!PS-AdobeFont-1.0\nquit\ncurrentfile eexec nothing"))));
    const Paper paper = Printed(TestClient(doc.get()).Print());
    // Counts black bytes, which shows that the text was drawn without depending on the shapes of
    // the substitute.
    EXPECT_GT(std::ranges::count(paper.bytes, '\0'), 500);
    RTErrorCode error = 0;
    PDDocGetNthError(doc.get(), 0, &error, nullptr, 0);
    EXPECT_EQ(error, kErrorEmbeddedFont);
}

// No font program may be sent, because Times-Bold is in the printer. The number before TZ depends
// on the base encoding: 1 for WinAnsi, 0 for MacRoman and -1 for none. With /Differences, the
// names are written out after their first code. The name uni00D0 becomes Eth, while uni2227 stays
// as it is.
TEST_F(Fonts, OfThePrinterAreOnlyEncoded) {
    const struct {
        const char *encoding, *written;
    } cases[] = {
        {"/Encoding /WinAnsiEncoding", "[/N5/Times-Bold 1 TZ"},
        {"/Encoding /MacRomanEncoding", "[/N5/Times-Bold 0 TZ"},
        {"", "[/N5/Times-Bold -1 TZ"},
        {"/Encoding << /Differences [1 /uni00D0] >>",
         "[ 1 /Eth 32 /space/exclam/quotedbl/numbersign/dollar\r\n"},
        {"/Encoding << /Differences [1 /uni2227] >>",
         "[ 1 /uni2227 32 /space/exclam/quotedbl/numbersign/dollar\r\n"},
    };
    for (const auto& [encoding, written] : cases) {
        // The byte 341 (octal) is aacute in WinAnsi, periodcentered in MacRoman and AE in the
        // standard encoding, so a wrong encoding changes the picture. The code 1 matters only in
        // the cases with /Differences.
        const TestPage page = {
            "BT /F 24 Tf 5 70 Td (a'\\341\\001) Tj ET",
            "/Font << /F 5 0 R >>",
            {std::string("<< /Type /Font /Subtype /Type1 /BaseFont /Times-Bold ") + encoding + " >>"}};
        EXPECT_HAS(Job(page), written);
        EXPECT_LACKS(Job(page), "eexec");
        ExpectAsDrawn(page);
    }
}

// Codes are translated to the encoding of the system, but looked up in that of the printer's font. The two
// agree on the letters of this test.
TEST_F(Fonts, CanBeTranslatedByCodes) {
    const TestPage page = {"BT /F 24 Tf 5 70 Td (ab) Tj ET",
                           "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier /Encoding << "
                           "/Differences [97 /W /i] >> >> >>"};
    // The codes of a and b have to come out as W and i. The callback forces this way of encoding,
    // whatever the font would otherwise get.
    const PDDocPtr doc(Open(TextOf(page)));
    TestClient client(doc.get());
    client.encodingKind = [](PDFont*, PDPrintClient*) { return kEncodingTranslated; };
    EXPECT_HAS(client.Print(), "/Courier -2 TZ");
    EXPECT_LT(Printed(client.text).DifferenceFrom(Reference(page)), 0.06);
}

// Only the extended Japanese font has the second character.
TEST_F(Fonts, OfAJapanesePrinterGetShiftJIS) {
    // The ordering Japan1 together with Identity-H is what makes NeedsShiftJIS true. The key
    // /Unused leaves the descriptor without a font program, and kFontsNowhere keeps the job from
    // sending the font.
    const std::string job = Job(Page("<034B 1DD1> Tj", Composite("Identity-H", "", "Japan1"), "/Unused", ""),
                                {.cidFonts = kFontsNowhere});
    EXPECT_HAS(job, "/N5 (X-83pv-RKSJ-H) /83pv-RKSJ-H [ (X) ] [ /Serif ] TZzero");
    EXPECT_HAS(job, "/N5QJ3 (X-Ext-RKSJ-H) /Ext-RKSJ-H");
    // The first character is in part 0 and the second in part 3, so the text is divided, the
    // extended font is selected for one string, and the plain one is selected again afterwards.
    EXPECT_HAS(job, "(\x82\xA0)Tj\r\n/N5QJ3 24 Tf (\x88\xA0)Tj\r\n/N5 24 Tf");
    // Makes composefont fail with an error. The job must catch it and still print its page.
    EXPECT_EQ(Printed(job, "/composefont { unknown } def").Pages(), 1) << "also without such fonts";
}

// The font is used only inside a form, so the search for shown glyphs has to follow the page into
// its forms. Both glyph names lead to the same procedure, so a missing /other shows that glyphs
// are chosen by the codes shown.
TEST_F(Fonts, OfType3HaveTheGlyphsThatAreShown) {
    const TestPage page = {
        "/A Do",
        "/XObject << /A 7 0 R >>",
        {"<< /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /FirstChar 97 "
         "/LastChar 98"
         " /Widths [1 1] /Encoding << /Differences [97 /shown /other] >> /CharProcs << /shown 6 0 R /other 6 "
         "0 R >> >>",
         TestStream("", "1 0 0 0 1 1 d1 0 0 1 1 re f"),
         TestStream("/Subtype /Form /BBox [0 0 99 99] /Resources << /Font << /T 5 0 R >> >>",
                    "BT /T 50 Tf (a) Tj ET")}};
    for (const int16_t placement : {kFontsInSetup, kFontsInPages}) {
        const std::string job = Job(page, {.type3Fonts = placement});
        // In the setup, the glyph must be defined before the first page comment, and otherwise
        // after it.
        EXPECT_EQ(job.find("/shown {") < job.find("%%Page:"), placement == kFontsInSetup);
        EXPECT_LACKS(job, "/other");
        // The glyph is a square of one unit, so at 50 points it covers 0 to 50 in both directions,
        // and (25, 25) is its middle.
        EXPECT_EQ(Printed(job).At(25, 25)[0], 0);
    }
}

// Code 63 has neither a name nor a glyph, code 64 has no glyph, and the codes 65 and 66 share a glyph.
TEST_F(Fonts, OfType3MoveTheTextByTheWidthOfEachCode) {
    // The shared procedure declares a width of 1.2, but the code 66 has the width 2 in /Widths. At
    // 13 points, B must move the text by 26 units, not 15.6. The codes 63 and 64 draw nothing and
    // still move it, by 5.2 and 9.1.
    ExpectAsDrawn(
        {"BT /T 13 Tf 5 40 Td (A?A@BA) Tj ET",
         "/Font << /T 5 0 R >>",
         {"<< /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /FirstChar 63"
          " /LastChar 66 /Widths [.4 .7 1.2 2] /Encoding << /Differences [64 /.notdef /a /a] >>"
          " /CharProcs << /a 6 0 R >> >>",
          TestStream("", "1.2 0 0 0 1 1 d1 0 0 1 1 re f")}});
}

TEST_F(Fonts, CanBeSentAsTheDocumentHasThem) {
    TestPage page = Page("(abg) Tj /G 24 Tf 0 -40 Td (abg) Tj",
                         "/Subtype /Type1 /BaseFont /P052-Bold /FontDescriptor 6 0 R", "/FontFile",
                         ReadFile(kURW + "type1/urw-base35/P052-Bold.t1"));
    std::string namesake = ReadFile(kURW + "type1/urw-base35/C059-Bold.t1");
    // Gives a second, different font the name of the first. The new name is as long as the old
    // one, ten characters with the slash. The two lines of text look right only if the printer
    // keeps both programs apart.
    namesake.replace(namesake.find("/C059-Bold"), 10, "/P052-Bold");
    page.resources = "/Font << /F 5 0 R /G 8 0 R >>";
    page.objects.insert(page.objects.end(),
                        {"<< /Type /Font /Subtype /Type1 /BaseFont /P052-Bold /FontDescriptor 9 0 R >>",
                         "<< /Type /FontDescriptor /FontName /X /Flags 4 /FontFile 10 0 R >>",
                         TestStream("", namesake)});
    const PDDocPtr doc(Open(TextOf(page)));
    // The program has to survive both forms of data, as text and as binary.
    for (const bool binary : {false, true}) {
        TestClient client(doc.get(), {.binaryData = binary, .useFontNames = true});
        client.downloadFont = [](RTStm* stm, PDFont* font, PDPrintClient* self) {
            EXPECT_TRUE(PDPrintEmitEmbeddedType1Font(stm, font, self));
        };
        EXPECT_HAS(client.Print(), "URW");
        EXPECT_LT(Printed(client.text).DifferenceFrom(Reference(page)), 0.06);
    }
}

TEST_F(Fonts, AreSentOnceForAJobUnlessThatFails) {
    const PDDocPtr doc(Open(TextOf({""})));
    PDDocFonts* fonts = PDDocGetFonts(doc.get());
    PDFont* font = PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, {}, atom::Courier));
    // Static, because the write procedure is a plain function pointer, and a lambda that captures
    // variables does not convert to one.
    static int64_t sent, room;
    const WFOutputTarget target = {
        [](void*, int32_t length, RTWord) { return (sent += length) <= room ? length : 0; }, 0};
    const auto download = [&](int64_t allowed) {
        sent = 0;
        room = allowed;
        // Tells apart the two meanings of a true result: "sent" if data arrived, and "there" if
        // the font was skipped.
        return WFDownloadPostScriptFont(font, 0) ? sent > 0 ? "sent" : "there" : "failed";
    };
    ASSERT_TRUE(WFBeginFontDownloading(&target, 0));
    // The limit of 3000 bytes makes the download fail. The next call must send the font again, so
    // a failed font may not be noted as downloaded.
    EXPECT_STREQ(download(3000), "failed");
    EXPECT_STREQ(download(INT32_MAX), "sent");
    EXPECT_STREQ(download(INT32_MAX), "there");
    EXPECT_TRUE(WFHasFontBeenDownloaded("cOURIER"));
    WFClearDownloadedFontList();
    EXPECT_STREQ(download(INT32_MAX), "sent");
    WFClearDownloadedFontList();
    // The list of downloaded fonts is empty at this point, so only the ban on this font can
    // explain that nothing is sent. The ban is given in lower case and still has to match.
    WFDontDownloadPSFont("courier");
    EXPECT_STREQ(download(INT32_MAX), "there");
    WFEndFontDownloading();
}

TEST_F(Fonts, AreDescribedToTheApplication) {
    const PDDocPtr doc(Open(TextOf({""})));
    PDDocFonts* fonts = PDDocGetFonts(doc.get());
    PDFont* font = PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, {}, atom::Times_BoldItalic));
    char name[kPlatformFontNameSize];
    uint32_t style = 0;
    // Reading the characteristics must not choose a font program by itself. They are available
    // only after PDFontGetRef.
    EXPECT_FALSE(WFGetXOVFontCharacteristics(font, name, &style));
    PDFontGetRef(font);
    EXPECT_TRUE(WFGetXOVFontCharacteristics(font, name, &style));
    EXPECT_STREQ(name, "NimbusRoman-BoldItalic");
    EXPECT_EQ(style, kFaceItalic | kFaceBold);
    WFResetPDDocWithFontTable(doc.get());
    EXPECT_FALSE(PDFontHaveRef(font));
    // The returned path belongs to the caller, and RTBlock frees it.
    EXPECT_STREQ(RTBlock<char>(WFGetPrivateProfilePath("A.INI")).get(), "C:\\OS2\\A.INI");
}

} // namespace
