// Tests selecting text with the mouse, its highlight on the screen, and what is copied.
#include "viewer/tools/text_selection.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/navigation/articles.h"
#include "docmodel/security/security.h"
#include "docmodel/text/text_select.h"
#include "support/atom.h"
#include "viewer/annots/articles.h"
#include "viewer/doc/find.h"
#include "viewer/doc/selection.h"
#include "viewer/page/primitives.h"
#include "viewer/tools/test_tools.h"

#include <random>

namespace {

// Drives the real viewer with simulated mouse, keys and menus, on small pages made for each test.
// Prepare() opens the pages and keeps a picture of them before anything is selected, so that tests
// can tell whether a highlight appeared or was fully erased. Copied() shows which words were
// taken, with "/" between lines. ChangedByRedrawing() must be 0 wherever it is checked: the
// highlight built up step by step has to equal the one from a fresh redraw.
class TextSelectionTest : public SelectionTest {
protected:
    // Opens pages of letters. Page n has the lines "an bn cn", "dn en fn" and "gn hn in".
    void OpenLetters(int count, const char* layout = "SinglePage", int percent = 100) {
        std::vector<std::string> pages(static_cast<size_t>(count));
        for (int page = 0; page < count; page++) {
            for (int i = 0; i < 9; i++)
                pages[size_t(page)] +=
                    Words(20 + i % 3 * 20, 150 - i / 3 * 40, char('a' + i) + std::to_string(page));
        }
        Prepare(pages, layout, percent);
    }
    // A point inside the word, 4 to the right of and 4 above where it was placed: 'e' gives (44,
    // 114) for the word at (40, 110). The numbers must match those in OpenLetters.
    static Point Word(char letter, int page) {
        return At(page, 24 + (letter - 'a') % 3 * 20, 154 - (letter - 'a') / 3 * 40);
    }

    void Prepare(const std::vector<std::string>& pages, const char* layout = "SinglePage",
                 int percent = 100) {
        OpenPages(pages);
        Menu(layout);
        ZoomTo(percent);
        Menu("SelectText");
        // Taken last, after the layout, the zoom and the tool have changed, so that only later
        // changes count as differences.
        plain = Picture();
    }

    // Returns a page with more shapes than a region can hold.
    static std::string CrowdedPage() {
        // Six columns and twenty lines. The lines are 9 apart but the text sizes run from 8 to 12,
        // so neighboring lines overlap. The matrix turns the four extra texts by about 37 degrees,
        // across the others.
        std::string page;
        for (int i = 0; i < 120; i++) page += Words(5 + i % 6 * 32, 190 - i / 6 * 9, "wo rd", 8 + i % 5);
        for (int i = 0; i < 4; i++)
            page += "q 0.8 0.6 -0.6 0.8 " + std::to_string(20 + i * 9) + " 20 cm " +
                    Words(0, 0, "on a slant up here") + "Q\n";
        return page;
    }

    // The view before any selection. Only Prepare() sets it, so tests that call OpenPages() or
    // Open() directly can't compare with it.
    std::vector<uint32_t> plain;
};

// Dragging backwards gives the same reading order: from e1 back to c1 yields "c1/d1 e1", with the
// words at both ends included. Points beside a line take the whole line, and a drag that stays
// below the last word takes nothing.
TEST_F(TextSelectionTest, ADragTakesTheWordsFromItsStartToItsEnd) {
    OpenLetters(3, "OneColumn");
    const struct {
        Point from, to;
        const char* text;
    } cases[] = {
        {Word('b', 0), Word('b', 0), "b0"},
        {Word('b', 0), Word('e', 0), "b0 c0/d0 e0"},
        {Word('e', 1), Word('c', 1), "c1/d1 e1"},
        {At(0, 5, 114), At(0, 150, 114), "d0 e0 f0"},
        {Word('i', 0), Word('a', 2), "i0/a1 b1 c1/d1 e1 f1/g1 h1 i1/a2"},
        {Word('b', 1), Word('h', 0), "h0 i0/a1 b1"},
        {Word('b', 1), At(0, 100, 10), "a1 b1"}, // below the last word of the page before
        {At(0, 100, 10), At(0, 150, 5), ""},
    };
    for (const auto& each : cases) {
        Drag(each.from, each.to);
        EXPECT_EQ(Copied(), each.text);
        // An empty result must leave the screen untouched, and any other must show a highlight.
        EXPECT_EQ(Changed(plain) > 0, *each.text != 0) << each.text;
        EXPECT_EQ(ChangedByRedrawing(), 0) << each.text;
    }
}

TEST_F(TextSelectionTest, ADragThatTurnsBackLeavesNothingBehind) {
    OpenLetters(3, "OneColumn");
    // The click selects e1, so `oneWord` already has that word highlighted. The drag then starts
    // and ends on the same word, and must come back to exactly this picture.
    Click(Word('e', 1));
    const auto oneWord = Picture();
    Down();
    // The moves include one step from one side of the first word to the other.
    for (const Point at : {Word('h', 2), Word('b', 0), Word('a', 2), Word('a', 1), Word('e', 1)}) Move(at);
    EXPECT_EQ(Changed(oneWord), 0);
    Up();
    EXPECT_EQ(Copied(), "e1");
    Menu("Hand");
    Click(Word('a', 0));
    EXPECT_EQ(Changed(plain), 0);
}

TEST_F(TextSelectionTest, OverlappingAndSlantedWordsAreInvertedExactlyOnce) {
    Prepare({CrowdedPage()}, "SinglePage", 300);
    // A narrow strip down the first column of words. Page coordinates grow upwards and those of
    // the screen downwards, so 190 gives the top and 20 the bottom.
    const UIRect32 strip = {At(0, 8, 0).x, At(0, 0, 190).y, At(0, 9, 0).x, At(0, 0, 20).y};
    std::vector<uint32_t> inverted = Pixels(strip);
    // Flips all bits of the three color channels, which turns white into black. This is taken from
    // the unselected page, as the picture expected after selecting everything.
    for (uint32_t& pixel : inverted) pixel ^= 0xFFFFFF;
    // A fixed seed, so each run gets the same numbers and a failure can be repeated.
    std::mt19937 random(1);
    Move(At(0, 100, 100));
    Down();
    for (int i = 0; i < 25; i++) Move(At(0, double(random() % 200), double(random() % 200)));
    Up();
    EXPECT_EQ(ChangedByRedrawing(), 0);

    Menu("SelectAll");
    // A pixel that is inverted twice, where two words overlap, would have its old color again and
    // differ from `inverted`.
    EXPECT_EQ(Pixels(strip), inverted) << "overlaps are not inverted back";
    const auto selected = Picture();
    PDTextSelect* all = UIPageViewGetTextSelection(View());
    // The first call erases the highlight that is on the screen and the second draws it again, so
    // both pictures must match exactly.
    UIPageViewHighlightText(View(), all);
    EXPECT_EQ(Changed(plain), 0);
    UIPageViewHighlightText(View(), all);
    EXPECT_EQ(Changed(selected), 0);
}

TEST_F(TextSelectionTest, TheHighlightSurvivesBeingDrawnInPieces) {
    OpenLetters(2, "OneColumn", 400);
    Drag(Word('a', 0), Word('e', 0));
    for (int step = 0; step < 60; step++) { // narrow strips, some of them between the words only
        // Strips 3 wide and 5 apart, so 2 columns of pixels between neighbors are not redrawn. If
        // a piece were inverted outside its strip, those columns would show it.
        UIRect strip = {int16_t(70 + step * 5), 0, int16_t(73 + step * 5), 800};
        UIPageViewInvalidateRect(View(), &strip);
        Idle();
    }
    EXPECT_EQ(ChangedByRedrawing(), 0);
    // The steps add up to 0 after going both ways, so parts of the highlight leave the window and
    // return.
    for (int lines : {-9, 5, -30, 34}) Wheel(Middle(UIPageViewGetUIView(View())), lines);
    EXPECT_EQ(ChangedByRedrawing(), 0);
}

TEST_F(TextSelectionTest, ADragBeyondTheWindowScrollsAndGoesOn) {
    OpenLetters(4, "OneColumn", 300);
    Move(Word('e', 0));
    Down();
    // Just 10 below the window. The pointer then stays still, so only scrolling by the drag itself
    // can bring up the fourth page; the loop gives up after 200 rounds.
    Move({Word('e', 0).x, ViewBounds().bottom + 10});
    for (int i = 0; i < 200 && !UIPageViewPageNumIsVisible(View(), 3); i++) Pass(50);
    Move(Middle(UIPageViewGetUIView(View())));
    Up();
    // Only the beginning is compared, because the last word depends on how far the view has
    // scrolled.
    EXPECT_TRUE(Copied().starts_with("e0 f0/g0 h0 i0/a1 b1 c1/d1 e1 f1/g1 h1 i1")) << Copied();
    EXPECT_EQ(ChangedByRedrawing(), 0);
}

// Runs in the single-page layout, because the tool extends a selection with Shift only there.
TEST_F(TextSelectionTest, ShiftExtendsARunAndCtrlTakesAColumn) {
    OpenLetters(1);
    Drag(Word('b', 0), Word('d', 0));
    Hold("Shift");
    Move(Word('f', 0));
    Down();
    UIPageViewInvalidateAll(View()); // as scrolling would
    // The beginning of the old run, b0, stays fixed, while the end follows the pointer from d0
    // past f0 to g0.
    Move(Word('g', 0));
    Up();
    Release("Shift");
    EXPECT_EQ(Copied(), "b0 c0/d0 e0 f0/g0");
    EXPECT_EQ(ChangedByRedrawing(), 0);

    Hold("Ctrl");
    // The rectangle is only 8 wide and covers just a part of b0, e0 and h0, which start at x = 40.
    // That is enough to take them, while the columns at 20 and 60 stay out.
    Drag(At(0, 42, 170), At(0, 50, 60));
    Release("Ctrl");
    EXPECT_EQ(Copied(), "b0 e0 h0");
    // Turns a point on the screen into one of the view: the corner of the window is subtracted and
    // the origin of the view is added.
    auto isSelected = [](Point at) {
        int16_t x, y;
        UIPageViewGetOrigin(View(), &x, &y);
        return UIPageViewPointInText(View(), int16_t(at.x - ViewBounds().left + x),
                                     int16_t(at.y - ViewBounds().top + y),
                                     UIPageViewGetTextSelection(View()));
    };
    EXPECT_TRUE(isSelected(Word('b', 0)) && isSelected(Word('h', 0)));
    EXPECT_FALSE(isSelected(Word('d', 0)));

    Hold("Shift"); // a column is not a single run of words
    Click(Word('a', 0));
    Release("Shift");
    EXPECT_EQ(Copied(), "a0");
    EXPECT_EQ(ChangedByRedrawing(), 0);
}

TEST_F(TextSelectionTest, APlugInCanEraseTheHighlightOfADragInItsOwnColor) {
    OpenLetters(1);
    const PDColorSpec red = {1, {kFixedOne, 0, 0}};
    // Must be set before the drag, which keeps the color it finds at the beginning.
    // UIPageViewHighlightText then uses the same color and so can erase the highlight.
    UIPageViewSetColor(View(), &red);
    // Static, because the callback is a plain function pointer and can't capture a local variable.
    // It owns the selection that the drag returns.
    static PDTextSelectPtr selection;
    UIPageViewRegisterForClicks(
        [](UIPageView* pageView, int16_t x, int16_t y, int16_t, int16_t, RTWord) -> RTBool {
            selection.reset(UIPageViewTrackText(pageView, x, y, nullptr));
            return true;
        },
        0);
    Drag(Word('a', 0), Word('e', 0));
    ASSERT_TRUE(selection);
    EXPECT_GT(Count(ViewBounds(), 0xFF0000), 0);
    UIPageViewHighlightText(View(), selection.get());
    EXPECT_EQ(Changed(plain), 0);
}

TEST_F(TextSelectionTest, TheDocumentCanBeClosedDuringADragOfAPlugIn) {
    OpenLetters(1);
    UIPageViewRegisterForClicks(
        [](UIPageView* pageView, int16_t x, int16_t y, int16_t, int16_t, RTWord) -> RTBool {
            EXPECT_EQ(UIPageViewTrackText(pageView, x, y, nullptr), nullptr);
            return true;
        },
        0);
    Move(Word('a', 0));
    Down();
    // Closes the document while the button is still down, so the drag has to notice on its own
    // that the document is gone and return null.
    UIDocClose(Doc(), true);
    Up();
    EXPECT_TRUE(Running());
}

TEST_F(TextSelectionTest, TheGapBetweenWordsIsFilledUnlessItIsWide) {
    // The words start at 20, 35 and 80. The first point checked, x = 31, is in the narrow gap and
    // must be highlighted; x = 60 is in the wide one and must stay white.
    Prepare({Words(20, 100, "o") + Words(35, 100, "o") + Words(80, 100, "o")}, "SinglePage", 200);
    Menu("SelectAll");
    EXPECT_NE(Pixel(At(0, 31, 103)), 0xFFFFFFu);
    EXPECT_EQ(Pixel(At(0, 60, 103)), 0xFFFFFFu);
}

TEST_F(TextSelectionTest, DoesNotShowThroughANoteOnTheText) {
    // The first text starts left of the note, at x = 5, so that something visibly changes. The
    // second starts under the note, whose window must keep its pixels.
    OpenPages({Words(5, 150, "in sight") + Words(60, 130, "below the note")}, "",
              "/Annots [<</Subtype /Text /Open true /C [1 1 0] /Rect [50 90 150 190]>>]");
    const UIRect32 note = {At(0, 50, 0).x, At(0, 0, 190).y, At(0, 150, 0).x, At(0, 0, 90).y};
    const auto page = Picture(), window = Pixels(note);
    Menu("SelectAll");
    EXPECT_GT(Changed(page), 0);
    EXPECT_EQ(Pixels(note), window);
    EXPECT_EQ(ChangedByRedrawing(), 0);
}

TEST_F(TextSelectionTest, SelectAllTakesThePagesInSightOrTheArticle) {
    // The page objects are numbered 10, 12, 14 and so on, so the beads lie on the first page (10)
    // and the fifth (18). Their rectangles cover only y = 100 to 200, which takes in "one" at 150
    // but not "aside" at 50.
    Objects objects = Pages({Words(20, 150, "one") + Words(20, 50, "aside"), "", Words(20, 150, "three"),
                             Words(20, 150, "four"), Words(20, 150, "five")},
                            "/Threads [3 0 R]");
    objects.push_back({3, "<</F 4 0 R>>"});
    objects.push_back({4, "<</T 3 0 R /N 5 0 R /V 5 0 R /P 10 0 R /R [0 100 200 200]>>"});
    objects.push_back({5, "<</N 4 0 R /V 4 0 R /P 18 0 R /R [0 100 200 200]>>"});
    Open(objects);
    Menu("SelectAll");
    EXPECT_EQ(Copied(), "one/aside");
    Menu("OneColumn");
    ZoomTo(120);
    Menu("SelectAll");
    // The second page is in sight too but has no words, and it must not end the selection before
    // "three".
    EXPECT_EQ(Copied(), "one/aside/three");
    EXPECT_EQ(ChangedByRedrawing(), 0);

    Start([] { UIPageViewStartReadingThread(View(), PDDocGetThread(UIDocGetPDDoc(Doc()), 0)); });
    Pass(5000);
    Menu("SelectAll");
    EXPECT_EQ(Copied(), "one/five");
}

// The words of annotations are numbered after those of the page, so changing an annotation can't affect a
// selection of the page's own words.
TEST_F(TextSelectionTest, EndsWithAChangeOfAnnotationsOnlyIfItCanHaveTheirWords) {
    Objects objects = Pages({Words(20, 150, "own")}, "", "/Annots [20 0 R]");
    objects.push_back({20, "<< /Subtype /Stamp /Rect [20 50 60 70] /AP << /N 21 0 R >> >>"});
    objects.push_back({21, Stream(Words(0, 4, "stamp"), "/Subtype /Form /BBox [0 0 40 20]")});
    Open(objects);
    Menu("SelectText");
    const PDAnnot annot = PDPageGetAnnot(PDPagePtr(PDDocAcquirePage(UIDocGetPDDoc(Doc()), 0)).get(), 0);
    Drag(At(0, 15, 165), At(0, 50, 145));
    // Hiding the stamp leaves "own" selected, but after the second drag the same change must end
    // the selection, because the stamp's words are gone.
    PDAnnotSetFlags(annot, kAnnotHidden);
    EXPECT_EQ(Copied(), "own");
    PDAnnotSetFlags(annot, 0);
    Drag(At(0, 15, 75), At(0, 70, 45));
    EXPECT_EQ(Copied(), "stamp");
    PDAnnotSetFlags(annot, kAnnotHidden);
    EXPECT_EQ(UIDocGetSelectionType(Doc()), kNoAtom);
}

TEST_F(TextSelectionTest, APageWithoutWordsGivesNoSelectionAndNoAlert) {
    Prepare({"20 20 100 100 re f"});
    Drag(At(0, 10, 190), At(0, 190, 10));
    Menu("SelectAll");
    EXPECT_EQ(UIDocGetSelectionType(Doc()), kNoAtom);
    EXPECT_EQ(Changed(plain), 0);
    EXPECT_TRUE(TakeAlerts().empty());
    // Selecting nothing is silent, but asking for the text of a page without words raises an
    // error. The number is written out because its constant is private to text_selection.cpp.
    EXPECT_EQ(RTTry([] {
                  UIDocGetPageText(
                      Doc(), 0, nullptr, atom::Text, [](RTAtom, char*, int32_t, RTWord) {}, 0);
              }),
              0x40060004u);
}

TEST_F(TextSelectionTest, SeventyThousandCharactersAreSelectedToTheLastWord) {
    std::string line, page;
    // 70 words of 4 letters, each followed by a space or a line break, make 350 characters a line.
    // 200 lines make 70,000, more than 16 bits can count, and "end" adds 3.
    for (int i = 0; i < 70; i++) line += "word ";
    for (int i = 0; i < 200; i++) page += Words(2, 198 - i * 0.97, line, 1);
    Prepare({page + Words(150, 1, "end", 2)}, "SinglePage", 300);
    Drag(At(0, 1, 199.5), At(0, 199, 0.5));
    const std::string text = Copied();
    EXPECT_EQ(text.size(), 70'003u);
    EXPECT_TRUE(text.ends_with("word/end"));
    UIDocClearSelection(Doc(), true);
    EXPECT_EQ(Changed(plain), 0);
}

TEST_F(TextSelectionTest, TextThatIsTurnedWithItsPageIsFollowedAsItRuns) {
    OpenPages({Words(20, 150, "one two three") + Words(20, 130, "four five")}, "", "/Rotate 90");
    Menu("SelectText");
    // In page coordinates the pointer goes left and down, from "two" to "four" on the next line.
    // The words must follow the text's own direction, not that of the screen.
    Drag(At(0, 50, 154), At(0, 25, 134));
    EXPECT_EQ(Copied(), "two three/four");
    EXPECT_EQ(ChangedByRedrawing(), 0);
}

TEST_F(TextSelectionTest, ADocumentThatForbidsCopyingGivesNothingAway) {
    OpenLetters(1);
    // Taken away after opening. The tool and the menu item must then do nothing, so the picture
    // stays as it was.
    PDDocRemovePermissions(UIDocGetPDDoc(Doc()), kMayCopy);
    Drag(Word('a', 0), Word('e', 0));
    Menu("SelectAll");
    EXPECT_EQ(Changed(plain), 0);

    UIDocDoFind(Doc(), 0, "b0"); // selects the word, because finding is allowed
    ASSERT_TRUE(UIPageViewGetTextSelection(View()));
    EXPECT_EQ(Copied(), "");
    // Fails the test if it is called at all: the error must come before any text reaches the
    // output.
    const UITextCopyProc fail = [](RTAtom, char*, int32_t, RTWord) { ADD_FAILURE(); };
    EXPECT_EQ(RTTry([=] { UIDocGetPageText(Doc(), 0, nullptr, atom::All, fail, 0); }), kErrorNotPermitted);
}

} // namespace
