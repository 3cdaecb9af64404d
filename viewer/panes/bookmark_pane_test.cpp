/*
 * Tests the bookmark pane from the outside: generated documents are opened in the viewer, mouse
 * and scroll input goes to the pane, and the results are read from pixels on the screen and from
 * the current page. ShowFile has to run first, since it finds the pane and reads the line height
 * from which At and LinesWithInk work out their coordinates. Show and ShowBook build a document
 * around an outline and pass it on to ShowFile.
 */
#include "viewer/panes/bookmark_pane.h"

#include "docmodel/navigation/bookmarks.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/test_outline.h"
#include "viewer/view/view.h"

namespace {

using namespace viewer;

class BookmarkTest : public ViewerTest {
protected:
    void ShowFile(const Objects& objects) {
        doc = Open(objects);
        pane = ViewOfType("UIBookmarkView");
        ASSERT_TRUE(pane);
        // This scroll amount serves as the height of a line and, in At, also as the width of a
        // column.
        UIViewGetScrollAmounts(pane, nullptr, nullptr, nullptr, &step);
    }
    // Opens a document with this outline, whose root is object 99.
    void Show(const Objects& outline) {
        // The outline is appended to the objects of three empty pages, so its object numbers must
        // differ from theirs. /UseOutlines asks for the pane when the document opens, which is why
        // ShowFile finds it without a command.
        Objects objects = Pages({"", "", ""}, "/PageMode /UseOutlines /Outlines 99 0 R");
        objects.insert(objects.end(), outline.begin(), outline.end());
        ShowFile(objects);
    }
    // Opens a document whose outline has a closed chapter with two sections, and another chapter.
    void ShowBook() {
        // The negative /Count marks the chapter as closed, so the root counts only the 2 visible
        // chapters. Objects 12 and 14 are the second and third page. The action of section b
        // closes the document.
        Show({{99, "<< /First 100 0 R /Last 103 0 R /Count 2 >>"},
              {100, "<< /Title (One) /Parent 99 0 R /Next 103 0 R /First 101 0 R /Last 102 0 R /Count -2 >>"},
              {101, "<< /Title (a) /Parent 100 0 R /Next 102 0 R /Dest [12 0 R /Fit] >>"},
              {102, "<< /Title (b) /Parent 100 0 R /Prev 101 0 R /A << /S /Named /N /Close >> >>"},
              {103, "<< /Title (Two) /Parent 99 0 R /Prev 100 0 R /Dest [14 0 R /Fit] >>"}});
    }

    // Returns a point in the pane. Line 0 is at the top of the window. The columns are as wide as the marker,
    // which is in column 0.
    Point At(int column, int line) const {
        return In(pane, column * step + step / 2, 4 + line * step + step / 2);
    }
    static int Ink(const UIRect32& area) { return int(Pixels(area).size()) - Count(area, 0xFFFFFF); }
    int LinesWithInk() const {
        const UIRect32 bounds = Bounds(pane);
        int lines = 0;
        // Each band leaves out 4 pixels at its top and bottom, so that ink reaching over from a
        // neighboring line does not count. A band that does not fit into the window is skipped.
        for (int top = bounds.top + 4; top + step <= bounds.bottom; top += step)
            lines += Ink({bounds.left, top + 4, bounds.right, top + step - 4}) > 0;
        return lines;
    }
    int Page() const { return UIPageViewGetPageNum(UIDocGetPageView(doc)); }
    // Compares the screen with a full repaint, which exposes stale pixels left by a partial
    // update. Idle lets the repaint happen before the second reading.
    void ExpectSameAsRepainted() {
        const std::vector<uint32_t> before = Pixels(Bounds(pane));
        UIViewInvalidateAll(pane);
        Idle();
        EXPECT_TRUE(Pixels(Bounds(pane)) == before);
    }

    UIDoc* doc = nullptr;
    UIView* pane = nullptr;
    int32_t step = 0;
};

TEST_F(BookmarkTest, ItemsOpenAndCloseAndLeadToTheirPages) {
    ShowBook();
    const std::vector<uint32_t> closed = Pixels(Bounds(pane));
    EXPECT_EQ(LinesWithInk(), 2);
    Click(At(3, 1));
    EXPECT_EQ(Page(), 2);

    Click(At(0, 0));
    EXPECT_EQ(LinesWithInk(), 4);
    ExpectSameAsRepainted();
    Click(At(1, 1)); // left of the icon
    EXPECT_EQ(Page(), 2);
    Click(At(2, 1));
    EXPECT_EQ(Page(), 1);

    Click(At(0, 0));
    EXPECT_TRUE(Pixels(Bounds(pane)) == closed);
}

TEST_F(BookmarkTest, APressThatEndsElsewhereDoesNothing) {
    ShowBook();
    const std::vector<uint32_t> before = Pixels(Bounds(pane));
    Move(At(3, 1));
    Down();
    EXPECT_EQ(Pixel(At(6, 1)), 0u);
    Move(At(3, 0));
    Up();
    EXPECT_EQ(Page(), 0);
    EXPECT_TRUE(Pixels(Bounds(pane)) == before);
}

TEST_F(BookmarkTest, SurvivesAnItemThatClosesTheDocument) {
    ShowBook();
    Click(At(0, 0));
    Click(At(4, 2));
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(BookmarkTest, TheDocumentCanBeClosedWhileAnItemIsPressed) {
    ShowBook();
    Move(At(3, 1));
    Down();
    UIDocClose(doc, true);
    // The release arrives after the document is closed, so `doc` and `pane` must not be used from
    // here on.
    Up();
    EXPECT_TRUE(Running());
}

TEST_F(BookmarkTest, FollowsChangesOutsideOfOperations) {
    ShowBook();
    const PDBookmark chapter = PDBookmarkGetItemPriv(UIDocGetPDDoc(doc), 0);
    PDBookmarkSetOpen(chapter, true);
    Idle();
    EXPECT_EQ(LinesWithInk(), 4);
    UIBookmarkViewBeginOperation(UIDocGetBookmarkView(doc));
    PDBookmarkSetOpen(chapter, false);
    UIBookmarkViewEndOperation(UIDocGetBookmarkView(doc));
    Idle();
    // The chapter is now closed in the document, which would leave 2 lines. The pane still shows
    // 4, because ending an operation does not catch up on changes made during it.
    EXPECT_EQ(LinesWithInk(), 4);
}

TEST_F(BookmarkTest, ALongOutlineScrollsToItsLastItem) {
    ShowFile(FlatOutline(5000));
    UIViewDoVScroll(pane, kScrollToEnd, 0);
    Idle();
    for (const int lines : {3, -1, 7, -20}) {
        Wheel(Middle(pane), lines);
        ExpectSameAsRepainted();
    }
    const int last = 4999 - Aperture(pane).top / step;
    Click(At(3, last));
    EXPECT_EQ(Page(), 4999 % 3);
    Click(At(3, last - 2));
    EXPECT_EQ(Page(), 4997 % 3);
}

TEST_F(BookmarkTest, ALongTitleScrollsToItsEnd) {
    const std::string title(2000, 'H');
    Show({{99, "<< /First 100 0 R /Last 100 0 R /Count 1 >>"},
          {100, "<< /Title (" + title + ") /Parent 99 0 R /Dest [14 0 R /Fit] >>"}});
    UIViewDoHScroll(pane, kScrollToEnd, 0);
    Idle();
    const UIRect32 bounds = Bounds(pane);
    const auto inkFromRight = [&](int from, int to) {
        return Ink({bounds.right - to, bounds.top, bounds.right - from, bounds.top + 4 + step});
    };
    // Ink near the right edge followed by 10 blank pixels shows that the title really ends there
    // and is not cut off.
    EXPECT_GT(inkFromRight(10, 30), 0);
    EXPECT_EQ(inkFromRight(0, 10), 0);

    Move(At(1, 0));
    Down();
    EXPECT_EQ(Pixel({bounds.right - 5, bounds.top + 4 + step / 2}), 0u);
    Up();
    EXPECT_EQ(Page(), 2);
}

TEST_F(BookmarkTest, DamagedOutlinesShowWhatTheyHaveAndComeToRest) {
    // The cases are a missing /Count, one that is far too large, a /Next that leads back to the
    // first item, a title that is a number, a second item that is no dictionary, and a root
    // without items.
    const struct {
        const char *root, *second;
        int lines;
    } cases[] = {
        {"/First 100 0 R", "<< /Title (b) /Parent 99 0 R >>", 2},
        {"/First 100 0 R /Count 2000000000", "<< /Title (b) /Parent 99 0 R >>", 2},
        {"/First 100 0 R /Count 5", "<< /Title (b) /Parent 99 0 R /Next 100 0 R >>", 2},
        {"/First 100 0 R /Count 2", "<< /Title 7 /Parent 99 0 R >>", 2},
        {"/First 100 0 R /Count 2", "(no item)", 1},
        {"/Count 3", "null", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.root) + each.second);
        Show({{99, "<< " + std::string(each.root) + " >>"},
              {100, "<< /Title (a) /Parent 99 0 R /Next 101 0 R >>"},
              {101, each.second}});
        EXPECT_EQ(LinesWithInk(), each.lines);
        UIViewDoVScroll(pane, kScrollToEnd, 0);
        Click(At(3, 9));
        // An empty idle list shows that the pane has stopped looking for items, even where the
        // /Count promises more or the items form a loop.
        EXPECT_TRUE(UIViewIdleListIsEmpty());
        Menu("Close");
    }
}

} // namespace
