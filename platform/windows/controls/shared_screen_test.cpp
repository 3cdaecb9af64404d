// Tests of what the controls of the processes on one screen share, such as atoms and icons.
#include "platform/control/files/shown_names.h"
#include "platform/control/processes/test_process.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/test_controls.h"
#include "platform/windows/host/user.h"
#include "platform/windows/pointer.h"

#include <thread>

using namespace platform;

namespace {

// The host gets kHello and kDropped; the guest gets the requests between them.
enum : uint32_t { kHello = WM_USER, kAddAtom, kCopy, kBecomeModal, kDropped };
constexpr uint32_t kHostId = 77, kIconColor = 0x123456;

// Each process has its own copy of these variables. In the test process, guestClient is set by
// kHello, and clicks counts the presses on that process's own windows.
HWND guestClient = 0;
int clicks = 0;

// Serves the windows of both processes. WM_BUTTON1DOWN returns the new count, so a test reads the
// guest's count by sending one, which is counted too.
MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case kHello: return guestClient = HWND(mp1);
    case kAddAtom: return WinAddAtom("Shared");
    case kCopy: return PutClipboardText(TextShownAs("Žluť"));
    case kBecomeModal: return WinSetSysModalWindow(WinQueryWindow(window, QW_PARENT));
    case WM_BUTTON1DOWN: return ++clicks;
    case DM_DRAGOVER: return Words(DOR_DROP, DO_COPY);
    case DM_DROP:
        WinPostMsg(WinWindowFromID(HWND_DESKTOP, kHostId), kDropped, 0, 0);
        DrgDeleteDraginfoStrHandles(AddressOf<DRAGINFO>(mp1));
        return DrgFreeDraginfo(AddressOf<DRAGINFO>(mp1));
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

// The body runs in the new process. It tells host the handle of its client window only after the
// frame, the icon and the client exist, and then handles messages.
const Role& guest = Role::Define("framed", [] {
    WinInitialize();
    WinCreateMsgQueue();
    WinRegisterClass("Shared", Procedure, 0, 0);
    const HWND frame =
        WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 300, 300, 99, 99, 0, HWND_TOP, 0);
    const std::vector<uint32_t> pixels(16 * 16, 0xFF000000 | kIconColor);
    WinSendMsg(frame, WM_SETICON, WinCreatePointer(pixels.data(), 16, 16, 0, 0), 0);
    const HWND client = WinCreateWindow(frame, "Shared", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    WinPostMsg(WinWindowFromID(HWND_DESKTOP, kHostId), kHello, client, 0);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    return 0;
});

class SharedScreen : public WindowTest {
protected:
    // Plays a line of a script, and handles messages until all processes are idle.
    void Play(const char* line) {
        // The script needs a thread of its own, because this thread must handle messages while the
        // input is played. WM_QUIT then ends the loop below.
        std::thread user([&] {
            EXPECT_TRUE(PlayLine(line) && PlayLine("idle"));
            WinPostMsg(host, WM_QUIT, 0, 0);
        });
        for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
        user.join();
    }
    // Starts another process on the same screen. Returns its frame.
    HWND Invite(PID* process) {
        WinRegisterClass("Shared", Procedure, 0, 0);
        // The host window must exist before the guest starts, because the guest looks it up by
        // kHostId to post kHello.
        host = WinCreateWindow(HWND_DESKTOP, "Shared", "", WS_VISIBLE, 0, 0, 200, 200, 0, HWND_TOP, kHostId);
        // A guestClient left over from an earlier test would end the loop below before the new
        // guest has answered.
        guestClient = 0, clicks = 0;
        *process = guest.Start();
        for (QMSG message; !guestClient && WinGetMsg(&message);) WinDispatchMsg(&message);
        return WinQueryWindow(guestClient, QW_PARENT);
    }
    HWND host = 0;
};

// The frame of another program may be the window in which the user unlocks the screen.
TEST_F(SharedScreen, ADialogDisablesAnotherProgramsFrameOnlyAroundItsOwnDocument) {
    PID process = 0;
    const HWND frame = Invite(&process);
    const HWND document = WinCreateWindow(guestClient, "Shared", "", WS_VISIBLE, 0, 0, 9, 9, 0, HWND_TOP, 0);
    // With frame as the owner, the guest's frame must stay enabled. With document, a window of
    // this process inside the guest's client, the frame must be disabled while the question is
    // shown and enabled again afterward.
    for (const HWND owner : {frame, document}) {
        bool isEnabled = false;
        // WinMessageBox returns only after an answer, so another thread looks at the frame and
        // then presses Esc, which must count as No.
        std::thread user([&] {
            EXPECT_TRUE(PlayLine("idle"));
            isEnabled = WinIsWindowEnabled(frame);
            EXPECT_TRUE(PlayLine("key Esc"));
        });
        EXPECT_EQ(WinMessageBox(HWND_DESKTOP, owner, "Sure?", "Title", 1, MB_YESNO), uint32_t(MBID_NO));
        user.join();
        EXPECT_EQ(isEnabled, owner == frame);
        Play("idle");
        EXPECT_TRUE(WinIsWindowEnabled(frame));
    }
    Role::Crash(process);
}

TEST_F(SharedScreen, AtomsIconsCopiedTextsAndSystemModalityCross) {
    PID process = 0;
    const HWND frame = Invite(&process);

    // If each process numbered its atoms alone, "Own" here and "Shared" there could get the same
    // number.
    const ATOM own = WinAddAtom("Own"), shared = ATOM(WinSendMsg(guestClient, kAddAtom, 0, 0));
    EXPECT_TRUE(shared && shared != own);
    EXPECT_EQ(WinFindAtom("Shared"), shared);
    EXPECT_TRUE(WinSendMsg(guestClient, kCopy, 0, 0));
    EXPECT_EQ(ShownUtf8(ClipboardText()), "Žluť");

    Play("idle");
    const HPS ps = WinGetPS(host);
    const auto icon = HPOINTER(WinSendMsg(frame, WM_QUERYICON, 0, 0));
    EXPECT_TRUE(WinDrawPointer(ps, 0, 0, icon));
    WinReleasePS(ps);
    // Rows are counted from the top here. Row 475 of 480 is the fifth from the bottom, so it lies
    // within the 16 by 16 icon at the lower left corner of host. The mask drops the top byte.
    EXPECT_EQ(Pixel(5, 475) & 0xFFFFFF, kIconColor);

    EXPECT_TRUE(WinSendMsg(guestClient, kBecomeModal, 0, 0));
    // This point lies inside host, yet host must not count the click while the guest's frame is
    // system modal.
    Play("click 1 50 400");
    EXPECT_EQ(std::pair(WinQuerySysModalWindow(), clicks), std::pair(frame, 0));
    // The handle of a destroyed window is given as the place in the order. The call must succeed
    // and still leave host directly behind the modal frame.
    const HWND gone = WinCreateWindow(HWND_DESKTOP, "Shared", "", 0, 0, 0, 9, 9, 0, HWND_TOP, 0);
    WinDestroyWindow(gone);
    EXPECT_TRUE(WinSetWindowPos(host, gone, 0, 0, 0, 0, SWP_ZORDER));
    EXPECT_EQ(WinQueryWindow(host, QW_PREV), frame);
    Role::Crash(process);
    Play("idle");
    EXPECT_FALSE(WinDestroyPointer(icon)); // deleted with the window
    Play("click 1 150 400");
    EXPECT_EQ(std::pair(WinQuerySysModalWindow(), clicks), std::pair(0u, 1));
}

TEST_F(SharedScreen, ADoubleClickThatClosesAWindowPressesNothingInAnotherProgram) {
    PID process = 0;
    Invite(&process);
    WinSetWindowPos(guestClient, 0, 0, 0, 99, 99, SWP_SIZE | SWP_SHOW);
    // Covers the guest's frame exactly, so the second click falls on the guest's place once this
    // window is gone.
    const HWND message =
        WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 300, 300, 99, 99, 0, HWND_TOP, 0);
    Play("idle");
    ManualClock clock;
    SetClock(&clock);
    const auto click = [] { ButtonChanged(1, true), ButtonChanged(1, false); };
    PointerMoved(350, 130);
    click();
    Pump();
    WinDestroyWindow(message);
    click();
    SetClock(nullptr);
    Play("idle");
    EXPECT_EQ(WinSendMsg(guestClient, WM_BUTTON1DOWN, 0, 0), 1); // the first one
    click();
    Play("idle");
    // The message sent above made the count 1, the click made it 2, and this message makes it 3.
    EXPECT_EQ(WinSendMsg(guestClient, WM_BUTTON1DOWN, 0, 0), 3);
    Role::Crash(process);
}

// The program is stopped for longer than the drag waits for its answer.
TEST_F(SharedScreen, ABusyProgramGetsWhatWasDroppedOnItWhenItResponds) {
    PID process = 0;
    Invite(&process);
    WinSetWindowPos(guestClient, 0, 0, 0, 99, 99, SWP_SIZE | SWP_SHOW);
    Play("idle");
    PointerMoved(20, 460);
    ButtonChanged(2, true);
    Pump();
    // The guest is stopped before the button is released, so it cannot answer the drag. DrgDrag
    // must still return guestClient as the target.
    kill(pid_t(process), SIGSTOP);
    PointerMoved(350, 130);
    ButtonChanged(2, false);
    EXPECT_EQ(DrgDrag(host, DrgAllocDraginfo(1), nullptr), guestClient);
    kill(pid_t(process), SIGCONT);
    // Starts empty because the loop reads msg before the first message has arrived.
    QMSG message = {};
    while (message.msg != kDropped && WinGetMsg(&message)) WinDispatchMsg(&message);
    EXPECT_EQ(message.msg, kDropped);
    Role::Crash(process);
}

} // namespace
