// Tests layouts, zoom, and going from page to page.
#include "docmodel/navigation/destinations.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "support/atom.h"
#include "viewer/base/preferences.h"
#include "viewer/page/page_view_record.h"
#include "viewer/page/test_page_view.h"

#include <set>

namespace {

// --- Layout and zoom ---------------------------------------------------------------------------

using LayoutTest = PageViewTest;

// The second page is 300 by 100, the others 200 by 200, so the cells are larger than most pages,
// and the test can see where a smaller page lies inside its cell.
TEST_F(LayoutTest, FacingPagesMeetAtTheGutter) {
    Objects objects = Pages({"", "", "", ""});
    // The entry at 2 + 2 * page holds the dictionary of a page, so 4 is page 1. Inserting at
    // offset 2 puts the new key just behind the opening "<<".
    objects[4].second.insert(2, "/MediaBox [0 0 300 100]");
    Use(Open(objects));
    Arrange(kLayoutTwoColumnsLeft, kZoomFixed);
    // Making a page current updates the matrices but does not scroll, so the positions of both
    // pages can be compared in the same state of the view.
    const auto place = [&](int number) {
        UIPageViewSetPageNum(pageView, number);
        return std::pair(UIPageViewGetPageLeft(pageView), UIPageViewGetPageTop(pageView));
    };
    // The right edge of page 0 and the left edge of page 1 each keep one margin from the gutter.
    // Vertically the pages are centered: (200 - 100) / 2 = 50.
    EXPECT_EQ(place(0).first + 200 + 2 * kMargin, place(1).first);
    EXPECT_EQ(place(0).second + 50, place(1).second);

    Arrange(kLayoutTwoColumnsRight, kZoomFixed);
    EXPECT_EQ(UIPageViewGetLayoutMode(pageView), kLayoutTwoColumnsRight);
    // Here page 0 stands alone in the right column, so pages 1 and 2 face each other. The upper
    // left cell is empty, which gives cell -1, but the lookup of a page still falls back to page
    // 0.
    EXPECT_EQ(place(1).first + 300 + 2 * kMargin, place(2).first);
    EXPECT_EQ(UIPageViewCellAtPoint(pageView, 0, 0), -1);
    EXPECT_EQ(UIPageViewPageAtPoint(pageView, 0, 0), 0);
}

// A single page has no neighbor, so two columns become the single page layout. With two pages,
// starting on the right would put them in different rows, so the layout starts on the left
// instead.
TEST_F(LayoutTest, ShortDocumentsGetSimplerLayouts) {
    OpenBlank(1);
    Arrange(kLayoutTwoColumnsLeft, kZoomFixed);
    EXPECT_EQ(UIPageViewGetLayoutMode(pageView), kLayoutSinglePage);
    OpenBlank(2);
    Arrange(kLayoutTwoColumnsRight, kZoomFixed);
    EXPECT_EQ(UIPageViewGetLayoutMode(pageView), kLayoutTwoColumnsLeft);
}

TEST_F(LayoutTest, AutomaticColumnsFollowTheWidth) {
    OpenBlank(30, "");
    UIPageViewSetNumColumns(pageView, kColumnsAutomatic);
    for (int percent : {100, 50, 800}) {
        UIPageViewZoomTo(pageView, kZoomFixed, Percent(percent));
        // A page is 200 units wide, so at 50 percent a cell takes 100 pixels plus two margins. At
        // 800 percent it takes more than 1600, and the maximum keeps one column even if the view
        // is narrower. The point tested is the start of the second row, whose cell index equals
        // the number of columns.
        const int columns = std::max(ViewWidth() / (2 * percent + 2 * kMargin), 1);
        EXPECT_EQ(UIPageViewCellAtPoint(pageView, 0, 2 * percent + 2 * kMargin), columns) << percent;
    }
}

// Fixed zoom is limited to the range from 0.12 to 8. Visible content counts one unit more on each
// side, so 300 becomes 302, and its zoom is rounded down to steps of 0.05: 2.63 * 20 = 52.6, cut
// to 52, gives 2.6. Content almost as wide as the page, as on page 1, gets the zoom of the full
// page width.
TEST_F(LayoutTest, EachWayOfFittingGivesItsZoom) {
    Use(OpenPages({"100 100 300 300 re f", "10 100 590 300 re f"}, "", kLetter));
    const double width = ViewWidth() - 2 * kMargin, height = ViewHeight() - 2 * kMargin;
    const struct {
        int page;
        UILayoutMode layout;
        UIZoomType type;
        int percent;
        double zoom;
    } cases[] = {
        {0, kLayoutSinglePage, kZoomFixed, 0, 0.12},
        {0, kLayoutSinglePage, kZoomFixed, 5000, 8},
        {0, kLayoutSinglePage, kZoomFitPage, 0, height / 792},
        {0, kLayoutSinglePage, kZoomFitWidth, 0, width / 612},
        {0, kLayoutSinglePage, kZoomFitVisible, 0, int(width / 302 * 20) / 20.0},
        {1, kLayoutSinglePage, kZoomFitVisible, 0, width / 612},
        {0, kLayoutTwoColumnsLeft, kZoomFitWidth, 0, (width - 2 * kMargin) / 1224},
    };
    // The page must be current before the layout is arranged, because the fitted zoom depends on
    // its size and content. The difference of the pointers prints the index of the failing case.
    for (const auto& each : cases) {
        UIPageViewGoTo(pageView, each.page);
        Arrange(each.layout, each.type, each.percent);
        EXPECT_NEAR(FixedToDouble(UIPageViewGetZoom(pageView)), each.zoom, 0.001) << &each - cases;
    }
}

// At 400 percent, the corner (400, 800) is the point 100 units right of and 200 below the upper
// left of the page. At 300 percent the same point is at (300, 600). These coordinates are relative
// to the current page, even in a continuous layout.
TEST_F(LayoutTest, ZoomAndLayoutKeepThePointInTheCornerAndFittingFollowsTheWindow) {
    OpenBlank(9);
    UIPageViewGoTo(pageView, 4);
    Arrange(kLayoutSinglePage, kZoomFixed, 400);
    UIPageViewScrollTo(pageView, 400, 800);
    Arrange(kLayoutOneColumn, kZoomFixed, 300);
    EXPECT_EQ(Page(), 4);
    EXPECT_EQ(std::pair(Seen().left, Seen().top), (std::pair<int16_t, int16_t>(300, 600)));

    Arrange(kLayoutOneColumn, kZoomFitWidth);
    // The smaller screen shrinks the window, and the zoom must be computed again without a new
    // command, while page 4 stays current.
    Play("screen 800 600");
    EXPECT_LT(ViewWidth(), 800);
    EXPECT_NEAR(FixedToDouble(UIPageViewGetZoom(pageView)) * 612, ViewWidth() - 2 * kMargin, 1);
    EXPECT_EQ(Page(), 4);
    EXPECT_EQ(WrongPixels(), 0);
}

// With the page turned by 90 degrees, x on the device comes from y on the page, and y from x. At
// 200 percent, y 105.25 gives (105.25 - 100) * 2 = 10.5, and x 110.25 gives 20.5.
TEST_F(LayoutTest, CoordinatesRoundAndDoNotWrap) {
    OpenBlank(1, "/MediaBox [100 100 300 300] /Rotate 90");
    Arrange(kLayoutSinglePage, kZoomFixed, 200);
    const FixedRect box = {DoubleToFixed(110.25), DoubleToFixed(130.25), DoubleToFixed(120.25),
                           DoubleToFixed(105.25)};
    UIRect rect;
    UIPageRectToDevice(pageView, &box, &rect);
    // Each edge ends in .5 and is rounded up here: 10.5 to 11, 60.5 to 61. The enclosing rectangle
    // below instead rounds left and top down, and right and bottom up.
    EXPECT_EQ(rect, (UIRect{11, 21, 61, 41}));
    UIPageRectToEncDevice(pageView, &box, &rect);
    EXPECT_EQ(rect, (UIRect{10, 20, 61, 41}));
    UIPageViewSnapRect(pageView, &rect);
    // Snapping only moves edges outward: 61 and 41 become 62 and 42, while 10 and 20 stay.
    EXPECT_EQ(rect, (UIRect{10, 20, 62, 42}));
    // Doubled, 32000 is far beyond the range of int16_t, so the edges must stop at its limits. If
    // they wrapped around, left could end up right of right.
    const FixedRect huge = {IntToFixed(-32000), IntToFixed(32000), IntToFixed(32000), IntToFixed(-32000)};
    UIPageRectToDevice(pageView, &huge, &rect);
    EXPECT_EQ(rect, (UIRect{INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX}));
}

TEST_F(LayoutTest, ScrollsToARectangleOnlyAsFarAsNeeded) {
    OpenBlank(1);
    Arrange(kLayoutSinglePage, kZoomFixed, 800);
    const int16_t height = int16_t(ViewHeight());
    // With a margin of 10, the first rectangle is already visible and nothing moves. The second
    // fits but is out of sight, so it is centered: in a view 500 high, 3100 + 200 - 500 = 2800
    // leaves 200 above and below. The last two are taller than the view, so preferTop decides
    // which end is shown.
    const struct {
        int16_t top, bottom;
        bool preferTop;
        int expected;
    } cases[] = {{1010, 1100, true, 1000},
                 {3000, 3100, true, 3100 + (height - 100) / 2 - height},
                 {3000, 5000, true, 2990},
                 {3000, 5000, false, 5010 - height}};
    for (const auto& each : cases) {
        // Each case starts from the same place, because the result depends on what is visible
        // before.
        UIPageViewScrollTo(pageView, 1000, 1000);
        const UIRect rect = {1100, each.top, 1200, each.bottom};
        UIPageViewScrollToRect(pageView, &rect, true, each.preferTop, 10);
        EXPECT_EQ(Seen().top, each.expected) << &each - cases;
        EXPECT_EQ(Seen().left, 1000);
    }
}

// --- Keys and scroll bars ------------------------------------------------------------------------

class NavigationTest : public PageViewTest {
protected:
    // Tells the two scroll bars apart by their height, so the order in which the view holds them
    // does not matter.
    UIRect32 VerticalBar() const {
        UIView *first = ViewOfType("UIScrollBar"), *second = ViewOfType("UIScrollBar", 1);
        return Bounds(viewer::Height(Bounds(first)) > viewer::Height(Bounds(second)) ? first : second);
    }
};

// In this layout pages 4 and 5 share a row. Once the whole page fits, page 5 is completely
// visible, so the step goes from 4 to 5 + 1 = 6.
TEST_F(NavigationTest, RightSkipsTheFacingPageAfterFitPage) {
    OpenBlank(9);
    Arrange(kLayoutTwoColumnsLeft, kZoomFixed, 100);
    UIPageViewGoTo(pageView, 4);
    Key("Ctrl+0");
    Key("Right");
    EXPECT_EQ(Page(), 6);
}

// Mixed page sizes make some pages much smaller than their cells. A step may pass two pages when
// there are two columns, so the test only asks that the number keeps changing in the right
// direction.
TEST_F(NavigationTest, TheArrowKeysReachBothEndsInEveryLayout) {
    Objects objects = Pages(std::vector<std::string>(9, ""));
    const char* boxes[] = {"[0 0 612 792]", "[0 0 792 612]", "[0 0 300 300]", "[0 0 200 1500]"};
    for (size_t page = 0; page < 9; page++)
        objects[2 + 2 * page].second.insert(2, std::string("/MediaBox ") + boxes[page % 4]);
    Use(Open(objects));
    for (UILayoutMode layout :
         {kLayoutSinglePage, kLayoutOneColumn, kLayoutTwoColumnsLeft, kLayoutTwoColumnsRight}) {
        for (const auto& [type, percent] :
             {std::pair(kZoomFixed, 20), {kZoomFixed, 80}, {kZoomFitPage, 0}, {kZoomFitWidth, 0}}) {
            SCOPED_TRACE(testing::Message() << int(layout) << " " << int(type) << " " << percent);
            Arrange(layout, type, percent);
            EXPECT_EQ(Page(), 0);
            for (int page = 0; page < 8; page = Page()) {
                Key("Right");
                // This must be an ASSERT, because the loop would never end if a key left the page
                // unchanged.
                ASSERT_GT(Page(), page);
            }
            for (int page = 8; page > 0; page = Page()) {
                Key("Left");
                ASSERT_LT(Page(), page);
            }
        }
    }
}

// A destination can fit the visible content in a continuous layout, too.
TEST_F(NavigationTest, TheNextPageShowsTheWholeWidthOfFittedContent) {
    Use(OpenPages(std::vector<std::string>(3, "150 100 300 600 re f"), "", kLetter));
    for (UILayoutMode layout : {kLayoutSinglePage, kLayoutOneColumn}) {
        Arrange(layout, kZoomFitVisible);
        Key("Right");
        const double zoom = double(UIPageViewGetZoom(pageView)) / kFixedOne;
        // The drawn rectangle spans x from 150 to 450, and both of its sides must be inside the
        // view after the turn.
        EXPECT_LE(Seen().left, 150 * zoom);
        EXPECT_GE(Seen().right, 450 * zoom);
    }
}

TEST_F(NavigationTest, PageDownPassesAThousandPages) {
    OpenBlank(1000);
    for (UILayoutMode layout : {kLayoutSinglePage, kLayoutOneColumn}) {
        Arrange(layout, kZoomFitWidth);
        Key("Home");
        std::set<int> seen;
        // The page is recorded before each key press, so page 0 counts as well. A set of 1000
        // numbers proves that no page was passed over. The presses left after the last page must
        // leave the view at its end.
        for (int i = 0; i < 2500; i++) seen.insert(Page()), UIPageViewDoKeyDown(pageView, kKeyPageDown, 0);
        EXPECT_EQ(seen.size(), 1000u);
        UIRect page;
        UIPageViewGetPageSize(pageView, &page, nullptr, nullptr);
        EXPECT_EQ(Seen().bottom, page.bottom + kMargin);
    }
}

// Turning with an arrow key keeps the horizontal position and starts one margin above the page.
// Going up a line from there shows the bottom of the previous page, 2 * 792 pixels down plus a
// margin. Of the next two steps down, the first returns to page 1 and the second scrolls 16
// pixels, the size of a line.
TEST_F(NavigationTest, LinesGoOnToTheNeighboringPage) {
    OpenBlank(3);
    Arrange(kLayoutSinglePage, kZoomFixed, 200);
    UIPageViewScrollTo(pageView, 100, 0);
    Key("Right");
    EXPECT_EQ(std::tuple(Page(), Seen().left, Seen().top), std::tuple(1, 100, -kMargin));
    Key("Shift+Up");
    EXPECT_EQ(std::tuple(Page(), Seen().left, Seen().bottom), std::tuple(0, 100, 2 * 792 + kMargin));
    Key("Shift+Down");
    Key("Shift+Down");
    Key("Shift+Right");
    EXPECT_EQ(std::tuple(Page(), Seen().left, Seen().top), std::tuple(1, 116, 16 - kMargin));
}

TEST_F(NavigationTest, ANotchOfTheWheelTurnsOnePage) {
    OpenBlank(9);
    Arrange(kLayoutSinglePage, kZoomFitPage);
    // This notch leads to page 1. The three below arrive without waiting in between, and none may
    // be lost: 1 + 3 = 4.
    Wheel(Middle(view), -3);
    for (int i = 0; i < 3; i++) platform::PlayLine("wheel -3"); // faster than pages are painted
    Idle();
    EXPECT_EQ(Page(), 4);
    // On a page that is larger than the view, a notch stops at the end of the page first.
    Arrange(kLayoutSinglePage, kZoomFixed);
    // Leaves 20 pixels of the page below the view. The first notch then stops at the end of page
    // 4, one margin past its edge, and only the second one shows the top of page 5.
    UIPageViewScrollTo(pageView, 0, int16_t(792 - ViewHeight() - 20));
    for (const auto& [page, edge] : {std::pair(4, 792 + kMargin), {5, ViewHeight() - kMargin}}) {
        Wheel(Middle(view), -3);
        EXPECT_EQ(std::pair(Page(), int(Seen().bottom)), std::pair(page, edge));
    }
    Arrange(kLayoutOneColumn, kZoomFixed);
    const int top = Seen().top;
    Wheel(Middle(view), -3);
    // Three lines of 16 pixels each.
    EXPECT_EQ(Seen().top, top + 48);
}

TEST_F(NavigationTest, ThePageNumberFollowsTheHand) {
    OpenBlank(9, "");
    Arrange(kLayoutOneColumn, kZoomFixed);
    const UIRect32 number = Bounds(pageView->pageButton);
    const auto before = Pixels(number);
    const Point from = Middle(view);
    // Pages are 200 units high, so moving by 250 pixels brings another page into place. The number
    // is compared as pixels, because it must be painted anew, not just changed.
    Drag(from, {from.x, from.y - 250});
    EXPECT_NE(Pixels(number), before);
}

TEST_F(NavigationTest, TheThumbShowsATipAndMovesTheViewWhenLetGo) {
    OpenBlank(1000);
    for (UILayoutMode layout : {kLayoutSinglePage, kLayoutOneColumn, kLayoutTwoColumnsLeft}) {
        SCOPED_TRACE(layout);
        Arrange(layout, kZoomFixed, 150);
        Key("Home");
        const UIRect32 bar = VerticalBar();
        const int x = (bar.left + bar.right) / 2;
        // Skips the arrow button, which is as high as the bar is wide, and lands on the thumb,
        // which is at the top after Home.
        Move({x, bar.top + viewer::Width(bar) + 4});
        Down();
        Move({x, (bar.top + bar.bottom) / 2});
        // While the button is down, the page does not change. The only child of the view is the
        // tip.
        EXPECT_EQ(Page(), 0);
        EXPECT_EQ(UIViewGetNumChildren(view), 1);
        Up();
        EXPECT_NEAR(Page(), 500, 20);
        EXPECT_EQ(WrongPixels(), 0);
        Drag({x, (bar.top + bar.bottom) / 2}, {x, bar.bottom});
        // With two columns, 998 and 999 share the last row, and either may be reported: 998 | 1 is
        // 999. In the other layouts nothing is added, so it must be 999 itself.
        EXPECT_EQ(UIPageViewGetLastVisiblePageNum(pageView) | (layout == kLayoutTwoColumnsLeft), 999);
    }
}

// --- Destinations ----------------------------------------------------------------------------------

class DestinationTest : public PageViewTest {
protected:
    // Opens two pages. On the second one, everything is drawn inside the box from (100, 200) to (300, 600).
    void OpenWith(const std::string& destinations, const std::string& page = "") {
        // The rectangle spans 101 to 299 and 201 to 599. Visible content counts one unit more on
        // each side, which gives the box named above.
        Use(OpenPages({"", "101 201 198 398 re f"}, "/Places [" + destinations + "]", kLetter + page));
    }
    void Follow(int index) {
        UIPageViewGoTo(pageView, 0);
        Arrange(kLayoutSinglePage, kZoomFixed, 500);
        // At 500 percent, this puts the page point (250 / 5, 792 - 500 / 5) = (50, 692) in the
        // corner. Destinations that leave a coordinate open are expected to keep it.
        UIPageViewScrollTo(pageView, 250, 500);
        FollowFromHere(index);
    }
    void FollowFromHere(int index) {
        const LumObj places =
            LumDictGet(LumDocGetRoot(PDDocGetLumDoc(UIDocGetPDDoc(doc))), RTAtomFromString("Places"));
        UIPageViewUseThisDestination(pageView, LumArrayGet(places, index), UIPageViewGetZoom(pageView));
    }
    // Converts a point of the page to a position in the page view.
    Point Place(int x, int y) const {
        // The device position is relative to the page, so the visible area's corner is subtracted
        // to get a position in the view.
        const FixedPoint point = {IntToFixed(x), IntToFixed(y)};
        int16_t h, v;
        UIPagePointToDevice(pageView, &point, &h, &v);
        return {h - Seen().left, v - Seen().top};
    }
};

// The cases below follow the order of these destinations. A null or missing value keeps the old
// position, and a zoom of 0 keeps the old zoom of 5. The 10 by 10 rectangle would need more than
// the largest zoom, so it gets 8. Coordinates far outside the page end at its upper left corner,
// with the margins showing.
TEST_F(DestinationTest, EachKindLandsWhereItSays) {
    OpenWith(
        "[12 0 R /XYZ 100 500 4] [12 0 R /XYZ null 500 0] [12 0 R /Fit] [12 0 R /FitH 700] [12 0 R /FitV 0]"
        "[12 0 R /FitR 100 300 300 350] [12 0 R /FitR 100 300 110 310] [12 0 R /FitB] [12 0 R /FitBH 500]"
        "[12 0 R /FitBV 100] [12 0 R /XYZ -9000 9000 4] [12 0 R /FitH -32768] [12 0 R]");
    const double width = ViewWidth(), height = ViewHeight();
    // Marks cases whose horizontal position is not checked, because the width left over depends on
    // the size of the view.
    constexpr int kCentered = INT32_MAX;
    const struct {
        double zoom;
        int x, y;      // a point of the page
        int left, top; // its expected position in the view
    } cases[] = {
        {4, 100, 500, 0, 0},
        {5, 50, 500, 0, 0},
        {(height - 10) / 792, 0, 792, kCentered, kMargin},
        {(width - 10) / 612, 0, 700, kMargin, 0},
        {(height - 10) / 792, 0, 792, kCentered, kMargin},
        {width / 200, 100, 350, 0, 0},
        {8, 100, 310, 0, 0},
        {height / 400, 100, 600, kCentered, 0},
        {int((width - 10) / 200 * 20) / 20.0, 100, 500, kCentered, 0},
        {height / 400, 100, 600, kCentered, kMargin},
        {4, 0, 792, kMargin, kMargin},
        {(width - 10) / 612, 0, 692, kMargin, 0},
        {5, 50, 692, 0, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        Follow(int(&each - cases));
        EXPECT_EQ(Page(), 1);
        EXPECT_NEAR(FixedToDouble(UIPageViewGetZoom(pageView)), each.zoom, 0.02);
        EXPECT_NEAR(Place(each.x, each.y).y, each.top, 2);
        if (each.left != kCentered) {
            EXPECT_NEAR(Place(each.x, each.y).x, each.left, 1);
        }
    }
}

// The point given for each rotation is the corner of the rectangle that appears at the upper left.
// After half a turn the rectangle is still higher than wide, 100 by 150, so the height can decide
// the zoom and leave room at the side. This is why x gets a wide tolerance there.
TEST_F(DestinationTest, ARectangleOfATurnedPageFillsTheView) {
    for (const auto& [rotation, x, y] : {std::tuple(90, 100, 300), {180, 200, 300}, {270, 200, 450}}) {
        OpenWith("[12 0 R /FitR 100 300 200 450]", " /Rotate " + std::to_string(rotation));
        Follow(0);
        EXPECT_NEAR(Place(x, y).x, 0, rotation == 180 ? 200 : 1) << rotation;
        EXPECT_NEAR(Place(x, y).y, 0, 1) << rotation;
    }
}

TEST_F(DestinationTest, ItsPageIsCurrentBesideAnotherAndWhenThePlaceLiesBelowIt) {
    Use(OpenPages({"", "", "", ""}, "/Places [[12 0 R /Fit] [12 0 R /XYZ 0 -1 1]]", kLetter));
    for (UILayoutMode layout : {kLayoutTwoColumnsLeft, kLayoutOneColumn}) {
        // The first destination is followed twice, once coming from another page and once with its
        // own page already current.
        for (int index : {0, 0, 1}) {
            Arrange(layout, kZoomFixed);
            FollowFromHere(index);
            EXPECT_EQ(Page(), 1) << index;
        }
        // The place lies one unit below page 1. The view does not scroll that far, but stops with
        // the bottom of the page one margin above its own lower edge, so page 1 remains current.
        EXPECT_NEAR(Place(0, 0).y, ViewHeight() - kMargin, 1);
    }
}

TEST_F(DestinationTest, BadOnesChangeLittle) {
    OpenWith("(text) [1 0 R /Fit] [12 0 R /Sideways]");
    for (int index : {0, 1, 2}) {
        Follow(index);
        // Dividing by 2 gives pages 0, 0 and 1: the first two name no page and change nothing,
        // while the third has a valid page and an unknown kind, so the page turns but the position
        // stays.
        EXPECT_EQ(std::tuple(Page(), Seen().left, Seen().top), std::tuple(index / 2, 250, 500)) << index;
    }
    const std::vector<std::string> alerts = TakeAlerts();
    // Of the three, only the unknown kind is reported to the user.
    ASSERT_EQ(alerts.size(), 1u);
    EXPECT_NE(alerts[0].find("Sideways"), std::string::npos);
}

} // namespace
