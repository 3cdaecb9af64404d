// The tree of views, the mouse over it, and windows.
#include "viewer/view/test_views.h"

#include "objects/test_arriving.h"
#include "support/util.h"
#include "viewer/base/idle.h"

using namespace viewer;

TEST_F(ViewTest, AViewGoesWithItsChildrenNewestFirst) {
    Probe parent, older, newer, grandchild;
    parent.Create(stage, {10, 10, 110, 110});
    older.Create(parent.view);
    newer.Create(parent.view);
    grandchild.Create(older.view);
    // Index 0 is the newest child, although the record stores the children oldest first.
    EXPECT_EQ(UIViewGetNthChild(parent.view, 0), newer.view);
    EXPECT_EQ(UIViewGetNthChild(parent.view, 1), older.view);
    EXPECT_EQ(UIViewGetNthChild(parent.view, 2), nullptr);
    EXPECT_EQ(UIViewGetUIWindow(grandchild.view), UIViewGetUIWindow(stage));

    std::string order;
    // Each probe adds its letter when it is destroyed. The newest child goes first (n), then the
    // older one, but only after its own child (g, o), and the parent last (p).
    for (auto [probe, letter] : {std::pair{&parent, 'p'}, {&older, 'o'}, {&newer, 'n'}, {&grandchild, 'g'}})
        probe->destroy = [&order, letter] { order += letter; };
    UIViewDestroy(parent.view);
    EXPECT_EQ(order, "ngop");
    EXPECT_EQ(UIViewGetNumChildren(stage), 0);
}

TEST_F(ViewTest, ACreationThatRaisesLeavesNothingBehind) {
    // Static, because the procedure in the handler is a plain function pointer and its lambda can
    // capture nothing.
    static Probe inner;
    static const UIViewHandler failing = {.name = "Failing",
                                          .CreateHandlerData = [](UIView* view, RTWord) -> RTWord {
                                              // The child is made before the error is raised, so
                                              // the failed creation has to destroy it as well.
                                              inner.Create(view, {0, 0, 9, 9});
                                              Raise(kErrorBadParameter);
                                          }};
    UIViewRegisterHandler(&failing);
    EXPECT_EQ(UIViewCreate("Failing", 0, nullptr, stage), nullptr);
    EXPECT_EQ(inner.view, nullptr);
    EXPECT_EQ(inner.sizeEvents, 0) << "only the outermost view is laid out when it is made";
    EXPECT_EQ(UIViewGetNumChildren(stage), 0);

    // A later view gets its size event as usual, so the failure has not left the library believing
    // that an outer creation is still running.
    Probe next;
    next.Create(stage);
    EXPECT_EQ(next.sizeEvents, 1);
}

TEST_F(ViewTest, ANewRectangleMovesTheViewAndTellsItsClass) {
    Probe probe;
    probe.color = kRed;
    probe.Create(stage, {10, 10, 30, 30});
    const UIRect32 rect = {100, 50, 140, 80};
    // The second call sets the same rectangle again. The two size events expected below are the
    // one from the creation and the one from the first call.
    for (int i = 0; i < 2; i++) UIViewSetParentRect(probe.view, &rect);
    Idle();
    EXPECT_EQ(probe.sizeEvents, 2);
    EXPECT_EQ(Bounds(probe.view), Moved(rect, Bounds(stage).left, Bounds(stage).top));
    // Exactly 40 by 30 red pixels: the new place is painted and the old one no longer shows the
    // view.
    EXPECT_EQ(CountIn(stage, kRed), 40 * 30);
}

TEST_F(ViewTest, ClassesSeeTheMouseInTheViewsOwnSpace) {
    Probe probe;
    probe.Create(stage, {50, 60, 150, 160});
    const UIRect32 area = {0, 0, 100000, 100000};
    UIViewSetScrollArea(probe.view, &area);
    // The point (5, 7) of the visible part becomes (70005, 307) in the view's own space. 70000
    // does not fit in 16 bits, so a shortened coordinate would show up here.
    UIViewScrollTo(probe.view, 70000, 300);
    int32_t x = 0, y = 0;
    probe.click = [&](int32_t atX, int32_t atY) {
        x = atX, y = atY;
        // While a click is handled the viewer does not count as idle. The error raised next must
        // not leave it in that state, nor show an alert.
        EXPECT_FALSE(UIAppIsIdle());
        Raise(kErrorBadParameter);
    };
    const Point at = In(probe.view, 5, 7);
    Click(at);
    EXPECT_EQ(std::pair(x, y), std::pair(70005, 307));
    EXPECT_TRUE(UIAppIsIdle());
    EXPECT_TRUE(TakeAlerts().empty());

    // Takes the clicked point to the screen and a rectangle there and back. The scroll position
    // must be subtracted one way and added the other.
    UIRect32 rect = {x, y, x + 10, y + 20};
    UIViewPointToScreen(probe.view, &x, &y);
    UIViewRectToScreen(probe.view, &rect);
    EXPECT_EQ(std::pair(x, y), std::pair(at.x, at.y));
    EXPECT_EQ(rect, (UIRect32{at.x, at.y, at.x + 10, at.y + 20}));
    UIViewScreenToRect(probe.view, &rect);
    EXPECT_EQ(rect, (UIRect32{70005, 307, 70015, 327}));
}

TEST_F(ViewTest, NeitherClicksNorIdleProceduresRunWhileAFileWaitsForData) {
    // Static, because the procedures below are plain functions without captures.
    static int calls;
    static Probe probe;
    probe.Create(stage, {0, 0, 100, 100});
    probe.click = [](int32_t, int32_t) { calls++; };
    UIAppRegisterIdleProc([](RTWord) { calls++; }, 0, 0);
    RTFileSys slow = served;
    // Runs while the read below waits for its data. Both calls must return without reaching the
    // probe or the idle procedure; then the data is delivered, so that the read can end.
    slow.yield = [](RTMDFile) {
        EXPECT_FALSE(UIViewDoClick(probe.view, 5, 5, 1, 0));
        // The next tick is returned as the time to try again, although nothing was run.
        EXPECT_EQ(UIAppIdle(), RTTicks() + 1);
        source.Deliver();
    };
    source.length = 100;
    char byte;
    // One byte is enough to make the file ask its source for data, which happens once.
    RTFileRead(RTFilePtr(RTFileOpen(&slow, nullptr, kFileRead)).get(), &byte, 1);
    EXPECT_EQ(std::pair(source.requests, calls), std::pair(1, 0));

    // With the read finished, the same click and the same idle call get through, one count each.
    UIViewDoClick(probe.view, 5, 5, 1, 0);
    UIAppIdle();
    EXPECT_EQ(calls, 2);
}

TEST_F(ViewTest, AViewMayBeDestroyedInsideItsOwnProcedures) {
    Probe parent, probe;
    // Builds the pair anew for each case, because each case destroys it. The Idle call gets the
    // first drawing done before a procedure is replaced.
    auto create = [&] {
        probe.Create(parent.Create(stage, {0, 0, 200, 200}), {10, 10, 100, 100});
        Idle();
    };
    // Destroying the parent takes the probe with it while the probe's own click procedure is still
    // running.
    probe.click = [&](int32_t, int32_t) { UIViewDestroy(parent.view); };
    create();
    Click(Middle(probe.view));
    EXPECT_EQ(probe.view, nullptr);
    Pass(500); // later events must not use the destroyed view

    // Drawing reaches the class by two routes, directly and from the idle list, and both must
    // survive the loss of the view.
    for (bool idleDraw : {false, true}) {
        create();
        UIViewEnableIdleDraw(probe.view, idleDraw);
        // The comma expression destroys the parent first and then returns false.
        probe.draw = [&](const UIRect32&, int32_t) { return UIViewDestroy(parent.view), false; };
        UIViewInvalidateAll(probe.view);
        Idle();
        // Otherwise the view made in the next round would destroy itself during its first drawing,
        // inside create().
        probe.draw = nullptr;
        EXPECT_EQ(probe.view, nullptr);
        EXPECT_TRUE(UIViewIdleListIsEmpty());
    }

    Probe grandchild;
    create();
    grandchild.Create(probe.view);
    // Here the destruction starts in the middle of the tree: the grandchild destroys the parent
    // while the probe between them is already being destroyed. Each view must still go only once.
    grandchild.destroy = [&] { UIViewDestroy(parent.view); };
    UIViewDestroy(probe.view);
    EXPECT_EQ(UIViewGetNumChildren(stage), 0);
}

TEST_F(ViewTest, AViewHearsThatThePointerHasLeftItForAnother) {
    Probe probe;
    int leaves = 0;
    probe.leave = [&] { leaves++; };
    probe.Create(stage, {0, 0, 100, 100});
    Move(Middle(probe.view));
    Pass(600);
    EXPECT_EQ(leaves, 0);
    const UIRect32 elsewhere = {200, 0, 300, 100};
    // The view moves away and the pointer stays where it is, so the leave event has to come
    // without any movement of the mouse.
    UIViewSetParentRect(probe.view, &elsewhere);
    Pass(600);
    EXPECT_EQ(leaves, 1);
}

TEST_F(ViewTest, ADragIsFollowedFromViewToView) {
    Probe from, to;
    from.Create(stage, {0, 0, 100, 100});
    to.Create(stage, {200, 0, 300, 100});
    // Static, because track is passed as a plain function and cannot capture.
    static std::vector<std::tuple<UIView*, int32_t, bool>> feedback;
    UIView* dropped = nullptr;
    from.click = [&](int32_t x, int32_t y) {
        auto track = [](UIView* view, int32_t at, int32_t, RTBool on, RTWord) {
            feedback.push_back({view, at, on});
        };
        dropped = UIViewDragAcrossViews(from.view, &x, &y, false, track, 0);
    };
    Move(In(from.view, 10, 10));
    Down();
    Move(In(to.view, 30, 10));
    Up();
    EXPECT_EQ(dropped, to.view);
    // Each view is switched off at the place where it was switched on, and before the next one is
    // switched on. Positions are in the space of the view concerned: 30 in the second view, not
    // 230.
    EXPECT_EQ(feedback,
              (decltype(feedback){
                  {from.view, 10, true}, {from.view, 10, false}, {to.view, 30, true}, {to.view, 30, false}}));
}

// --- Windows ------------------------------------------------------------------------

static int CountWindows() {
    int count = 0;
    // The incremented count is also the result. It is not zero, so the enumeration goes on to the
    // next window.
    UIAppEnumUIWindows([](UIWindow*, RTWord counter) -> RTBool { return ++*FromWord<int*>(counter); },
                       ToWord(&count));
    return count;
}

TEST_F(ViewerTest, AWindowClosesUnlessItsOwnerRefuses) {
    // In order: no procedure, a refusal, an error, which counts as consent, and a procedure that
    // destroys the window itself.
    const struct {
        decltype(UIWindowHandler::WillClose) willClose;
        bool closes;
    } cases[] = {
        {nullptr, true},
        {[](UIWindow*, RTBool) -> RTBool { return false; }, false},
        {[](UIWindow*, RTBool) -> RTBool { Raise(kErrorBadParameter); }, true},
        {[](UIWindow* window, RTBool) -> RTBool { return UIWindowDestroy(window), true; }, true},
    };
    const int before = CountWindows();
    for (const auto& c : cases) {
        // Closing only hides the window and calls DidClose, so it is DidClose that destroys it
        // here. The handler is a local of the loop body, and each window is gone before the body
        // ends.
        const UIWindowHandler handler = {.WillClose = c.willClose, .DidClose = UIWindowDestroy};
        UIWindow* window = UIWindowNew(0, 0, &handler, 0);
        UIWindowShow(window);
        EXPECT_EQ(UIWindowUserClose(window, false), c.closes);
        // Only a refusal leaves one window more than before.
        EXPECT_EQ(CountWindows(), before + !c.closes);
        if (c.closes) continue;
        EXPECT_TRUE(UIWindowIsVisible(window));
        UIWindowDestroy(window);
    }
}

TEST_F(ViewerTest, AWindowOfAnUnknownServerKeepsWhatIsItsOwn) {
    // No server is called "nobody", so calls to the server do nothing and return zero. What the
    // record itself holds must still work.
    UIWindow* window = UIWindowNewFromServer(kWindowLayerWithKeys, 0, nullptr, 7, "nobody", 0);
    UIWindowShow(window);
    // Has no effect in this layer, whose windows keep kWindowWantsKey, as the flags below show.
    UIWindowSetWantsKey(window, false);
    UIWindowSetTitle(window, "A title");
    char title[4];
    EXPECT_FALSE(UIWindowIsVisible(window));
    EXPECT_EQ(UIWindowCreateMainView(window, "UIButton", 0), nullptr);
    EXPECT_EQ(UIWindowGetFlags(window), kWindowWantsKey);
    EXPECT_EQ(UIWindowGetTitle(window, nullptr, 0), 7);
    // A buffer of 4 holds three characters and the terminator.
    EXPECT_EQ(UIWindowGetTitle(window, title, sizeof title), 3);
    EXPECT_STREQ(title, "A t");
    UIWindowDestroy(window);
}

TEST_F(ViewerTest, AWindowThatThePlatformCannotMakeIsAnError) {
    const int before = CountWindows();
    // The failed window must be taken apart again before the error reaches the caller, so the
    // number of windows stays the same.
    EXPECT_NE(RTTry([] { UIWindowNewFromPlatformThing(0, 0, nullptr, 0, 0x7654321); }), 0u);
    EXPECT_EQ(CountWindows(), before);
}
