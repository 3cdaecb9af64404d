#include "docmodel/drawing/page_contents.h"
#include "docmodel/words/test_words.h"
#include "objects/containers.h"
#include "platform/control/code_page.h"

#include <span>

namespace {

constexpr const char* kJapaneseFont =
    "/J << /Type /Font /Subtype /Type0 /BaseFont /Ryumin-Light /Encoding /90ms-RKSJ-H "
    "/DescendantFonts [<< /Type /Font /Subtype /CIDFontType0 /BaseFont /Ryumin-Light "
    "/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> >>] >>";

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
        // Glyph by glyph, behind the gap of a table; wide and narrow letters.
        {"[(1) -9000 (I) 0 (f) -300 (s) 0 (o)] TJ", "1|If|so"},
        {"[(W) -200 (is) 0 (i) -70 (t)] TJ", "W|isit"},
        {"(T) Tj -2 Ts 4.5 0 Td (E) Tj 0 Ts 5.4 0 Td (X) Tj", "TEX"},
        {"(3) Tj (.1) Tj (4) Tj", "3.14"},
        {"(late) Tj 60 0 Td (r) Tj -90 0 Td (early) Tj", "late|r|early"},
        // The second line is another word, whether or not it begins where the first one ends.
        {"(one) Tj T* (two) Tj 16 -12 Td (three) Tj", "one|two|three"},
        // Spacing of letters, and a string that uses it for a space.
        {"2 Tc (SPREAD) Tj", "SPREAD"},
        {"(m) Tj 2.8 Tc (ya) Tj 0 Tc 21.69 0 Td (rm) Tj", "my|arm"},
        {"6 Tc (abcd) Tj", "a|b|c|d"},
        {"(note) Tj 4 Ts /F 6 Tf (2) Tj 0 Ts /F 10 Tf ( H) Tj -1 Ts /F 7 Tf (2) Tj 0 Ts /F 10 Tf (O) Tj",
         "note|2|H2O"},
        {"-130 0 Td (out) Tj 130 0 Td (in) Tj", "in"},
    };
    for (const auto& each : cases) {
        OpenPages({Text(each.content)});
        EXPECT_EQ(Words(), each.words) << each.content;
    }
}

TEST_F(WordsTest, ReadsGlyphsThatAreMoreOrLessThanALetter) {
    const char* fonts = "/G << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding << /Differences "
                        "[65 /fi /AE /acute /eacute /Scaron /alpha /a71] >> >>";
    OpenPages({"BT /G 10 Tf 100 300 Td (AndB D E F G) Tj ET"}, fonts);
    Acquire();
    ASSERT_EQ(count, 5);
    EXPECT_EQ(TextOf(first), "findAE");
    EXPECT_EQ(PDWordGetCharDelta(first), -2);
    EXPECT_TRUE(PDWordGetAttr(first) & kWordLigature);
    EXPECT_EQ(platform::ToUtf8(TextOf(PDWordFinderGetNthWord(finder, 1))), "é");
    EXPECT_EQ(TextOf(PDWordFinderGetNthWord(finder, 2)), "S"); // the encoding lacks the accent
    char32_t unicode[2];
    EXPECT_EQ(PDWordGetUnicode(PDWordFinderGetNthWord(finder, 2), unicode, 2), 1);
    EXPECT_EQ(unicode[0], U'Š');
    EXPECT_TRUE(PDWordGetAttr(PDWordFinderGetNthWord(finder, 3)) & kWordUnknown);
    EXPECT_EQ(TextOf(PDWordFinderGetNthWord(finder, 4)), "G"); // by its code
    Release();

    // The accent stands over its letter, and is shown before it.
    OpenPages({"BT /G 10 Tf 100 300 Td (Caf) Tj ET BT /G 10 Tf 100 300 Td (C) Tj /F 10 Tf 0 0 Td (e) Tj ET"},
              fonts);
    EXPECT_EQ(platform::ToUtf8(Words()), "´af|é");
    // It ends the string of the letters before.
    OpenPages({Text("[(est\\264) 450 (a)] TJ")});
    EXPECT_EQ(platform::ToUtf8(Words()), "está");
}

TEST_F(WordsTest, SpellsHebrewAsItIsRead) {
    // A, B, C are the first three letters, D a vowel point; all that have a width are half an em wide.
    std::string widths;
    for (int code = 32; code < 128; code++) widths += code == 'D' ? "0 " : "500 ";
    const std::string fonts =
        "/F2 << /Type /Font /Subtype /Type1 /BaseFont /Courier /FirstChar 32 /LastChar 127 "
        "/Encoding << /Differences [65 /uni05D0 /uni05D1 /uni05D2 /uni05B8] >> /Widths [" +
        widths + "] >>";
    const struct {
        const char* content;
        std::u32string text;
    } cases[] = {
        {"(CC BA) Tj", U"\u05D0\u05D1 \u05D2\u05D2 "},
        {"[(A) 1000 (B) 1300 (C)] TJ", U"\u05D0\u05D1 \u05D2 "},             // shown from the right
        {"30 0 Td (BA) Tj -30 0 Td (CC) Tj", U"\u05D0\u05D1 \u05D2\u05D2 "}, // word by word
        {"(.C 12.5 BA) Tj", U"\u05D0\u05D1 12.5 \u05D2. "},
        {"(CC ,a b BA) Tj", U"\u05D0\u05D1 a b, \u05D2\u05D2 "},
        {"(say C BA now) Tj", U"say \u05D0\u05D1 \u05D2 now "},
        {"[(B) -200 (D) 200 (A)] TJ", U"\u05D0\u05B8\u05D1 "},
    };
    for (const auto& each : cases) {
        OpenPages({Text("/F2 10 Tf " + std::string(each.content))}, fonts);
        Acquire();
        std::u32string text;
        for (const PDWord* word : std::span(sorted, size_t(count))) {
            char32_t unicode[8];
            text.append(unicode, size_t(PDWordGetUnicode(word, unicode, 8)));
            if (PDWordGetAttr(word) & kWordBeforeSpace) text += ' ';
        }
        Release();
        EXPECT_EQ(text, each.text) << each.content;
    }
}

TEST_F(WordsTest, MeasuresBitmapFontsThatCountInPoints) {
    const char* fonts = "/B << /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 -1 0 0] /FontBBox [0 0 0 0] "
                        "/FirstChar 97 /LastChar 97 /Widths [5] /Encoding << /Differences [97 /a] >> "
                        "/CharProcs << /a 5 0 R >> >>";
    OpenPages({"BT /B 1 Tf 1 0 0 -1 100 300 Tm [(a) -300 (a) -3000 (a)] TJ ET"}, fonts,
              {{5, Stream("5 0 0 0 4 8 d1 0 0 4 8 re f")}});
    EXPECT_EQ(Words(), "aa|a");
    Acquire();
    EXPECT_NEAR(FixedToDouble(BoxOf(first, 0).top), 308, 1.5); // measured boxes are a little larger
    EXPECT_NEAR(FixedToDouble(BoxOf(first, 0).bottom), 300, 1.5);
    Release();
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

    // A page number is no such word, nor does a line above go on.
    OpenPages({Text("(- 2 -) Tj T* (next) Tj 0 50 Td (col-) Tj 0 20 Td (umn) Tj")});
    EXPECT_EQ(Words(), "-|2|-|next|col-|umn");

    // Pieces of a typesetter are joined by their places, whatever the order they come in.
    const Objects info = {{9, "<< /Creator (groff 1.2) >>"}};
    OpenPages({Text("(pieces) Tj 0 -12 Td (ple) Tj 0 12 Td 40 0 Td (exam-) Tj")}, "", info,
              "/Root 1 0 R /Info 9 0 R");
    EXPECT_EQ(Words(), "pieces|ple|exam-");
    OpenPages({Text("(the exam-) Tj T* (ple) Tj")}, "", info, "/Root 1 0 R /Info 9 0 R");
    Acquire();
    ASSERT_EQ(count, 2);
    EXPECT_EQ(TextOf(sorted[1]), "exam-ple");
    EXPECT_EQ(PDWordGetNumBBox(sorted[1]), 2);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[1], 0), 4);
    EXPECT_EQ(PDWordGetNthCharCOffset(finder, sorted[1], 5), 9);
    Release();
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
    platform::SetCodePage(850);
    EXPECT_EQ(words, "\x93\xFA|\x96\x7B");
}

TEST_F(WordsTest, ReadsCloseLinesOfIdeographsAcross) {
    OpenPages({"BT /J 10 Tf 100 300 Td <93FA967B> Tj 0 -9 Td <82A982AB> Tj ET"}, kJapaneseFont);
    Acquire();
    ASSERT_EQ(count, 4);
    for (int32_t i = 0; i < count; i++) EXPECT_EQ(sorted[i], PDWordFinderGetNthWord(finder, i)) << i;
    Release();
}

TEST_F(WordsTest, ReadsStackedIdeographsDownwards) {
    // Two columns, the first with a Latin word on its side.
    OpenPages({"BT /J 10 Tf 100 300 Td <93FA> Tj 0 -10 Td <967B> Tj /F 10 Tf 0 -1 1 0 102 288 Tm (one) Tj "
               "/J 10 Tf 1 0 0 1 100 262 Tm <82A9> Tj -15 38 Td <82AB> Tj 0 -10 Td <82AD> Tj ET"},
              kJapaneseFont);
    Acquire();
    ASSERT_EQ(count, 6);
    for (int32_t i = 0; i < count; i++) {
        EXPECT_EQ(sorted[i], PDWordFinderGetNthWord(finder, i)) << i;
        EXPECT_EQ(PDWordIsLastWordOnLine(sorted[i]) != 0, i == 3 || i == 5) << i;
    }
    Release();
}

TEST_F(WordsTest, ReadsColumnsOneAfterTheOther) {
    std::string left = "1 0 0 1 50 300 Tm ", right = "1 0 0 1 220 300 Tm ";
    for (const char* line : {"a", "b", "c", "d"}) {
        left += "(left column text goes " + std::string(line) + ") Tj T* ";
        right += "(right column text goes " + std::string(line) + ") Tj T* ";
    }
    // The content begins with the right column, and the title comes last.
    OpenPages({Text(right + left + " 1 0 0 1 120 330 Tm (Title over both of the columns) Tj")});
    const std::string text = Sorted(kOrderInBlocks);
    EXPECT_TRUE(text.starts_with("Title|over|both|of|the|columns|left|column|text|goes|a|left")) << text;
    EXPECT_TRUE(
        text.ends_with("goes|d|right|column|text|goes|a|right|column|text|goes|b|right|column|text|goes|c|"
                       "right|column|text|goes|d"))
        << text;
    EXPECT_TRUE(Sorted(kOrderByPosition)
                    .starts_with("Title|over|both|of|the|columns|left|column|text|goes|a|right|column"));
    EXPECT_TRUE(Words().starts_with("right|column"));
}

TEST_F(WordsTest, SortsWordsOfAnySize) {
    OpenPages({"BT /F 9 Tf 50 300 Td (small) Tj /F 30000 Tf 9 0 0 9 -9000 0 Tm (huge words) Tj ET"});
    Acquire();
    for (const int16_t order : {kOrderInBlocks, kOrderVertical})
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
    // With blocks, a point below all text belongs to the last word.
    PDWordFinderSetWordSortOrder(finder, 0, kOrderInBlocks);
    int16_t inside;
    PDWord** found = PDWordFinderFindCursorPoint(finder, {IntToFixed(125), IntToFixed(303)}, &inside, 0);
    ASSERT_TRUE(found);
    EXPECT_EQ(TextOf(*found), "two");
    EXPECT_EQ(inside, 1);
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

TEST_F(WordsTest, FollowsChangesOfPages) {
    OpenPages({Text("(one) Tj"), Text("(two) Tj"), Text("(three) Tj")});
    EXPECT_EQ(Words(2), "three");
    PDDocVerifyWordFinder(doc, kChangeInsert, 0, 1, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), 4);
    PDDocVerifyWordFinder(doc, kChangeDelete, 1, 2, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), 2);
    PDDocVerifyWordFinder(doc, kChangeDelete, 2, 2, 0);
    EXPECT_EQ(PDWordFinderGetCachedPgNum(finder), -1);

    // New contents, also while somebody holds the old words.
    Acquire(1);
    const PDPagePtr page(PDDocAcquirePage(doc, 1));
    const PDPagePtr other(PDDocAcquirePage(doc, 0));
    PDPageAddLumContents(page.get(), LumDictGet(PDPageGetLumObj(other.get()), atom::Contents));
    EXPECT_EQ(TextOf(first), "two");
    Release(1);
    EXPECT_EQ(Words(1), "one");
}
