// The cover that hides the screen until the user comes back. It takes keys and pointer whole, so the
// key that removes it reaches no program.
#include "platform/windows/desk.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"

using namespace platform;

namespace {

constexpr char kClass[] = "#Lockup";

void CoverScreen(HWND cover) {
    WinSetWindowPos(cover, HWND_TOP, 0, 0, WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN),
                    SWP_SIZE | SWP_MOVE | SWP_ZORDER | SWP_SHOW);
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
    case WM_CHAR: return !(LowWord(mp1) & KC_KEYUP) && WinDestroyWindow(cover);
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON2DOWN: return WinDestroyWindow(cover);
    }
    return WinDefWindowProc(cover, message, mp1, mp2);
}

} // namespace

bool WinLockupSystem() {
    WinRegisterClass(kClass, CoverProc, 0, 0);
    const HWND cover = WinCreateWindow(HWND_DESKTOP, kClass, "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    if (!cover) return false;
    CoverScreen(cover);
    Lock lock(TheDesk().mutex);
    TheDesk().keys = TheDesk().capture = cover;
    ShareTurn();
    return true;
}
