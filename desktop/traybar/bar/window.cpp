// The bar's window: its messages, timer and painting.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/base/trace.h"
#include "platform/control/clock.h"
#include "platform/control/processes/processes.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/timer.h"

#include <algorithm>
#include <utility>

namespace traybar {

namespace {

constexpr char kClassName[] = "TrayDock";
constexpr uint32_t kWindowId = 1365, kTimer = 1, kTickTime = 333;
constexpr uint32_t kSlideDelay = 5;
constexpr uint32_t WMU_COMPLAIN = WMU_DELETEBAR + 1; // shows the error message whose number is in mp1

void DrawDropBorder(HPS ps, const RECTL& rect) { WinDrawBorder(ps, &rect, 2, 2, kAccentColor, DB_STANDARD); }

void KillProcess(PID process) {
    const bool unasked = HasSwitch("KILLCONFIRMDISABLED") && HasSwitch("TDKILLCONFIRMDISABLED");
    if (process && (unasked || ConfirmBox(kTextConfirmKill))) DosKillProcess(DKP_PROCESS, process);
}

} // namespace

MRESULT StatusBar::StatusWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* bar = static_cast<StatusBar*>(WinQueryWindowPtr(window, 0));
    if (!bar) return WinDefWindowProc(window, message, mp1, mp2);
    MRESULT answer = true;
    // The outer guard keeps the bar in memory for CancelPress, even if the bar is deleted while it handles
    // the message.
    Guarded([&] {
        if (Guarded([&] { answer = bar->Handle(message, mp1, mp2); })) return;
        TracePrintf("SbarWndProc: Caught exception, msg %d mp1=%x, mp2=%x\n", int(message), unsigned(mp1),
                    unsigned(mp2));
        bar->CancelPress();
    });
    return answer;
}

MRESULT StatusBar::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    const HWND window = hwnd_;
    if (HandlePointer(message, PointOf(mp1), HighWord(mp2))) return true;
    switch (message) {
    case WM_PAINT: OnPaint(); return true;
    case WM_TIMER: Guarded([&] { OnTimer(); }); return true;
    case WM_SHOW: slideIn_ |= !mp1; return true;
    case WM_SYSVALUECHANGED: FollowScreen(); return true;
    case WM_ADJUSTWINDOWPOS:
        if (!(AddressOf<SWP>(mp1)->fl & SWP_ACTIVATE)) return 0;
        WinSetFocus(window);
        return AWP_ACTIVATE;
    case WM_FOCUSCHANGE:
        if (mp2) WinSetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER);
        return true;

    case WM_COMMAND: OnCommand(LowWord(mp1)); return true;
    case WM_MENUEND: OnMenuEnd(HWND(mp2)); break;
    case WM_SYSCOMMAND: return LowWord(mp1) != SC_CLOSE || WinPostMsg(window, WM_CLOSE, 0, 0);
    case WM_CLOSE: Enable(false); return true;

    case WM_BEGINDRAG: BeginDrag(PointOf(mp1)); return 0;
    case DM_DRAGOVER: return DragOver(AddressOf<DRAGINFO>(mp1), PointOf(mp2));
    case DM_DROP: Drop(AddressOf<DRAGINFO>(mp1), PointOf(mp2)); return 0;
    case DM_DRAGLEAVE: SetDropTarget(nullptr); return true;
    case DM_DISCARDOBJECT: RemoveObject(dragObject_); return 0;

    case WMU_COMPLAIN: ConfigMessage(TextId(mp1)); return std::erase(complaints_, TextId(mp1));
    case WMU_KILLPROCESS: KillProcess(PID(mp1)); return true;
    case WMU_DELETEBAR: WinDestroyWindow(window); return true;
    case WM_DESTROY:
        WinSetWindowPtr(window, 0, nullptr);
        End();
        break;
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

void StatusBar::CreateStatusWindow() {
    WinRegisterClass(kClassName, StatusWindowProc, 0, 1);
    RECTL parent;
    WinQueryWindowRect(hwndParent_, &parent);
    hwnd_ = WinCreateWindow(hwndParent_, kClassName, kClassName, WS_CLIPSIBLINGS, 0, 0, parent.xRight,
                            Height(), hwndParent_, HWND_TOP, kWindowId);
    if (!Assert(hwnd_, {"sbar", "StatusBar::CreateStatusWindow(HWND)"}, "hwnd")) return;
    SetBarFont(hwnd_);
    const int32_t background = kBarColor;
    WinSetPresParam(hwnd_, PP_BACKGROUNDCOLORINDEX, &background, sizeof background);
}

void StatusBar::AttachWindow() {
    WinSetWindowPtr(hwnd_, 0, this);
    SetTimer(true);
}

// Starts the timer: three times a second if `quick` is true or a widget needs it, otherwise at the beginning
// of each second.
void StatusBar::SetTimer(bool quick) {
    isTimerQuick_ = quick || std::ranges::any_of(objects_, [](const auto& each) { return each->IsLively(); });
    WinStartTimer(hwnd_, kTimer, isTimerQuick_ ? kTickTime : platform::UntilNextSecond());
}

// Posts a message that shows the error later, because the bar may be only half built or half saved now. If a
// message box opened at once, the bar would handle other requests in this state.
void StatusBar::Complain(TextId text) {
    if (std::ranges::count(complaints_, text)) return;
    if (WinPostMsg(hwnd_, WMU_COMPLAIN, text, 0)) complaints_.push_back(text);
}

void StatusBar::OnTimer() {
    if (saveDue_ && TimeSince(*saveDue_, WinGetCurrentTime()) > 0) WriteConfig();
    if (!IsEnabled()) return SetTimer(false);
    POINTL onScreen;
    WinQueryPointerPos(&onScreen);
    POINTL pointer = onScreen;
    WinMapWindowPoints(HWND_DESKTOP, hwnd_, &pointer, 1);
    RECTL rect;
    WinQueryWindowRect(hwnd_, &rect);
    const bool inside = WinPtInRect(&rect, &pointer);
    SetTimer(inside || !options_.displayAlways);

    if (!options_.displayAlways) {
        HideOrShow(inside);
        if (!inside) return;
    }
    WatchPointer(pointer, inside && WinWindowFromPoint(HWND_DESKTOP, &onScreen, true) == hwnd_);
    for (size_t i = 0; i < objects_.size(); i++) objects_[i]->Tick();
}

void StatusBar::HideOrShow(bool pointerInside) {
    const HWND capture = WinQueryCapture();
    const bool shows = WinIsWindowVisible(hwnd_);
    if (pointerInside) {
        // If a window such as a menu or the lockup window has captured the mouse, the bar stays behind that
        // window. But while the user drags something, the bar comes to the front.
        if (capture && !IsKeyDown(VK_BUTTON1) && !IsKeyDown(VK_BUTTON2)) return;
        if (!shows || !menuActive_) WinSetWindowPos(hwnd_, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW);
    } else if (shows && !menuActive_ && capture != hwnd_) {
        DestroyBubble();
        WinShowWindow(hwnd_, false);
    }
}

void StatusBar::OnPaint() {
    RECTL update;
    const HPS ps = WinBeginPaint(hwnd_, &update);
    RECTL whole;
    WinQueryWindowRect(hwnd_, &whole);
    platform::OffscreenBitmap picture;
    if (slideIn_ && HasSwitch("SCROLLUP")) picture = PictureFor(hwnd_, whole.xRight, whole.yTop);
    if (picture) {
        slideIn_ = false;
        Guarded([&] { Paint(picture.Space(), whole); });
        ScrollReveal(ps, whole, picture.Bitmap(),
                     options_.position == kBarAtTop ? kOpenDownward : kOpenUpward, kSlideDelay, 1);
    } else {
        Guarded([&] { Paint(ps, update); });
    }
    WinEndPaint(ps);
}

void StatusBar::Paint(HPS ps, const RECTL& update) {
    WinFillRect(ps, &update, kBarColor);
    PaintObjects(objects_, ps, update);
    if (dropTarget_) DrawDropBorder(ps, dropTarget_->rect);
}

} // namespace traybar
