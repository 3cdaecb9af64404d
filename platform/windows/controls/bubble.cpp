/*
 * Shows a short text in a small window that is centered on the pointer and lies just above or
 * below an area of its owner. Show creates the window or reuses the existing one, then sets the
 * text, measures it and places the window, in this order because the size depends on text and
 * font. Both looks share one window procedure and differ only in their paint function.
 */
#include "platform/windows/controls/bubble.h"

#include "platform/windows/controls/look.h"
#include "platform/windows/desk.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/host/input.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

constexpr uint32_t kWindowId = 0x6668;
constexpr POINTL kMargin = {4, 2};
constexpr uint32_t kTextFlags = DT_CENTER | DT_VCENTER | DT_WORDBREAK;

void DrawEdge(HPS ps, int32_t color, const POINTL (&corners)[3]) {
    GpiSetColor(ps, color);
    GpiMove(ps, &corners[0]);
    GpiPolyLine(ps, 2, &corners[1]);
}

// The order of the edges matters where they meet: black replaces white in the top right corner,
// and gray then covers the ends of the white lines.
void PaintYellow(HWND window) {
    const HPS ps = WinBeginPaint(window);
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    const auto [left, bottom, right, top] = rect;
    WinFillRect(ps, &rect, CLR_YELLOW);
    WinDrawText(ps, -1, TextOf(window).c_str(), &rect, CLR_BLACK, CLR_YELLOW, kTextFlags);
    DrawEdge(ps, CLR_WHITE, {{left + 1, bottom}, {left + 1, top - 1}, {right - 1, top - 1}});
    DrawEdge(ps, CLR_BLACK, {{right - 1, top - 1}, {right - 1, bottom}, {left, bottom}});
    DrawEdge(ps, CLR_DARKGRAY, {{right - 2, top - 1}, {right - 2, bottom + 1}, {left + 1, bottom + 1}});
    WinEndPaint(ps);
}

void PaintLikeMenu(HWND window) {
    Painter on(window);
    on.Box(on.rect, SYSCLR_MENU, SYSCLR_FIELDBORDER, 1, 0);
    WinDrawText(on.ps, -1, TextOf(window).c_str(), &on.rect, SYSCLR_WINDOWTEXT, SYSCLR_MENU, kTextFlags);
}

// A click destroys the window without telling the Bubble object, whose handle then is stale. So
// IsShown and Hide check the handle with WinIsWindow.
template <void (*Paint)(HWND)>
MRESULT BubbleWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_PAINT)
        Paint(window);
    else if (message == WM_BUTTON1DOWN || message == WM_CLOSE)
        WinDestroyWindow(window);
    else
        return WinDefWindowProc(window, message, mp1, mp2);
    return true;
}

// Measures without drawing, in the window's own font, so the font must be set before. On a screen
// 640 wide, text wraps at 632, and an extent of 100 by 16 gives a window of 108 by 20.
POINTL SizeFor(HWND window, const std::string& text) {
    RECTL extent = {0, 0, std::min(1000, WinQuerySysValue(SV_CXSCREEN) - 2 * kMargin.x), 1000};
    const HPS ps = WinGetPS(window);
    WinDrawText(ps, -1, text.c_str(), &extent, 0, 0, DT_QUERYEXTENT | DT_WORDBREAK);
    WinReleasePS(ps);
    return {extent.xRight - extent.xLeft + 2 * kMargin.x, extent.yTop - extent.yBottom + 2 * kMargin.y};
}

// The right limit is applied last. With a screen width of 640 and a bubble width of 100, a pointer
// at 30 gives 4 instead of -20, and one at 620 gives 540 instead of 570.
int32_t LeftFor(int32_t width) {
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    const int32_t left = pointer.x - width / 2;
    return std::min(left < 1 ? kMargin.x : left, WinQuerySysValue(SV_CXSCREEN) - width);
}

bool KeyCameLast() {
    const Lock lock(TheDesk().mutex);
    return TheDesk().input.pointer == TheDesk().input.keyPlace;
}

} // namespace

void Bubble::Show(HWND owner, const RECTL& area, Side side, const std::string& text) {
    // While the pointer is still at keyPlace, no bubble appears, and an existing one goes away.
    if (KeyCameLast()) return Hide();
    if (!IsShown()) {
        const bool isYellow = look_ == Look::Yellow;
        const char* name = isYellow ? "Bubble" : "MenuBubble";
        WinRegisterClass(name, isYellow ? BubbleWindowProc<PaintYellow> : BubbleWindowProc<PaintLikeMenu>, 0,
                         0);
        window_ = WinCreateWindow(HWND_DESKTOP, name, "", 0, 0, 0, 0, 0, owner, HWND_TOP, kWindowId);
        if (!window_) return;
        char font[100];
        if (const int size = WinQueryPresParam(owner, PP_FONTNAMESIZE, font, sizeof font))
            WinSetPresParam(window_, PP_FONTNAMESIZE, font, size);
    }
    WinSetWindowText(window_, text.c_str());
    const POINTL size = SizeFor(window_, text);
    // Coordinates grow upwards. Below an area with yBottom 50, a bubble of height 20 starts at 29
    // and leaves row 49 free.
    POINTL corner = {0, side == Side::Below ? area.yBottom - 1 - size.y : area.yTop + 1};
    WinMapWindowPoints(owner, HWND_DESKTOP, &corner, 1);
    WinSetWindowPos(window_, HWND_TOP, LeftFor(size.x), corner.y, size.x, size.y,
                    SWP_SHOW | SWP_ZORDER | SWP_MOVE | SWP_SIZE);
    WinInvalidateRect(window_, nullptr, false);
    const Lock lock(TheDesk().mutex);
    TheDesk().input.untilKey = window_;
}

void Bubble::Hide() {
    // The handle is cleared first, so a repeated call does nothing.
    if (const HWND window = std::exchange(window_, 0); WinIsWindow(window)) WinDestroyWindow(window);
}

bool Bubble::IsShown() const { return window_ && WinIsWindow(window_); }

} // namespace platform
