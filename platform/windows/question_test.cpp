/*
 * Tests when question windows accept clicks and keys, by advancing a manual clock between
 * simulated presses. Input enters as host events such as KeyChanged and ButtonChanged, goes
 * through the message queue when Pump runs, and ends in Hear, which appends a character to the
 * global `heard`. Heard pumps, returns this text and empties it, so an ignored press shows up as a
 * missing character.
 */
#include "platform/windows/question.h"

#include "platform/control/clock.h"
#include "platform/windows/host/host.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/test_screen.h"
#include "platform/windows/window.h"

#include <string>
#include <utility>

using namespace platform;

namespace {

// What the test windows have received: "!" for a click, "^" for Esc, and the characters of other keys.
std::string heard;

MRESULT Hear(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK) heard += '!';
    if (message == WM_CHAR && !(LowWord(mp1) & KC_KEYUP)) heard += HighWord(mp2) == VK_ESC ? '^' : char(mp2);
    // Starts the 700 ms for keys. QuestionActivated takes the desk's lock itself, which works
    // because window procedures are called without it.
    if (message == WM_ACTIVATE && mp1) QuestionActivated(window);
    return WinDefWindowProc(window, message, mp1, mp2);
}

class Questions : public WindowTest {
protected:
    void SetUp() override {
        SetClock(&clock);
        WindowTest::SetUp();
        WinRegisterClass("Hearing", Hear, CS_FRAME, 0);
        PointerMoved(50, 430);
        // The host's window has just come forward in both ways. The 10 s that follow keep this
        // from delaying the questions of a test.
        for (const bool hasKeys : {false, true}) HostCameUp(hasKeys);
        clock.Wait(10'000);
        heard.clear();
    }
    void TearDown() override {
        WindowTest::TearDown();
        // The clock is a member of the fixture, so no pointer to it may remain. The base class is
        // torn down first, while the clock is still set.
        SetClock(nullptr);
    }

    static HWND Show(uint32_t style) {
        const HWND window =
            WinCreateWindow(HWND_DESKTOP, "Hearing", "", WS_VISIBLE | style, 0, 0, 100, 100, 0, HWND_TOP, 0);
        WinSetFocus(window);
        return window;
    }
    // Pumping paints the question, so its 700 ms start at the current clock time.
    static void Ask() { Show(WS_QUESTION), Pump(); }

    // Presses a key, or button 1 if `what` is 0.
    static void Press(char what, bool repeated = false) {
        const uint16_t key = what == '^' ? VK_ESC : 0;
        what ? KeyChanged(key, uint16_t(what), true, repeated) : ButtonChanged(1, true);
    }
    static void Release(char what) {
        what ? KeyChanged(0, uint16_t(what), false, false) : ButtonChanged(1, false);
    }
    static void Type(char what) { Press(what), Release(what), Pump(); }
    static std::string Heard() { return Pump(), std::exchange(heard, ""); }

    ManualClock clock;
};

TEST_F(Questions, TakeWhatIsPressedAfterTheyHaveBeenSeen) {
    constexpr struct {
        uint32_t after;
        const char* heard;
    } kCases[] = {{0, "^"}, {120, "^"}, {250, "^"}, {500, "^"}, {650, "^"}, {1000, "!y^"}};
    for (const auto& each : kCases) {
        std::string all;
        for (const char what : {'\0', 'y', '^'}) {
            // Uses a new question for each input, because one that comes too early would restart
            // the time of the same question. Esc is compared only with the moment of first
            // showing, so it counts even after 0 ms.
            Ask();
            clock.Wait(each.after);
            Type(what);
            all += Heard();
        }
        EXPECT_EQ(all, each.heard) << each.after;
    }
}

TEST_F(Questions, ComeForwardInsteadOfTakingAKeyBelowAnotherWindow) {
    for (const uint32_t style : {WS_QUESTION, 0u}) {
        const HWND cover = Show(style);
        Ask();
        const HWND question = WinQueryActiveWindow();
        // Changes only the order. The covered question stays active and still gets the keys: Esc
        // merely brings it forward, and y counts 1000 ms later.
        WinSetWindowPos(cover, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER);
        for (const char what : {'^', 'y'}) {
            clock.Wait(1000);
            Type(what);
            EXPECT_EQ(Heard(), what == '^' ? "" : "y") << style;
            EXPECT_EQ(WinQueryWindow(HWND_DESKTOP, QW_TOP), question) << style;
        }
    }
}

TEST_F(Questions, TakeNothingThatWasPressedBefore) {
    Show(0);
    Press('y');
    // These presses wait in the queue, because the program is busy.
    for (const char what : {'\0', '^'}) Press(what);
    Show(WS_QUESTION);
    clock.Wait(2000);
    EXPECT_EQ(Heard(), "");
    clock.Wait(2000);
    // A repeated key counts from its first press, which was before the question appeared. So it is
    // ignored although the question has been visible for 2 s.
    Release('\0'), Press('y', true);
    EXPECT_EQ(Heard(), "");
    clock.Wait(2000);
    Type('y');
    EXPECT_EQ(Heard(), "y");
}

TEST_F(Questions, ArePaintedFirst) {
    const HWND question = Show(WS_QUESTION);
    clock.Wait(1000);
    // Input is taken before WM_PAINT, so this key finds a question that has never been shown. Only
    // then does Pump paint it, and the 700 ms begin.
    Type('y');
    WinInvalidateRect(question, nullptr, true);
    clock.Wait(1000);
    Type('\0');
    // The user had seen the question before it was painted again, so the click counts.
    EXPECT_EQ(Heard(), "!");
}

TEST_F(Questions, WaitForAPauseAtAnyRhythm) {
    struct Presses {
        const char* name;
        void (*press)();
    } kPresses[] = {
        {"keys", [] { Type('y'); }},
        {"clicks", [] { Type('\0'); }},
        {"the second button", [] { ButtonChanged(2, true), ButtonChanged(2, false), Pump(); }},
        {"the wheel", [] { WheelTurned(1), Pump(); }},
        {"a held key", [] { Press('y', true), Pump(); }},
        {"clicks beside it",
         [] { PointerMoved(400, 100), Type('\0'), PointerMoved(50, 430), Pump(), heard.clear(); }},
    };
    Show(0);
    for (const Presses& presses : kPresses) {
        for (const uint32_t rhythm : {100, 300, 400, 690}) {
            Ask();
            for (int i = 0; i < 5; i++) clock.Wait(rhythm), presses.press();
            // With a rhythm of 690, the last press comes at 3450 and moves the opening to 4150.
            // The click at 4050 is lost and moves it to 4750, exactly when the next inputs arrive.
            clock.Wait(600);
            Type('\0');
            EXPECT_EQ(Heard(), "") << presses.name << rhythm;
            clock.Wait(700);
            Type('y'), Type('\0');
            EXPECT_EQ(Heard(), "y!") << presses.name << rhythm;
        }
    }
}

TEST_F(Questions, AreNotifiedOfALostPressBeforeTheRelease) {
    Ask();
    Press('\0');
    // Runs only if WinGetMsg has to wait, which would mean that WM_PRESSLOST was not found in
    // time. The release then ends the wait, so that the test fails instead of hanging.
    SetWaitingObserver([] { heard = "waits", Release('\0'); });
    QMSG message;
    WinGetMsg(&message);
    SetWaitingObserver(nullptr);
    EXPECT_EQ(message.msg, WM_PRESSLOST);
    EXPECT_EQ(heard, "");
}

TEST_F(Questions, WaitForNoModifier) {
    Ask();
    clock.Wait(600);
    // If Shift restarted the time, the question would open at 1300 and miss the y at 750. Heard
    // discards anything that Shift itself adds.
    KeyChanged(VK_SHIFT, 0, true, false), Heard();
    clock.Wait(150);
    Type('y');
    KeyChanged(VK_SHIFT, 0, false, false);
    EXPECT_EQ(Heard(), "y");
}

TEST_F(Questions, TakeTheClickThatActivatesTheHost) {
    constexpr struct {
        // Whether the host's window has become active. Otherwise more of it has become visible.
        bool hasKeys;
        uint32_t after;
        const char* heard;
    } kCases[] = {{true, 10, "!"}, {true, 300, "!"}, {false, 10, "!"}, {false, 300, ""}};
    for (const auto& each : kCases) {
        Ask();
        clock.Wait(1000);
        HostCameUp(each.hasKeys);
        clock.Wait(each.after);
        Type('\0');
        // Keys wait for 700 ms after the host has become active, but clicks do not. So this y must
        // be missing from the result.
        if (each.hasKeys) Type('y');
        EXPECT_EQ(Heard(), each.heard) << each.hasKeys << each.after;
    }
}

TEST_F(Questions, WaitAgainWhenAnotherWindowHasCoveredThem) {
    Ask();
    clock.Wait(1000);
    const HWND cover = Show(0);
    // Records that nothing of the question is visible now, so uncovering it later restarts its
    // time.
    Pump();
    clock.Wait(1000);
    Type('\0');
    EXPECT_EQ(Heard(), "!"); // the covering window got the click
    WinDestroyWindow(cover);
    Type('\0');
    clock.Wait(400);
    Type('y');
    EXPECT_EQ(Heard(), "");
    // The y at 400 ms was too early and restarted the time, so the 700 ms count from there.
    clock.Wait(700);
    Type('\0');
    EXPECT_EQ(Heard(), "!");
}

// What the user types for a window that closes must not answer the question of another program.
TEST_F(Questions, WaitForKeysAgainWhenTheyBecomeActive) {
    Ask();
    const HWND other = Show(0);
    // Moved aside, the other window leaves the question fully visible. So the click counts at once
    // after the other window closes, and only keys wait for the activation.
    WinSetWindowPos(other, 0, 300, 0, 0, 0, SWP_MOVE);
    Pump();
    clock.Wait(1000);
    WinDestroyWindow(other);
    Type('\0');
    Type('y');
    EXPECT_EQ(Heard(), "!");
    clock.Wait(700);
    Type('y');
    EXPECT_EQ(Heard(), "y");
}

} // namespace
