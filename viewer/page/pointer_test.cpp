// Tests clicks, drags, annotations under the pointer, and drawing over the page.
#include "docmodel/navigation/annotations.h"
#include "platform/windows/drawing/drawing.h"
#include "shell/machine_port.h"
#include "support/atom.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/doc/selection.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/page/page_view_server.h"
#include "viewer/page/primitives.h"
#include "viewer/page/test_page_view.h"
#include "viewer/tools/tool.h"
#include "viewer/view/region.h"

namespace {

// Tests in which `onClick` gets all clicks in the page view, and nobody else does.
class ClickTest : public PageViewTest {
protected:
    // The procedure is a lambda without captures because it has to become a plain function
    // pointer, so the test object travels as client data. Returning true marks the click as
    // handled, which keeps it from the viewer's own handling.
    void SetUp() override {
        PageViewTest::SetUp();
        const auto click = [](UIPageView*, int16_t x, int16_t y, int16_t, int16_t, RTWord test) -> RTBool {
            reinterpret_cast<ClickTest*>(test)->onClick(x, y);
            return true;
        };
        UIPageViewRegisterForClicks(click, reinterpret_cast<RTWord>(this));
    }
    // Set this before the first click on the page view, because calling an empty std::function
    // throws.
    std::function<void(int16_t x, int16_t y)> onClick;
};

// Pages are 200 pixels wide and high with a gap of 10, so cells repeat every 210 pixels. In this
// layout the first page stands on the right of its row, and the second one is a cell to the left
// and a row below. The second click therefore lands at (30, 40) of page 1, while the click in the
// empty cell is not reported.
TEST_F(ClickTest, ArrivesInTheSpaceOfThePageUnderIt) {
    OpenBlank(40, "");
    Arrange(kLayoutTwoColumnsRight, kZoomFixed);
    std::vector<std::tuple<int, int, int>> clicks;
    onClick = [&](int x, int y) { clicks.emplace_back(Page(), x, y); };
    Click(At(-100, 50)); // in the empty cell
    Click(At(30 - 210, 40 + 210));
    EXPECT_EQ(clicks, (std::vector{std::tuple(1, 30, 40)}));
    // During the click page 1 was current, as the recorded tuple shows. The switch lasts no longer
    // than the click.
    EXPECT_EQ(Page(), 0);
}

// The point is 40 pixels below the top of the second page (250 - 210), so the click comes with a
// temporary change of the current page. Undoing that change must cope with a document that has
// gone meanwhile.
TEST_F(ClickTest, MayCloseTheDocument) {
    OpenBlank(4, "");
    Arrange(kLayoutOneColumn, kZoomFixed);
    onClick = [&](int, int) { UIDocClose(doc, true); };
    Click(At(30, 250));
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

// After a procedure has closed the document, no other one may be called for the page view.
TEST_F(PageViewTest, AProcedureMayCloseTheDocumentAndThenFail) {
    // A procedure with the role kLooks changes nothing and returns false. It is there to notice a
    // call that comes after the other procedure has closed the document.
    enum Role : RTWord { kLooks, kCloses, kClosesAndRaises };
    // Static, so that the procedures below can call it without capturing anything. A lambda with
    // captures could not be converted to their function pointer types.
    static const auto handle = [](UIPageView* shown, RTWord role) -> RTBool {
        EXPECT_TRUE(UIPageViewGetUIDoc(shown));
        if (role != kLooks) UIDocClose(UIPageViewGetUIDoc(shown), true);
        if (role == kClosesAndRaises) Raise(kErrorBadParameter);
        return false;
    };
    const UIPageViewClickProc click = [](UIPageView* shown, int16_t, int16_t, int16_t, int16_t, RTWord role) {
        return handle(shown, role);
    };
    const UIPageViewCursorProc cursor = [](UIPageView* shown, int16_t, int16_t, RTWord role) {
        return handle(shown, role);
    };
    const UIPageViewDrawProc draw = [](UIPageView* shown, const UIRect*, RTWord role) {
        handle(shown, role);
    };
    // Each kind pairs the registration of a procedure with the action that makes the page view
    // call it: a click, a movement of the pointer, or a redraw.
    const struct {
        std::function<void(Role)> add;
        std::function<void()> remove, act;
    } kinds[] = {
        {[=](Role role) { UIPageViewRegisterForClicks(click, role); },
         [=] { UIPageViewUnregisterForClicks(click); }, [this] { Click(Middle(view)); }},
        {[=](Role role) { UIPageViewRegisterForAdjustCursor(cursor, role); },
         [=] { UIPageViewUnregisterForAdjustCursor(cursor); }, [this] { Move(Middle(view)); }},
        {[=](Role role) { UIPageViewRegisterForDrawing(draw, role); },
         [=] { UIPageViewUnregisterForDrawing(draw); },
         [this] { UIPageViewInvalidateAll(pageView), Idle(); }},
    };
    for (const auto& kind : kinds) {
        for (const Role role : {kCloses, kClosesAndRaises}) {
            SCOPED_TRACE(testing::Message() << &kind - kinds << " " << role);
            // After an earlier round the pointer may still be in the middle of the view. Starting
            // from the corner makes the next move to the middle a real change of position.
            Move({0, 0});
            OpenBlank(1);
            // Both registrations use the same procedure and differ just in the client data. This
            // is why it is also removed twice below.
            kind.add(role), kind.add(kLooks);
            kind.act();
            kind.remove(), kind.remove();
            EXPECT_EQ(UIAppGetNumDocs(), 0);
        }
    }
}

// The tool closes the document and then returns false, so the viewer goes on looking for someone
// to handle PageDown, which would normally turn a page of that document.
TEST_F(PageViewTest, AToolMayCloseTheDocumentAfterAKeyThatItDoesNotHandle) {
    OpenBlank(2);
    // Static, because the application is given the address of the tool, and the tool must outlive
    // this function.
    static UITool tool = {.doKeyDown = [](UITool*, uint16_t, int16_t) -> RTBool {
        UIDocClose(UIAppGetActiveDoc(), true);
        return false;
    }};
    UIAppSetActiveTool(&tool, true);
    Key("PageDown");
    EXPECT_TRUE(Running());
}

// --- Dragging ----------------------------------------------------------------------------------

using DragTest = ClickTest;

// While the button is down, the pointer rests in a corner of the screen, so the view scrolls under
// the band. The band is drawn over the page and must be erased correctly at each new scroll
// position, with one page as well as with a column of pages.
TEST_F(DragTest, ABandLeavesNoPixelBehindAlsoWhenTheViewScrolls) {
    Use(OpenPages(RichPages(3), "", kLetter));
    UIRect band = {}, aperture;
    int32_t line;
    UIViewGetScrollAmounts(view, nullptr, nullptr, nullptr, &line);
    onClick = [&](int16_t x, int16_t y) { UIPageViewDragOutNewRectWithHandles(pageView, x, y, &band); };
    for (UILayoutMode layout : {kLayoutSinglePage, kLayoutOneColumn}) {
        SCOPED_TRACE(layout);
        Arrange(layout, kZoomFixed, 200);
        UIPageViewScrollTo(pageView, 0, 700);
        const std::vector<uint32_t> before = Picture();
        Move(At(100, 800));
        Down();
        Move(At(300, 900));
        EXPECT_NE(Picture(), before);
        const uint32_t start = RTTicks();
        const auto top = [&] { return UIPageViewGetAperture(pageView, &aperture), aperture.top; };
        // The comma operator refreshes the aperture first and then yields its top, so each call
        // gives the current scroll position.
        const int from = top();
        Move({1023, 767});
        Pass(500);
        // Scrolling is limited by time: at most one line for each tick that has passed, plus one
        // because the start may fall within a tick.
        EXPECT_LE(top() - from, line * int(RTTicks() - start + 1)) << "it goes by the speed of the computer";
        Pass(2500);
        // Bringing the pointer back into the view before the release makes the band end inside the
        // visible part of the page.
        Move(Middle(view));
        Up();
        // The corner where the drag began stays at its place on the page, although the view has
        // scrolled since.
        EXPECT_EQ(std::pair(band.left, band.top), (std::pair<int16_t, int16_t>(100, 800)));
        EXPECT_GT(band.bottom, 1100);
        // At 200 percent the page is 2 * 792 = 1584 pixels high, so the band may reach beyond its
        // lower edge by the margin at most.
        EXPECT_LE(band.bottom, 2 * 792 + kMargin);
        EXPECT_EQ(WrongPixels(), 0);
    }
}

TEST_F(DragTest, MovesAndResizesWithinTheLimits) {
    OpenBlank(1, "/MediaBox [0 0 400 400]");
    Arrange(kLayoutSinglePage, kZoomFixed);
    // The limits have two meanings. When the whole rectangle moves, they are the area that it must
    // not leave. When a corner is dragged, left and top are the smallest width and height, and
    // right and bottom the largest: here 30 by 20 up to 150 by 150.
    const UIRect start = {100, 100, 200, 150}, page = {0, 0, 400, 400}, sizes = {30, 20, 150, 150};
    // In the first case the left side would go to 100 - 130 = -30 and stops at 0. In the fourth,
    // the width 190 is cut to 150 and the height 5 is raised to 20. In the fifth, the corner
    // crosses the fixed one at (200, 150): the width 10 becomes 30 on the other side, and the
    // height is 50. Shift keeps a move to its longer direction, and keeps the ratio when resizing:
    // a width of 200 gives a height of 100.
    const struct {
        int16_t corner;
        const UIRect* limits;
        bool shift;
        Point way;
        UIRect expected;
    } cases[] = {
        {kHandleNone, &page, false, {-130, 20}, {0, 120, 100, 170}},
        {kHandleNone, &page, true, {15, 40}, {100, 140, 200, 190}},
        {kHandleNone, &page, false, {9, -9}, start}, // a mere click that moves the pointer a little
        {kHandleBottomRight, &sizes, false, {90, -45}, {100, 100, 250, 120}},
        {kHandleTopLeft, &sizes, false, {110, 100}, {200, 150, 230, 200}},
        {kHandleBottomRight, nullptr, true, {100, 0}, {100, 100, 300, 200}},
    };
    for (const auto& each : cases) {
        UIRect result = {};
        onClick = [&](int16_t x, int16_t y) {
            UIPageViewDragRectWithHandles(pageView, x, y, &start, &result, each.corner, each.limits);
        };
        if (each.shift) Hold("Shift");
        // The drag begins inside the rectangle even when a corner is resized. What counts is the
        // distance from the starting point, not the place of the pointer relative to the corner.
        Drag(At(150, 120), At(150 + each.way.x, 120 + each.way.y));
        if (each.shift) Release("Shift");
        EXPECT_EQ(result, each.expected) << &each - cases;
    }
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(DragTest, TheHandleInTheStatusRowOpensTheSidePane) {
    OpenBlank(2, "");
    // Closes the side pane first, so that the position after the drag comes from the drag alone.
    // The handle is looked up after Idle, when the views have their new places.
    UIDocSetSplitterPosition(doc, 0);
    Idle();
    const Point handle = Middle(ViewOfType("UISplitterDrag"));
    Drag(handle, {handle.x + 200, handle.y});
    EXPECT_NEAR(UIDocGetSplitterPosition(doc), 200, 20);
}

// The release of the mouse button arrives after the document of the pressed button has gone. It
// must neither end the program nor bring up a message.
TEST_F(PageViewTest, TheDocumentCanBeClosedWhileAButtonInTheStatusRowIsPressed) {
    for (int button = 0; button < 3; button++) {
        SCOPED_TRACE(button);
        OpenBlank(2, "");
        UIView* pressed = ViewOfType("UIButton", button);
        // Stops here if there is no such button, because the next line needs the view to find its
        // middle.
        ASSERT_TRUE(pressed);
        Move(Middle(pressed));
        Down();
        UIDocClose(doc, true);
        Up();
        EXPECT_TRUE(Running());
        EXPECT_FALSE(Dialog());
    }
}

// The first rectangle is 4 pixels wide and 40 high, and gives 0. The second is 30 wide and 300
// high, and its ratio is its height divided by the height of the view. The initial value -1 shows
// that the 0 was really returned.
TEST_F(DragTest, TheRatioOfASliverIsZero) {
    OpenBlank(1, "/MediaBox [0 0 400 400]");
    Arrange(kLayoutSinglePage, kZoomFixed);
    Fixed ratio = -1;
    UIRect rect;
    onClick = [&](int16_t x, int16_t y) { ratio = UIPageViewDragRatio(pageView, x, y, &rect); };
    Drag(At(10, 10), At(14, 50));
    EXPECT_EQ(ratio, 0);
    Drag(At(10, 10), At(40, 310));
    EXPECT_EQ(ratio, FixedDivInt32(300, ViewHeight()));
}

// --- Annotations -----------------------------------------------------------------------------------

// Tests with annotations of the subtype "Patch", which are drawn in red and recognized by their titles. The
// one with the title "top" is in a higher layer.
class AnnotTest : public PageViewTest {
protected:
    void OpenPatches(const std::vector<std::string>& entries) {
        // Fills the whole table anew, so a procedure that a test has replaced does not remain for
        // the next document. For GetLayer a lower number means a higher layer: "top" has -3 and
        // the others have 1.
        handler = {
            .DoClick = [](UIAnnotHandler*, PDAnnot annot, UIPageView*, int16_t, int16_t, int16_t,
                          int16_t) -> RTBool { return Note("click", annot), true; },
            .Draw = Draw,
            .GetType = [](UIAnnotHandler*) { return RTAtomFromString("Patch"); },
            .GetLayer = [](UIAnnotHandler*,
                           PDAnnot annot) { return Name(annot) == "top" ? -3 * kFixedOne : kFixedOne; },
            .CursorEnter = [](UIAnnotHandler*, PDAnnot annot, UIPageView*) { Note("enter", annot); },
            .CursorLeave = [](UIAnnotHandler*, PDAnnot annot, UIPageView*) { Note("leave", annot); }};
        UIAppRegisterAnnotHandler(&handler);
        Objects objects = Pages({"", ""});
        std::string references;
        for (size_t i = 0; i < entries.size(); i++) {
            // The numbers start at 20 to stay clear of the objects that Pages has made.
            objects.push_back({int(20 + i), "<< /Subtype /Patch " + entries[i] + " >>"});
            references += std::to_string(20 + i) + " 0 R ";
        }
        // Position 2 is directly behind the "<<" that opens the dictionary of the second page, so
        // the new entry becomes part of it.
        objects[4].second.insert(2, "/Annots [" + references + "]");
        Use(Open(objects));
        Arrange(kLayoutOneColumn, kZoomFixed);
    }
    // Converts a point of the second page, which has the annotations, to the screen. The first page is
    // current.
    Point On(int x, int y) const { return At(x, 210 + 200 - y); }
    // The page is held until the end of this statement, and the annotation is used after that.
    // Page number 1 is the second page, to which OpenPatches adds the annotations.
    PDAnnot Annot(int index) const {
        return PDPageGetAnnot(PDPagePtr(PDDocAcquirePage(UIDocGetPDDoc(doc), 1)).get(), index);
    }
    // Moves the pointer there first and then empties the log, so that the result has no "enter" or
    // "leave" from the way to the point. The pause keeps successive clicks a second apart.
    std::string Clicked(int x, int y) {
        Move(On(x, y));
        events.clear();
        Click(On(x, y));
        Pass(1000);
        return std::exchange(events, {});
    }

    // Static, because the procedures in the table have no captures and can reach the log in no
    // other way, and because the viewer is given the table's address.
    static inline UIAnnotHandler handler;
    static inline std::string events;

private:
    static std::string Name(PDAnnot annot) {
        char title[20] = "";
        PDAnnotGetTitle(annot, title, sizeof title);
        return title;
    }
    static void Note(const std::string& event, PDAnnot annot) { events += event + " " + Name(annot) + ";"; }
    // Fills the whole rectangle of the annotation, so that a test can find its size and place by
    // counting red pixels.
    static void Draw(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
        const PDColorSpec red = {1, {kFixedOne, 0, 0}};
        UIRect rect;
        UIPageViewGetAnnotRect(pageView, annot, &rect);
        UIPageViewSetColor(pageView, &red);
        UIPageViewDrawRect(pageView, &rect);
    }
};

// Within a layer the later annotation lies above the earlier one, so "b" covers "a". "top" comes
// first in the file but wins by its layer. Flag 2 hides an annotation, so at (150, 150) there is
// nothing to click.
TEST_F(AnnotTest, TheTopmostOneTakesTheClick) {
    OpenPatches({"/T (top) /Rect [0 0 30 30]", "/T (a) /Rect [0 0 100 100]", "/T (b) /Rect [0 0 60 60]",
                 "/T (hidden) /F 2 /Rect [0 0 200 200]"});
    EXPECT_EQ(Clicked(10, 10), "click top;");
    EXPECT_EQ(Clicked(50, 50), "click b;");
    EXPECT_EQ(Clicked(150, 150), "");
    // Selecting "a" lifts it above "b", but not above the higher layer of "top".
    UIDocSelectAnnot(doc, Annot(1));
    EXPECT_EQ(UIPageViewGetSelectedAnnotPageNum(pageView), 1);
    EXPECT_EQ(Clicked(50, 50), "click a;");
    EXPECT_EQ(Clicked(10, 10), "click top;");
    // With Shift held down, a click is not passed to the annotation.
    Hold("Shift");
    EXPECT_EQ(Clicked(10, 10), "");
}

TEST_F(AnnotTest, AClickMayCloseTheDocumentAndThenFail) {
    OpenPatches({"/T (a) /Rect [0 0 50 50]"});
    handler.DoClick = [](UIAnnotHandler*, PDAnnot, UIPageView* clicked, int16_t, int16_t, int16_t,
                         int16_t) -> RTBool {
        UIDocClose(UIPageViewGetUIDoc(clicked), true);
        return false;
    };
    Click(On(10, 10));
    EXPECT_TRUE(Running());
}

TEST_F(AnnotTest, AKeyMayCloseTheDocumentAndThenFail) {
    // Raise leaves by an error, so the `true` after close() in the key procedure is never
    // returned.
    static const auto close = [] {
        UIDocClose(UIAppGetActiveDoc(), true);
        Raise(kErrorBadParameter);
    };
    OpenPatches({"/T (a) /Rect [0 0 50 50]"});
    handler.DoKeyDown = [](UIAnnotHandler*, PDAnnot, uint16_t, int16_t) -> RTBool { return close(), true; };
    UIDocSelectAnnot(doc, Annot(0));
    Key("x");
    EXPECT_EQ(UIAppGetNumDocs(), 0);

    // Tab offers the focus to the handlers. This second handler checks that nobody is asked on
    // behalf of a page view whose document was closed by the first.
    static UIAnnotHandler other = {.GetType = [](UIAnnotHandler*) { return RTAtomFromString("Other"); },
                                   .TakeFocus = [](UIAnnotHandler*, UIPageView* shown, int16_t) -> RTBool {
                                       EXPECT_TRUE(UIPageViewGetUIDoc(shown));
                                       return true;
                                   }};
    // A new document is needed because the key closed the last one. This also resets the handler,
    // so its DoKeyDown from above is gone.
    OpenPatches({"/T (a) /Rect [0 0 50 50]"});
    UIAppRegisterAnnotHandler(&other);
    handler.TakeFocus = [](UIAnnotHandler*, UIPageView*, int16_t) -> RTBool {
        return UIDocClose(UIAppGetActiveDoc(), true), false;
    };
    Key("Tab");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

// With two annotations, there is still one to ask about when the first question has closed the
// document.
TEST_F(AnnotTest, AQuestionAboutItsPlaceMayCloseTheDocument) {
    OpenPatches({"/T (a) /Rect [0 0 50 50]", "/T (b) /Rect [0 0 50 50]"});
    handler.GetViewBBox = [](UIAnnotHandler*, UIPageView*, PDAnnot, UIRect* rect) {
        *rect = {0, 0, 50, 50};
        // The procedure may be called again when no document is open, hence the test for null.
        if (UIDoc* asked = UIAppGetActiveDoc()) UIDocClose(asked, true);
    };
    UIPageViewInvalidateAnnots(pageView, kNoAtom);
    Idle();
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(AnnotTest, AChangeOfTheSelectionMayCloseTheDocument) {
    // Pointers to members let the loop below put the same closing procedure into either field of
    // the handler.
    const auto added = &UIAnnotHandler::NotifyAnnotAddedToSelection,
               removed = &UIAnnotHandler::NotifyAnnotRemovedFromSelection;
    const auto select = [&] { UIDocSelectAnnot(doc, Annot(0)); };
    // The selection ends in three ways: by selecting again, by going to a page, and by changing
    // the layout. In each, the first select() succeeds and the following step triggers the
    // notification.
    const std::pair<decltype(added), std::function<void()>> changes[] = {
        {added, select},
        {removed, [&] { select(), select(); }},
        {removed, [&] { select(), UIPageViewGoTo(pageView, 1); }},
        {removed, [&] { select(), UIPageViewSetLayoutMode(pageView, kLayoutSinglePage); }},
    };
    for (const auto& [notification, change] : changes) {
        OpenPatches({"/T (a) /Rect [0 0 50 50]"});
        handler.*notification = [](UIAnnotHandler*, PDAnnot, UIPageView* shown) {
            UIDocClose(UIPageViewGetUIDoc(shown), true);
        };
        change();
        Idle();
        EXPECT_EQ(UIAppGetNumDocs(), 0);
    }
}

TEST_F(AnnotTest, ThePointerLeavesOneBeforeItEntersTheNext) {
    OpenPatches({"/T (a) /Rect [0 0 50 50]", "/T (b) /Rect [50 0 100 50]"});
    // The second point is still inside "a" and causes no event. The fourth is on neither
    // annotation, so "b" is left and later entered again.
    for (const auto& [x, y] : {std::pair(10, 10), {20, 20}, {70, 10}, {150, 150}, {70, 10}}) Move(On(x, y));
    // Closing the document counts as leaving, which gives the last "leave b".
    UIDocClose(doc, true);
    EXPECT_EQ(events, "enter a;leave a;enter b;leave b;enter b;leave b;");
}

TEST_F(AnnotTest, MovingAndHidingAreShown) {
    OpenPatches({"/T (a) /Rect [0 0 50 50]"});
    // Page coordinates grow upwards, so the top, 120, is greater than the bottom, 100. The new
    // place is 30 by 20 pixels.
    const FixedRect place = {IntToFixed(100), IntToFixed(120), IntToFixed(130), IntToFixed(100)};
    PDAnnotSetRect(Annot(0), &place);
    Idle();
    // The exact count of 600 also proves that the old square of 50 by 50 was erased.
    EXPECT_EQ(Count(Bounds(view), kRed), 30 * 20);
    EXPECT_EQ(Clicked(110, 110), "click a;");

    UIDocSelectAnnot(doc, Annot(0));
    PDAnnotSetFlags(Annot(0), kAnnotHidden);
    Idle();
    // Hiding a selected annotation also ends its selection.
    EXPECT_EQ(UIDocGetSelectionType(doc), kNoAtom);
    EXPECT_EQ(Count(Bounds(view), kRed), 0);
}

// --- Drawing over the page ---------------------------------------------------------------------------

using PrimitivesTest = PageViewTest;

// The walk takes 9 pixels from each side of the 10 by 10 outline, so no corner is counted twice:
// 36 pixels, or six periods of 4 black and 2 white. The first side ends after three pixels of its
// second dash, and the fourth pixel is the corner where the next side begins.
TEST_F(PrimitivesTest, DashesGoOnAroundTheCorners) {
    OpenBlank(1, "");
    Arrange(kLayoutSinglePage, kZoomFixed);
    const UIRect rect = {20, 20, 30, 30};
    const Fixed dashes[] = {IntToFixed(4), IntToFixed(2)}, none[] = {0, 0};
    UIPageViewDrawRectOutline(pageView, &rect, 1, dashes, 2);
    std::string around;
    for (const auto& [x, y, dx, dy] :
         {std::tuple(20, 20, 1, 0), {29, 20, 0, 1}, {29, 29, -1, 0}, {20, 29, 0, -1}}) {
        for (int i = 0; i < 9; i++) around += Pixel(At(x + i * dx, y + i * dy)) == kBlack ? '#' : '.';
    }
    EXPECT_EQ(around, "####..####..####..####..####..####..");
    // Dashes whose lengths are all 0 would never advance along the outline, so they are refused
    // with an error.
    EXPECT_EQ(RTTry([&] { UIPageViewDrawRectOutline(pageView, &rect, 1, none, 2); }), kErrorBadParameter);
    UIPageViewDrawRectOutline(pageView, &rect, 3, nullptr, 0);
    // A width of 3 grows inwards and leaves a hole of 10 - 2 * 3 = 4 pixels on each side.
    EXPECT_EQ(Count(OnScreen(rect), kBlack), 10 * 10 - 4 * 4);
}

// With 210 pixels for each page, page 290 begins 60900 pixels down the column, beyond the 32767
// that a 16-bit coordinate can hold.
TEST_F(PrimitivesTest, WorkFarDownALongDocument) {
    Use(OpenPages(std::vector<std::string>(300, "1 0 0 rg 0 100 100 100 re f")));
    Arrange(kLayoutOneColumn, kZoomFixed);
    UIPageViewGoTo(pageView, 290);
    Idle();
    const std::vector<uint32_t> before = Picture();
    const Quad quad = {{110, 110}, {150, 110}, {110, 130}, {150, 130}};
    UIRegion* region = UIRegionCreate(view);
    UIPageViewUIRegionSetQuad(pageView, region, &quad);
    UIPageViewInvertRegion(pageView, region, false);
    // The quad lies on white, which inversion turns black. The tolerance admits one more row and
    // column: 41 * 21 = 861 = 800 + 61.
    EXPECT_NEAR(Count(OnScreen({100, 100, 200, 200}), kBlack), 40 * 20, 61);
    // Inverting the same region a second time restores the picture, which the comparison at the
    // end relies on.
    UIPageViewInvertRegion(pageView, region, false);
    UIRegionDestroy(region);

    const UIRect button = {80, 80, 120, 120};
    UIPageViewInsetRect(pageView, &button, true);
    // The red square ends at 100, so red at (101, 101) means that the picture inside the pressed
    // button has moved to the right and down.
    EXPECT_EQ(Pixel(At(101, 101)), kRed);
    EXPECT_EQ(Pixel(At(81, 90)), kBlack);
    UIPageViewInsetRect(pageView, &button, false);
    EXPECT_EQ(Picture(), before);
}

TEST_F(PrimitivesTest, SelectedTextIsErasedAlsoIfAPlugInDrawsInAnotherColor) {
    Use(OpenPages({"BT /F 20 Tf 20 100 Td (text) Tj ET"}));
    const std::vector<uint32_t> before = Picture();
    // Changes the color of the platform's drawing space behind the back of the page view and does
    // not restore it. Erasing the selection must not depend on the color that was set last.
    const UIPageViewDrawProc draw = [](UIPageView* drawn, const UIRect*, RTWord) {
        const RTWord port = UIPageViewGetMachinePort(drawn);
        GpiSetColor(reinterpret_cast<UILMachinePort*>(port)->space, int32_t(kRed));
        UIPageViewFreeMachinePort(drawn, port);
    };
    UIPageViewRegisterForDrawing(draw, 0);
    Menu("SelectAll");
    UIPageViewInvalidateAll(pageView);
    Idle();
    EXPECT_NE(Picture(), before);
    UIDocClearSelection(doc, true);
    EXPECT_EQ(Picture(), before);
    UIPageViewUnregisterForDrawing(draw);
}

TEST_F(PrimitivesTest, AMachinePortMayBeKeptAfterDrawing) {
    static RTWord kept = 0;
    OpenBlank(1);
    const UIPageViewDrawProc draw = [](UIPageView* drawn, const UIRect*, RTWord) {
        // Takes the port at the first drawing and not again, so that the single call of
        // UIPageViewFreeMachinePort below matches it.
        if (!kept) kept = UIPageViewGetMachinePort(drawn);
    };
    UIPageViewRegisterForDrawing(draw, 0);
    UIPageViewInvalidateAll(pageView);
    Idle();
    UIPageViewUnregisterForDrawing(draw);
    EXPECT_NE(kept, 0);
    UIPageViewFreeMachinePort(pageView, kept);
}

TEST_F(PrimitivesTest, NestedUsersShareTheMachinePort) {
    static int made = 0, freed = 0;
    // Each new port gets the next number, and `freed` adds up the numbers of the released ports,
    // so the test can tell which port was made or released.
    static const UIPageViewServer server = {
        .getMachinePort = [](UIPageView*) -> RTWord { return ++made; },
        .freeMachinePort = [](UIPageView*, RTWord port) { freed += int(port); }};
    // Must come before OpenBlank, because a page view that already exists would not use this
    // server.
    UIPageViewRegisterServer(&server);
    OpenBlank(1);
    // Both calls return port 1, which gives 2. Separate ports would give 1 + 2 = 3.
    EXPECT_EQ(UIPageViewGetMachinePort(pageView) + UIPageViewGetMachinePort(pageView), 2);
    UIPageViewFreeMachinePort(pageView, 1);
    EXPECT_EQ(freed, 0);
    UIPageViewFreeMachinePort(pageView, 1);
    EXPECT_EQ(freed, 1);
    // After the last user has released the port, it is not used again: the next call makes port 2.
    EXPECT_EQ(UIPageViewGetMachinePort(pageView), 2);
}

} // namespace
