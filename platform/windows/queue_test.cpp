/*
 * Plays the user and the program at once: it feeds pointer moves, buttons and keys into the
 * library, posts or sends messages, and then takes messages from the queue to check their order,
 * target and content. The fixture supplies a window with the focus, and the pointer above it.
 * Pointer input counts rows from the top of the screen, while messages count from the bottom, so
 * row 470 arrives as 479 - 470 = 9. Tests about sending start a second thread with its own queue.
 * A test that installs a clock, an observer or wait procedures removes them at its end.
 */
#include "platform/windows/test_screen.h"

#include "platform/control/clock.h"
#include "platform/windows/pointer.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <atomic>
#include <future>
#include <thread>

namespace {

using platform::ButtonChanged;
using platform::KeyChanged;
using platform::PointerMoved;

// WM_USER returns twice `mp1`, so a test can tell a real answer from the 0 of a failed send.
// WM_USER + 1 makes the window's thread send a message itself, to the window in `mp1` and with the
// number in `mp2`, before it can answer.
MRESULT Answering(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_USER) return mp1 * 2;
    if (message == WM_USER + 1) return WinSendMsg(HWND(mp1), WM_USER, mp2, 0);
    return WinDefWindowProc(window, message, mp1, mp2);
}

class Queues : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        WinRegisterClass("Answering", Answering, 0, 0);
        window_ = Make(0, 0, 100, 100);
        WinSetFocus(window_);
        // The pointer rests at (50, 9) in the window, so a button that changes without a move hits
        // this window.
        PointerMoved(50, 470);
        // The tests expect exact sequences, so the messages from creation, focus and move must be
        // handled first.
        Pump();
    }
    static HWND Make(int x, int y, int cx, int cy) {
        return WinCreateWindow(HWND_DESKTOP, "Answering", "", WS_VISIBLE, x, y, cx, cy, 0, HWND_TOP, 0);
    }
    // Returns the number of the message, or 0 if there is none.
    static uint32_t Peek(HWND window, uint32_t first, uint32_t last, PeekMode mode) {
        QMSG message;
        return WinPeekMsg(&message, window, first, last, mode) ? message.msg : 0;
    }
    HWND window_;
};

TEST_F(Queues, GivePostedThenInputThenPaintThenTimers) {
    platform::ManualClock clock;
    platform::SetClock(&clock);
    // The four kinds of message are caused in the reverse of the expected order, so a queue that
    // sorted by time would fail. The timer is due, because 60 ms exceed its period of 50 ms.
    WinStartTimer(window_, 7, 50);
    clock.Wait(60);
    WinInvalidateRect(window_, nullptr, false);
    ButtonChanged(1, true);
    WinPostMsg(window_, WM_USER + 5, 0, 0);
    std::vector<uint32_t> order;
    // WM_PAINT has to be dispatched and not just removed, because it comes again as long as a part
    // of the window is invalid.
    for (QMSG message; WinPeekMsg(&message, 0, 0, 0, PM_REMOVE); WinDispatchMsg(&message))
        order.push_back(message.msg);
    EXPECT_EQ(order, (std::vector<uint32_t>{WM_USER + 5, WM_BUTTON1DOWN, WM_PAINT, WM_TIMER}));

    // A timer sends a single message, even if several periods have passed.
    clock.Wait(500);
    EXPECT_EQ(Peek(0, 0, 0, PM_REMOVE), WM_TIMER);
    EXPECT_EQ(Peek(0, 0, 0, PM_REMOVE), 0u);
    clock.Wait(50);
    EXPECT_EQ(Peek(0, 0, 0, PM_NOREMOVE), WM_TIMER);
    // The timer is due, but its message was only looked at. Stopping the timer must also take back
    // that message.
    WinStopTimer(window_, 7);
    EXPECT_EQ(Peek(0, 0, 0, PM_REMOVE), 0u);
    // The clock is a local variable, so the library must let go of it before the test returns.
    platform::SetClock(nullptr);
}

TEST_F(Queues, LookOnlyForWhatIsAsked) {
    HWND other = Make(200, 0, 50, 50);
    Pump();
    WinPostMsg(other, WM_USER + 2, 0, 0);
    KeyChanged(VK_ESC, 27, true, false);
    KeyChanged(VK_ESC, 27, false, false);
    PointerMoved(52, 470);
    PointerMoved(53, 470); // replaces the previous move
    ButtonChanged(1, true);
    // This goes to the queue and not to a window, so a filter for `window_` must not find it.
    WinPostQueueMsg(HMQ(WinQueryWindowULong(window_, QWL_HMQ)), WM_QUIT, 0, 0);

    // The press is found although keys and moves came before it, and it stays in the queue for the
    // later checks.
    EXPECT_EQ(Peek(0, WM_BUTTON1DOWN, WM_BUTTON1DOWN, PM_NOREMOVE), WM_BUTTON1DOWN);
    EXPECT_EQ(Peek(other, WM_BUTTON1DOWN, WM_BUTTON1DOWN, PM_NOREMOVE), 0u);
    EXPECT_EQ(Peek(0, WM_QUIT, WM_QUIT, PM_NOREMOVE), WM_QUIT);
    EXPECT_EQ(Peek(window_, WM_QUIT, WM_QUIT, PM_NOREMOVE), 0u);
    QMSG message;
    ASSERT_TRUE(WinPeekMsg(&message, 0, WM_CHAR, WM_CHAR, PM_REMOVE));
    EXPECT_EQ(HighWord(message.mp2), VK_ESC);
    EXPECT_EQ(LowWord(message.mp1), KC_VIRTUALKEY | KC_CHAR);
    ASSERT_TRUE(WinPeekMsg(&message, 0, WM_CHAR, WM_CHAR, PM_REMOVE));
    EXPECT_EQ(LowWord(message.mp1), KC_VIRTUALKEY | KC_CHAR | KC_KEYUP);
    EXPECT_EQ(Peek(0, WM_CHAR, WM_CHAR, PM_REMOVE), 0u);
    EXPECT_EQ(Peek(0, WM_USER, WM_USER + 9, PM_REMOVE), WM_USER + 2);
    ASSERT_TRUE(WinPeekMsg(&message, 0, WM_MOUSEMOVE, WM_BUTTON3DBLCLK, PM_REMOVE));
    // The two moves have become one, at the later place: 53 from the left and 479 - 470 = 9 from
    // the bottom.
    EXPECT_EQ(PointOf(message.mp1), (POINTL{53, 9}));
    EXPECT_EQ(Peek(0, WM_MOUSEMOVE, WM_BUTTON3DBLCLK, PM_REMOVE), WM_BUTTON1DOWN);
    // If an earlier call had removed WM_QUIT, this call could wait forever.
    EXPECT_FALSE(WinGetMsg(&message));
}

TEST_F(Queues, SendClicksWhereTheyBelong) {
    // Skips everything but button and context menu messages, and dispatches nothing. A pair of
    // zeros means that the queue has run empty.
    auto next = [] {
        QMSG message = {};
        while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE))
            if (message.msg == WM_CONTEXTMENU ||
                (message.msg > WM_MOUSEMOVE && message.msg <= WM_BUTTON3DBLCLK))
                return std::pair(message.hwnd, message.msg);
        return std::pair(HWND(0), uint32_t(0));
    };
    HWND other = Make(200, 0, 50, 50);
    Pump();
    auto click = [](int button, int x, int y) {
        PointerMoved(x, y);
        ButtonChanged(button, true);
        ButtonChanged(button, false);
    };
    click(1, 220, 470);
    EXPECT_EQ(next(), std::pair(other, uint32_t(WM_BUTTON1DOWN)));
    EXPECT_EQ(next(), std::pair(other, uint32_t(WM_BUTTON1UP)));
    click(1, 221, 471);
    EXPECT_EQ(next().second, WM_BUTTON1DBLCLK);
    next();
    click(1, 221, 471); // after a double click, a new count begins
    EXPECT_EQ(next().second, WM_BUTTON1DOWN);
    next();
    WinSetCapture(window_);
    click(2, 220, 470);
    // The capture outweighs the place of the pointer, which is over `other`. The release was
    // queued under the same capture but goes to `other`, because the target is chosen when a
    // message is taken, not when the button changes.
    EXPECT_EQ(next(), std::pair(window_, uint32_t(WM_BUTTON2DOWN)));
    WinSetCapture(0);
    EXPECT_EQ(next(), std::pair(other, uint32_t(WM_BUTTON2UP)));
    EXPECT_EQ(next().second, WM_CONTEXTMENU);
    // `window_` now reaches below `other`, which was created on top. A click on the disabled
    // window must vanish and not fall through to `window_`.
    WinSetWindowPos(window_, 0, 0, 0, 300, 100, SWP_SIZE);
    WinEnableWindow(other, false);
    Pump();
    click(1, 220, 470);
    EXPECT_EQ(next().second, 0u);
    EXPECT_EQ(WinGetKeyState(VK_BUTTON1) & 0x8000, 0);
    ButtonChanged(1, true);
    // The key state shows the press although its message is still waiting.
    EXPECT_TRUE(WinGetKeyState(VK_BUTTON1) & 0x8000);
    ButtonChanged(1, false);
}

// If the first half of a double click closes a window, the second half must not press anything below it. But
// every other click counts, however quick it is.
TEST_F(Queues, KeepADoubleClickInItsWindow) {
    WinRegisterClass("Frame", Answering, CS_FRAME, 0);
    // Time stands still unless a case calls Wait, so a slow machine cannot turn a double click
    // into two single clicks.
    platform::ManualClock clock;
    platform::SetClock(&clock);
    const auto makeFrame = [](HWND parent) {
        return WinCreateWindow(parent, "Frame", "Title", WS_VISIBLE, 0, 0, 50, 50, 0, HWND_TOP, 0);
    };
    const auto click = [] { ButtonChanged(1, true), ButtonChanged(1, false); };
    const struct {
        const char* name;
        // Does what happens after the first click, and also makes the second click, before or
        // after the change.
        std::function<void(HWND window, HWND page)> clickAgain;
        // It is 0 if the press must be lost.
        uint32_t message; // of the last press
    } cases[] = {
        {"nothing changes", [&](HWND, HWND) { click(); }, WM_BUTTON1DBLCLK},
        {"the window moves",
         [&](HWND window, HWND) { WinSetWindowPos(window, 0, 5, 5, 0, 0, SWP_MOVE), click(); },
         WM_BUTTON1DBLCLK},
        {"a message opens", [&](HWND, HWND) { makeFrame(HWND_DESKTOP), click(); }, WM_BUTTON1DOWN},
        {"another page opens",
         [&](HWND window, HWND page) { WinDestroyWindow(page), makeFrame(window), click(); }, WM_BUTTON1DOWN},
        {"the window closes", [&](HWND window, HWND) { WinDestroyWindow(window), click(); }, 0},
        {"it closes late", [&](HWND window, HWND) { click(), WinDestroyWindow(window); }, 0},
        {"it is hidden", [&](HWND window, HWND) { WinShowWindow(window, false), click(); }, 0},
        {"a third click", [&](HWND window, HWND) { WinDestroyWindow(window), click(), Pump(), click(); },
         WM_BUTTON1DOWN},
        {"the next message opens",
         [&](HWND window, HWND) { WinDestroyWindow(window), makeFrame(HWND_DESKTOP), click(); },
         WM_BUTTON1DOWN},
        {"a message opens, and the window closes late",
         [&](HWND window, HWND) { makeFrame(HWND_DESKTOP), click(), WinDestroyWindow(window); },
         WM_BUTTON1DOWN},
        // The user has seen what is below the window before the second click.
        {"the window has closed long ago",
         [&](HWND window, HWND) { WinDestroyWindow(window), clock.Wait(400), click(); }, WM_BUTTON1DOWN},
        {"a key closes it",
         [&](HWND window, HWND) { WinDestroyWindow(window), KeyChanged(VK_F4, 0, true, false), click(); },
         WM_BUTTON1DOWN},
    };
    for (const auto& [name, clickAgain, message] : cases) {
        // All three windows cover the pointer at (20, 9). The first click hits `page`, and once
        // `window` is gone, a second click would hit `below`. Windows that remain from earlier
        // cases do not matter, because new ones open on top of them.
        const HWND below = makeFrame(HWND_DESKTOP), window = makeFrame(HWND_DESKTOP),
                   page = makeFrame(window);
        PointerMoved(300, 300); // so that the next click is no double click
        PointerMoved(20, 470);
        Pump();
        click();
        Pump();
        clickAgain(window, page);
        // The fate of the press is decided here, when it is taken. So a window that closes after
        // the second click still makes that click disappear.
        EXPECT_EQ(Peek(0, WM_BUTTON1DOWN, WM_BUTTON1DBLCLK, PM_REMOVE), message) << name;
        WinDestroyWindow(below);
    }
    platform::SetClock(nullptr);
}

TEST_F(Queues, SendAClickOnBubbleHelpThatHasGoneToWhatWasBelow) {
    // Unlike the frames above, this window has a class without CS_FRAME. It goes while the press
    // waits in the queue, and the press then belongs to `window_`, the next window at (20, 9).
    const HWND bubble = Make(0, 0, 50, 50);
    PointerMoved(20, 470);
    Pump();
    ButtonChanged(1, true), ButtonChanged(1, false);
    WinDestroyWindow(bubble);
    EXPECT_EQ(Peek(window_, WM_BUTTON1DOWN, WM_BUTTON1DOWN, PM_REMOVE), WM_BUTTON1DOWN);
}

TEST_F(Queues, BeginNoDragAfterALostPress) {
    WinRegisterClass("Frame", Answering, CS_FRAME, 0);
    const auto makeFrame = [] {
        return WinCreateWindow(HWND_DESKTOP, "Frame", "", WS_VISIBLE, 0, 0, 50, 50, 0, HWND_TOP, 0);
    };
    makeFrame();
    const HWND above = makeFrame();
    PointerMoved(20, 470);
    ButtonChanged(2, true), ButtonChanged(2, false);
    Pump();
    WinDestroyWindow(above);
    // This press is lost, as the second half of a double click whose window has closed.
    ButtonChanged(2, true), ButtonChanged(2, false);
    PointerMoved(40, 470);
    EXPECT_EQ(Peek(0, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE), WM_MOUSEMOVE);
    // The move by 20 pixels arrives as usual, but a press that no window got must not start a
    // drag.
    EXPECT_EQ(Peek(0, WM_BEGINDRAG, WM_BEGINDRAG, PM_REMOVE), WM_NULL);
}

TEST_F(Queues, BeginADragWhereTheButtonWasPressed) {
    Make(200, 0, 50, 50);
    Pump();
    for (const int button : {1, 2}) {
        // Counted from the bottom, the press is at (30, 40), because 479 - 439 = 40, and the move
        // ends at (225, 20), because 479 - 459 = 20.
        PointerMoved(30, 439);
        ButtonChanged(button, true);
        PointerMoved(225, 459); // the first move leads into the other window
        ButtonChanged(button, false);
        QMSG first = {}, message = {};
        // For button 1, `first` keeps the first match. For button 2, each match replaces it, so it
        // ends as the last one. Moves at (30, 40) are skipped, so a result with that place can
        // only be WM_BEGINDRAG.
        while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE))
            if (message.msg == WM_BEGINDRAG || (message.msg == WM_MOUSEMOVE && message.mp1 != Words(30, 40)))
                first = first.msg && button == 1 ? first : message;
        // The pointer is over the other window by now, but the window of the press still gets the
        // message.
        EXPECT_EQ(first.hwnd, window_);
        EXPECT_EQ(first.mp1, button == 1 ? Words(225, 20) : Words(30, 40));
    }
}

// Tools drag with a loop that takes only pointer moves. In this test, the user acts whenever the loop waits.
TEST_F(Queues, LetALoopOfTheProgramFollowThePointer) {
    constexpr int kMoves = 20, kMostLoops = 1000;
    static int moves;
    moves = 0;
    ButtonChanged(1, true);
    // Calls 1 to 20 move the pointer to x = 51 to 70, and call 21 releases the button, which ends
    // the loop below. If peeking never waited, nobody would move the pointer, and the loop would
    // run until `kMostLoops`.
    platform::SetWaitingObserver([] {
        if (moves++ < kMoves)
            PointerMoved(50 + moves, 470);
        else
            ButtonChanged(1, false);
    });
    int steps = 0, loops = 0;
    POINTL last, now;
    WinQueryPointerPos(&last);
    while (!Peek(0, WM_BUTTON1UP, WM_BUTTON1UP, PM_NOREMOVE) && loops < kMostLoops) {
        Peek(0, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE);
        WinQueryPointerPos(&now);
        // Two moves between two readings would count as one step. So 20 steps prove that the loop
        // saw each move separately.
        steps += !(now == last);
        last = now;
        loops++;
    }
    platform::SetWaitingObserver(nullptr);
    EXPECT_EQ(last.x, 70);
    EXPECT_EQ(steps, kMoves);
    EXPECT_LT(loops, kMostLoops) << "the loop burns the processor";
}

TEST_F(Queues, AnswerAcrossThreadsWhileTheyWait) {
    std::promise<HWND> made;
    std::promise<void> end;
    std::thread other([&] {
        HAB thread = WinInitialize();
        HMQ queue = WinCreateMsgQueue();
        made.set_value(Make(300, 0, 10, 10));
        for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
        WinDestroyMsgQueue(queue);
        // Keeps the thread from calling WinTerminate until the main thread has finished posting
        // WM_QUIT.
        end.get_future().wait();
        WinTerminate(thread);
    });
    HWND theirs = made.get_future().get();
    EXPECT_EQ(WinSendMsg(theirs, WM_USER, 21, 0), 42);
    EXPECT_EQ(WinSendMsg(theirs, WM_USER + 1, MPARAM(window_), 5), 10); // the other thread asks back
    EXPECT_TRUE(WinSetWindowPos(theirs, 0, 0, 0, 30, 30, SWP_SIZE));
    EXPECT_TRUE(WinDestroyWindow(theirs));
    EXPECT_EQ(WinSendMsg(theirs, WM_USER, 21, 0), 0);
    platform::Lock lock(platform::TheDesk().mutex);
    // `theirs` is destroyed and can no longer lead to its queue. The handle comes from the desk
    // instead, where the other thread's queue is the last.
    HMQ queue = platform::TheDesk().queues.back()->handle;
    lock.unlock();
    WinPostQueueMsg(queue, WM_QUIT, 0, 0);
    end.set_value();
    other.join();
}

// A program must release its own lock while it waits for an answer. Otherwise the two threads would wait for
// each other forever.
TEST_F(Queues, LetGoOfTheProgramsLockWhileWaiting) {
    static std::mutex core;
    // Tells whether this thread holds `core`. It is separate for each thread, because the wait
    // procedures also run on the other thread, which must not unlock a mutex that it does not
    // hold.
    static thread_local bool inside = false;
    WinSetWaitProcedures(
        [] {
            if (inside) core.unlock();
            // The result goes to the second procedure, which takes the lock again only if it was
            // held here.
            return int(std::exchange(inside, false));
        },
        [](int held) {
            if (held) core.lock();
            inside = held;
        });
    static std::atomic<int> answered;
    answered = 0;
    WinRegisterClass(
        "Locking",
        [](HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) -> MRESULT {
            if (message != WM_USER) return WinDefWindowProc(window, message, mp1, mp2);
            // The sender holds `core` when it calls WinSendMsg, so this line blocks until the
            // sender's wait has released it.
            std::lock_guard lock(core);
            return ++answered;
        },
        0, 0);
    std::promise<HWND> made;
    std::thread other([&] {
        HAB thread = WinInitialize();
        HMQ queue = WinCreateMsgQueue();
        made.set_value(WinCreateWindow(HWND_OBJECT, "Locking", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0));
        for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
        WinDestroyMsgQueue(queue);
        WinTerminate(thread);
    });
    HWND theirs = made.get_future().get();
    core.lock();
    inside = true;
    // The answer counts the handled messages, so a lost or repeated one would show as a wrong
    // number.
    for (int i = 1; i <= 200; i++) EXPECT_EQ(WinSendMsg(theirs, WM_USER, 0, 0), i);
    EXPECT_TRUE(inside);
    // The flag must change together with the mutex, or a later wait would unlock `core` a second
    // time.
    inside = false;
    core.unlock();
    WinPostQueueMsg(HMQ(WinQueryWindowULong(theirs, QWL_HMQ)), WM_QUIT, 0, 0);
    other.join();
    WinSetWaitProcedures(nullptr, nullptr);
}

} // namespace
