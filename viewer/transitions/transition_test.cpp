// Tests transitions by the pixels on the screen whenever an effect waits.
#include "viewer/transitions/transition.h"

#include "docmodel/pages/transitions.h"
#include "platform/control/clock.h"
#include "platform/windows/host/user.h"
#include "shell/test_viewer.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

namespace {

using namespace viewer;

constexpr uint32_t kNew = 0x0000FF;

// A clock that advances only when the code waits, and then calls `onWait` with the milliseconds that have
// passed so far.
class WatchedClock : public platform::Clock {
public:
    explicit WatchedClock(std::function<void(int)> onWait)
        : onWait_(onWait), outer_(platform::SetClock(this)) {}
    ~WatchedClock() override {
        platform::SetClock(outer_);
        platform::Wait(uint32_t(passed));
    }
    uint64_t Milliseconds() override { return start_ + uint64_t(passed); }
    int64_t Seconds() override { return 0; }
    void Wait(uint32_t milliseconds) override {
        onWait_(passed);
        passed += int(milliseconds);
    }

    int passed = 0;

private:
    uint64_t start_ = platform::Milliseconds();
    std::function<void(int)> onWait_;
    platform::Clock* outer_;
};

class TransitionTest : public ViewerTest {
protected:
    // Opens a document with a red page and a blue page, which have this transition. Shows the red page.
    void Show(const std::string& transition) {
        pageView =
            UIDocGetPageView(OpenPages({"1 0 0 rg 0 0 2000 2000 re f", "0 0 1 rg 0 0 2000 2000 re f"}, "",
                                       "/MediaBox [0 0 2000 2000] /Trans << " + transition + " >>"));
        UIPageViewZoomTo(pageView, kZoomFixed, kFixedOne);
        Idle();
        area = Inset(Bounds(UIPageViewGetUIView(pageView)), 6, 6, 0, 0); // without the margin of the page
    }

    // Goes to the second page, and returns the milliseconds that the transition took.
    int TurnPage(const std::function<void(int)>& onWait) {
        const WatchedClock clock(onWait);
        UIPageViewGoTo(pageView, 1);
        UIPageViewDrawNow(pageView);
        EXPECT_EQ(Covered(area), 1.0);
        return clock.passed;
    }

    static double Covered(const UIRect32& rect) {
        return double(Count(rect, kNew)) / (Width(rect) * Height(rect));
    }

    // Returns a sketch of the page view: # for the new page, . for the old page, and + for parts of both.
    std::string Sketch() const {
        std::string sketch;
        for (int i = 0; i < 16; i++) {
            const int width = Width(area) / 4, height = Height(area) / 4;
            const double part =
                Covered(Moved({0, 0, width, height}, area.left + i % 4 * width, area.top + i / 4 * height));
            sketch += std::string(i > 0 && i % 4 == 0 ? " " : "") + (part > 0.75   ? '#'
                                                                     : part < 0.25 ? '.'
                                                                                   : '+');
        }
        return sketch;
    }

    UIPageView* pageView = nullptr;
    UIRect32 area = {};
};

TEST_F(TransitionTest, EachShowsItsShapeHalfWayAndTakesItsTime) {
    const std::pair<const char*, const char*> cases[] = {
        {"/S /Wipe /Di 45", "##.. ##.. ##.. ##.."},    {"/S /Wipe /Di 180", "..## ..## ..## ..##"},
        {"/S /Wipe /Di 270.0", "#### #### .... ...."}, {"/S /Wipe /Di 90", ".... .... #### ####"},
        {"/S /Split", "#### .... .... ####"},          {"/S /Split /M /O", ".... #### #### ...."},
        {"/S /Split /Dm /V", "#..# #..# #..# #..#"},   {"/S /Split /Dm /V /M /O", ".##. .##. .##. .##."},
        {"/S /Box /M (O)", "#### #..# #..# ####"},     {"/S /Box /M /O", ".... .##. .##. ...."},
        {"/S /Blinds", "++++ ++++ ++++ ++++"},         {"/S /Dissolve", "++++ ++++ ++++ ++++"},
    };
    for (const auto& [transition, expected] : cases) {
        SCOPED_TRACE(transition);
        Show(transition);
        std::string halfWay;
        const int took = TurnPage([&](int passed) {
            if (halfWay.empty() && passed >= 480) halfWay = Sketch();
        });
        EXPECT_EQ(halfWay, expected);
        EXPECT_NEAR(took, 968, 8); // one second, which is 60 ticks of 16 ms
        Menu("Close");
    }
}

TEST_F(TransitionTest, GlitterSweepsInItsDirection) {
    // The direction, and whether the top right and the bottom left corners mostly show the new page after a
    // quarter of the time.
    const std::tuple<const char*, bool, bool> cases[] = {
        {"90", false, true}, {"270", true, false}, {"315", false, false}};
    for (const auto& [direction, topRight, bottomLeft] : cases) {
        Show("/S /Glitter /Di " + std::string(direction));
        std::vector<bool> corners;
        TurnPage([&](int passed) {
            if (!corners.empty() || passed < 240) return;
            for (const auto& [x, y] : {std::pair(0, 0), {Width(area) - 150, 0}, {0, Height(area) - 100}})
                corners.push_back(Covered(Moved({0, 0, 150, 100}, area.left + x, area.top + y)) > 0.5);
        });
        EXPECT_EQ(corners, (std::vector{true, topRight, bottomLeft})) << direction;
    }
}

TEST_F(TransitionTest, NoDurationHoldsTheViewerUp) {
    const std::pair<const char*, int> cases[] = {{"/S /Wipe /D 3600", 10'000}, {"/S /Dissolve /D 0", 16},
                                                 {"/S /Box /D -5", 16},        {"/S /R /D 5", 0},
                                                 {"/S /Random /D 0", 16},      {"/S /Cartwheel", 0}};
    for (const auto& [transition, most] : cases) {
        Show(transition);
        EXPECT_LE(TurnPage([](int) {}), most) << transition;
        Menu("Close");
    }
}

TEST_F(TransitionTest, AKeyLetsTheRestFollowAtOnceButItsReleaseDoesNot) {
    Show("/S /Wipe /D 5");
    const int took = TurnPage([](int passed) {
        if (passed >= 1000) platform::PlayLine(passed < 2000 ? "release a" : "key a");
    });
    EXPECT_NEAR(took, 2000, 50);
}

TEST_F(TransitionTest, EveryNameLeadsToATransitionOfThatName) {
    Show("");
    std::vector<std::string> names;
    UITransEnumerateTransitionNames(
        [](UITransHandler*, const char* name, RTWord all) -> RTBool {
            reinterpret_cast<std::vector<std::string>*>(all)->push_back(name);
            return true;
        },
        reinterpret_cast<RTWord>(&names));
    ASSERT_EQ(names.size(), 18u);
    EXPECT_EQ(names.front() + " " + names.back(), "Random Replace");
    for (const std::string& name : names) {
        const PDTrans trans =
            UITransCreatePDTransFromUIName(UIPageViewGetDoc(pageView), name.c_str(), kFixedHalf);
        char again[100] = "";
        UITransHandlerGetUIName(UITransHandlerFromUIName(name.c_str()), trans, again, sizeof again);
        EXPECT_EQ(again, name);
    }
    EXPECT_FALSE(
        PDTransIsValid(UITransCreatePDTransFromUIName(UIPageViewGetDoc(pageView), "Cartwheel", kFixedOne)));
}

} // namespace
