// The bubble: a small window beside the bar that describes the widget on which the pointer rests.
// The window's own text is what it shows.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/offscreen.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace traybar {

namespace {

constexpr char kClassName[] = "TrayDockBubble";
constexpr uint32_t kWindowId = 0x6668;
constexpr int32_t kRestTime = 750, kPostponement = 10'000;
constexpr int32_t kStill = 3; // a pointer that moves less from tick to tick is at rest
constexpr POINTL kMargin = {4, 2};

void PaintBubble(HWND window) {
    const HPS ps = WinBeginPaint(window);
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    WinFillRect(ps, &rect, kFieldColor);
    WinDrawBorder(ps, &rect, 1, 1, kBorderColor, DB_STANDARD);
    char text[256];
    WinQueryWindowText(window, text, sizeof text);
    WinDrawText(ps, -1, text, &rect, kTextColor, kFieldColor, DT_CENTER | DT_VCENTER);
    WinEndPaint(ps);
}

MRESULT BubbleWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_PAINT)
        PaintBubble(window);
    else if (message == WM_BUTTON1DOWN && TheBar)
        TheBar->DestroyBubble();
    else
        return WinDefWindowProc(window, message, mp1, mp2);
    return true;
}

POINTL BubbleSize(HWND window, const std::string& text) {
    RECTL extent = {0, 0, 1000, 1000};
    WinDrawText(WindowSpace(window), -1, text.c_str(), &extent, 0, 0, DT_QUERYEXTENT);
    return {extent.xRight - extent.xLeft + 2 * kMargin.x, extent.yTop - extent.yBottom + 2 * kMargin.y};
}

// Centered on the pointer, as far as the screen allows.
int32_t BubbleLeft(int32_t width) {
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    const int32_t left = pointer.x - width / 2;
    return std::min(left < 1 ? kMargin.x : left, WinQuerySysValue(SV_CXSCREEN) - width);
}

} // namespace

void StatusBar::WatchPointer(POINTL at, bool overBar) {
    const uint32_t now = WinGetCurrentTime();
    const POINTL before = std::exchange(lastPointer_, at);
    if (!overBar) DestroyBubble();
    if (!overBar || std::abs(at.x - before.x) >= kStill || std::abs(at.y - before.y) >= kStill)
        lastMoveTime_ = now;
    else if (pointerHasCome_ && TimeSince(lastMoveTime_, now) > kRestTime)
        if (StatusObject* widget = HitTest(objects_, at)) ShowBubble(widget);
}

void StatusBar::PostponeBubble() { lastMoveTime_ = WinGetCurrentTime() + kPostponement; }

void StatusBar::ShowBubble(StatusObject* widget) {
    if (menuActive_ || !options_.bubbleHelp || captureObject_ || dragObject_ || WinQuerySysModalWindow())
        return;
    const TextRef help = widget->HelpTextId();
    if (!help || (widget == bubbleObject_ && help == bubbleTextId_)) return;
    if (!hwndBubble_) {
        WinRegisterClass(kClassName, BubbleWindowProc, 0, 0);
        hwndBubble_ =
            WinCreateWindow(HWND_DESKTOP, kClassName, "", 0, 0, 0, 0, 0, hwnd_, HWND_TOP, kWindowId);
        if (!hwndBubble_) return;
        SetBarFont(hwndBubble_);
    }
    bubbleObject_ = widget;
    bubbleTextId_ = help;

    const std::string text = WithoutControls(LoadText(help));
    const POINTL size = BubbleSize(hwndBubble_, text);
    POINTL corner = {0, options_.position == kBarAtTop ? widget->rect.yBottom - 1 - size.y
                                                       : widget->rect.yTop + 1};
    WinMapWindowPoints(hwnd_, HWND_DESKTOP, &corner, 1);
    WinSetWindowText(hwndBubble_, text.c_str());
    WinSetWindowPos(hwndBubble_, HWND_TOP, BubbleLeft(size.x), corner.y, size.x, size.y,
                    SWP_SHOW | SWP_ZORDER | SWP_MOVE | SWP_SIZE);
    WinInvalidateRect(hwndBubble_, nullptr, false);
}

void StatusBar::DestroyBubble() {
    bubbleObject_ = nullptr;
    if (hwndBubble_) WinDestroyWindow(std::exchange(hwndBubble_, 0));
}

} // namespace traybar
