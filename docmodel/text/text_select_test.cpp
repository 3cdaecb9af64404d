/*
 * Checks selections of text from end to end. Each test writes a small page description, opens it,
 * makes a selection from a rectangle, ranges or highlights, and compares the ranges, quads, bounds
 * and copied text with literal values. The expected numbers follow from the font size, the line
 * distance and the order in which the strings are drawn, so a change to a page description changes
 * them too. Later tests join selections of several pages, renumber pages, and let client
 * procedures raise errors or close the document during an enumeration.
 */
#include "docmodel/navigation/annotations.h"
#include "docmodel/records.h"
#include "docmodel/text/test_selection.h"
#include "docmodel/text/text_utf8.h"
#include "objects/containers.h"
#include "support/atom.h"
#include "support/containers/record_list.h"

namespace {

class TextSelect : public SelectionTest {
protected:
    // Takes whole points in user space on the first page. The parameters put `bottom` before
    // `top`, but FixedRect stores the top first, hence the changed order. The result is null if no
    // word is touched.
    PDTextSelectPtr Drag(int left, int bottom, int right, int top) {
        const FixedRect rect = {IntToFixed(left), IntToFixed(top), IntToFixed(right), IntToFixed(bottom)};
        return PDTextSelectPtr(PDDocCreateTextSelect(doc, 0, &rect));
    }

    using Quads = std::vector<std::pair<int32_t, FixedQuad>>;
    // With `goOn` false, the procedure stops after the first quad of each page, and the
    // enumeration continues with the next page. The lambda captures nothing so that it converts to
    // a function pointer; the vector travels through the client data.
    template <bool goOn = true> static Quads QuadsOf(const PDTextSelectPtr& selection) {
        Quads quads;
        const PDTextSelectEnumQuadProc add = [](RTWord data, int32_t page, const FixedQuad* quad) -> RTBool {
            reinterpret_cast<Quads*>(data)->emplace_back(page, *quad);
            return goOn;
        };
        PDTextSelectEnumQuads(selection.get(), add, reinterpret_cast<RTWord>(&quads));
        return quads;
    }

    static FixedRect BoundsOf(const PDTextSelectPtr& selection) {
        FixedRect rect;
        PDTextSelectGetBoundingRect(selection.get(), &rect);
        return rect;
    }
};

TEST_F(TextSelect, ARectangleTakesTheWordsThatItTouches) {
    OpenPages({Text("(00 11 22) Tj (33 44 55) ' (66 77 88) '")}); // words are 11.12 wide and 13.9 apart
    // Each line has three words, so the second line begins at index 3. The rectangle reaches the
    // last two words of the first two lines: 1 and 2, then 4 and 5. Word 3 lies between them,
    // which makes two ranges.
    EXPECT_EQ(RangesOf(Drag(120, 290, 130, 305)), (Ranges{{1, 3, 0, 0}, {4, 6, 0, 0}}));
    EXPECT_EQ(RangesOf(Drag(-50, -50, 500, 292)), (Ranges{{3, 9, 0, 0}}));
    EXPECT_FALSE(Drag(112, 200, 113, 400)) << "between the words";
    EXPECT_FALSE(Drag(105, 200, 105, 400)) << "empty";

    const PDTextSelectPtr selection = Drag(120, 290, 130, 305);
    EXPECT_EQ(PDTextSelectGetFlags(selection.get()), 1u);
    // Word 1 begins at 100 + 13.9 = 113.9, and word 2 ends at 127.8 + 11.12 = 138.92.
    EXPECT_EQ(FixedRound(BoundsOf(selection).left), 114);
    EXPECT_EQ(FixedRound(BoundsOf(selection).right), 139);
    EXPECT_EQ(QuadsOf(selection).size(), 4u);
    EXPECT_RAISES(kErrorBadParameter, PDTextSelectGetRange(selection.get(), 2, nullptr));
    const FixedRect rect = BoundsOf(selection);
    EXPECT_RAISES(kErrorBadParameter, PDDocCreateTextSelect(doc, 1, &rect));
}

TEST_F(TextSelect, SlantedAndBrokenWordsAreOnlyWhereTheirLettersAre) {
    OpenPages({"BT /F 10 Tf .707 .707 -.707 .707 100 100 Tm (mmmmmmmmmmmm) Tj ET " +
               Text("(some exam-) Tj (ple of it) '")});
    // The word runs diagonally up from (100, 100), so this rectangle is inside its upright
    // bounding box but touches no letter.
    EXPECT_FALSE(Drag(150, 100, 170, 120)) << "a corner of the box around it";
    const PDTextSelectPtr slanted = Drag(130, 130, 135, 140);
    ASSERT_EQ(QuadsOf(slanted).size(), 1u);
    EXPECT_GT(QuadsOf(slanted)[0].second.bottomRight.v, IntToFixed(160));
    EXPECT_GT(BoundsOf(slanted).top, IntToFixed(170));

    // The rectangle touches only "ple" on the second line. Both pieces are one word, so the whole
    // word is copied without a line end, but each piece has its own quad.
    const PDTextSelectPtr broken = Drag(101, 288, 103, 290);
    EXPECT_EQ(Copy(broken), "exam-ple");
    EXPECT_EQ(QuadsOf(broken).size(), 2u);
}

TEST_F(TextSelect, RangesCoverWholeWordsOfThePage) {
    OpenPages({Text("(a b c d) Tj"), ""});
    const struct {
        Ranges ranges;
        const char* text;
        int32_t count;
    } cases[] = {
        {{{0, kToEndOfPage, 0, 0}}, "a b c d", 4},
        {{{1, 2, 0, 1}}, "b c", 2},
        {{{2, 3, 0, 0}, {0, 1, 0, 0}}, "a c", 2},
        {{{0, 2, 0, 0}, {1, 3, 0, 0}}, "a b c ", 4},
        {{{-5, 1, 0, 0}, {3, kToEndOfPage, 0, 1}}, "a d", 2},
        {{{3, 1, 0, 0}, {9, 12, 0, 0}, {INT32_MIN, INT32_MIN, 0, 0}}, "", 0},
    };
    // Text comes in the order of the content, whatever the order of the ranges. In the fourth case
    // "b" is in two ranges, so the count is 4 for three words. ForEachWord counts down from 4,
    // still has 1 left at "c", and therefore keeps the space after it.
    for (const auto& each : cases) {
        const PDTextSelectPtr selection = Select(each.ranges);
        EXPECT_EQ(Copy(selection), each.text);
        int32_t covered;
        PDTextSelectHitListDestroy(PDTextSelectHitListCreate(selection.get(), &covered));
        EXPECT_EQ(covered, each.count) << each.text;
        EXPECT_EQ(std::ssize(QuadsOf(selection)), each.count) << each.text;
        PDHiliteEntry entries[3];
        // The result counts ranges, not words: the last case returns 3 although it covers nothing.
        EXPECT_EQ(PDTextSelectGetHiliteList(selection.get(), entries, 3), std::ssize(each.ranges));
    }
    EXPECT_EQ(RangesOf(Select()), (Ranges{{0, 4, 0, 0}}));

    const PDTextSelectPtr blank = Select({{0, kToEndOfPage, 0, 0}}, 1);
    EXPECT_EQ(Copy(blank), "");
    EXPECT_EQ(BoundsOf(blank), emptyFixedRect);
}

TEST_F(TextSelect, SortedRangesBecomeRangesOfTheContent) {
    // The content order is a b e f c d, because the last Td goes back up to the first line. The
    // sorted order is a b c d e f. Sorted words 1, 2 and 5 are therefore the content's words 1, 4
    // and 3, which combine to {1, 2} and {3, 5}.
    OpenPages({Text("(a b) Tj (e f) ' 50 12 Td (c d) Tj")});
    PDTextSelectRange ranges[] = {{1, 2, 0, 1}, {5, 99, 0, 0}}; // the words b and c, and the word f
    const std::unique_ptr<RecLst> list(PDTextSelectRangeConvertSorted(Page().get(), ranges, 2));
    const auto converted = RecLstRecords<PDTextSelectRange>(list.get());
    EXPECT_EQ(Ranges(converted.begin(), converted.end()), (Ranges{{1, 2, 0, 0}, {3, 5, 0, 0}}));
    // The conversion writes to the caller's array: the end 99 becomes 6, the number of words.
    EXPECT_EQ(ranges[1].endWord, 6);
}

TEST_F(TextSelect, Highlights) {
    OpenPages({Text("(one two   three four) Tj")}); // the words begin at the characters 0, 4, 10 and 16
    using Entries = std::vector<PDHiliteEntry>;
    auto select = [this](auto create, const Entries& entries) {
        return PDTextSelectPtr(create(Page().get(), entries.data(), int32_t(entries.size())));
    };
    // The entry {1, 11} ends before character 12. It leaves out 1 character of word 0 and takes 2
    // of word 2, which begins at 10. Adjoining entries such as {0, 2} and {2, 4} become one range.
    // The last case has only spaces and places behind the text, so nothing is selected.
    const std::pair<Entries, Ranges> characters[] = {
        {{{4, 3}}, {{1, 2, 0, 0}}},  {{{5, 0}}, {{1, 2, 1, 0}}},
        {{{1, 11}}, {{0, 2, 1, 2}}}, {{{0, 2}, {2, 4}, {16, 900}}, {{0, 1, 0, 2}, {3, 4, 0, 0}}},
        {{{7, 3}, {20, 5}}, {}},
    };
    for (const auto& [entries, ranges] : characters)
        EXPECT_EQ(RangesOf(select(PDTextSelectCreatePageHilite, entries)), ranges) << entries[0].offset;
    // Length 0 means one word, so the first two entries join to {0, 2}. Word 4 does not exist, and
    // {3, 9} is cut off at the end of the page.
    EXPECT_EQ(RangesOf(select(PDTextSelectCreateWordHilite, {{0, 0}, {1, 1}, {4, 1}, {3, 9}})),
              (Ranges{{0, 2, 0, 0}, {3, 4, 0, 0}}));
    EXPECT_FALSE(select(PDTextSelectCreateWordHilite, {{4, 1}}));

    Entries entries(3);
    const PDTextSelectPtr selection = Select({{0, 2, 1, 2}, {3, kToEndOfPage, 0, 0}, {1, 2, 0, 0}});
    EXPECT_EQ(PDTextSelectGetHiliteList(selection.get(), entries.data(), 2), 3);
    // The first range runs from 0 + 1 to 10 + 2, which gives offset 1 and length 11. The third
    // entry keeps its zeros because `max` is 2, although all 3 ranges are counted.
    EXPECT_EQ(entries, (Entries{{1, 11}, {16, 4}, {0, 0}}));

    // A ligature is one character.
    OpenPages({"BT /L 10 Tf 100 300 Td (\\256\\257 two) Tj ET"},
              "/L << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
    EXPECT_EQ(RangesOf(select(PDTextSelectCreatePageHilite, {{3, 3}})), (Ranges{{1, 2, 0, 0}}));
    EXPECT_EQ(PDTextSelectGetHiliteList(Select({{0, 2, 0, 0}}).get(), entries.data(), 1), 1);
    EXPECT_EQ(entries[0], (PDHiliteEntry{0, 6}));
    // The word at the end of the line continues on the next one.
    OpenPages({"BT /L 10 Tf 12 TL 100 300 Td (a \\256-) Tj (mn) ' ET"},
              "/L << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
              {{9, "<< /Creator (groff 1.2) >>"}}, "/Root 1 0 R /Info 9 0 R");
    // Word 1 begins at character 2 and goes on across the line end without an extra character.
    // Character 5 is the "n", so 5 - 2 = 3 characters before it are not selected.
    EXPECT_EQ(RangesOf(select(PDTextSelectCreatePageHilite, {{5, 1}})), (Ranges{{1, 2, 3, 0}}));

    // A typesetter can place the second piece of a word before the first.
    OpenPages({Text("(x) Tj 56 0 Td (b) Tj -5.56 0 Td (a) Tj -50 -12 Td (y) Tj")}, "",
              {{9, "<< /Creator (groff 1.2) >>"}}, "/Root 1 0 R /Info 9 0 R");
    ASSERT_EQ(Copy(Select()), "x ab\r\ny");
    EXPECT_EQ(RangesOf(select(PDTextSelectCreatePageHilite, {{0, 1}})), (Ranges{{0, 1, 0, 0}}));
}

// This must end before the time-out of the tests.
TEST_F(TextSelect, ManyHighlightsOnALongPageTakeNoLongerThanTheirWords) {
    std::string lines;
    for (int i = 0; i < 250; i++) {
        lines += '(';
        for (int word = 0; word < 200; word++) lines += "a ";
        lines += ") ' ";
    }
    OpenPages({"BT /F 1 Tf 1 TL 100 300 Td " + lines + "ET"});
    std::vector<PDHiliteEntry> entries;
    // The counter is an int because a uint16_t would wrap to 0 and never pass UINT16_MAX. The page
    // has 250 * 200 = 50000 words, and the overlapping entries cover about a billion words if each
    // is counted separately, so they must be merged.
    for (int i = 0; i <= UINT16_MAX; i++) entries.push_back({uint16_t(i), INT16_MAX});
    for (auto create : {PDTextSelectCreatePageHilite, PDTextSelectCreateWordHilite}) {
        const PDTextSelectPtr selection(create(Page().get(), entries.data(), int32_t(entries.size())));
        ASSERT_TRUE(selection);
        EXPECT_NE(BoundsOf(selection), emptyFixedRect);
        PDTextSelectHitListDestroy(PDTextSelectHitListCreate(selection.get(), nullptr));
    }
}

TEST_F(TextSelect, WhatStandsBetweenWords) {
    const std::pair<std::string, std::string> cases[] = {
        {Text("(One, two.) Tj (Three) '"), "One, two.\r\nThree"},
        {Text("(\\(well-known\\) a/b 3.14) Tj"), "(well-known) a/b 3.14"},
        {Text("(x) Tj 4 Ts (2) Tj 0 Ts ( y) Tj"), "x 2 y"},
        {"BT /F 10 Tf 0 1 -1 0 100 100 Tm 12 TL (well-known up) Tj (next) ' ET", "well-known up\r\nnext"},
        {"BT /F 10 Tf 0 -1 1 0 100 300 Tm 12 TL (well-known down) Tj (next) ' ET", "well-known down\r\nnext"},
        {Text("/F 1 Tf (" + std::string(255, 'i') + ") Tj (x) '"), std::string(255, 'i') + "\r\nx"},
    };
    // In the rotated cases, the pieces of "well-known" differ in height on the page, but Extent
    // measures across the writing direction and sees one line. The raised "2" also stays on its
    // line, since 4 * 4 does not exceed three times the smaller word height. The 255 letters fill
    // the word buffer exactly.
    for (const auto& [content, text] : cases) {
        OpenPages({content});
        EXPECT_EQ(Copy(Select()), text);
    }
    OpenPages({Text("(well-known fact) Tj")});
    // "well-" and "known" are separate words with nothing between them. As "known" is left out, a
    // space takes its place.
    EXPECT_EQ(Copy(Select({{0, 1, 0, 0}, {2, 3, 0, 0}})), "well- fact");
}

TEST_F(TextSelect, AVerticalOneIsReadInColumnsFromTheRight) {
    OpenPages({Text("(1   2) Tj (3   4) '")});
    const PDTextSelectPtr selection = Select();
    PDDocSetTextSelectVertical(selection.get());
    // The step from "4" back up to "1" also gives CR LF, because Separator ignores the sign of the
    // distance.
    EXPECT_EQ(Copy(selection), "2\r\n4\r\n1\r\n3");
}

TEST_F(TextSelect, RunsEndWhereTheStyleDoesAlsoBehindALigature) {
    OpenPages({Text("(\\306s) Tj 1 0 0 rg (op AE) Tj")});
    EXPECT_EQ(Copy(Select(), "|"), "AEs|op |AE|");
    // This sets a global flag that is read when an enumeration starts, so it must come before the
    // second copy. The color changes at letter 3 of the word, but a ligature replaces two letters,
    // so PlaceIn cuts the joined text at 2. The separately typed "AE" stays two letters.
    PDSetTextSelectLanguage("ENU");
    EXPECT_EQ(Copy(Select(), "|"), "\x92s|op |AE|");
}

TEST_F(TextSelect, InUtf8ItHasWhatTheSystemsEncodingLacks) {
    OpenPages({Text("(\\306sop said) Tj 0 -20 Td (\\223so\\224 \\226 5 \\200) Tj")});
    EXPECT_EQ(PDTextSelectGetUtf8(Select().get()), "Æsop said\r\n“so” – 5 €");
}

TEST_F(TextSelect, PagesFormAChain) {
    OpenPages({Text("(a b c) Tj"), Text("(d e) Tj"), Text("(f) Tj")});
    const PDTextSelectPtr selection = Select({{0, 1, 0, 0}});
    // Asking for the bounds here lets the selection remember them, so the later comparison shows
    // that adding a range makes them be computed again.
    const FixedRect before = BoundsOf(selection);
    PDTextSelectPtr added = Select({{2, 3, 0, 0}});
    PDTextSelectExtend(added.get(), Select({{0, 2, 0, 0}}, 1).release());
    // The chain takes ownership, hence release(). Its range for page 0 joins the existing
    // selection, and its selection of page 1 becomes the next one.
    PDTextSelectExtend(selection.get(), added.release());

    EXPECT_EQ(Copy(selection, "|"), "a |c|\r\n|d |e|");
    EXPECT_GT(BoundsOf(selection).right, before.right);
    EXPECT_EQ(PDTextSelectGetTextSelectForPage(selection.get(), 1), PDTextSelectGetNext(selection.get()));
    EXPECT_FALSE(PDTextSelectGetTextSelectForPage(selection.get(), 2));
    EXPECT_FALSE(PDTextSelectGetTextSelectForPage(selection.get(), 3));

    const Quads firstOfEach = QuadsOf<false>(selection);
    ASSERT_EQ(firstOfEach.size(), 2u);
    EXPECT_EQ(firstOfEach[1].first, 1);
}

TEST_F(TextSelect, ItFollowsItsPage) {
    OpenPages({Text("(a) Tj"), Text("(b) Tj")});
    const PDTextSelectPtr selection = Select({{0, 1, 0, 0}}, 1);
    // Swaps the first two pages in the page tree. `front` must be read before its place is
    // overwritten, and the new order counts only after PDDocRenumberPages.
    const LumObj kids = LumDictGet(doc->pagesRoot, atom::Kids), front = LumArrayGet(kids, 0);
    LumArrayPut(kids, 0, LumArrayGet(kids, 1));
    LumArrayPut(kids, 1, front);
    PDDocRenumberPages(doc);
    EXPECT_EQ(PDTextSelectGetPage(selection.get()), 0);
    EXPECT_EQ(Copy(selection), "b");
}

TEST_F(TextSelect, AnErrorOfTheProcedureLeavesNoWordsHeld) {
    OpenPages({Text("(a) Tj")});
    const PDTextSelectEnumTextProc fail = [](RTWord, PDFont*, Fixed, const PDStyleColor*, const char*,
                                             int32_t) -> RTBool { Raise(kErrorNotAvailable); };
    EXPECT_RAISES(kErrorNotAvailable, PDTextSelectEnumText(Select().get(), fail, 0));
    // The extra release must fail, which shows that the words were already given back while the
    // error left the enumeration.
    EXPECT_RAISES(kErrorOverReleased, Release());
}

// A plug-in can wait for the user in its procedure. Meanwhile, the user can select something else, or close
// the document.
TEST_F(TextSelect, AProcedureCanDestroyTheSelectionAndCloseTheDocument) {
    static PDTextSelectPtr selection;
    // Runs once for each word or quad and for the CR LF between pages. The exchange sets `doc` to
    // null, so later calls do not release the document again.
    static const auto close = [](RTWord place) -> RTBool {
        selection.reset();
        if (auto& open = *reinterpret_cast<PDDoc**>(place)) PDDocRelease(std::exchange(open, nullptr));
        return true;
    };
    const PDTextSelectEnumTextProc closeAtText = [](RTWord place, PDFont*, Fixed, const PDStyleColor*,
                                                    const char*, int32_t) { return close(place); };
    const PDTextSelectEnumQuadProc closeAtQuad = [](RTWord place, int32_t, const FixedQuad*) {
        return close(place);
    };
    const auto place = reinterpret_cast<RTWord>(&doc);
    for (const bool readsText : {true, false}) {
        OpenPages({Text("(a b) Tj"), Text("(c) Tj")});
        selection = Select();
        PDTextSelectExtend(selection.get(), Select({{0, 1, 0, 0}}, 1).release());
        readsText ? PDTextSelectEnumText(selection.get(), closeAtText, place)
                  : PDTextSelectEnumQuads(selection.get(), closeAtQuad, place);
        EXPECT_FALSE(doc);
    }
}

TEST_F(TextSelect, PagesWithNotes) {
    doc = Open(PagesText({"", "/Annots [null << /Subtype /Link >>]", "/Annots [5 << /Subtype /Text >>]"},
                         "/MediaBox [0 0 400 400]"));
    // Page 1 has only a null entry and a link, and page 2 has a number before its note. Entries
    // that are not dictionaries must be skipped without ending the search.
    for (const int32_t page : {0, 1, 2}) EXPECT_EQ(bool(PDPageHasTextAnnot(Page(page).get())), page == 2);
}

} // namespace
