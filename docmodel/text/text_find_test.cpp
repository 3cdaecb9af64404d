/*
 * Checks searches from the text on a page to the text of the hits. Most tests write a small page,
 * create a PDFind and call PDFindText through Next until it returns null, and compare the copied
 * words. Others check the state between calls: the current hit, a new page, a changed word order,
 * and a canceled or failed search. The Japanese test also changes the code page and the host
 * encoding, which are shared by the whole process and must be set back.
 */
#include "docmodel/text/host_encoding.h"
#include "docmodel/text/test_selection.h"
#include "docmodel/text/text_find.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"

namespace {

constexpr uint32_t kWord = PDFindMatchWholeWord, kCase = PDFindMatchCase, kBack = PDFindReverse;

class TextFind : public SelectionTest {
protected:
    // Sets back the code page that the Japanese test changes, even if that test ends early.
    ~TextFind() override { platform::SetCodePage(850); }

    static PDTextSelectPtr Next(const PDFindPtr& find, const std::string& text, uint32_t options = 0,
                                PDFindCancelProc cancel = nullptr) {
        return PDTextSelectPtr(PDFindText(find.get(), text.c_str(), options, 0, 0, cancel, 0));
    }

    // Returns the text of each hit on the first page, with a bar behind each hit. All texts are UTF-8.
    std::string Hits(const std::string& text, uint32_t options = 0) {
        const PDFindPtr find(PDFindCreate(doc));
        std::string hits;
        // The first call searches the page, and the later ones step on until there is no hit left.
        // With kBack, the steps begin at the last hit.
        while (const PDTextSelectPtr hit = Next(find, platform::FromUtf8Loosely(text), options))
            hits += Copy(hit) + "|";
        return platform::ToUtf8(hits);
    }
};

TEST_F(TextFind, WhatMatches) {
    // In the page content, Tj shows a text, ' shows it on the next line, Td moves to another
    // place, and Ts raises or lowers what follows. A doubled backslash leaves an octal escape for
    // the PDF string, so \\2262 is the character 226 followed by the digit 2.
    const struct {
        // Hits consist of whole words, even if only a part matches. So the two places of "an" in
        // "banana" give one hit, while "a a" in "a a a" gives two that overlap, since they begin
        // at different words.
        const char *content, *text;
        // With kWord, text that was joined to a raised or lowered neighbor must not be cut. So
        // "h2" is not found in "H2O", where the O continues the word, but only in the last "H2".
        // Two numbers are not joined at all: 10 with a raised 2 is not 102.
        uint32_t options;
        // The cases with "99 12 Td" have two columns. "b c" runs on to the next line of its column
        // and is found in the order of the content. "d e" would jump up into the other column, so
        // it is no hit.
        const char* hits;
    } cases[] = {
        {"(End ending legend end.) Tj", "end", 0, "End|ending|legend|end.|"},
        {"(End ending legend end.) Tj", "end", kWord, "End|end.|"},
        {"(End ending legend end.) Tj", "end", kWord | kCase, "end.|"},
        {"(End ending legend end.) Tj", "end", kBack, "end.|legend|ending|End|"},
        {"(End ending legend end.) Tj", "end.", 0, "end.|"},
        {"(banana) Tj", "an", 0, "banana|"},
        {"(a a a) Tj", "a a", 0, "a a|a a|"},
        {"(one, two one     two one x two onetwo) Tj", " one  two ", 0, "one, two|one two|"},
        {"(one, two one two) Tj", "one, two", 0, "one, two|"},
        {"(alone twofold) Tj", "one two", 0, "alone twofold|"},
        {"(alone two one twofold) Tj", "one two", kWord, ""},
        {"(the last) Tj (word) '", "last word", 0, "last\r\nword|"},
        {"(word) Tj 0 12 Td (last) Tj", "last word", 0, "word\r\nlast|"},
        {"(word) Tj 0 12 Td (last) Tj", "word last", 0, ""},
        {"(a b) Tj (c d) ' 99 12 Td (e f) Tj (g h) '", "b c", 0, "b\r\nc|"},
        {"(a b) Tj (c d) ' 99 12 Td (e f) Tj (g h) '", "d e", 0, ""},
        {"0 1 -1 0 99 99 Tm (a b) Tj (c d) ' 99 12 Td (e f) Tj (g h) '", "a b c", 0, "a b\r\nc|"},
        {"(pages 1\\2262) Tj", "1-2", 0, "1-2|"},
        {"(an exam-) Tj (ple, and) '", "example", kWord, "exam-ple,|"},
        {"(an exam-) Tj (ple, and) '", "an example, and", 0, "an exam-ple,\r\nand|"},
        {"(an exam-) Tj (ple, and) '", "exam", kWord, ""},
        {"(well-known, well-) Tj (known) '", "well-known", kWord, "well-known,|well-known|"},
        {"(f\\(x\\) \\(a\\) a) Tj", "(a)", 0, "(a)|"},
        {"(-5 5 3.14\\) 314) Tj", "-5", 0, "-5|"},
        {"(-5 5 3.14\\) 314) Tj", "3.14", kWord, "3.14)|"},
        {"(don\\222t) Tj", "don't", kWord, "don't|"},
        {"(\\311t\\351 ete) Tj", "éTÉ", 0, "Été|"},
        {"(C\\346sar Caesar) Tj", "cæsar", 0, "Caesar|Caesar|"},
        {"(5\\200 6?) Tj", "?", 0, "6?|"}, // the word finder's encoding has no euro
        {"(5\\200 6?) Tj", "5α", 0, ""},
        {"(\\212koda c\\234ur) Tj", "škoda cœur", kWord, "Skoda coeur|"},
        {"(don\\222t 1\\2262) Tj", "don’t 1–2", 0, "don't 1-2|"},
        {"(of \\(CO) Tj -3 Ts (2) Tj 0 Ts (\\) in air) Tj", "co2 in", kWord, "CO 2 ) in|"},
        {"(of CO) Tj -3 Ts (2) Tj 0 Ts ( in air) Tj", "co 2", 0, "CO 2|"},
        {"(of CO) Tj -3 Ts ( 2) Tj 0 Ts ( in air) Tj", "co2", 0, ""},
        {"-1 0 0 -1 99 99 Tm (the 19) Tj 4 Ts (th) Tj", "19th", 0, "19 th|"},
        {"(a 3) Tj 4 Ts (rd) Tj 0 Ts (-party tool) Tj", "3rd party", 0, "3 rd -party|"},
        {"(order,) Tj 4 Ts (13) Tj", "r1", 0, ""},
        {"(at) Tj -2 Ts (_) Tj 0 Ts (home) Tj", "th", 0, ""},
        {"(10) Tj 4 Ts (2) Tj", "102", 0, ""},
        {"(H) Tj -3 Ts (2) Tj 0 Ts (O or H) Tj -3 Ts (2) Tj", "h2", kWord, "H 2|"},
        {"/F 7 Tf 4 Ts (14) Tj /F 12 Tf 0 Ts (C dating) Tj", "14c dating", 0, "14 C dating|"},
        {"(a b) Tj", " ", 0, ""},
        {"", "a", 0, ""},
    };
    for (const auto& each : cases) {
        OpenPages({Text(each.content)});
        EXPECT_EQ(Hits(each.text, each.options), each.hits) << each.text << " in " << each.content;
    }
    OpenPages({Text("/F 1 Tf (" + std::string(255, 'i') + ") Tj")});
    // A search text is cut to 255 bytes, because its buffer of 256 also holds the zero byte. So
    // 900 letters still find the word of 255.
    EXPECT_EQ(Hits(std::string(900, 'i')), std::string(255, 'i') + "|");
}

TEST_F(TextFind, ASoftHyphenOnThePageIsAHyphen) {
    // The font maps the code of the hyphen to U+00AD, so the words of the page contain soft
    // hyphens.
    OpenPages({Text("/S 10 Tf (a well-known exam-) Tj (ple) '")},
              "/S << /Type /Font /Subtype /Type1 /BaseFont /Helvetica /ToUnicode 90 0 R >>",
              {{90, Stream("1 beginbfchar <2D> <00AD> endbfchar")}});
    // Both spellings match, because soft hyphens become ordinary ones in the search text and in
    // the words. The hit still has the character of the page.
    for (const char* text : {"well-known", "well\u00ADknown"})
        EXPECT_EQ(Hits(text), "well\u00ADknown|") << text;
    EXPECT_EQ(Hits("example", kWord), "exam\u00ADple|");
}

TEST_F(TextFind, StepsThroughTheHitsOfAPage) {
    OpenPages({Text("(x0) Tj"), Text("(x1 - x2 - x3) Tj")});
    const PDFindPtr find(PDFindCreate(doc));
    PDFindSetPage(find.get(), 1);
    EXPECT_EQ(PDFindGetPage(find.get()), 1);
    std::string steps;
    // The text counts only in the first call, which searches the page. Stepping back from the
    // first hit leads to -1, and stepping on from the last one to 3, and further steps stay there.
    // So after two empty results, one step the other way returns the nearest hit again.
    for (const uint32_t direction : {0u, 0u, kBack, kBack, kBack, 0u, 0u, 0u, 0u, 0u, kBack})
        steps += Copy(Next(find, steps.empty() ? "x" : "not looked at", direction)) + "|";
    EXPECT_EQ(steps, "x1|x2|x1|||x1|x2|x3|||x3|");

    const PDTextSelectPtr all = Next(find, "", PDFindAllOnPage);
    EXPECT_EQ(PDTextSelectGetPage(all.get()), 1);
    // The hyphens are words too, so the hits are words 0, 2 and 4. The end of each range is the
    // word behind it.
    EXPECT_EQ(RangesOf(all), (Ranges{{0, 1, 0, 0}, {2, 3, 0, 0}, {4, 5, 0, 0}}));

    // Setting a page discards the hits, even on a page that was searched before, so the text
    // counts again.
    PDFindSetPage(find.get(), 0);
    EXPECT_EQ(Copy(Next(find, "x")), "x0");
    // The document has only pages 0 and 1. Setting a missing page raises nothing, but the search
    // does.
    PDFindSetPage(find.get(), 2);
    EXPECT_EQ(PDFindGetPage(find.get()), -1);
    EXPECT_RAISES(kErrorBadParameter, Next(find, "x"));
}

TEST_F(TextFind, HitsOutliveTheOrderOfTheWords) {
    OpenPages({Text("(x1   a) Tj (b   x2) '")});
    const PDFindPtr find(PDFindCreate(doc));
    EXPECT_EQ(Copy(Next(find, "x")), "x1");
    // The second hit was stored as word 3 in the order of the content. This number stays right
    // when the table is sorted anew, while a place in the table might not.
    PDWordFinderSetWordSortOrder(finder, 0, kOrderVertical);
    EXPECT_EQ(Copy(Next(find, "x")), "x2");
}

TEST_F(TextFind, CancelingEndsThePageButAnErrorDoesNot) {
    OpenPages({Text("(x) Tj")});
    const PDFindPtr find(PDFindCreate(doc));
    EXPECT_FALSE(Next(find, "x", 0, [](RTWord) -> RTBool { return true; }));
    // The canceled search has left an empty list of hits, so this call does not search again,
    // although nothing cancels it.
    EXPECT_FALSE(Next(find, "x"));

    PDFindSetPage(find.get(), 0);
    // An error leaves the page without a list of hits, so the same call can be repeated below.
    EXPECT_RAISES(kErrorNotThereYet, Next(find, "x", 0, [](RTWord) -> RTBool { Raise(kErrorNotThereYet); }));
    // The failed search must have given back the words it held, so one more release is too many.
    EXPECT_RAISES(kErrorOverReleased, Release());
    EXPECT_TRUE(Next(find, "x"));
}

TEST_F(TextFind, Japanese) {
    platform::SetCodePage(932);
    uint8_t leads[256];
    for (int i = 0; i < 256; i++) leads[i] = platform::IsLeadByte(uint8_t(i));
    // An encoding other than 0 makes the search treat the text as double-byte, and the table tells
    // it where characters begin.
    PDSetHostEncoding(1, leads);
    const struct {
        const char *page, *text;
        uint32_t options;
        const char* hits;
    } cases[] = {
        {"日本の本", "日本", 0, "日本|"},
        {"日本の本", "本", kWord, "本|本|"},
        {"ア a", "A", 0, "a|"},   // the second byte of the katakana is an A
        {"アヂ", "ヂ", 0, "ヂ|"}, // their second bytes are the letters A and a
        {"ＡＢＣ", "ａｂｃ", 0, "ＡＢＣ|"},
        {"ＡＢＣ", "ａｂｃ", kCase, ""},
        {"ＡＢＣ", "ABC", 0, ""},
        {"ＡＢＣ", "ABC", PDFindFoldWidth, "ＡＢＣ|"},
        {"xyz 7%", "ｘｙｚ　７％", PDFindFoldWidth | kCase, "xyz 7%|"},
        {"ガム がむ カム", "ｶﾞﾑ", PDFindFoldWidth, "ガム|がむ|"},
    };
    for (const auto& each : cases) {
        std::string codes;
        // The page text is written as a hex string, so that second bytes which are brackets or
        // backslashes need no escapes. The cast keeps the index from being negative where char is
        // signed. The katakana ア becomes 8341.
        for (const char byte : platform::FromUtf8(each.page))
            codes += {"0123456789ABCDEF"[uint8_t(byte) >> 4], "0123456789ABCDEF"[byte & 15]};
        OpenPages({Text("/J 10 Tf <" + codes + "> Tj")}, kJapaneseFont);
        EXPECT_EQ(Hits(each.text, each.options), each.hits) << each.text << " in " << each.page;
    }
    // The destructor sets back only the code page, so the encoding is reset here, while the local
    // table still exists.
    PDSetHostEncoding(0, nullptr);
}

} // namespace
