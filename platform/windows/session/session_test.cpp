// The test program owns the screen. The guests are processes that join it.
#include "platform/windows/session.h"

#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/processes/machine.h"
#include "platform/control/processes/test_process.h"
#include "platform/ipc/semaphores.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/dde.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/host/user.h"
#include "platform/windows/session/members.h"
#include "platform/windows/test_screen.h"
#include "platform/windows/window_list.h"

#include <cstring>
#include <fstream>
#include <random>
#include <thread>

using namespace platform;

namespace {

// Both the host and the guests use these messages. Each one runs in the process that owns the
// addressed window, so a test reads or changes a guest's variables by sending one to its frame.
enum : uint32_t {
    kHello = WM_USER, // from a guest to the host; mp1: the guest's frame
    // Sends this message on `mp1` times, back and forth between this window and `mp2`, or to random frames if
    // `mp2` is 0. Returns how often.
    kCountDown,
    kEmbed,     // mp1: a parent; returns the new child
    kLastInput, // returns the last character, or the position of the last click
    kDie,
    kTakeBlock, // mp1: the address of a shared block; returns its first byte
    // Does one round of the stress test, and posts the message for the next one.
    kWork,
    kRounds,  // returns the number of rounds so far
    kDisable, // mp1: the window to disable
    // Reserves `mp1` rows at the bottom of the work area. Returns where the work area began before.
    kReserve,
    kBackdrop, // creates a window like the desktop, and returns it
    // Greets the host, and then handles no message until the mutex kBusy is free.
    kBeBusy,
    kPlayHandled, // plays "handled", and then greets the host
    kReopen,      // mp1: a window to close, or 0; opens and activates another one, and returns it
    kOverhear,    // makes kLastInput return the characters of all input that this process is told about
};
constexpr char kClass[] = "Test";
constexpr char kBusy[] = "\\SEM32\\BUSY";
// The colours also serve as window ids: WM_PAINT fills a window with its id, and a guest finds the
// host by looking for the id kRed on the desktop.
constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;

constexpr char kGuestTitle[] = "Guest – Žába"; // not all in the code page
// AwaitGuest sets this to 0 and kHello fills it in, so it names the guest that greeted the host
// last.
HWND lastGuest = 0;
// Every process has its own copy of these. The test program reads those of a guest through
// kLastInput and kRounds.
MRESULT lastInput = 0, rounds = 0;
// Collects the topics of acknowledged conversations and the data of the answers, one after the
// other.
std::string ddeHeard;

HWND NewWindow(HWND parent, const char* text, uint32_t color, int x, int y, int size) {
    const HWND window = WinCreateWindow(parent, kClass, text, 0, x, y, size, size, 0, HWND_TOP, color);
    WinShowWindow(window, true);
    return window;
}

// The seed is the process number, so that the processes of the stress test choose different
// frames. The list is fetched anew on each call, because frames come and go while guests are
// killed.
HWND AnyFrame() {
    static std::minstd_rand random(CurrentProcess());
    const std::vector<HWND> frames = ChildWindows(HWND_DESKTOP);
    return frames[random() % frames.size()];
}

// The test has created the mutex as its owner, so the request blocks until the test releases it.
// The greeting must go out before that, because it tells the test that this thread is about to
// stop handling messages.
void BeBusy(HWND window) {
    HMTX mutex = 0;
    if (DosOpenMutexSem(kBusy, &mutex) != NO_ERROR) std::abort();
    WinPostMsg(WinWindowFromID(HWND_DESKTOP, kRed), kHello, window, 0);
    DosRequestMutexSem(mutex, SEM_INDEFINITE_WAIT);
    DosReleaseMutexSem(mutex);
    DosCloseMutexSem(mutex);
}

// The script line runs on a thread of its own, so that the window's thread returns to its message
// loop at once and can handle what the line waits for. The handle is captured by value because the
// thread outlives this call.
void PlayHandled(HWND window) {
    std::thread([=] {
        if (PlayLine("handled")) WinPostMsg(WinWindowFromID(HWND_DESKTOP, kRed), kHello, window, 0);
    }).detach();
}

void Overhear() {
    SetPacketHandler(kInputPacket, [](Packet& packet) {
        uint64_t before[8] = {};
        uint16_t character = 0;
        // A packet is read in order, so these eight values must be consumed to reach the character
        // behind them.
        for (uint64_t& value : before) packet.Read(value);
        // Each further character moves the earlier ones up by 8 bits, so that two blanks give
        // 0x2020. Input without a character leaves the result alone.
        if (packet.Read(character) && character) lastInput = lastInput << 8 | character;
    });
    // Drops what was heard before. Otherwise the second typist in a test would add its characters
    // to those of the first.
    lastInput = 0;
}

// One round touches shared memory, a mutex, DDE, focus, capture and nested messages, so that a
// kill at a random moment can interrupt any of them.
void Work(HWND window) {
    static HMTX mutex = 0;
    if (!mutex) DosOpenMutexSem("\\SEM32\\STRESS", &mutex);
    void* block = nullptr;
    PID other = 0;
    if (DosAllocSharedMem(&block, nullptr, 100'000) != NO_ERROR) std::abort();
    // A guest may be killed between this request and the release. The others get on with their
    // rounds only if the mutex does not stay locked then.
    DosRequestMutexSem(mutex, SEM_INDEFINITE_WAIT);
    std::memset(block, 7, 100'000);
    DosReleaseMutexSem(mutex);
    // The receiver returns 7, the byte written above, or 0 if it could not get the block. Any
    // other value means that it saw the wrong memory.
    if (const MRESULT first = WinSendMsg(AnyFrame(), kTakeBlock, WordOf(block), 0); first && first != 7)
        std::abort();
    // Asking for the process only checks that the frame still exists; the number itself is not
    // used.
    if (const HWND to = AnyFrame(); WinQueryWindowProcess(to, &other, nullptr))
        WinDdePostMsg(to, window, WM_DDE_POKE, MakeDdeBlock({}));
    DosFreeMem(block);
    // The frame may belong to another process, so the child is often embedded in a foreign window,
    // and then it takes the focus and the capture there.
    const HWND child = NewWindow(AnyFrame(), "", kBlue, 1, 1, 9);
    WinSetFocus(child);
    WinSetCapture(child);
    WinSendMsg(AnyFrame(), kCountDown, 4, 0);
    WinDestroyWindow(child);
    rounds++;
    // Posting the next round instead of looping lets the message loop handle messages of other
    // processes in between, such as kRounds.
    WinPostMsg(window, kWork, 0, 0);
}

// The window procedure of the host and of all guests. Its answers are what the tests compare, so a
// case that returns 0 looks the same as a message that nobody answered.
MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case kHello: return lastGuest = HWND(mp1);
    case kCountDown:
        // Each step passes its own window as the next partner, so the count goes back and forth.
        // With mp1 = 9 there are nine nested sends; the last one, with 0, returns 0, and each
        // level adds 1, which gives 9. An mp2 of 0 is passed on as 0, so every step chooses a new
        // random frame.
        return mp1 ? 1 + WinSendMsg(mp2 ? HWND(mp2) : AnyFrame(), message, mp1 - 1, mp2 ? window : 0) : 0;
    case kEmbed: return NewWindow(HWND(mp1), "Inside", kBlue, 10, 10, 50);
    case kBackdrop:
        return WinCreateWindow(HWND_DESKTOP, kClass, "", WS_VISIBLE | WS_BACKDROP, 0, 0, 400, 400, 0,
                               HWND_BOTTOM, kBlue);
    case kReopen: {
        // Closing comes first on purpose: for a moment this program has no such window, and
        // another program's window can become active.
        WinDestroyWindow(HWND(mp1));
        const HWND next = NewWindow(HWND_DESKTOP, "", kBlue, 150, 150, 200);
        return WinSetActiveWindow(next), next;
    }
    case kLastInput: return lastInput;
    case kDie: return raise(SIGKILL);
    case kBeBusy: return BeBusy(window), 0;
    case kPlayHandled: return PlayHandled(window), 0;
    case kOverhear: return Overhear(), 0;
    case kWork: return Work(window), 0;
    case kRounds: return rounds;
    // Takes the capture first, so that a test can check that both the capture and the disabling
    // end with this process.
    case kDisable: return WinSetCapture(window) && WinEnableWindow(HWND(mp1), false);
    case kReserve: {
        RECTL area;
        WinQueryDesktopWorkArea(&area);
        area.yBottom += int32_t(mp1);
        // Subtracting mp1 again gives the earlier edge. With 20 rows already reserved, an mp1 of
        // 30 sets the edge to 50 and returns 20. An mp1 of 0 changes nothing and only asks.
        return WinSetDesktopWorkArea(&area), area.yBottom - mp1;
    }
    case kTakeBlock: {
        // The address means nothing in this process until it has obtained the block. This fails if
        // the sender has died and the block has gone with it.
        if (DosGetSharedMem(AddressOf<void>(mp1)) != NO_ERROR) return 0;
        const char first = *AddressOf<char>(mp1);
        // The byte has been copied before, because the memory must not be read after it is freed.
        return DosFreeMem(AddressOf<void>(mp1)), first;
    }
    case WM_BUTTON1DOWN:
    // A second click soon after the first arrives as a double click, so both count. The position
    // is relative to the window, with x in the low word and y in the high word.
    case WM_BUTTON1DBLCLK: return WinSetFocus(window), lastInput = mp1;
    // Returning the character, which is not 0, also tells the sender that the key was used.
    case WM_CHAR: return lastInput = LowWord(mp2);
    // Opening the stream creates the file, whose existence later proves that this message arrived.
    case WM_SAVEAPPLICATION: return std::ofstream(*HostPath("C:\\SAVED")).good();
    case WM_DDE_INITIATE: return WinDdeRespond(HWND(mp1), window, "GUEST", AddressOf<DDEINIT>(mp2)->pszTopic);
    case WM_DDE_INITIATEACK: return ddeHeard += AddressOf<DDEINIT>(mp2)->pszTopic, 1;
    case WM_DDE_REQUEST:
        // The answer is the requested item with an exclamation mark, so "-1,0" comes back as
        // "-1,0!". This shows that the text crossed in both directions.
        WinDdePostMsg(HWND(mp1), window, WM_DDE_DATA,
                      MakeDdeBlock({.item = "", .data = ReadDdeBlock(AddressOf<void>(mp2))->item + "!"}));
        break;
    case WM_DDE_DATA: ddeHeard += ReadDdeBlock(AddressOf<void>(mp2))->data; break;
    case WM_PAINT: {
        RECTL rect;
        const HPS ps = WinBeginPaint(window, &rect);
        // Without RGB mode, the window id would be taken as an index into the colour table, and
        // not as a colour.
        GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
        WinFillRect(ps, &rect, int32_t(WinQueryWindowULong(window, QWL_ID)));
        return WinEndPaint(ps);
    }
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

// The main function of a guest. The greeting is posted last, so that the frame and its entry in
// the switch list exist when the host learns the handle. WM_QUIT ends the loop, and the process
// then returns 0.
const Role& guest = Role::Define("guest", [] {
    WinInitialize();
    WinCreateMsgQueue();
    WinRegisterClass(kClass, Procedure, CS_FRAME, 0);
    SWCNTRL entry;
    entry.hwnd = NewWindow(HWND_DESKTOP, TextShownAs(kGuestTitle).c_str(), kGreen, 150, 150, 200);
    WinAddSwitchEntry(&entry);
    WinPostMsg(WinWindowFromID(HWND_DESKTOP, kRed), kHello, entry.hwnd, 0);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    return 0;
});

// Each test starts with the red host at 0 to 199 and the green guest at 150 to 349 in both
// directions. They overlap from 150 to 199, so the pixel at (175, 175) shows which one is in
// front.
class Session : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        WinRegisterClass(kClass, Procedure, CS_FRAME, 0);
        // The host must exist before a guest starts, because the guest looks for it to send its
        // greeting.
        host = NewWindow(HWND_DESKTOP, "Host", kRed, 0, 0, 200);
        Join(&process, &frame);
    }
    void TearDown() override {
        // Some tests have already killed the guest. Then its window is gone, and there is nothing
        // to wait for.
        WinPostMsg(frame, WM_QUIT, 0, 0);
        if (WinIsWindow(frame)) Settle([&] { return !WinIsWindow(frame); });
        Role::Finish(process);
        WindowTest::TearDown();
    }

    static void Join(PID* id, HWND* window) {
        *id = guest.Start();
        // Clearing lastGuest after the start loses no greeting, because kHello is only handled
        // when this thread dispatches messages.
        AwaitGuest();
        *window = lastGuest;
    }
    static void AwaitGuest() {
        lastGuest = 0;
        // Tests lastGuest before getting another message; the other way round, it could wait
        // forever after the greeting.
        for (QMSG message; !lastGuest && WinGetMsg(&message);) WinDispatchMsg(&message);
    }
    // Handles messages until `reached` returns true and all processes are idle.
    void Settle(const std::function<bool()>& reached = [] { return true; }) {
        // The waiting happens on a second thread, because this one must keep handling messages, or
        // the other processes might never become idle. So `reached` is called outside the thread
        // of the windows.
        std::thread user([&] {
            while (!reached()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            EXPECT_TRUE(PlayLine("idle"));
            // Ends the loop below. It comes after the idle check, so everything that led to the
            // idle state has been dispatched.
            WinPostMsg(host, WM_QUIT, 0, 0);
        });
        for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
        user.join();
    }
    void Play(const std::string& line) { PlayLine(line), Settle(); }
    // Tests count rows from the bottom, and scripts from the top of the 480 rows. So Click(300,
    // 300) plays "click 1 300 179".
    void Click(int x, int y) { Play("click 1 " + std::to_string(x) + " " + std::to_string(479 - y)); }
    // Uses the same conversion as Click, and drops the top byte so that the result can be compared
    // with the colours.
    static uint32_t At(int x, int y) { return Pixel(x, 479 - y) & 0xFFFFFF; }

    HWND host = 0, frame = 0;
    PID process = 0;
};

TEST_F(Session, ForeignWindowsAreListedAskedAndPlaced) {
    char text[16];
    PID owner = 0;
    EXPECT_EQ(ChildWindows(HWND_DESKTOP), (std::vector{frame, host}));
    EXPECT_TRUE(WinQueryWindowProcess(frame, &owner, nullptr) && owner == process);
    EXPECT_STREQ((WinQueryClassName(frame, text, sizeof text), text), kClass);
    std::vector<SWENTRY> list;
    WinQuerySwitchList(&list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(ShownUtf8(list[0].swctl.szSwtitle), kGuestTitle);
    EXPECT_TRUE(WinSetWindowText(frame, "Renamed"));
    WinQuerySwitchList(&list);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0].swctl.szSwtitle, "Renamed");

    // The frame now reaches from 150 to 449 but lies behind the host, so (175, 175) is red and
    // (440, 440), outside the host, is green.
    EXPECT_TRUE(WinSetWindowPos(frame, HWND_BOTTOM, 0, 0, 300, 300, SWP_SIZE | SWP_ZORDER));
    Settle();
    EXPECT_EQ(std::pair(At(175, 175), At(440, 440)), std::pair(kRed, kGreen));
    WinSwitchToProgram(list[0].hswitch);
    Settle();
    EXPECT_EQ(std::pair(At(175, 175), WinQueryActiveWindow()), std::pair(kGreen, frame));

    EXPECT_EQ(WinSendMsg(frame, kCountDown, 9, host), 9);
    EXPECT_EQ(WinSendMsg(frame, WM_ADJUSTWINDOWPOS, 1, 0), 0); // an address does not cross
    EXPECT_FALSE(WinPostMsg(frame, WM_SETWINDOWPARAMS, 1, 0));
}

TEST_F(Session, TheWorkAreaIsSharedAndComesBackFromAKilledProcess) {
    PID second = 0;
    HWND other = 0;
    Join(&second, &other);
    EXPECT_EQ(WinSendMsg(frame, kReserve, 20, 0), 0);
    Settle();
    EXPECT_EQ(WinSendMsg(other, kReserve, 30, 0), 20);
    Settle();
    // A request for 0 rows reads the edge as the guest sees it: 20 + 30 = 50.
    EXPECT_EQ(WinSendMsg(frame, kReserve, 0, 0), 50);

    Role::Crash(second);
    Settle([&] { return !WinIsWindow(other); });
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    // Only the 30 rows of the killed process come back; the 20 rows of the living one stay
    // reserved.
    EXPECT_EQ(area, (RECTL{0, 20, 640, 480}));
    EXPECT_EQ(WinSendMsg(frame, kReserve, 0, 0), 20);
}

TEST_F(Session, ASystemModalWindowAndALockupStayOnTopAndHaveTheInput) {
    // Runs the same steps for both fields, by way of a pointer to the member.
    for (HWND Desk::*const field : {&Desk::modal, &Desk::lockup}) {
        const auto set = [field](HWND window) {
            // The lock covers both the change and its announcement, so no other change can come in
            // between.
            Lock lock(TheDesk().mutex);
            TheDesk().*field = window;
            ShareTurn();
        };
        WinSetActiveWindow(host);
        set(host);
        Settle();
        PID second = 0;
        HWND other = 0;
        // This guest joins after the field was set, so it must learn of the state while joining.
        Join(&second, &other);
        const HWND own =
            field == &Desk::lockup ? NewWindow(HWND_DESKTOP, "Own", kBlue, 150, 150, 200) : other;
        for (const HWND each : {other, frame, own}) {
            // Each of these windows lies over (175, 175) and tries to take the activation and the
            // capture, but the host must keep both.
            WinSetActiveWindow(each);
            WinSetCapture(each);
            Settle();
            EXPECT_EQ(std::pair(At(175, 175), WinQueryActiveWindow()), std::pair(kRed, host));
        }
        Play("text m");
        EXPECT_EQ(lastInput, 'm');
        Click(175, 177);
        EXPECT_EQ(lastInput, Words(175, 177));

        set(0);
        WinSetCapture(0);
        WinSetActiveWindow(other);
        Settle();
        EXPECT_EQ(std::pair(At(175, 175), WinQueryActiveWindow()), std::pair(kGreen, other));
        // In the first pass `own` is the window of the second guest, which goes with its process.
        if (own != other) WinDestroyWindow(own);
        Role::Crash(second);
        Settle([&] { return !WinIsWindow(other); });
    }
}

TEST_F(Session, AChildInsideAForeignWindowIsClippedGetsInputAndGoesWithIt) {
    const HWND parent = NewWindow(host, "", kRed, 20, 20, 40),
               inside = HWND(WinSendMsg(frame, kEmbed, parent, 0));
    Settle();
    // The parent covers 20 to 59 and the child starts 10 further in, at 30. Its 50 pixels would
    // reach 79, but the parent clips them after 59.
    EXPECT_EQ(std::tuple(At(29, 29), At(30, 30), At(59, 59), At(60, 60)),
              std::tuple(kRed, kBlue, kBlue, kRed));
    Click(35, 37);
    // The child starts at (30, 30), so a click at (35, 37) arrives as (5, 7).
    EXPECT_EQ(WinSendMsg(frame, kLastInput, 0, 0), Words(5, 7));
    EXPECT_EQ(std::pair(WinQueryFocus(), At(175, 175)), std::pair(inside, kRed));
    Play("text x");
    EXPECT_EQ(WinSendMsg(frame, kLastInput, 0, 0), 'x');
    Click(5, 5);
    Play("text y");
    EXPECT_EQ(lastInput, 'y');

    // The child grows while its parent is hidden and cannot draw then. When the parent appears,
    // the guest must paint the child anew, which then reaches from 30 to 129.
    WinShowWindow(parent, false);
    WinSetWindowPos(inside, 0, 0, 0, 100, 100, SWP_SIZE);
    WinSetWindowPos(parent, 0, 0, 0, 150, 150, SWP_SIZE | SWP_SHOW);
    Settle();
    EXPECT_EQ(At(125, 125), kBlue);
    WinDestroyWindow(parent);
    Settle();
    EXPECT_FALSE(WinIsWindow(inside));
    EXPECT_EQ(At(35, 35), kRed);
}

TEST_F(Session, AKilledProcessLeavesNothingInTheWay) {
    WinSendMsg(frame, kEmbed, host, 0);
    Click(300, 300);
    EXPECT_TRUE(WinSendMsg(frame, kDisable, host, 0));
    // The window stays disabled, because the other process has disabled it, too.
    WinEnableWindow(host, false), WinEnableWindow(host, true);
    EXPECT_EQ(std::pair(WinQueryCapture(), WinIsWindowEnabled(host)), std::pair(frame, false));
    EXPECT_EQ(WinSendMsg(frame, kDie, 0, 0), 0);
    Settle();
    EXPECT_EQ(ChildWindows(HWND_DESKTOP), std::vector{host});
    // The pixel at (20, 20) lay in the embedded child, which covered 10 to 59. It is red again
    // once the child has gone.
    EXPECT_EQ(std::tuple(WinQueryCapture(), WinIsWindowEnabled(host), WinQueryActiveWindow(), At(20, 20)),
              std::tuple(0u, true, host, kRed));
    EXPECT_EQ(WinSendMsg(frame, kRounds, 0, 0), 0);
}

TEST_F(Session, OnlyTheProgramThatTextIsTypedIntoGetsIt) {
    PID second = 0;
    HWND other = 0;
    Join(&second, &other);
    for (const HWND typist : {host, frame}) {
        WinSetActiveWindow(typist);
        Settle();
        WinSendMsg(other, kOverhear, 0, 0);
        Play("text x");
        EXPECT_EQ(WinSendMsg(typist, kLastInput, 0, 0), 'x');
        // The other program learns that a key went down and up, but gets a blank in place of the
        // letter each time.
        EXPECT_EQ(WinSendMsg(other, kLastInput, 0, 0), ' ' << 8 | ' '); // the key was pressed and released
    }
    Role::Crash(second);
    Settle([&] { return !WinIsWindow(other); });
}

// WM_CHAR asks whether the window has a use for the key, so it has a default answer. kLastInput has none.
TEST_F(Session, AQuestionToAStoppedProgramHasADefaultAnswerUntilTheProgramContinues) {
    const auto ask = [&](char character) { return WinSendMsg(frame, WM_CHAR, 0, character); };
    EXPECT_EQ(ask('a'), 'a');
    kill(pid_t(process), SIGSTOP);
    // The second question is asked only because the first one returned 0.
    EXPECT_FALSE(ask('b') || ask('c'));
    kill(pid_t(process), SIGCONT);
    // The first unanswered question still arrives when the program continues. The second does not,
    // or the last character would be 'c'.
    EXPECT_EQ(WinSendMsg(frame, kLastInput, 0, 0), 'b');
    EXPECT_EQ(ask('d'), 'd');
}

TEST_F(Session, WhatWasPressedForABusyProgramIsNotPassedOnToTheNextOne) {
    Click(20, 20);
    // The host handles no messages while these lines play, so it is the busy program here. The key
    // comes before the click on the guest and must stay with the host.
    for (const char* line : {"text a", "wait 1", "click 1 300 179"}) PlayLine(line);
    while (WinQueryActiveWindow() != frame) std::this_thread::yield();
    Settle();
    EXPECT_EQ(lastInput, 'a');

    // When the stopped program continues, its window is covered.
    kill(pid_t(process), SIGSTOP);
    for (const char* line : {"click 1 300 179", "text b", "wait 1", "click 1 20 459"}) PlayLine(line);
    // The host now covers the guest's whole window, so the place of the earlier click no longer
    // shows whom it was meant for.
    WinSetWindowPos(host, HWND_TOP, 0, 0, 400, 400, SWP_SIZE | SWP_ZORDER);
    while (lastInput != Words(20, 20)) Pump();
    kill(pid_t(process), SIGCONT);
    Settle();
    EXPECT_EQ(lastInput, Words(20, 20));
    EXPECT_EQ(WinSendMsg(frame, kLastInput, 0, 0), 'b');
}

TEST_F(Session, ALateKeyIsPassedOnOnlyAfterAClickInTheOtherProgram) {
    ManualClock clock;
    SetClock(&clock);
    Click(20, 20);
    kill(pid_t(process), SIGSTOP); // so that it takes the focus only after the key
    for (const char* line : {"click 1 300 179", "wait 1", "text x"}) PlayLine(line);
    kill(pid_t(process), SIGCONT);
    while (WinQueryActiveWindow() != frame) std::this_thread::yield();
    clock.Wait(60'000);
    Settle();
    EXPECT_EQ(lastInput, Words(20, 20));
    EXPECT_EQ(WinSendMsg(frame, kLastInput, 0, 0), 'x');

    // This time the focus changes by a call and not by a click, so the late key stays with the
    // host.
    WinSetActiveWindow(host);
    PlayLine("text y");
    WinSetActiveWindow(frame);
    clock.Wait(60'000);
    Settle();
    // The clock is a local variable, so it must be taken out of use before the test returns.
    SetClock(nullptr);
    EXPECT_EQ(lastInput, 'y');
}

TEST_F(Session, AProgramThatWasStoppedMeetsThoseThatHaveJoinedMeanwhile) {
    PID second = 0;
    HWND other = 0;
    kill(pid_t(process), SIGSTOP);
    Join(&second, &other);
    WinSetWindowPos(host, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER);
    const auto backdrop = HWND(WinSendMsg(other, kBackdrop, 0, 0));
    EXPECT_EQ(WinQueryWindow(HWND_DESKTOP, QW_BOTTOM), backdrop) << "it covers the stopped program";
    WinSetWindowPos(host, HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER);
    kill(pid_t(process), SIGCONT);
    Settle();
    // The message goes back and forth between the two guests, so each must have learned of the
    // other's window.
    EXPECT_EQ(WinSendMsg(other, kCountDown, 5, frame), 5);
    // Both windows are there, and the newer one is on top.
    Click(175, 177);
    // Both guests have their frames at (150, 150), so (175, 177) is (25, 27) in whichever is on
    // top.
    EXPECT_EQ(WinSendMsg(other, kLastInput, 0, 0), Words(25, 27));
    Role::Crash(second);
    Settle([&] { return !WinIsWindow(other); });
}

TEST_F(Session, ABusyProgramGetsTheKeysOfAWindowThatHasGoneUnlessTheUserIsElsewhere) {
    for (const bool isKilled : {false, true})
        for (const bool isElsewhere : {false, true}) {
            PID second = 0;
            HWND gone = isKilled ? 0 : NewWindow(HWND_DESKTOP, "", kBlue, 0, 0, 50);
            if (isKilled) Join(&second, &gone);
            WinSetActiveWindow(frame);
            Settle();
            HMTX mutex = 0;
            // The mutex is created as owned by this thread, so the guest blocks on it until the
            // release below.
            ASSERT_EQ(DosCreateMutexSem(kBusy, &mutex, 0, true), NO_ERROR);
            WinPostMsg(frame, kBeBusy, 0, 0);
            AwaitGuest();

            WinSetActiveWindow(gone);
            if (isKilled)
                Role::Crash(second);
            else
                WinSetWindowPos(gone, 0, 1, 1, 0, 0, SWP_MINIMIZE | SWP_MOVE);
            while (WinQueryActiveWindow()) Pump();
            if (isElsewhere) WinSetActiveWindow(host);
            Ask(ProcessOf(frame), Packet(kIdlePacket)); // all earlier packets have arrived now
            DosReleaseMutexSem(mutex);
            DosCloseMutexSem(mutex);
            Settle();
            EXPECT_EQ(WinQueryActiveWindow(), isElsewhere ? host : frame) << isKilled;
            if (!isKilled) WinDestroyWindow(gone);
        }
}

// When the first window closes, the window of another program below it becomes active for a moment.
TEST_F(Session, AWindowStaysInFrontThatAProgramOpensRightAfterClosingAnother) {
    PID second = 0;
    HWND other = 0, window = 0;
    Join(&second, &other);
    WinSetActiveWindow(frame);
    for (int i = 0; i < 50; i++) {
        // The first round passes 0, since there is no window to close yet. Many rounds are needed
        // because the result depends on timing.
        window = HWND(WinSendMsg(other, kReopen, window, 0));
        Settle();
        EXPECT_EQ(std::pair(WinQueryActiveWindow(), At(175, 175)), std::pair(window, kBlue)) << i;
    }
    Role::Crash(second);
    Settle([&] { return !WinIsWindow(other); });
}

TEST_F(Session, TheScriptOfAGuestCanWaitUntilEverythingIsHandled) {
    WinPostMsg(frame, kPlayHandled, 0, 0);
    AwaitGuest();
    EXPECT_EQ(lastGuest, frame);
}

TEST_F(Session, ADdeConversationCarriesItsBlocks) {
    ASSERT_TRUE(WinDdeInitiate(host, "", "Topic"));
    EXPECT_EQ(ddeHeard, "Topic");
    void* block = MakeDdeBlock({.item = "-1,0", .data = ""});
    EXPECT_TRUE(WinDdePostMsg(frame, host, WM_DDE_REQUEST, block));
    Settle();
    EXPECT_EQ(ddeHeard, "Topic-1,0!");
    // Posting has given the block away, so its address is no longer valid in this process.
    EXPECT_EQ(DosGetSharedMem(block), ERROR_INVALID_ADDRESS);
}

TEST_F(Session, ShutdownSavesAndQuitsButSparesAQueueThatCanceledIt) {
    WinShutdownSystem(); // just before the queue cancels it
    WinCancelShutdown(HMQ(WinQueryWindowULong(host, QWL_HMQ)), true);
    WinShutdownSystem();
    // The code 0 shows that the guest left its message loop normally, and was not killed.
    EXPECT_EQ(Role::Finish(process).codeResult, 0u);
    EXPECT_TRUE(FileExists("C:\\SAVED"));
    QMSG message;
    // The host's queue has canceled for good, so it must not find a WM_QUIT.
    EXPECT_FALSE(WinPeekMsg(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
}

TEST_F(Session, AQuestionThatAShutdownHasEndedDoesNotDeclineIt) {
    for (const bool isAnswer : {false, true}) {
        WinShutdownSystem();
        // Taking WM_QUIT out of the queue makes the cancellation an answer to it. In the other
        // pass the message was never received, so the same call must not decline the shutdown.
        for (QMSG message; isAnswer && WinPeekMsg(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE);) {
        }
        WinCancelShutdown(HMQ(WinQueryWindowULong(host, QWL_HMQ)), false);
        EXPECT_EQ(StateOfShutdown() == ShutdownState::Declined, isAnswer);
    }
}

TEST_F(Session, DamagedPacketsDoNoHarm) {
    // The fixed seed produces the same packets in every run, so a failure can be repeated.
    std::minstd_rand random(1);
    // Mixes limits of signed and unsigned numbers with handles that exist, so that some packets
    // get past the first checks.
    const uint32_t values[] = {0, 1, 2, 3, 100, 0x7FFFFFFF, 0x80000000, ~0u, host, frame, host + 1};
    for (int i = 0; i < 3000; i++) {
        Packet packet(uint8_t(kWindowPacket + random() % (kDamagePacket - kWindowPacket + 1)));
        if (packet.kind == kSendPacket || packet.kind == kPostPacket || packet.kind == kInputPacket) continue;
        for (size_t count = random() % 15; count > 0; count--)
            packet.Write(values[random() % std::size(values)]);
        packet.Write("", "", "");
        SendPacket(ProcessOf(frame), packet);
    }
    // The guest must still be running and answering after all these packets.
    EXPECT_EQ(WinSendMsg(frame, kCountDown, 1, frame), 1);
}

// STRESS_KILLS=1000 makes it a long run.
TEST_F(Session, NobodyHangsAndNothingIsLeftWhenBusyProcessesAreKilled) {
    HMTX mutex = 0;
    // Must exist before the first kWork, because the guests only open it.
    ASSERT_EQ(DosCreateMutexSem("\\SEM32\\STRESS", &mutex, 0, false), NO_ERROR);
    std::pair<PID, HWND> guests[4];
    for (auto& [id, window] : guests) Join(&id, &window), WinPostMsg(window, kWork, 0, 0);
    std::minstd_rand random(CurrentProcess());
    for (int kills = getenv("STRESS_KILLS") ? atoi(getenv("STRESS_KILLS")) : 4; kills > 0; kills--) {
        // A reference, so that the new guest takes the place of the killed one in the array.
        auto& [id, window] = guests[random() % 4];
        kill(pid_t(id), SIGKILL);
        ASSERT_EQ(Role::Finish(id).codeTerminate, TC_KILLPROCESS);
        Join(&id, &window), WinPostMsg(window, kWork, 0, 0);
    }
    for (auto& [id, window] : guests)
        for (const MRESULT before = WinSendMsg(window, kRounds, 0, 0);
             WinSendMsg(window, kRounds, 0, 0) <= before;) {
            ASSERT_TRUE(WinIsWindow(window));
            Pump();
        }
    for (auto& [id, window] : guests) Role::Crash(id);
    DosCloseMutexSem(mutex);
    // The file of the process numbers stays, and so do the sockets of the host and the first guest.
    Settle([] { return std::distance(std::filesystem::directory_iterator(RunFolder()), {}) == 3; });
    Lock lock(TheDesk().mutex);
    EXPECT_EQ(TheDesk().windows.size(), 4u); // the screen, HWND_OBJECT, the host and the first guest
}

} // namespace
