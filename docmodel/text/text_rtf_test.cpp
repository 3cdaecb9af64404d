/*
 * Checks the exact RTF that is written, either for runs passed in directly or for a page that is
 * built, selected and enumerated. Each test works on the one context of its fixture, which is
 * begun, filled with runs and read back, as bare runs or as a complete document. Beginning again
 * ends the previous context first, so a test can make several documents. The destructor also sets
 * the code page back, because a test may have changed it.
 */
#include "docmodel/text/test_selection.h"
#include "docmodel/text/text_rtf.h"
#include "fonts/pdfont.h"
#include "platform/control/text/code_page.h"

namespace {

class TextRTF : public SelectionTest {
protected:
    ~TextRTF() override {
        PDTextSelectCopyRTFEnd(&rtf);
        platform::SetCodePage(850);
    }

    void Begin(PDTextSelect* selection = nullptr) {
        PDTextSelectCopyRTFEnd(&rtf);
        PDTextSelectCopyRTFBegin(&rtf, selection);
        rtf.charSetName = "ansi";
        // Derives the style from the end of the font's name: 3 is bold and italic, 2 is bold
        // alone.
        rtf.fontInfoProc = [](PDFont* font, uint8_t* style, char* buffer, int32_t size) {
            char known[100] = "None";
            if (font) PDFontGetName(font, known, sizeof known);
            const std::string_view name = known;
            if (style) *style = name.ends_with("BoldItalic") ? 3 : name.ends_with("Bold") ? 2 : 0;
            return int32_t(name.copy(buffer, size_t(size)));
        };
    }
    bool Collect(const std::string& text, double size = 10, const PDStyleColor& color = {}) {
        // Passes no font, so the callback supplies the name None and the family is nil.
        return PDTextSelectCopyRTFCollect(&rtf, nullptr, DoubleToFixed(size), &color, text.data(),
                                          int32_t(text.size()));
    }
    std::string Collected() const { return {rtf.text, size_t(rtf.length)}; }
    std::string Document() {
        PDTextSelectCopyRTFCopy(&rtf);
        return Collected();
    }

    std::string DocumentOfPage() {
        const PDTextSelectPtr selection = Select();
        Begin(selection.get());
        // The enumeration passes its client data as an RTWord, which holds the address of the
        // context here.
        const PDTextSelectEnumTextProc collect = [](RTWord data, auto... run) {
            return PDTextSelectCopyRTFCollect(reinterpret_cast<PDTextSelectRTFContext*>(data), run...);
        };
        PDTextSelectEnumText(selection.get(), collect, reinterpret_cast<RTWord>(&rtf));
        return Document();
    }

    static std::string Font(const std::string& key, const std::string& name) {
        return "/" + key + " << /Type /Font /Subtype /Type1 /BaseFont /" + name + " >> ";
    }

    PDTextSelectRTFContext rtf = {};
};

TEST_F(TextRTF, RunsThatLookAlikeShareAGroup) {
    // The run "e" has the look of the first run again, so it stands outside the groups. The '
    // operator moves to a new line, hence the \par before "f".
    OpenPages({Text("(a) Tj /B 12 Tf (b c ) Tj /C 10 Tf 1 0 0 rg (d ) Tj /F 10 Tf 0 g (e) Tj (f) '")},
              Font("B", "Times-BoldItalic") + Font("C", "Courier"));
    EXPECT_EQ(DocumentOfPage(),
              R"({\rtf1\ansi {\fonttbl\f0\fswiss Helvetica;\f1\froman Times-BoldItalic;\f2\fmodern Courier;})"
              R"({\colortbl\red0\green0\blue0;\red255\green0\blue0;})"
              R"(\pard\f0\fs20\cf0 a{\b\i\f1\fs24 b c }{\f2\cf1 d }e\par f})");

    OpenPages({Text("/B 10 Tf (ab cd) Tj")}, Font("B", "Times-Bold"));
    EXPECT_EQ(DocumentOfPage(),
              R"({\rtf1\ansi {\fonttbl\f0\froman Times-Bold;\f1 Bug Workaround;}\pard\f0\fs20 {\b ab cd}})");

    Begin();
    EXPECT_EQ(Document(), R"({\rtf1\ansi {\fonttbl}\pard\f0\fs0 })");
}

TEST_F(TextRTF, NamesOfFontsCannotBreakOut) {
    // In a PDF name, #7D, #7B and #5C are a closing brace, an opening brace and a backslash.
    OpenPages({Text("/X 10 Tf (a ) Tj /J 10 Tf (b) Tj")}, Font("X", "a#7D#7Bb#5Cc;d") + kJapaneseFont);
    const std::string document = DocumentOfPage();
    EXPECT_NE(document.find(R"( a\}\{b\\c\'3Bd;\f1\ftech \'52\'79\'75)"), document.npos) << document;
}

TEST_F(TextRTF, TextIsEscapedByCharacters) {
    const struct {
        int codePage;
        const char *text, *written;
    } cases[] = {
        {850, "{", R"(\{)"},
        {850, "a\\b}\r\n", R"(a\\b\}\par )"},
        {850, "é1ß", R"(\u233?1\u223?)"},
        {1252, "é€", R"(\u233?\u8364?)"},
        {932, "表Ａ", R"(\u-30616?\u-223?)"}, // the second byte of the first is a backslash
    };
    for (const auto& each : cases) {
        platform::SetCodePage(each.codePage);
        Begin();
        Collect(platform::FromUtf8(each.text));
        EXPECT_EQ(Collected(), each.written);
    }
}

TEST_F(TextRTF, SizesAndColors) {
    Begin();
    Collect("a", 11.75, {0, {kFixedHalf}});
    // Full black leaves nothing of white, so this run uses entry 0 of the color table.
    Collect("b", 10.5, {2, {kFixedHalf, 0, 0, kFixedOne}});
    Collect("c", 12, {2, {0, 0, kFixedHalf, 0}});
    Collect("d", 12, {1, {kFixedMax, kFixedMin, kFixedOne}});
    EXPECT_EQ(Document(), R"({\rtf1\ansi {\fonttbl\f0\fnil None;\f1 Bug Workaround;})"
                          R"({\colortbl\red0\green0\blue0;\red128\green128\blue128;)"
                          R"(\red255\green255\blue128;\red255\green0\blue255;})"
                          R"(\pard\f0\fs24\cf1 a{\fs21\cf0 b}{\cf2 c}{\cf3 d}})");
}

TEST_F(TextRTF, AFullTableRefusesTheRunAndKeepsTheRest) {
    Begin();
    std::string before;
    int32_t runs = 0;
    for (; runs < 0x10000; runs++) {
        // Copying the whole text for each run is slow, so this begins late. The comparison below
        // therefore needs a table that takes more than 10000 colors.
        if (runs > 10000) before = Collected();
        // Gives each run its own color: the high byte of the number becomes red and the low byte
        // green. Run 0x0102 has red 1 and green 2.
        if (!Collect("\x82", 30000, {1, {runs & 0xFF00, (runs & 0xFF) << 8}})) break;
    }
    ASSERT_LT(runs, 0x10000);
    EXPECT_EQ(Collected(), before);
    EXPECT_TRUE(Document().ends_with(before + "}"));
}

} // namespace
