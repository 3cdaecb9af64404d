#include "docmodel/drawing/page_contents.h"
#include "docmodel/words/test_words.h"
#include "objects/containers.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace {

FixedRect BoxOf(const PDWord* word, int32_t n) {
    FixedRect box = {};
    EXPECT_TRUE(PDWordGetNthBBox(word, n, &box));
    return box;
}

} // namespace

TEST_F(WordsTest, CutsTextIntoWords) {
    const struct {
        const char* content;
        const char* words;
    } cases[] = {
        {"(Two  words ) Tj", "Two|words"},
        {"(costs 3.14 or 1,000. Yes) Tj", "costs|3.14|or|1,000.|Yes"},
        {"(see-saw \\(so\\) don't) Tj", "see-|saw|(|so)|don't"},
        // These letters are 5.56 points wide: gaps of 1 and 2 points.
        {"[(ho) -100 (pe)] TJ", "hope"},
        {"[(ho) -200 (pe)] TJ", "ho|pe"},
        // Wide and narrow letters that are placed one by one, after the gap of a table.
        {"[(1) -9000 (I) 0 (f) -300 (s) 0 (o)] TJ", "1|If|so"},
        // The limit is a quarter of the average advance before the gap.
        {"/F 20 Tf [(iii) -80 (lll)] TJ", "iii|lll"},
        {"/F 20 Tf [(WWW) -180 (MMM)] TJ", "WWWMMM"},
        // In typeset text, a string can be a single wide letter, and gaps can separate words without blanks.
        {"/F 20 Tf [(fro) 0 (m) -190 (the)] TJ", "from|the"},
        {"(T) Tj -2 Ts 4.5 0 Td (E) Tj 0 Ts 5.4 0 Td (X) Tj", "TEX"},
        {"(3) Tj (.1) Tj (4) Tj", "3.14"},
        {"(late) Tj 60 0 Td (r) Tj -90 0 Td (early) Tj", "late|r|early"},
        // The second line is another word, wherever it begins.
        {"(one) Tj T* (two) Tj 16 -12 Td (three) Tj", "one|two|three"},
        // Letters with spacing between them, and spacing that serves as a space.
        {"2 Tc (SPREAD) Tj", "SPREAD"},
        {"(m) Tj 2.8 Tc (ya) Tj 0 Tc 21.69 0 Td (rm) Tj", "my|arm"},
        {"6 Tc (abcd) Tj", "a|b|c|d"},
        {"99 Tw [(in the) -280 (middle of)] TJ", "in|the|middle|of"},
        {"-2.5 Tc (so me) Tj", "some"}, // the space has hardly any width
        {"(note) Tj 4 Ts /F 6 Tf (2) Tj 0 Ts /F 10 Tf ( H) Tj -1 Ts /F 7 Tf (2) Tj 0 Ts /F 10 Tf (O) Tj",
         "note|2|H2O"},
        {"(V) Tj -4 Ts /F 7 Tf (CC) Tj 0 Ts /F 10 Tf ( of) Tj 4 Ts /F 7 Tf (1) Tj 0 Ts /F 10 Tf (all) Tj",
         "VCC|of|1|all"},
        {"(H) Tj -4 Ts /F 7 Tf (2) Tj 0 Ts /F 10 Tf (O. 10) Tj -4 Ts /F 7 Tf (2) Tj 0 Ts /F 10 Tf (5) Tj",
         "H2O.|10|2|5"},
        {"-130 0 Td (out) Tj 130 0 Td (in) Tj", "in"},
    };
    for (const auto& each : cases) {
        OpenPages({Text(each.content)});
        EXPECT_EQ(Words(), each.words) << each.content;
    }
}

TEST_F(WordsTest, ReadsGlyphsThatAreMoreOrLessThanALetter) {
    const char* fonts =
        "/G << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /Differences "
        "[65 /fi /AE /acute /eacute /Scaron /alpha /a71 /dotlessi /oneoldstyle /OEsmall /bullet] >> >>";
    OpenPages({"BT /G 10 Tf 100 300 Td (AndB D E F G) Tj ET"}, fonts);
    Acquire();
    ASSERT_EQ(count, 5);
    EXPECT_EQ(TextOf(first), "findAE");
    EXPECT_EQ(PDWordGetCharDelta(first), -2);
    EXPECT_TRUE(PDWordGetAttr(first) & kWordLigature);
    EXPECT_EQ(platform::ToUtf8(TextOf(PDWordFinderGetNthWord(finder, 1))), "é");
    EXPECT_EQ(TextOf(PDWordFinderGetNthWord(finder, 2)), "S"); // the encoding has no S with this accent
    char32_t unicode[2];
    EXPECT_EQ(PDWordGetUnicode(PDWordFinderGetNthWord(finder, 2), unicode, 2), 1);
    EXPECT_EQ(unicode[0], U'Š');
    EXPECT_EQ(PDWordGetAttr(PDWordFinderGetNthWord(finder, 3)) & (kWordUnknown | kWordBeginsWithPunctuation),
              kWordUnknown);
    EXPECT_EQ(TextOf(PDWordFinderGetNthWord(finder, 4)), "G"); // the glyph a71 is named after its code
    Release();

    // An accent is shown before its letter, in the same place.
    OpenPages({"BT /G 10 Tf 100 300 Td (Caf) Tj ET BT /G 10 Tf 100 300 Td (C) Tj /F 10 Tf 0 0 Td (e) Tj ET"},
              fonts);
    EXPECT_EQ(platform::ToUtf8(Words()), "´af|é");
    // With an accent, an i without a dot becomes an accented i.
    OpenPages({"BT /G 10 Tf 100 300 Td (C) Tj 0 0 Td (H) Tj ET"}, fonts);
    EXPECT_EQ(platform::ToUtf8(Words()), "í");
    OpenPages({"BT /G 10 Tf 100 300 Td (IIIJ1K1) Tj ET"}, fonts);
    EXPECT_EQ(platform::ToUtf8(Words()), "111OE1·|1"); // a bullet is no decimal point
    // The accent belongs to the next letter, but is the end of the string before it.
    OpenPages({Text("[(est\\264) 450 (a)] TJ")});
    EXPECT_EQ(platform::ToUtf8(Words()), "está");
}

TEST_F(WordsTest, TakesATabOrLineBreakForTheSpaceThatItStandsFor) {
    for (const char* space : {"0009", "000A", "000D", "2028"}) {
        OpenPages({"BT /G 10 Tf 100 300 Td (Two words) Tj ET"},
                  "/G << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /ToUnicode 9 0 R >>",
                  {{9, Stream("2 beginbfchar <20> <" + std::string(space) + "> <77> <" + space +
                              "0077> endbfchar")}});
        EXPECT_EQ(Words(), "Two|words") << space; // the code of the w stands for this character and a w
    }
}

TEST_F(WordsTest, TakesAnUnknownCharacterForASpaceIfItsGlyphIsBlank) {
    std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", std::ios::binary);
    const std::string program = {std::istreambuf_iterator<char>(file), {}};
    OpenPages(
        {Text("(Two) Tj /G 10 Tf <0003> Tj /F 10 Tf (words) Tj")}, // glyph 3 is blank
        "/G << /Type /Font /Subtype /Type0 /BaseFont /G /Encoding /Identity-H /DescendantFonts "
        "[<< /Type /Font /Subtype /CIDFontType2 /BaseFont /G /DW 250 /FontDescriptor << /FontFile2 9 0 R >> "
        ">>] >>",
        {{9, Stream(program)}});
    EXPECT_EQ(Words(), "Two|words");
}

TEST_F(WordsTest, ReadsBitmapFontsWhoseGlyphsAreNamedAfterCodes) {
    std::string numbered = "0";
    for (int code = 0; code < 128; code++) numbered += " /a" + std::to_string(code);
    const struct {
        std::string names;
        const char *text, *words = "cafiffi,";
    } cases[] = {
        {"12 /a12 14 /a14 44 /a44 97 /MT97 99 /a99", "(ca\\014\\016,) Tj"},
        {"28 /x1C 30 /x1E 44 /x2C 97 /x61 99 /x63", "(ca\\034\\036,) Tj"},
        {"12 /AC 14 /AE 44 /B8 97 /CP 99 /CR", "(ca\\014\\016,) Tj"}, // two are also names of characters
        {"12 /#230C 14 /#230E 44 /, 97 /a 99 /c", "(ca\\014\\016,) Tj"},
        // These glyphs have new codes, but are still named after their original ones.
        {"1 /12 /14 /44 /97 /99", "(\\005\\004\\001\\002\\003) Tj"},
        {"1 /AC /AE /B8 /CP /CR", "(\\005\\004\\001\\002\\003) Tj"},
        {"1 /#0C /#0E /, /a /c", "(\\005\\004\\001\\002\\003) Tj"},
        {"0 /3 /1 /2", "(\\001\\002\\000) Tj", "123"}, // the names are digits, not codes
        // These fonts must not be mistaken for those of formulas. They look similar, because fonts for
        // headings often have no punctuation except a colon, and fonts for page numbers have no letters.
        {"28 /a28 58 /a58 97 /a97 111 /a111", "(a\\034o:a) Tj", "afio:|a"},
        {"21 /a21 49 /a49 /a50", "(1\\0252) Tj", "1?2"},
        {"28 /a28 58 /a58 97 /a97 228 /a228", "(\\344\\034a:a) Tj", "äfia:|a"},
        // Fonts for formulas have their own codes for punctuation. Those without letters have only symbols.
        {"14 /a14 58 /a58 /a59 97 /a97", "(a;a:a\\016) Tj", "a,|a.|a?"},
        {"0 /a0 50 /a50", "(2\\000) Tj", "??"},
        // Typesetters have their own codes for quotation marks, dashes and accents.
        {"12 /a12 34 /a34 44 /a44 92 /a92 97 /a97 123 /a123 127 /a127", "(\\\\a\\042{\\177) Tj",
         "\"|a\"|-|¨"},
        {"4 /a4 16 /a16 /a17 21 /a21 28 /a28 44 /a44 97 /a97", "(\\020a\\021\\025\\004) Tj", "\"|a\"|-|¨"},
        {"14 /a14 28 /a28 44 /a44 97 /a97 228 /a228 255 /a255", "(a\\034\\344\\377) Tj", "afiäß"},
        // Code 167 is ğ, which is read as g, because code page 850 has no ğ.
        {"97 /a97 167 /a167 223 /a223 255 /a255", "(a\\247\\337\\377) Tj", "agßß"},
        // If glyphs are numbered in the order of their use, their codes do not tell the characters.
        {numbered, "(a\\014) Tj", "a?"},
    };
    for (const auto& each : cases) {
        std::istringstream words(each.names);
        std::string glyphs;
        for (std::string word; words >> word;)
            if (word[0] == '/') glyphs += word + " 5 0 R ";
        const std::string font =
            "/B << /Type /Font /Subtype /Type3 /FontMatrix [.01 0 0 .01 0 0] /FontBBox [0 0 50 50] "
            "/FirstChar 0 /LastChar 0 /Widths [0] /CharProcs << " +
            glyphs + ">> /Encoding << /BaseEncoding /WinAnsiEncoding /Differences [" + each.names + "] >> >>";
        OpenPages({"BT /B 10 Tf 100 300 Td " + std::string(each.text) + " ET"}, font.c_str(),
                  {{5, Stream("50 0 d0")}});
        EXPECT_EQ(platform::ToUtf8(Words()), each.words) << each.names;
    }
}

TEST_F(WordsTest, MeasuresBitmapFontsThatCountInPixels) {
    // None of these font boxes tells where the glyphs are. The last one has the size of a glyph.
    for (const char* noBox : {"[0 0 0 0]", "[0 0 1000 1000]", "[0 0 40 80]"}) {
        const std::string font =
            "/B << /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 1 0 0] /FontBBox " + std::string(noBox) +
            " /FirstChar 97 /LastChar 98 /Widths [50 50] /Encoding << /Differences [97 /a /b] >> "
            "/CharProcs << /a 5 0 R /b 6 0 R >> >>";
        // The b is a root sign that reaches 20 points below its line.
        OpenPages({"BT /B 1 Tf .1 0 0 -.1 100 300 Tm [(a) -3000 (a) -30000 (a)] TJ 0 1000 Td (b) Tj "
                   "0 1000 Td (a) Tj ET"},
                  font.c_str(),
                  {{5, Stream("50 0 0 -80 40 0 d1 0 -80 40 80 re f")},
                   {6, Stream("50 0 0 0 40 200 d1 0 0 40 200 re f")}});
        EXPECT_EQ(Words(), "aa|a|b|a");
        Acquire();
        EXPECT_NEAR(FixedToDouble(BoxOf(first, 0).top), 308, .2);
        EXPECT_NEAR(FixedToDouble(BoxOf(first, 0).bottom), 300, 1.5);
        EXPECT_GT(BoxOf(sorted[3], 0).bottom, IntToFixed(92));
        Release();
    }
}

TEST_F(WordsTest, JoinsAWordThatIsBrokenAtTheEndOfALine) {
    OpenPages({Text("(an exam-) Tj T* (ple here) Tj")});
    Acquire();
    ASSERT_EQ(count, 3);
    const PDWord* word = PDWordFinderGetNthWord(finder, 1);
    EXPECT_EQ(TextOf(word), "exam-ple");
    ASSERT_EQ(PDWordGetNumBBox(word), 2);
    // "an " is 13.9 points wide, "exam-" 27.78, "ple" 13.34.
    EXPECT_NEAR(FixedToDouble(BoxOf(word, 0).left), 113.9, 0.02);
    EXPECT_NEAR(FixedToDouble(BoxOf(word, 0).right), 141.68, 0.02);
    EXPECT_NEAR(FixedToDouble(BoxOf(word, 1).left), 100, 0.02);
    EXPECT_NEAR(FixedToDouble(BoxOf(word, 1).right), 113.34, 0.02);
    EXPECT_LT(BoxOf(word, 1).bottom, BoxOf(word, 0).bottom);
    Release();

    // A page number between hyphens is not a broken word. No word continues on a line above.
    OpenPages({Text("(- 2 -) Tj T* (next) Tj 0 50 Td (col-) Tj 0 20 Td (umn) Tj")});
    EXPECT_EQ(Words(), "-|2|-|next|col-|umn");

    // The pieces into which a typesetter has cut a word are joined by their places. "pie" is 13.34 points
    // wide.
    const Objects info = {{9, "<< /Creator (groff 1.2) >>"}};
    OpenPages({Text("(pieces) Tj 0 -12 Td (ple) Tj 0 12 Td 40 0 Td (exam-) Tj")}, "", info,
              "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "pieces|ple|exam-");
    OpenPages({Text("(pie) Tj 60 0 Td (end) Tj -46.66 0 Td /F 9 Tf (ces) Tj")}, "", info,
              "/Root 1 0 R /Info 9 0 R");
    Acquire();
    ASSERT_EQ(count, 2);
    EXPECT_EQ(TextOf(sorted[0]), "pieces");
    EXPECT_EQ(TextOf(sorted[1]), "end");
    EXPECT_NEAR(FixedToDouble(BoxOf(sorted[0], 0).left), 100, 0.02);
    EXPECT_NEAR(FixedToDouble(BoxOf(sorted[0], 0).right), 127.35, 0.02);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[0], 2), 2);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[0], 3), 6); // behind the word "end" in the content
    EXPECT_EQ(PDStyleGetFontSize(PDWordGetNthCharStyle(finder, sorted[0], 3)), IntToFixed(9));
    Release();
    // The gap between "one" and "two" is only 0.98 points wide, but separates them, because the content has a
    // space there. The words "two" and "three" are joined, because there is no space between them.
    OpenPages({Text("-1.8 Tw (one two) Tj 70 0 Td (end) Tj -36.78 0 Td (three) Tj")}, "", info,
              "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "one|end|twothree");
    // If there are two columns, the last word of a line is that in the right one.
    OpenPages({Text("(the sea) Tj 100 0 Td (is thr-) Tj -100 -12 Td (ple here) Tj 100 0 Td (ee) Tj")}, "",
              info, "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "the|sea|is|thr-|ple|here|ee");
    // The two copies of a word that is printed twice to look bold are not joined. Pieces are not joined,
    // either, if the word would become too long.
    OpenPages({Text("(bold) Tj .3 0 Td (bold) Tj")}, "", info, "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "bold|bold");
    OpenPages({Text("/F 1 Tf (a " + std::string(200, 'i') + "-) Tj T* (" + std::string(100, 'l') + ") Tj")},
              "", info, "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "a|" + std::string(200, 'i') + "-|" + std::string(100, 'l'));
    OpenPages({Text("(the exam-) Tj T* (ple) Tj")}, "", info, "/Root 1 0 R /Info 9 0 R");
    Acquire();
    ASSERT_EQ(count, 2);
    EXPECT_EQ(TextOf(sorted[1]), "exam-ple");
    EXPECT_EQ(PDWordGetNumBBox(sorted[1]), 2);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[1], 0), 4);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[1], 5), 9);
    Release();
}

TEST_F(WordsTest, KeepsLongWordsAndFindsTheirPlaces) {
    OpenPages({Text("/F 1 Tf (" + std::string(300, 'i') + ") Tj")});
    EXPECT_EQ(Words(), std::string(255, 'i') + "|" + std::string(45, 'i'));
    OpenPages({Text("20 Tw (a b) Tj")}); // 5.56 and 2.78 points wide
    Acquire();
    EXPECT_NEAR(FixedToDouble(BoxOf(sorted[1], 0).left), 128.34, 0.02);
    Release();
    // The font's box is far larger than its letters.
    const char* font =
        "/L << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FontDescriptor << /Type "
        "/FontDescriptor /FontName /Helvetica /Flags 32 /FontBBox [-900 -2900 3000 2900] >> >>";
    OpenPages({Text("/L 10 Tf 50 0 Td (b) Tj -50 -12 Td (c) Tj 0 12 Td (a) Tj")}, font);
    EXPECT_EQ(Sorted(kOrderByPosition), "a|b|c");
}

TEST_F(WordsTest, FindsTextInAllDirections) {
    OpenPages({"BT /F 10 Tf 0 1 -1 0 50 100 Tm (up wards) Tj 0 -1 1 0 80 200 Tm (down) Tj "
               "-1 0 0 -1 200 90 Tm (over) Tj .8 .6 -.6 .8 200 200 Tm (slope) Tj 1 0 0 1 100 300 Tm (plain) "
               "Tj ET"});
    EXPECT_EQ(Sorted(kOrderByPosition), "plain|slope|up|wards|over|down");
    Acquire();
    const PDWord* up = PDWordFinderGetNthWord(finder, 0);
    EXPECT_EQ(PDWordGetAttr(up) & (kWordVertical | kWordRotated), kWordVertical);
    EXPECT_NEAR(FixedToDouble(BoxOf(up, 0).top), 111.12, 0.02);
    FixedRect box;
    ASSERT_TRUE(PDWordNormalizeNthBBox(up, 0, &box));
    EXPECT_EQ(box.left, IntToFixed(100));
    const PDWord* slope = PDWordFinderGetNthWord(finder, 4);
    EXPECT_TRUE(PDWordIsRotated(slope));
    EXPECT_EQ(PDWordGetNumBBox(slope), 0);
    FixedQuad quad;
    ASSERT_TRUE(PDWordGetNthQuad(slope, 0, &quad));
    const double width = std::hypot(FixedToDouble(quad.topRight.h - quad.topLeft.h),
                                    FixedToDouble(quad.topRight.v - quad.topLeft.v));
    EXPECT_NEAR(width, 23.9, 0.05);
    Release();
}

TEST_F(WordsTest, MakesEachIdeographAWord) {
    // Two ideographs, a word of Latin letters, and kana.
    OpenPages({"BT /J 10 Tf 100 300 Td <93FA967B 6F6E65 82A9> Tj ET"}, kJapaneseFont);
    Acquire();
    ASSERT_EQ(count, 4);
    const char32_t expected[] = {U'日', U'本', U'o', U'か'};
    for (int32_t i = 0; i < count; i++) {
        char32_t unicode[3] = {};
        PDWordGetUnicode(sorted[i], unicode, 3);
        EXPECT_EQ(unicode[0], expected[i]) << i;
    }
    EXPECT_EQ(TextOf(sorted[2]), "one");
    Release();

    platform::SetCodePage(932);
    OpenPages({"BT /J 10 Tf 100 300 Td <93FA967B> Tj ET"}, kJapaneseFont);
    const std::string words = Words();
    const uint16_t attributes = PDWordGetAttr(PDWordFinderGetNthWord(finder, 0));
    platform::SetCodePage(850);
    EXPECT_EQ(words, "\x93\xFA|\x96\x7B");
    EXPECT_TRUE(attributes & kWordBeginsWithPunctuation); // this applies to all characters of two bytes
}

TEST_F(WordsTest, ReadsCloseLinesOfIdeographsAcross) {
    OpenPages({"BT /J 10 Tf 100 300 Td <93FA967B> Tj 0 -9 Td <82A982AB> Tj ET"}, kJapaneseFont);
    Acquire();
    ASSERT_EQ(count, 4);
    for (int32_t i = 0; i < count; i++) EXPECT_EQ(sorted[i], PDWordFinderGetNthWord(finder, i)) << i;
    Release();
}

TEST_F(WordsTest, OrdersBlocksOnPagesWithCompositeFonts) {
    std::string vertical = kJapaneseFont;
    vertical.replace(0, 2, "/V").replace(vertical.find("RKSJ-H"), 6, "RKSJ-V");
    // Returns lines of three ideographs from (x, y) on. Each is below the one before, or to its left in
    // vertical writing.
    auto block = [](const std::string& font, int x, int y, int lines) {
        std::string text = font + " 10 Tf 1 0 0 1 " + std::to_string(x) + " " + std::to_string(y) + " Tm ";
        while (lines-- > 0)
            text += font == "/V" ? "<93FA967B82A9> Tj -15 0 Td " : "<93FA967B82A9> Tj 0 -14 Td ";
        return text;
    };
    const struct {
        const char* layout;
        std::vector<std::string> blocks; // in the order in which they are read
        int verticalWords;
    } cases[] = {
        {"two columns", {block("/J", 50, 300, 4), block("/J", 200, 300, 4)}, 0},
        {"a heading, and paragraphs in columns",
         {block("/J", 60, 350, 1), block("/J", 50, 300, 2), block("/J", 50, 200, 2),
          block("/J", 200, 300, 3)},
         0},
        {"two tiers", {block("/V", 300, 350, 3), block("/V", 300, 200, 3)}, 18},
        {"from the right", {block("/V", 300, 350, 2), block("/V", 150, 350, 2)}, 12},
        {"a running head", {block("/J", 50, 380, 1), block("/V", 300, 300, 4), block("/J", 50, 40, 2)}, 12},
    };
    for (const auto& each : cases) {
        // The content has the blocks in the opposite order.
        std::string content;
        for (const std::string& text : each.blocks) content.insert(0, text);
        OpenPages({Text(content)}, kJapaneseFont + vertical);
        Acquire();
        int32_t at = 0, end = count, verticalWords = 0;
        for (const std::string& text : each.blocks) {
            const int32_t length = 3 * int32_t(std::ranges::count(text, '<'));
            end -= length;
            for (int32_t i = 0; i < length; i++, at++) {
                EXPECT_EQ(PDWordFinderGetWordIndex(finder, sorted[at]), end + i) << each.layout;
                verticalWords += (PDWordGetAttr(sorted[at]) & kWordVertical) != 0;
            }
        }
        EXPECT_EQ(verticalWords, each.verticalWords) << each.layout;
        Release();
    }
}

TEST_F(WordsTest, ReadsAcrossColumnsOnOtherPages) {
    OpenPages({Text("120 0 Td (b) Tj T* (d) Tj -120 12 Td (a) Tj T* (c) Tj")});
    EXPECT_EQ(Sorted(kOrderByPosition), "a|b|c|d");
    EXPECT_EQ(Words(), "b|d|a|c");
}

TEST_F(WordsTest, ReadsOneColumnAfterTheOtherOnRequest) {
    const auto at = [](int x, int y, const std::string& text) {
        return "1 0 0 1 " + std::to_string(x) + " " + std::to_string(y) + " Tm (" + text + ") Tj ";
    };
    // The lines of two columns. `across` has each line of both columns in one go.
    std::string across, numbers, terms, left, right, paragraph;
    for (int line = 0; line < 5; line++) {
        const std::string number = std::to_string(line);
        left += at(20, 300 - 18 * line, "a" + number + " that tells of ships");
        right += at(150, 291 - 18 * line, "b" + number + " that tells of hills");
        paragraph += at(20, 300 - 12 * line, "a" + number + " that tells of ships");
        across += at(20, 300 - 12 * line, "a" + number + " that tells of ships") +
                  at(150, 300 - 12 * line, "b" + number + " that tells of hills");
        terms += at(20, 300 - 24 * line, "t" + number + " a b c") +
                 at(90, 288 - 24 * line, "u" + number + " that tells of hills");
        for (int cell = 0; cell < 8; cell++)
            numbers += at(20 + 40 * cell, 300 - 12 * line,
                          std::string(1, cell == 0   ? 'r'
                                         : cell == 3 ? 'p'
                                         : cell == 5 ? 'q'
                                                     : '7') +
                              number);
    }
    const struct {
        const char* layout;
        std::string content;
        const char* words; // the words to be compared, in reading order
    } cases[] = {
        {"a heading that was written last",
         at(20, 300, "a") + at(20, 288, "b") + at(150, 300, "c") + at(150, 288, "d") +
             at(20, 340, "H over both of the columns"),
         "H|a|b|c|d"},
        {"lines that are not level, and a footnote",
         at(20, 300, "a") + at(20, 288, "b") + at(20, 276, "c") + at(20, 100, "n") + at(150, 305, "d") +
             at(150, 293, "e") + at(150, 281, "f"),
         "a|b|c|n|d|e|f"},
        {"a table", at(20, 300, "a") + at(150, 300, "1") + at(20, 288, "b") + at(150, 288, "2"), "a|1|b|2"},
        {"a table with cells of two lines",
         at(20, 300, "a") + at(20, 288, "b") + at(150, 300, "c") + at(150, 288, "d") + at(20, 270, "e") +
             at(150, 270, "f") + at(150, 258, "g"),
         "a|b|c|d|e|f|g"},
        {"a table of numbers that was written row by row", numbers,
         "r0|p0|q0|r1|p1|q1|r2|p2|q2|r3|p3|q3|r4|p4|q4"},
        {"amounts that were written after their names",
         at(20, 300, "a big") + at(20, 288, "b") + at(20, 276, "c") + at(150, 300, "Sum") +
             at(150, 288, "1.50") + at(150, 276, "2"),
         "a|Sum|b|1.50|c|2"},
        {"an index in columns",
         at(20, 300, "a") + at(80, 300, "1, 2") + at(20, 288, "b") + at(80, 288, "3, 4") + at(150, 300, "c") +
             at(210, 300, "5, 6") + at(150, 288, "d") + at(210, 288, "7, 8"),
         "a|b|c|d"},
        {"small lines beside a large heading",
         "/F 20 Tf " + at(20, 300, "Title") + "/F 10 Tf " + at(70, 306, "a tall") + at(70, 297, "b man") +
             at(70, 288, "c sang"),
         "Title|a|tall|b|man|c|sang"},
        {"terms and their explanations", terms, "t0|u0|t1|u1|t2|u2|t3|u3|t4|u4"},
        {"a title beside the column below, and a page number",
         at(20, 300, "b") + at(20, 288, "c") + at(20, 276, "d") + at(200, 320, "a") + at(200, 250, "n"),
         "a|b|c|d|n"},
        {"columns that were written line by line", across, "a0|a1|a2|a3|a4|b0|b1|b2|b3|b4"},
        {"columns whose lines are half a line apart", left + right, "a0|a1|a2|a3|a4|b0|b1|b2|b3|b4"},
        {"a note in the margin, between the heights of two lines",
         paragraph + at(150, 294, "n that tells of hills"), "a0|a1|a2|a3|a4|n"},
        {"a bold word that was written last, and a lowered sign",
         at(20, 300, "a") + at(60, 300, "c") + at(75, 294, "d") + at(20, 288, "e") + at(28, 300, "bold"),
         "a|bold|c|d|e"},
    };
    for (const auto& each : cases) {
        OpenPages({"BT /F 10 Tf " + each.content + " ET"});
        finder = PDDocCreateWordFinder(doc, nullptr, nullptr, nullptr, 0, kFinderReadsColumns, 0);
        Acquire();
        std::string words;
        const std::string expected = std::string("|") + each.words + "|";
        for (int32_t i = 0; i < count; i++) {
            const std::string word = TextOf(sorted[i]);
            if (expected.find("|" + word + "|") != expected.npos) words += (words.empty() ? "" : "|") + word;
        }
        EXPECT_EQ(words, each.words) << each.layout;
        Release();
        PDWordFinderDestroy(finder);
    }
}

TEST_F(WordsTest, ReadsSlantedLinesAlongTheirBaselines) {
    for (const char* slant : {".9986 .0523 -.0523 .9986", ".866 .5 -.5 .866", ".5 -.866 .866 .5"}) {
        for (const char* font : {"/F", "/J"}) {
            OpenPages({"BT " + std::string(font) + " 10 Tf 12 TL " + slant +
                       " 100 200 Tm (the quick brown fox jumps over the lazy dog) Tj T* "
                       "(while seven wizards brew some potent tea) Tj ET"},
                      kJapaneseFont);
            EXPECT_EQ(Sorted(kOrderByPosition), Words()) << slant << font;
        }
    }
}

TEST_F(WordsTest, SortsWordsOfAnySize) {
    OpenPages({"BT /J 9 Tf 50 300 Td (small) Tj /F 30000 Tf 9 0 0 9 -9000 0 Tm (huge words) Tj ET"},
              kJapaneseFont);
    Acquire();
    for (const int16_t order : {kOrderVertical, kOrderByPosition})
        PDWordFinderSetWordSortOrder(finder, 0, order);
    EXPECT_GE(count, 2);
    Release();
}

TEST_F(WordsTest, TellsStyles) {
    OpenPages({Text("1 0 0 rg (re) Tj 0 g /F 12 Tf (d) Tj ( one) Tj")});
    Acquire();
    int32_t changes[3];
    ASSERT_EQ(PDWordGetStyleTransition(first, changes, 3), 2);
    EXPECT_EQ(changes[1], 2);
    PDStyleColor color;
    PDStyleGetColor(PDWordGetNthCharStyle(finder, first, 1), &color);
    EXPECT_EQ(color.space, 1);
    EXPECT_NEAR(FixedToDouble(color.values[0]), 1, 0.001);
    const PDStyle* last = PDWordGetNthCharStyle(finder, first, 2);
    EXPECT_EQ(PDStyleGetFontSize(last), IntToFixed(12));
    EXPECT_NE(PDStyleGetFont(last), nullptr);
    EXPECT_EQ(PDWordGetStyles(finder, PDWordFinderGetNthWord(finder, 1))->style, last->style);
    Release();
}

TEST_F(WordsTest, HitsTheWordAtAPoint) {
    OpenPages(
        {Text("(one two) Tj T* (three) Tj 0 1 -1 0 50 100 Tm (up) Tj .8 .6 -.6 .8 200 200 Tm (slope) Tj")});
    Acquire();
    const struct {
        int x, y;
        const char* word;
        int inside;
    } cases[] = {
        {105, 303, "one", 1},   {125, 303, "two", 1},   {60, 303, "one", 0}, {119, 303, "two", 0},
        {180, 303, "three", 0}, {110, 290, "three", 1}, {47, 105, "up", 1},  {205, 207, "slope", 1},
    };
    for (const auto& each : cases) {
        int16_t inside;
        PDWord** found = PDWordFinderFindPoint(finder, {IntToFixed(each.x), IntToFixed(each.y)}, &inside);
        ASSERT_TRUE(found) << each.x << ' ' << each.y;
        EXPECT_EQ(TextOf(*found), each.word) << each.x << ' ' << each.y;
        EXPECT_EQ(inside, each.inside) << each.x << ' ' << each.y;
    }
    Release();

    // Two blocks of text. A selection from the margin starts at the line beside it, and one that ends below
    // all text includes the last word.
    OpenPages({Text("/J 10 Tf (one two) Tj T* (three) Tj 0 -100 Td (four) Tj T* (five) Tj")}, kJapaneseFont);
    Acquire();
    const struct {
        const char* where;
        int x, y;
        const char* word;
        int inside;
    } besideBlocks[] = {
        {"on a word", 145, 303, "two", 1},
        {"above all text", 130, 380, "one", 0},
        {"left of the second line", 40, 291, "three", 0},
        {"left of the second block", 40, 191, "four", 0},
        {"right of a line", 300, 303, "three", 0},
        {"behind the first block", 165, 291, "four", 0},
        {"below all text", 145, 100, "five", 1},
    };
    for (const auto& each : besideBlocks) {
        int16_t inside;
        PDWord** found =
            PDWordFinderFindCursorPoint(finder, {IntToFixed(each.x), IntToFixed(each.y)}, &inside, 0);
        ASSERT_TRUE(found) << each.where;
        EXPECT_EQ(TextOf(*found), each.word) << each.where;
        EXPECT_EQ(inside, each.inside) << each.where;
    }
    Release();

    // The word "up" is a block of its own, to the right of the short last line of another block. The box of
    // the slanted word overlaps the end of that line.
    OpenPages({Text("/J 10 Tf (one two) Tj T* (three) Tj /J 5 Tf 0 1 -1 0 162 286 Tm (up) Tj "
                    "/J 40 Tf .7 .7 -.7 .7 192 260 Tm (slanted) Tj")},
              kJapaneseFont);
    Acquire();
    int16_t inside;
    PDWord** found = PDWordFinderFindCursorPoint(finder, {IntToFixed(160), IntToFixed(290)}, &inside, 0);
    ASSERT_TRUE(found);
    EXPECT_EQ(TextOf(*found), "up");
    EXPECT_EQ(inside, 1);
    PDWordFinderFindCursorPoint(finder, {IntToFixed(168), IntToFixed(290)}, &inside, 0);
    EXPECT_EQ(inside, 0); // the point is to the right of the word "up"
    Release();
}

TEST_F(WordsTest, KeepsListsWhileTheyAreHeld) {
    OpenPages({Text("(one) Tj"), Text("(two) Tj"), ""});
    Acquire();
    PDWord* const word = first;
    Acquire();
    EXPECT_EQ(first, word);
    Acquire(1); // while the first page is held
    EXPECT_EQ(TextOf(first), "two");
    EXPECT_EQ(TextOf(word), "one");
    Release(1);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), 0);
    Release();
    Release();
    EXPECT_RAISES(kErrorOverReleased, Release());
    Acquire(2);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(first, nullptr);
    Release(2);
    EXPECT_RAISES(kErrorBadParameter, Acquire(3));
    EXPECT_RAISES(kErrorBadParameter, PDDocCreateWordFinder(doc, nullptr, nullptr, nullptr, 3, 0, 0));
    EXPECT_EQ(PDDocGetWordFinder(doc, 1), nullptr);
}

TEST_F(WordsTest, AFinderCanBeDestroyedAfterItsDocument) {
    OpenPages({Text("(one) Tj")});
    PDWordFinder* own = PDDocCreateWordFinder(doc, nullptr, nullptr, nullptr, 0, 0, 0);
    PDDocRelease(std::exchange(doc, nullptr));
    PDWordFinderDestroy(own);
}

TEST_F(WordsTest, AProcedureThatGetsTheWordsCanCloseTheDocument) {
    OpenPages({Text("(one two) Tj"), Text("(three) Tj")});
    const PDWordEnumProc close = [](PDWordFinder*, PDWord* word, int32_t, RTWord place) -> RTBool {
        PDDocRelease(std::exchange(*reinterpret_cast<PDDoc**>(place), nullptr));
        return TextOf(word) != "three";
    };
    EXPECT_FALSE(PDWordFinderEnumWords(finder, kEveryPage, close, reinterpret_cast<RTWord>(&doc)));
}

TEST_F(WordsTest, FollowsChangesOfPages) {
    OpenPages({Text("(one) Tj"), Text("(two) Tj"), Text("(three) Tj")});
    EXPECT_EQ(Words(2), "three");
    PDDocVerifyWordFinder(doc, kChangeInsert, 0, 1, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), 4);
    PDDocVerifyWordFinder(doc, kChangeDelete, 1, 2, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), 2);
    PDDocVerifyWordFinder(doc, kChangeDelete, 2, 2, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), -1);

    // After a change of a page, its new words are found, even while somebody still holds the old ones.
    Acquire(1);
    const PDWord* const old = first;
    PDDocVerifyWordFinder(doc, kChangeAddContents, 0, 0, 0);
    Acquire(1);
    EXPECT_EQ(first, old) << "only the other page has changed";
    Release(1);
    const PDPagePtr page(PDDocAcquirePage(doc, 1));
    const PDPagePtr other(PDDocAcquirePage(doc, 0));
    PDPageAddLumContents(page.get(), LumDictGet(PDPageGetLumObj(other.get()), atom::Contents));
    EXPECT_EQ(Words(1), "one");
    EXPECT_EQ(TextOf(old), "two");
    EXPECT_EQ(PDWordFinderGetSortedWordIndex(finder, PDWordFinderGetSortedWord(finder, old)), 0);
    Release(1);
    EXPECT_EQ(Words(1), "one");
}

TEST_F(WordsTest, APageProcedureCanUseTheWords) {
    OpenPages({Text("(one two) Tj"), Text("(other) Tj")});
    PDWordFinder* own = PDDocCreateWordFinder(doc, nullptr, nullptr, nullptr, 0, kFinderSorts, 0);
    PDWordFinderAcquireWordList(own, 1, &first, nullptr, nullptr, &count);
    PDWordFinderSetPageProc(own, [](PDWordFinder* current, int32_t, int32_t, RTWord) {
        PDWord *word = nullptr, **table = nullptr;
        int32_t words = 0;
        PDWordFinderAcquireWordList(current, 0, &word, &table, nullptr, &words);
        ASSERT_EQ(words, 2);
        ASSERT_TRUE(table);
        EXPECT_EQ(TextOf(table[1]), "two");
        PDWordFinderCacheWord(current, word);
        PDWordFinderReleaseWordList(current, 0);
        PDWordFinderSetWordSortOrder(current, 1, 0); // makes the other page the current one
    });
    PDWordFinderAcquireWordList(own, 0, &first, &sorted, nullptr, &count);
    ASSERT_EQ(count, 3);
    EXPECT_EQ(TextOf(sorted[1]), "one");
    PDWordFinderReleaseWordList(own, 0);
    PDWordFinderReleaseWordList(own, 1);
    PDWordFinderDestroy(own);
}
