/*
 * Tests the download by reading the result back: a test font is sent into a string, the string is
 * opened as a font program, and its outlines, widths and hints are compared with those of the
 * source. Other tests search the text for things that must not reach the printer, or check the
 * result codes. Some need a Type 1 font that is installed on the system.
 */
#include "fontengine/truetype/test_font.h"
#include "fonts/printer/printer_fonts.h"
#include "fonts/programs/font_program.h"
#include "fonts/test_fonts.h"

#include <fstream>
#include <iterator>
#include <set>

namespace {

class PrinterFonts : public FontTest {
protected:
    // Returns the text that was sent, and checks the result code on the way. The stream is closed
    // before the return, so that bytes it may still hold arrive in `text`.
    std::string Download(PDFont* font, int32_t result) {
        std::string text;
        auto take = [](void* bytes, int32_t count, RTWord all) {
            reinterpret_cast<std::string*>(all)->append(static_cast<char*>(bytes), size_t(count));
            return count;
        };
        RTStmPtr out(RTProcStmWrOpen(take, reinterpret_cast<RTWord>(&text)));
        request = {out.get(), "Given"};
        EXPECT_EQ(VelxFSDownloadPSFont(font, &request), result);
        out.reset();
        return text;
    }
    static FSProgramPtr Open(std::string_view bytes) {
        return FSOpenFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    }

    FSDownloadRequest request;
};

std::vector<uint8_t> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Collects the end points of an outline, rounded to whole units. Because they form a set, two
// outlines match even if they start at different points. Control points of curves are not
// compared.
struct Points final : FEPathProcs {
    Points(const FSFontProgram& program, int glyph) { program.Outline(glyph, *this); }
    void MoveTo(FixedPoint to) override { all.insert({FixedRound(to.h), FixedRound(to.v)}); }
    void LineTo(FixedPoint to) override { MoveTo(to); }
    void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint to) override { MoveTo(to); }
    void Close() override {}
    std::set<std::pair<int, int>> all;
};

// Covers an embedded font and one that is not embedded, for which the installed font is expected
// to stand in. Both must give the same outlines. The text may contain no bytes above '~', so
// binary data would fail here.
TEST_F(PrinterFonts, AreTheProgramsOfTheirGlyphs) {
    const std::vector<uint8_t> program = ReadFile("/usr/share/fonts/type1/urw-base35/NimbusSans-Bold.t1");
    const FSProgramPtr original = FSOpenFontProgram(std::span(program));
    for (PDFont* font : {Font("/Subtype /Type1", "", atom::FontFile, program),
                         Font("/Subtype /Type1 /BaseFont /Arial,Bold")}) {
        const std::string text = Download(font, kDownloaded);
        EXPECT_TRUE(std::all_of(text.begin(), text.end(), [](char c) { return c >= '\n' && c <= '~'; }));
        const FSProgramPtr sent = Open(text);
        ASSERT_TRUE(sent);
        EXPECT_EQ(FixedRound(1000 * sent->Advance(sent->ByCode('A'))), 722);
        EXPECT_GT(sent->Rec().dicts[0].masters[0].stdVW, 0) << "with its hints";
        for (int code = '!'; code <= '~'; code++)
            EXPECT_EQ(Points(*sent, sent->ByCode(code)).all, Points(*original, original->ByCode(code)).all)
                << code;
    }
}

TEST_F(PrinterFonts, HaveTheOutlinesOfTrueTypeGlyphsAndTheWidthsOfTheDocument) {
    TestFont program;
    // Each box has its own width, so equal points prove that the right glyph was sent. Of the 1500
    // glyphs, at most 256 and .notdef may remain.
    for (int i = 0; i < 1500; i++) program.Add({TestFont::Box(0, 0, 300 + i, 500)}, 600);
    // The width has a fraction to show that it is not rounded, and the glyph name contains a
    // space, so it cannot be written as a plain name.
    PDFont* font = Font("/Subtype /TrueType /FirstChar 3 /LastChar 3 /Widths [437.5]"
                        " /Encoding << /Differences [3 /odd#20name] >>",
                        "/Flags 4", atom::FontFile2, program.File());
    const std::string text = Download(font, kDownloaded);
    EXPECT_EQ(text.find("odd name"), text.npos) << "nothing of a document's gets loose";
    const FSProgramPtr sent = Open(text),
                       original = FSOpenFontProgram(std::span<const uint8_t>(program.File()));
    ASSERT_TRUE(sent);
    EXPECT_LE(sent->GlyphCount(), 257);
    EXPECT_EQ(Points(*sent, sent->ByCode(3)).all, Points(*original, 3).all);
    EXPECT_NEAR(FixedToDouble(sent->Advance(sent->ByCode(3))), 0.4375, 0.0001);
}

TEST_F(PrinterFonts, RunNothingOfAnEmbeddedProgram) {
    std::vector<uint8_t> program = ReadFile("/usr/share/fonts/type1/urw-base35/NimbusSans-Bold.t1");
    const std::string_view code = "(startjob) pop\n";
    // The extra code goes after the first line, so that the program still begins with its usual
    // header.
    program.insert(std::find(program.begin(), program.end(), '\n') + 1, code.begin(), code.end());
    EXPECT_EQ(Download(Font("/Subtype /Type1", "", atom::FontFile, program), kDownloaded).find("startjob"),
              std::string::npos);
}

// The results are given as numbers, which also fixes the values of kDownloadFailed and
// kDownloadNoServer.
TEST_F(PrinterFonts, AreNotSentWhenNobodyCanWriteThem) {
    Download(Font("/Subtype /Type3"), 4);
    Download(Font("/Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType2"
                  " /CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) >> >>]"),
             3);
}

} // namespace
