// The cover belongs to the process that made the screen, so it stays when any other one ends. Windows outside
// it get no input, and stay below it; see ModalFor.
#include "platform/windows/controls/dialogs/lockup.h"

#include "platform/control/files/redirector.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"

#include <cstring>
#include <thread>

namespace platform {

namespace {

constexpr char kClass[] = "#Lockup", kTitle[] = "Vellixa"; // not that of a document

constexpr char kLayout[] = R"(
dialog "Unlock" untitled bordered
  text 100 "The screen is locked."
  row
    text "~Password:"
    entry 101 "" password width 80 limit 14
  text 102 "" width 100
  buttons
    button 1 "Unlock" default
)";
constexpr uint32_t kPassword = 101, kMessage = 102, kUnlock = DID_OK;

constexpr uint32_t kTimer = 1, kAfterWrongPassword = 3000;

void SetLockup(HWND cover) {
    Lock lock(TheDesk().mutex);
    TheDesk().lockup = cover;
    ShareTurn();
    TitleChanged();
}

// The window that was used before can be active again only when the lockup is over.
bool Uncover(HWND cover) { return SetLockup(0), WinDestroyWindow(cover); }

void LetType(HWND dialog, bool isAllowed) {
    WinSetDlgItemText(dialog, kMessage, isAllowed ? "" : "The password is wrong.");
    WinSetDlgItemText(dialog, kPassword, "");
    for (const uint32_t id : {kPassword, kUnlock}) WinEnableControl(dialog, id, isAllowed);
    if (isAllowed) WinSetFocus(WinWindowFromID(dialog, kPassword));
}

bool PasswordIsRight(HWND dialog) {
    char password[100];
    WinQueryDlgItemText(dialog, kPassword, sizeof password, password);
    const bool isRight = FindRedirector()->IsPassword(password);
    explicit_bzero(password, sizeof password);
    return isRight;
}

MRESULT DialogProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_COMMAND:
        if (LowWord(mp1) != kUnlock || !WinIsWindowEnabled(WinWindowFromID(dialog, kUnlock))) return 0;
        if (PasswordIsRight(dialog)) return Uncover(WinQueryWindow(dialog, QW_PARENT));
        LetType(dialog, false);
        return WinStartTimer(dialog, kTimer, kAfterWrongPassword);
    case WM_TIMER:
        if (mp1 != kTimer) break;
        WinStopTimer(dialog, kTimer);
        LetType(dialog, true);
        return 0;
    case WM_CLOSE:
    case WM_QUIT: return 0;
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

// Also after the screen has got another size.
void CoverScreen(HWND cover) {
    const int32_t cx = WinQuerySysValue(SV_CXSCREEN), cy = WinQuerySysValue(SV_CYSCREEN);
    WinSetWindowPos(cover, HWND_TOP, 0, 0, cx, cy, SWP_SIZE | SWP_MOVE | SWP_ZORDER | SWP_SHOW);
    SWP place;
    if (const HWND dialog = WinQueryWindow(cover, QW_TOP); dialog && WinQueryWindowPos(dialog, &place))
        WinSetWindowPos(dialog, 0, (cx - place.cx) / 2, (cy - place.cy) / 2, 0, 0, SWP_MOVE | SWP_SHOW);
}

MRESULT CoverProc(HWND cover, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: {
        RECTL rect;
        const HPS ps = WinBeginPaint(cover, &rect);
        WinFillRect(ps, &rect, CLR_BLACK);
        return WinEndPaint(ps);
    }
    case WM_SYSVALUECHANGED: return CoverScreen(cover), 0;
    case WM_CHAR:
        if (LowWord(mp1) & KC_KEYUP) return 0;
        [[fallthrough]];
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON2DOWN: return WinQueryWindow(cover, QW_TOP) || Uncover(cover); // a password is asked for
    }
    return WinDefWindowProc(cover, message, mp1, mp2);
}

// On this thread, which made no other windows if the request came from another process.
HWND Cover() {
    WinRegisterClass(kClass, CoverProc, 0, 0);
    const HWND cover =
        WinCreateWindow(HWND_DESKTOP, kClass, kTitle, WS_CLIPCHILDREN, 0, 0, 0, 0, 0, HWND_TOP, 0);
    const HWND dialog =
        cover && LockupNeedsPassword() ? WinCreateDlg(cover, 0, DialogProc, kLayout, nullptr) : 0;
    if (!cover) return 0;
    CoverScreen(cover);
    SetLockup(cover);
    WinSetFocus(dialog ? WinWindowFromID(dialog, kPassword) : cover);
    return cover;
}

bool IsLocked() {
    Lock lock(TheDesk().mutex);
    return TheDesk().Find(TheDesk().lockup);
}

void CoverForAnotherProcess(const Packet& request) {
    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinCancelShutdown(queue, true);
    const HWND cover = Cover();
    Answer(request, Packet(kAnswerPacket, cover != 0));
    for (QMSG message; WinIsWindow(cover) && WinGetMsg(&message);) WinDispatchMsg(&message);
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}

const SessionHandler onLockup(kLockupPacket, [](Lock&, Packet& packet) {
    std::thread(CoverForAnotherProcess, std::move(packet)).detach();
});

} // namespace

bool LockupNeedsPassword() {
    Redirector* const service = FindRedirector();
    return service && service->HasPassword();
}

} // namespace platform

using namespace platform;

bool WinLockupSystem() {
    if (IsLocked()) return true;
    const uint32_t owner = ScreenOwner();
    if (!owner) return Cover();
    std::optional<Packet> answer = Ask(owner, Packet(kLockupPacket));
    bool isLocked = false;
    return answer && answer->Read(isLocked) && isLocked;
}
