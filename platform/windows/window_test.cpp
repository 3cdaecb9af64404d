/*
 * Drives windows through the public calls and compares the messages they receive, and the
 * resulting state, with what is expected. Both window classes use one procedure, which adds a line
 * to a shared log for each message it knows and then runs the reaction that a test has set for it.
 * A test empties the log, takes a step and compares the new lines. Log, reactions and refusal flag
 * are globals, so the setup resets them before each test. Paint messages are expected only after a
 * test has pumped messages.
 */
#include "platform/windows/test_screen.h"

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/window.h"

#include <functional>
#include <map>
#include <string>

namespace {

// What the test windows have received, such as "a SIZE 200x100" for the window named a.
std::vector<std::string> told;
// What a test window does when it gets a message. The key has the form "name MESSAGE".
std::map<std::string, std::function<void(HWND)>> reactions;
// While this is true, Noting answers WM_CREATE with true, which makes WinCreateWindow fail.
bool refusing = false;

MRESULT Noting(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    static const std::map<uint32_t, const char*> names = {
        {WM_CREATE, "CREATE"}, {WM_DESTROY, "DESTROY"},         {WM_ADJUSTWINDOWPOS, "ADJUST"},
        {WM_SIZE, "SIZE"},     {WM_WINDOWPOSCHANGED, "PLACED"}, {WM_SHOW, "SHOW"},
        {WM_PAINT, "PAINT"},   {WM_ACTIVATE, "ACTIVATE"},       {WM_SETFOCUS, "FOCUS"},
        {WM_USER, "USER"},
    };
    auto name = names.find(message);
    if (name != names.end()) {
        std::string line(1, char(WinQueryWindowULong(window, QWL_ID)));
        line += std::string(" ") + name->second;
        // Looked up before the details are added, so the key is "a SIZE" even if the logged line
        // is "a SIZE 200x100".
        auto reaction = reactions.find(line);
        if (message == WM_SIZE)
            line += " " + std::to_string(LowWord(mp2)) + "x" + std::to_string(HighWord(mp2));
        if (message == WM_SHOW || message == WM_ACTIVATE) line += mp1 ? " yes" : " no";
        if (message == WM_SETFOCUS) line += mp2 ? " yes" : " no";
        told.push_back(line);
        // Runs after the line is logged, so messages caused by the reaction follow it in the log.
        // The reaction may destroy the window, and the default procedure below then gets a handle
        // that is no longer valid.
        if (reaction != reactions.end()) reaction->second(window);
    }
    if (message == WM_CREATE) return refusing;
    return WinDefWindowProc(window, message, mp1, mp2);
}

using Told = std::vector<std::string>;

class Windows : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        WinRegisterClass("Noting", Noting, 0, 2);
        WinRegisterClass("NotingFrame", Noting, CS_FRAME, 0);
        told.clear();
        reactions.clear();
        refusing = false;
    }
    // The name doubles as the identifier, from which Noting reads it back. Each window is put on
    // top of its siblings, so later ones cover earlier ones.
    static HWND Make(HWND parent, char name, int x, int y, int cx, int cy, uint32_t style = WS_VISIBLE,
                     HWND owner = 0, const char* type = "Noting") {
        return WinCreateWindow(parent, type, "", style, x, y, cx, cy, owner, HWND_TOP, uint32_t(name));
    }
    static Told Since() { return std::exchange(told, {}); }
};

TEST_F(Windows, TellsCreationSizeAndDestructionInOrder) {
    HWND a = Make(HWND_DESKTOP, 'a', 10, 10, 200, 100);
    EXPECT_EQ(Since(), (Told{"a CREATE", "a SHOW yes", "a PLACED", "a SIZE 200x100"}));
    HWND b = Make(a, 'b', 0, 0, 50, 50, 0);
    EXPECT_EQ(Since(), (Told{"b CREATE", "b PLACED", "b SIZE 50x50"}));
    HWND hidden = Make(HWND_OBJECT, 'h', 0, 0, 5, 5);
    Since();
    WinSetWindowPos(hidden, 0, 0, 0, 7, 9, SWP_SIZE);
    EXPECT_EQ(Since(), (Told{"h ADJUST", "h PLACED", "h SIZE 7x9"}));
    // The size stays 200x100, so WM_SIZE is not sent although SWP_SIZE is set, and SWP_NOADJUST
    // suppresses WM_ADJUSTWINDOWPOS.
    WinSetWindowPos(a, 0, 20, 20, 200, 100, SWP_MOVE | SWP_SIZE | SWP_NOADJUST);
    EXPECT_EQ(Since(), (Told{"a PLACED"})); // moved, not sized
    Pump();
    EXPECT_EQ(Since(), (Told{"a PAINT"}));

    Make(b, 'c', 0, 0, 5, 5);
    Make(HWND_DESKTOP, 'o', 0, 0, 5, 5, 0, a); // owned by `a`
    Since();
    bool alive = false;
    // The reaction runs while `a` handles WM_DESTROY, when the windows inside it, at both depths,
    // must still exist.
    reactions["a DESTROY"] = [&](HWND) { alive = WinIsWindow(b) && WinWindowFromID(b, 'c'); };
    EXPECT_TRUE(WinDestroyWindow(a));
    EXPECT_EQ(Since(), (Told{"a DESTROY", "b DESTROY", "c DESTROY", "o DESTROY"}));
    EXPECT_TRUE(alive);
    EXPECT_FALSE(WinIsWindow(a) || WinIsWindow(b));

    refusing = true;
    EXPECT_EQ(Make(HWND_DESKTOP, 'r', 0, 0, 5, 5), 0u);
    EXPECT_EQ(Since(), (Told{"r CREATE"}));
}

// Each case destroys the window `which` while the message `when` is being handled, then goes on
// using both handles as if nothing had happened. At the end neither window may exist or hold the
// focus.
TEST_F(Windows, SurviveTheirEndInTheMiddleOfAnything) {
    struct {
        const char* when;
        char which;
    } cases[] = {{"c CREATE", 'p'}, {"c CREATE", 'c'},  {"c SIZE", 'p'},    {"c PAINT", 'c'},
                 {"c PAINT", 'p'},  {"c DESTROY", 'p'}, {"p DESTROY", 'c'}, {"p DESTROY", 'p'},
                 {"c FOCUS", 'p'},  {"c ADJUST", 'c'}};
    for (auto [when, which] : cases) {
        SCOPED_TRACE(std::string(when) + " ends " + which);
        reactions.clear();
        HWND p = Make(HWND_DESKTOP, 'p', 0, 0, 100, 100);
        reactions[when] = [&](HWND window) {
            // While c is being created, WinCreateWindow has not returned its handle yet. So c is
            // taken from the message's own window or, if p got the message, looked up by its
            // identifier.
            WinDestroyWindow(which == 'p'                                 ? p
                             : WinQueryWindowULong(window, QWL_ID) == 'c' ? window
                                                                          : WinWindowFromID(p, 'c'));
        };
        HWND c = Make(p, 'c', 0, 0, 50, 50);
        WinSetFocus(c);
        WinSetWindowPos(c, 0, 0, 0, 60, 60, SWP_SIZE);
        Pump();
        WinDestroyWindow(c);
        WinDestroyWindow(p);
        EXPECT_FALSE(WinIsWindow(p) || WinIsWindow(c));
        EXPECT_EQ(WinQueryFocus(), 0u);
    }
    HWND gone = Make(HWND_DESKTOP, 'g', 0, 0, 9, 9);
    WinDestroyWindow(gone);
    // Discards an earlier error, so that the code checked below comes from the calls that follow.
    WinGetLastError();
    RECTL rect;
    EXPECT_FALSE(WinDestroyWindow(gone) || WinSetWindowPos(gone, 0, 0, 0, 1, 1, SWP_SIZE) ||
                 WinInvalidateRect(gone, nullptr, true) || WinQueryWindowRect(gone, &rect) ||
                 WinGetPS(gone) || WinSetParent(gone, HWND_DESKTOP) || WinPostMsg(gone, WM_USER, 0, 0) ||
                 WinSendMsg(gone, WM_USER, 0, 0) || WinSetFocus(gone));
    EXPECT_EQ(WinGetLastError(), PMERR_INVALID_HWND);
    EXPECT_FALSE(WinDestroyWindow(HWND_DESKTOP) || WinEnableWindow(HWND_DESKTOP, false) ||
                 WinEnableWindowUpdate(HWND_DESKTOP, false));
}

TEST_F(Windows, GoToTheInvisibleWorldAndBack) {
    HWND a = Make(HWND_DESKTOP, 'a', 0, 0, 200, 200);
    HWND bar = Make(a, 'b', 10, 150, 100, 30, WS_VISIBLE, a);
    HWND inside = Make(bar, 'i', 5, 5, 10, 10);
    WinSetWindowULong(bar, 1, 42);
    Pump();
    Since();

    // The bar keeps its position, words, owner and child while it is under HWND_OBJECT. It is no
    // longer visible, but the window inside it still receives messages.
    WinSetParent(bar, HWND_OBJECT);
    EXPECT_FALSE(WinIsWindowVisible(bar) || WinIsWindowVisible(inside));
    EXPECT_EQ(WinWindowFromID(a, 'b'), 0u);
    Pump();
    EXPECT_EQ(Since(), (Told{"a PAINT"})); // where the bar was
    EXPECT_EQ(WinSendMsg(inside, WM_USER, 0, 0), 0);
    EXPECT_EQ(Since(), (Told{"i USER"}));

    WinSetParent(bar, a);
    SWP place;
    WinQueryWindowPos(bar, &place);
    EXPECT_EQ((std::vector<int32_t>{place.x, place.y, place.cx, place.cy}),
              (std::vector<int32_t>{10, 150, 100, 30}));
    EXPECT_TRUE(WinIsWindowVisible(inside));
    EXPECT_EQ(WinWindowFromID(a, 'b'), bar);
    EXPECT_EQ(WinQueryWindowULong(bar, 1), 42);
    EXPECT_EQ(WinQueryWindow(bar, QW_OWNER), a);
    Pump();
    EXPECT_EQ(Since(), (Told{"b PAINT", "i PAINT"}));
    EXPECT_FALSE(WinSetParent(a, inside));
}

TEST_F(Windows, PassFocusAndActivationInOrder) {
    HWND one = Make(HWND_DESKTOP, '1', 0, 0, 100, 100, WS_VISIBLE, 0, "NotingFrame");
    HWND a = Make(one, 'a', 0, 0, 50, 50);
    HWND two = Make(HWND_DESKTOP, '2', 200, 0, 100, 100, WS_VISIBLE, 0, "NotingFrame");
    HWND b = Make(two, 'b', 0, 0, 50, 50);
    WinSetFocus(a);
    Since();
    // Setting the focus inside another frame also switches the active frame. The old focus is told
    // first, then the old frame, the new frame, and last the new focus.
    WinSetFocus(b);
    EXPECT_EQ(Since(), (Told{"a FOCUS no", "1 ACTIVATE no", "2 ACTIVATE yes", "b FOCUS yes"}));
    EXPECT_EQ(WinQueryActiveWindow(), two);
    WinDestroyWindow(two);
    EXPECT_EQ(WinQueryActiveWindow(), one);
    EXPECT_TRUE(WinIsChild(WinQueryFocus(), one) || WinQueryFocus() == one);
}

// The style of a frame that waits for a dialog.
constexpr uint32_t kWaits = WS_VISIBLE | WS_DISABLED;

TEST_F(Windows, LeaveTheKeysToTheDialogThatIsStillOpen) {
    const auto make = [](char name, uint32_t style, HWND owner) {
        return Make(HWND_DESKTOP, name, 10, 10, 100, 100, style, owner, "NotingFrame");
    };
    const HWND owner = make('o', kWaits, 0), first = make('1', kWaits, owner),
               inner = make('i', WS_VISIBLE, first), second = make('2', WS_VISIBLE, owner);
    WinSetActiveWindow(second);
    // `owner` and `first` are disabled, so when `second` is gone, the activation must follow the
    // chain of owned windows from `owner` over `first` to `inner`, the only enabled frame left.
    WinDestroyWindow(second);
    EXPECT_EQ(WinQueryActiveWindow(), inner);
}

TEST_F(Windows, MinimizedOnesHaveTheKeysOnlyIfThereIsNoOther) {
    const auto make = [](char name, HWND owner) {
        return Make(HWND_DESKTOP, name, 10, 10, 100, 100, WS_VISIBLE, owner, "NotingFrame");
    };
    const auto minimize = [](HWND window) {
        WinSetWindowPos(window, 0, 0, 0, 0, 0, SWP_MINIMIZE | SWP_MOVE);
    };
    const HWND one = make('1', 0), two = make('2', 0), dialog = make('d', two);
    WinSetActiveWindow(dialog);
    minimize(two);
    EXPECT_EQ(WinQueryActiveWindow(), dialog);
    // The dialog's owner `two` is minimized, so `one` becomes active instead.
    WinDestroyWindow(dialog);
    EXPECT_EQ(WinQueryActiveWindow(), one);
    WinSetWindowPos(two, 0, 10, 10, 0, 0, SWP_RESTORE | SWP_MOVE | SWP_ACTIVATE);
    Since();
    minimize(two);
    EXPECT_EQ(Since(),
              (Told{"2 ADJUST", "2 PLACED", "2 FOCUS no", "2 ACTIVATE no", "1 ACTIVATE yes", "1 FOCUS yes"}));
    WinDestroyWindow(one);
    EXPECT_EQ(WinQueryActiveWindow(), two);
}

TEST_F(Windows, CanBeActivatedIfTheirOwnersFormARing) {
    const HWND inner = Make(HWND_DESKTOP, 'i', 0, 0, 10, 10);
    const HWND first = Make(HWND_DESKTOP, 'a', 10, 10, 100, 100, kWaits, inner, "NotingFrame");
    const HWND second = Make(HWND_DESKTOP, 'b', 10, 10, 100, 100, kWaits, first, "NotingFrame");
    // First a frame is owned by a window inside itself, and then two frames own each other.
    for (const HWND frame : {first, second}) {
        // `inner` owns `first`. Once it lies in `first`, following the owners leads back to the
        // same frame; once it lies in `second`, it leads from one frame to the other and back.
        // Both are disabled, so a search for an enabled one along this path would not end by
        // itself.
        WinSetParent(inner, frame);
        EXPECT_TRUE(WinSetActiveWindow(first));
    }
}

TEST_F(Windows, FindWindowsByPlace) {
    HWND a = Make(HWND_DESKTOP, 'a', 100, 100, 100, 100);
    HWND b = Make(a, 'b', 50, 50, 50, 50);
    HWND c = Make(b, 'c', 0, 0, 10, 10);
    HWND over = Make(HWND_DESKTOP, 'o', 0, 0, 120, 120);
    // `a` covers 100 to 199, so 200 already belongs to the screen. The point 155 is 5 into `b`,
    // within the 10 by 10 of `c`; 165 is 15 into `b`, past `c`. At 110, `over` lies above `a`. A
    // point outside the screen gives 0.
    struct {
        POINTL at;
        HWND direct, deep;
    } cases[] = {{{155, 155}, a, c},
                 {{165, 165}, a, b},
                 {{130, 130}, a, a},
                 {{110, 110}, over, over},
                 {{200, 200}, HWND_DESKTOP, HWND_DESKTOP},
                 {{-1, 0}, 0, 0}};
    for (auto& [at, direct, deep] : cases) {
        SCOPED_TRACE(std::to_string(at.x));
        EXPECT_EQ(WinWindowFromPoint(HWND_DESKTOP, &at, false), direct);
        EXPECT_EQ(WinWindowFromPoint(HWND_DESKTOP, &at, true), deep);
    }
    POINTL points[] = {{1, 2}, {3, 4}};
    WinMapWindowPoints(c, HWND_DESKTOP, points, 2);
    // `c` starts at 100 + 50 + 0 = 150 on the screen, so 3 becomes 153 and 4 becomes 154.
    EXPECT_EQ(points[1], (POINTL{153, 154}));
}

} // namespace

TEST_F(Windows, ComeBackWhereTheyWereOrOntoTheScreen) {
    HWND window = Make(HWND_DESKTOP, 'a', 30, 40, 200, 100);
    SWP place;
    EXPECT_TRUE(WinStoreWindowPos("Test", "Window", window));
    WinSetWindowPos(window, 0, 0, 0, 50, 50, SWP_MOVE | SWP_SIZE);
    EXPECT_TRUE(WinRestoreWindowPos("Test", "Window", window));
    WinQueryWindowPos(window, &place);
    EXPECT_EQ((std::vector{place.x, place.y, place.cx, place.cy}), (std::vector{30, 40, 200, 100}));

    // This place lies off the screen. Restoring it moves the window to 0, 0 and cuts its width
    // from 900 to 640, while the height of 100 fits and stays.
    WinSetWindowPos(window, 0, 5000, -3000, 900, 100, SWP_MOVE | SWP_SIZE);
    EXPECT_TRUE(WinStoreWindowPos("Test", "Window", window));
    EXPECT_TRUE(WinRestoreWindowPos("Test", "Window", window));
    WinQueryWindowPos(window, &place);
    EXPECT_EQ((std::vector{place.x, place.y, place.cx, place.cy}), (std::vector{0, 0, 640, 100}));
    EXPECT_FALSE(WinRestoreWindowPos("Test", "Never stored", window));
}
