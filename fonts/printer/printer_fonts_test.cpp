#include "fontengine/truetype/test_font.h"
#include "fonts/printer/printer_fonts.h"
#include "fonts/programs/font_program.h"
#include "fonts/test_fonts.h"

#include <cctype>
#include <fstream>
#include <iterator>

namespace {

class PrinterFonts : public FontTest {
protected:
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

TEST_F(PrinterFonts, AreTheProgramsOfTheirGlyphs) {
    std::ifstream file("/usr/share/fonts/type1/urw-base35/NimbusSans-Bold.t1", std::ios::binary);
    const std::vector<uint8_t> program{std::istreambuf_iterator<char>(file), {}};
    for (PDFont* font : {Font("/Subtype /Type1", "", atom::FontFile, program),
                         Font("/Subtype /Type1 /BaseFont /Arial,Bold")}) {
        const std::string text = Download(font, 1);
        EXPECT_STREQ(request.name, "NimbusSans-Bold");
        EXPECT_TRUE(std::all_of(text.begin(), text.end(), [](char c) { return c >= '\n' && c <= '~'; }));
        const FSProgramPtr sent = Open(text);
        ASSERT_TRUE(sent);
        EXPECT_EQ(sent->GlyphCount(),
                  Open({reinterpret_cast<const char*>(program.data()), program.size()})->GlyphCount());
        EXPECT_EQ(FixedRound(1000 * sent->Advance(sent->ByName("A"))), 722);
    }
}

// The strings of the array sfnts, put together, are the file again, each with one more byte.
TEST_F(PrinterFonts, CarryTrueTypeFilesInStrings) {
    TestFont program;
    const std::vector<TestFont::Contour> boxes(8, TestFont::Box(0, 0, 300, 500));
    for (int i = 0; i < 1500; i++) program.Add(boxes, 600); // more than a string can hold
    PDFont* font = Font("/Subtype /TrueType /Encoding << /Differences [3 /odd#20name] >>", "/Flags 4",
                        atom::FontFile2, program.File());
    const std::string text = Download(font, 1);
    EXPECT_STREQ(request.name, "Given");
    EXPECT_NE(text.find("dup 3 (odd name) cvn"), text.npos) << "nothing of a document's gets loose";
    std::string file, digits;
    int strings = 0;
    for (size_t at = text.find("/sfnts"); at < text.size(); at++) {
        const char c = text[at];
        if (c == '<') digits.clear();
        if (std::isalnum(uint8_t(c))) digits += c;
        if (c != '>') continue;
        EXPECT_LE(digits.size(), 2 * 65535u);
        for (size_t i = 0; i + 2 < digits.size(); i += 2)
            file += char(std::stoi(digits.substr(i, 2), nullptr, 16));
        strings++;
    }
    EXPECT_GT(strings, 1);
    const FSProgramPtr sent = Open(file);
    ASSERT_TRUE(sent);
    EXPECT_EQ(sent->GlyphCount(), 1500);
    for (int glyph : {0, 700, 1499}) EXPECT_TRUE(sent->CanDraw(glyph));
}

TEST_F(PrinterFonts, AreNotSentWhenNobodyCanWriteThem) {
    Download(Font("/Subtype /Type3"), 4);
    Download(Font("/Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType2"
                  " /CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) >> >>]"),
             3);
}

} // namespace
