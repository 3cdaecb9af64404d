// A window covers the locked screen. It belongs to the process that created the screen, so that the screen
// remains locked when another process ends. All other windows stay below it and get no input; see ModalFor.
#include "platform/windows/controls/dialogs/lockup.h"

#include "platform/control/files/redirector.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"

#include <cstring>
#include <thread>
#include <utility>

namespace platform {

namespace {

// kTitle becomes the title of the host's window, which must not reveal the name of a document.
constexpr char kClass[] = "#Lockup", kTitle[] = "Vellixa";

void SetLockup(HWND cover) {
    Lock lock(TheDesk().mutex);
    TheDesk().lockup = cover;
    ShareTurn();
    TitleChanged();
}

// Unlocks the screen and destroys its cover. While the screen is locked, no other window can become active,
// so the lockup ends first.
bool Uncover(HWND cover) { return SetLockup(0), WinDestroyWindow(cover); }

class UnlockDialog : public DialogWindow {
public:
    bool Open(HWND cover) {
        return WinLoadDlg(cover, 0, Procedure, PlatformModule(), kDialogUnlock, this) != 0;
    }
    void Begin() const { Item(kPassword).Focus(); }

private:
    enum : uint32_t { kPassword = 101, kMessage };
    static constexpr uint32_t kTimer = 1, kAfterWrongPassword = 3000;

    void Init() override { LiveWithWindow(); }

    // After a wrong password, the next one is not checked for 3 seconds, but it can already be typed.
    void OK() override {
        if (waits_) {
            isAsked_ = true;
            return Item(kMessage).SetText(SystemText(kTextOneMoment));
        }
        if (IsRight(Item(kPassword).Text())) return void(Uncover(WinQueryWindow(Window(), QW_PARENT)));
        Item(kMessage).SetText(SystemText(kTextWrongPassword));
        Item(kPassword).SetText("");
        Item(kPassword).Focus(); // a click has given the focus to the button
        waits_ = true;
        WinStartTimer(Window(), kTimer, kAfterWrongPassword);
    }
    void TextChanged(uint32_t) override {
        if (std::exchange(isAsked_, false)) Item(kMessage).SetText(SystemText(kTextWrongPassword));
    }
    void Cancel() override {}

    static bool IsRight(std::string password) {
        const bool isRight = FindRedirector()->IsPassword(password);
        explicit_bzero(password.data(), password.size());
        return isRight;
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message != WM_TIMER || mp1 != kTimer) return DialogWindow::Handle(message, mp1, mp2);
        WinStopTimer(Window(), kTimer);
        waits_ = false;
        if (std::exchange(isAsked_, false)) OK();
        return true;
    }

    bool waits_ = false, isAsked_ = false;
};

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
    // If no dialog on the cover asks for a password, a key or click ends the lockup.
    case WM_BUTTON2DOWN: return WinQueryWindow(cover, QW_TOP) || Uncover(cover);
    }
    return WinDefWindowProc(cover, message, mp1, mp2);
}

// Covers the screen with a window, whose messages the calling thread must then handle. Returns 0 if the
// window could not be created.
HWND Cover() {
    WinRegisterClass(kClass, CoverProc, 0, 0);
    const HWND cover =
        WinCreateWindow(HWND_DESKTOP, kClass, kTitle, WS_CLIPCHILDREN, 0, 0, 0, 0, 0, HWND_TOP, 0);
    if (!cover) return 0;
    const auto dialog = std::make_shared<UnlockDialog>();
    const bool isLocked = LockupNeedsPassword() && dialog->Open(cover);
    CoverScreen(cover);
    SetLockup(cover);
    isLocked ? dialog->Begin() : void(WinSetFocus(cover));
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
