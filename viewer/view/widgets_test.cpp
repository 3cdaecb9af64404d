// Buttons, scroll views, the splitter and the progress bar, under the user's mouse.
#include "viewer/view/test_views.h"

#include "platform/windows/drawing/surface.h"
#include "viewer/panes/splitter.h"
#include "viewer/view/button.h"
#include "viewer/view/progress_view.h"
#include "viewer/view/scroll_view.h"

using namespace viewer;

namespace {

// The result is relative to the parent, unlike Bounds, which the tests use for places on the
// screen.
UIRect32 RectOf(const UIView* view) {
    UIRect32 rect;
    UIViewGetParentRect(view, &rect);
    return rect;
}

// The click procedure of the button. Its data word carries the address of the counter.
void CountCall(UIView*, RTWord counter) { ++*FromWord<int*>(counter); }

// A splitter with a blue pane at the left, and a scroll view with a button in its bottom row at the right.
class WidgetTest : public ViewTest {
protected:
    void SetUp() override {
        ViewTest::SetUp();
        UseOwnScrollBars();
        const UIRect32 all = {0, 0, 500, 300}, area = {0, 0, 2000, 2000}, buttonSize = {0, 0, 60, 20};
        splitter = UIViewCreate("UISplitterView", 0, &all, stage);
        scroller = UIViewCreate("UIScrollView", 0, nullptr, splitter);
        button = UIViewCreate("UIButton", 0, &buttonSize, scroller);
        pane.color = kBlue;
        // Position 100 ends the first pane at 99. The divider takes 7 pixels, so the second pane
        // begins at 106.
        Set(splitter, {{kSplitterFirstPane, ToWord(pane.Create(splitter))},
                       {kSplitterSecondPane, ToWord(scroller)},
                       {kSplitterMinPane, 30},
                       {kSplitterPosition, 100}});
        Set(scroller, {{kScrollViewContent, ToWord(content.Create(scroller))},
                       {kScrollViewAddToBottom, ToWord(button)}});
        Set(button, {{kButtonText, ToWord("Press")},
                     {kButtonClickProc, ToWord(CountCall)},
                     {kButtonClickData, ToWord(&clicks)}});
        // An area of 2000 by 2000 is larger than the pane, so both bars have something to scroll.
        // The tests count on pages of 200 and lines of 10.
        UIViewSetScrollArea(content.view, &area);
        UIViewSetScrollAmounts(content.view, 200, 200, 10, 10);
        // The scroll view makes its bars itself; the fixture only asks for them.
        vBar = FromWord<UIView*>(UIViewGetValue(scroller, kScrollViewVBar));
        hBar = FromWord<UIView*>(UIViewGetValue(scroller, kScrollViewHBar));
        thickness = UISysGetMetric(kMetricScrollBar);
        // Lets everything be drawn before a test reads pixels.
        Idle();
    }

    static void Set(UIView* view, const std::vector<UIViewValue>& values) {
        UIViewSetValues(view, values.data(), int32_t(values.size()));
    }
    // The top of the visible part is the vertical scroll position.
    int32_t Top() const { return Aperture(content.view).top; }
    bool LooksPressed() const { return PixelOf(button, 1, 1) == kShadow; }

    Probe pane, content;
    UIView *splitter, *scroller, *button, *vBar, *hBar;
    int32_t thickness;
    int clicks = 0;
};

} // namespace

TEST_F(WidgetTest, EverythingHasItsPlace) {
    // The scroll view is 500 - 106 = 394 wide. Each bar takes its thickness from the content.
    const int32_t right = 394 - thickness, bottom = 300 - thickness;
    EXPECT_EQ(RectOf(pane.view), (UIRect32{0, 0, 99, 300}));
    EXPECT_EQ(RectOf(scroller), (UIRect32{106, 0, 500, 300}));
    EXPECT_EQ(RectOf(content.view), (UIRect32{0, 0, right, bottom}));
    EXPECT_EQ(RectOf(vBar), (UIRect32{right, 0, 394, bottom}));
    EXPECT_EQ(RectOf(button), (UIRect32{0, bottom, 60, 300}));
    EXPECT_EQ(RectOf(hBar), (UIRect32{60, bottom, right, 300}));
    // One row of 9 pixels across the divider: the last of the pane, the 7 of the divider and the
    // first of the content.
    EXPECT_EQ(Pixels(Moved({98, 150, 107, 151}, Bounds(stage).left, Bounds(stage).top)),
              (std::vector{kBlue, kBlack, kWhite, kFace, kFace, kFace, kShadow, kBlack, kWhite}));

    // Stacked, the same position counts from the top, so 106 becomes a y coordinate.
    Set(splitter, {{kSplitterStacked, true}});
    EXPECT_EQ(RectOf(scroller), (UIRect32{0, 106, 500, 300}));
    UIViewSetValueChildren(splitter, kViewValueBare, true);
    Idle();
    EXPECT_EQ(CountIn(splitter, kWhite), 500 * 300) << "only the content is left";
}

TEST_F(WidgetTest, ViewsBesideABarLeaveItRoomAndGiveWayToTheStatusView) {
    // Beside the button of 60 and the vertical bar, 334 - thickness remains. A view of 300 would
    // leave the horizontal bar too little, so it gets no width until the button is gone.
    const UIRect32 wide = {0, 0, 300, 20};
    UIView* tooWide = UIViewCreate("UIButton", 0, &wide, scroller);
    UIView* status = UIViewCreate("UIProgressView", 0, nullptr, scroller);
    Set(scroller, {{kScrollViewAddToBottom, ToWord(tooWide)}, {kScrollViewStatusView, ToWord(status)}});
    EXPECT_EQ(Width(RectOf(tooWide)), 0);
    UIViewDestroy(button);
    EXPECT_EQ(RectOf(hBar).left, 300);

    Set(scroller, {{kScrollViewStatusMode, true}});
    // A quarter of 290 is 72.5 pixels. Counted from x = 5, pixel 77 is still filled and pixel 78
    // is not.
    Set(status, {{kProgressMaximum, 100000}, {kProgressValue, 25000}});
    Idle();
    EXPECT_EQ(RectOf(status), RectOf(tooWide));
    EXPECT_FALSE(UIViewIsVisible(tooWide));
    EXPECT_EQ(PixelOf(status, 77, 5), kBlack); // a quarter of 290 pixels, which begin at x = 5
    EXPECT_EQ(PixelOf(status, 78, 5), kFace);
    // A value above the maximum fills the bar to its last pixel, 5 + 290 - 1 = 294, and no
    // further.
    Set(status, {{kProgressValue, 200000}});
    EXPECT_EQ(PixelOf(status, 294, 5), kBlack);
    Set(scroller, {{kScrollViewStatusMode, false}});
    EXPECT_TRUE(UIViewIsVisible(tooWide) && !UIViewIsVisible(status));

    // With no visible view at the bottom the status view has no place to take over, so it keeps
    // the rectangle that it was given.
    UIViewShow(tooWide, false);
    const UIRect32 place = {5, 6, 70, 20};
    UIViewSetParentRect(status, &place);
    Set(scroller, {{kScrollViewStatusMode, true}});
    EXPECT_EQ(RectOf(status), place) << "there is nothing to replace";
}

TEST_F(WidgetTest, AButtonActsWhenItIsReleasedOverIt) {
    Move(Middle(button));
    Down();
    EXPECT_TRUE(LooksPressed());
    // Leaving the button with the mouse down only takes back its pressed look. Releasing elsewhere
    // then does not count as a click.
    Move(Middle(content.view));
    EXPECT_FALSE(LooksPressed());
    Up();
    EXPECT_EQ(clicks, 0);

    Move(Middle(button));
    Down();
    // Leaving and coming back before the release still makes one click.
    Move(Middle(content.view));
    Move(Middle(button));
    EXPECT_TRUE(LooksPressed());
    Up();
    EXPECT_FALSE(LooksPressed());
    EXPECT_EQ(clicks, 1);

    Set(button, {{kButtonEnabled, false}});
    Click(Middle(button));
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetTest, AButtonMayBeDestroyedByItsProcedures) {
    // The repeat procedure runs while the mouse is down and destroys the button, so the click
    // procedure is not reached. The horizontal bar then takes over the free room at the left. The
    // plus sign turns the lambda into a function pointer, which ToWord can take.
    Set(button, {{kButtonRepeatProc, ToWord(+[](UIView* self, RTWord) { UIViewDestroy(self); })}});
    Click(Middle(button));
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(RectOf(hBar).left, 0);

    // The parent of the bar is the scroll view, so the bar, its sibling and the content all go
    // while the bar is handling the mouse.
    const UIScrollProc destroyAll = [](UIView* bar, RTWord, int16_t, int16_t) {
        UIViewDestroy(UIViewGetParent(bar));
    };
    Set(vBar, {{kScrollBarProc, ToWord(destroyAll)}});
    Click(Middle(vBar));
    EXPECT_EQ(content.view, nullptr);
    // Laying out the splitter again must not use the second pane, which has been destroyed.
    Set(splitter, {{kSplitterPosition, 200}});
}

TEST_F(WidgetTest, AButtonThatSizesItselfFollowsItsText) {
    Set(button, {{kButtonAutoSize, true}, {kButtonHInset, 3}});
    const int32_t width = Width(RectOf(button));
    Set(button, {{kButtonText, ToWord("PressPress")}});
    // Doubling the text adds its width once. That is the old width without the two insets of 3 and
    // the 8 pixels that the button adds itself. The tolerance of 1 allows for rounding.
    EXPECT_NEAR(Width(RectOf(button)) - width, width - (2 * 3 + 8), 1);
    EXPECT_EQ(RectOf(hBar).left, RectOf(button).right);
}

TEST_F(WidgetTest, TheFontOfAButtonFollowsItsHeight) {
    // Returns the width wanted by a button of the given height. A fontSize of 0 leaves the font to
    // follow the height; any other value fixes it.
    const auto widthWanted = [&](int32_t height, int32_t fontSize) {
        UIView* other = UIViewCreate("UIButton", 0, nullptr, stage);
        Set(other, {{kButtonText, ToWord("Press")}, {kButtonAutoSize, true}});
        if (fontSize) Set(other, {{kButtonFontFollowsHeight, false}, {kButtonFontSize, fontSize}});
        const UIRect32 rect = {0, 0, 60, height};
        UIViewSetParentRect(other, &rect);
        int32_t width, unused;
        UIViewGetDesiredSize(other, &width, &unused);
        UIViewDestroy(other);
        return width;
    };
    // Pairs of a height and the font size expected for it. 20 and 40 give the height less 6, while
    // 12 gives 10. The width of the text serves as the measure of its font.
    for (const auto& [height, fontSize] : {std::pair(12, 10), {20, 14}, {40, 34}})
        EXPECT_EQ(widthWanted(height, 0), widthWanted(20, fontSize)) << height;
}

TEST_F(WidgetTest, AnArrowScrollsWhileItIsHeld) {
    const Point arrow = In(vBar, 5, Height(RectOf(vBar)) - 5);
    Move(arrow);
    Down();
    Pass(100);
    // With the button still down but the pointer off the arrow, scrolling must pause, and it
    // resumes when the pointer returns.
    Move(Middle(content.view));
    const int32_t reached = Top();
    EXPECT_GT(reached, 10);
    Pass(100);
    EXPECT_EQ(Top(), reached);
    Move(arrow);
    // Long enough to reach the end, where the scrolling must stop exactly at the edge of the area.
    Pass(5000);
    Up();
    EXPECT_EQ(Aperture(content.view).bottom, 2000);
}

TEST_F(WidgetTest, TheContentFollowsTheThumbWhenItIsDropped) {
    // The thumb can travel the length of the bar less the two arrows and the thumb itself, each as
    // long as the bar is thick.
    const int32_t travel = Height(RectOf(vBar)) - 3 * thickness;
    const std::vector<uint32_t> before = Pixels(Bounds(vBar));
    Move(In(vBar, 5, thickness + 5));
    Down();
    Move(In(vBar, 5, thickness + 5 + travel / 2));
    // During the drag only an outline moves. The content stays until the release.
    EXPECT_EQ(Top(), 0);
    EXPECT_NE(Pixels(Bounds(vBar)), before);
    Up();
    // Half of the travel stands for half of the scroll range. One pixel of the bar covers several
    // units of the content, hence the tolerance.
    EXPECT_NEAR(Top(), (2000 - Height(RectOf(content.view))) / 2, 15);

    // The bar is less than 300 long, so the drop at 350 lies beyond its end and must be limited to
    // the last position. The next drag does the same at the top.
    Drag(Middle(vBar), In(vBar, 5, 350));
    EXPECT_EQ(Aperture(content.view).bottom, 2000);
    Drag(In(vBar, 5, thickness + travel + 5), In(vBar, 5, 0));
    EXPECT_EQ(Top(), 0);
    EXPECT_EQ(Pixels(Bounds(vBar)), before) << "the outline leaves no trace";
}

TEST_F(WidgetTest, PagesTurnUntilTheThumbIsUnderTheMouse) {
    Move(Middle(vBar));
    Down();
    Pass(2000);
    Up();
    // The middle of the bar stands for a position of about 860. Pages of 200 pass it between 800
    // and 1000, and the paging stops on one side or the other.
    EXPECT_TRUE(Top() == 800 || Top() == 1000) << Top();
    EXPECT_LT(CountIn(vBar, kShadow), 10 * thickness);
}

TEST_F(WidgetTest, TheDividerIsDraggedAndSnapsToTheEdges) {
    const std::vector<uint32_t> before = Pixels(Bounds(splitter));
    // x = 102 lies on the divider, which covers 99 to 106.
    Move(In(splitter, 102, 50));
    Down();
    Move(In(splitter, 252, 50));
    // The outline of the divider is dotted, so half of its pixels are black. On a screen with several device
    // pixels per unit, the dots are smaller.
    if (platform::ScreenScale() == 1) {
        EXPECT_NEAR(CountIn(content.view, kBlack), 7 * Height(RectOf(content.view)) / 2, 4);
    }
    // Back at the starting point, the release changes nothing, and the outline must have been
    // wiped out completely.
    Move(In(splitter, 102, 50));
    Up();
    EXPECT_TRUE(Pixels(Bounds(splitter)) == before);

    // The divider is grabbed 2 pixels after its position, so a drop at 252 gives 250 and a pane of
    // 249. A drop at 25 would give 23, below the minimum of 30, and collapses the first pane.
    // Beyond the right edge the second one collapses, and the first keeps 500 - 7 = 493.
    const struct {
        int to;
        RTWord position;
        int32_t paneWidth;
    } drags[] = {{252, 250, 249},
                 {25, kSplitterFirstCollapsed, 0},
                 {590, kSplitterSecondCollapsed, 493},
                 {52, 50, 49}};
    for (const auto& drag : drags) {
        // The clamped position tells where the divider really stands. After a collapse,
        // kSplitterPosition holds a special value instead.
        Drag(In(splitter, int(UIViewGetValue(splitter, kSplitterClampedPosition)) + 2, 50),
             In(splitter, drag.to, 50));
        EXPECT_EQ(UIViewGetValue(splitter, kSplitterPosition), drag.position);
        EXPECT_EQ(CountIn(splitter, kBlue), drag.paneWidth * 300);
    }
}
