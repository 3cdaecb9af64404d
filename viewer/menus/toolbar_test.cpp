// Tests the toolbar in the windows: its buttons under the mouse, their states, and moving the bar.
#include "viewer/menus/toolbar.h"

#include "platform/windows/host/user.h"
#include "support/atom.h"
#include "viewer/commands/test_commands.h"
#include "viewer/view/view.h"

namespace {

// Drives the toolbar with simulated mouse and keyboard input and checks the page, the zoom and the
// pixels on the screen. The fixture finds a button by probing the bar for it, so the tests do not
// depend on fixed positions. Pictures taken in a known state are compared with later ones to tell
// enabled from disabled and raised from pressed. Tests that play input or change a document
// directly call Idle before they look at the result.
class ToolBarTest : public DocumentTest {
protected:
    static UIView* Bar() { return ViewOfType("UIToolBarView"); }
    static UIToolButton* Named(const char* name) {
        return UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString(name));
    }

    // Returns where a button is on the screen, or an empty rectangle if the bar does not show the button.
    static UIRect32 Face(UIToolButton* button, UIView* bar = Bar()) {
        // Probes along both axes, because the bar can be horizontal or vertical. The first hit is
        // the button's top left corner: the buttons start 3 pixels in from the long edge, and the
        // end margin of 6 keeps the probe along the other axis from hitting one.
        for (int along = 0; along < 2000; along++) {
            for (const Point at : {Point{along, 3}, Point{3, along}}) {
                if (UIToolBarViewGetButtonAtPoint(bar, at.x, at.y) != button) continue;
                const Point corner = In(bar, at.x, at.y);
                return {corner.x, corner.y, corner.x + 23, corner.y + 23};
            }
        }
        return {};
    }
    static Point Center(const char* name) {
        // A button is 23 pixels wide and high, so 11 leads to its middle pixel.
        return {Face(Named(name)).left + 11, Face(Named(name)).top + 11};
    }
    void Press(const char* name) { Click(Center(name)); }
};

TEST_F(ToolBarTest, ButtonsRunTheirCommandsAndShowTheirStates) {
    OpenPages(ColoredPages(3));
    const auto enabled = Pixels(Face(Named("NextPage"))), raised = Pixels(Face(Named("UseThumbs")));
    // The last step presses NextPage on the last page, where it is disabled, so the color stays
    // blue.
    for (auto [button, color] : {std::pair("NextPage", kGreen), {"LastPage", kBlue}, {"NextPage", kBlue}}) {
        Press(button);
        EXPECT_EQ(Pixel(At(PageNum(), 100, 100)), color) << button;
    }
    EXPECT_NE(Pixels(Face(Named("NextPage"))), enabled);
    Key("Home");
    EXPECT_EQ(Pixels(Face(Named("NextPage"))), enabled);

    // Releasing the mouse away from the button must neither run the command nor leave the button
    // looking pressed.
    Drag(Center("NextPage"), {500, 400});
    EXPECT_EQ(PageNum(), 0);
    EXPECT_EQ(Pixels(Face(Named("NextPage"))), enabled);

    const Point next = Center("NextPage");
    platform::PlayLine("click 1 " + std::to_string(next.x) + " " + std::to_string(next.y));
    platform::PlayLine("move 500 400"); // before the click is handled
    Idle();
    EXPECT_EQ(PageNum(), 1);
    Key("Home");

    Press("UseThumbs");
    const auto pressed = Pixels(Face(Named("UseThumbs")));
    EXPECT_NE(pressed, raised);
    // Pressing the button again does not switch the thumbnails off. Only the other command,
    // PageOnly, raises it.
    Press("UseThumbs");
    EXPECT_EQ(Pixels(Face(Named("UseThumbs"))), pressed);
    Menu("PageOnly");
    EXPECT_EQ(Pixels(Face(Named("UseThumbs"))), raised);
}

TEST_F(ToolBarTest, TheFitButtonsSwitchBetweenFittingAndTheSameFixedSize) {
    OpenPages({"50 50 100 100 re f"});
    // Starts from a known zoom, so the first press of each button really switches to fitting.
    Press("Zoom100");
    for (auto [button, type] : {std::pair("FitPage", kZoomFitPage), {"FitVisible", kZoomFitWidth}}) {
        Press(button);
        EXPECT_EQ(UIPageViewGetZoomType(View()), type);
        const int fitted = Percent();
        EXPECT_GT(fitted, 200);
        // The second press keeps the percentage that fitting produced, but fixes it.
        Press(button);
        EXPECT_EQ(std::pair(UIPageViewGetZoomType(View()), Percent()), std::pair(kZoomFixed, fitted));
    }
    Hold("Ctrl");
    Press("FitVisible");
    EXPECT_EQ(UIPageViewGetZoomType(View()), kZoomFitVisible);
}

TEST_F(ToolBarTest, EachWindowShowsTheStateOfItsOwnDocument) {
    UIDoc* atFirst = OpenPages(ColoredPages(2));
    UIDoc* atLast = OpenPages(ColoredPages(3));
    Menu("TileHorizontal");
    // Looks in the bar that belongs to the given document, not in the default one.
    auto next = [](UIDoc* doc) { return Pixels(Face(Named("NextPage"), UIDocGetToolBarView(doc))); };
    EXPECT_EQ(next(atFirst), next(atLast));
    const auto enabled = next(atFirst);
    // Moves the page without the toolbar, so only the refresh of the states can change the
    // picture.
    UIPageViewGoToLast(UIDocGetPageView(atLast));
    Idle();
    EXPECT_EQ(next(atFirst), enabled);
    EXPECT_NE(next(atLast), enabled);
}

TEST_F(ToolBarTest, TheBarIsDraggedToAnotherSideAndNewWindowsHaveItThere) {
    OpenPages(ColoredPages(2));
    const UIRect32 frame = Bounds(Frame()), top = Bounds(Bar());
    // This point near the right end lies behind the last button, where a press takes hold of the
    // bar itself.
    const Point grip = {top.right - 100, top.top + 10};
    const auto before = Pixels(frame);
    // The end point is 2 pixels from the left and 20 from the top, both less than the thickness of
    // 29, so it counts as a corner and the bar stays.
    Drag(grip, {top.left + 2, top.top + 20}); // into the corner
    EXPECT_TRUE(Pixels(frame) == before);

    Move(grip);
    Down();
    // At 40 pixels from the left the point is out of the corner, and the left side is nearest. The
    // outline shows there before the mouse is released.
    Move({top.left + 40, 400});
    EXPECT_FALSE(Pixels(frame) == before);
    Up();
    EXPECT_EQ(Bounds(Bar()).right, top.left + kToolBarThickness);
    EXPECT_GE(ViewBounds().left, Bounds(Bar()).right);
    Press("NextPage");
    EXPECT_EQ(PageNum(), 1);

    // A new window takes the side chosen last, so its bar is 29 wide rather than 29 high.
    OpenPages(ColoredPages(3));
    EXPECT_EQ(Bounds(Bar()).right - Bounds(Bar()).left, kToolBarThickness);
}

TEST_F(ToolBarTest, ButtonsComeAndGoInTheWindowsThatAreOpen) {
    UIToolBar* toolbar = UIAppGetToolBar();
    const UIRect32 place = Face(Named("FirstPage"));
    UIToolButton* once = UIToolButtonNew(RTAtomFromString("Once"), 0, false, false);
    // The button destroys itself while its own command runs, so the view must not use it
    // afterwards.
    const UIExecuteProc destroy = [](RTWord self) {
        UIToolButtonDestroy(reinterpret_cast<UIToolButton*>(self));
    };
    UIToolButtonSetExecuteProc(once, destroy, reinterpret_cast<RTWord>(once));
    UIToolBarAddButton(toolbar, once, true, Named("FirstPage"));
    Idle();
    EXPECT_EQ(Face(once), place);
    EXPECT_EQ(Face(Named("Print")), UIRect32{}) << "it is for other programs' windows";
    Press("Once");
    EXPECT_EQ(Face(Named("FirstPage")), place);

    std::vector<UIToolButton*> many;
    // A bar holds at most 50 places, so the last of these 40 finds no room beside the buttons
    // already there, though the toolbar still lists it.
    for (int i = 0; i < 40; i++) {
        many.push_back(UIToolButtonNew(kNoAtom, 0, false, false));
        UIToolBarAddButton(toolbar, many.back(), false, nullptr);
    }
    Idle();
    EXPECT_NE(Face(many.front()), UIRect32{});
    EXPECT_EQ(Face(many.back()), UIRect32{});
    // Destroying the toolbar would not free these, because they are not built in.
    for (UIToolButton* button : many) UIToolButtonDestroy(button);
    EXPECT_EQ(Face(Named("FirstPage")), place);
}

} // namespace
