// Demonstrates the platform's windows, scrolling, drawing and text. Use it by hand or with a script
// (PM_SCRIPT).
//
// F2 tints each area that is painted, every time in another color. F5 starts automatic scrolling. Esc ends
// the program. "windemo controls" shows menus, dialogs and controls. "windemo frame" shows them in a frame
// that floats on the screen. In both cases, the number of a code page may follow. "windemo dialog FILE" shows
// the dialog that a file describes.
#include "platform/control/text/code_page.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"
#include "tools/windemo/controls.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

namespace {

// The sheet is kLines * kLine = 8000 pixels high. Y counts upward from a window's lower edge, so
// what hangs from the upper edge is placed by subtracting from yTop.
constexpr int32_t kBar = 34, kTitle = 26, kLine = 20, kLines = 400;
constexpr int32_t kBarColor = 0xF0F0F0, kText = 0x202020, kAccent = 0x2F6FBA, kFaint = 0x909090;

bool tinting = false;
HWND mainWindow, page, field, status;

RECTL RectOf(HWND window) {
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    return rect;
}

// Paints the part of a window that needs painting. If `tinting` is on, covers this part with a new color each
// time.
template <class Draw> MRESULT Paint(HWND window, Draw draw) {
    RECTL part;
    HPS ps = WinBeginPaint(window, &part);
    // Switches the presentation space to RGB, because the drawing code passes colors as 0xRRGGBB
    // and not as indexes.
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    draw(ps, part);
    if (tinting) {
        // Each type of `Draw` gets its own instance of this template and thus its own counter, so
        // the window classes step through the five colors independently.
        static uint32_t tint = 0;
        constexpr int32_t tints[] = {0xE06060, 0x60B060, 0x6080E0, 0xD0A040, 0xB060C0};
        GpiSetColor(ps, tints[tint++ % 5]);
        GpiSetPattern(ps, PATSYM_HALFTONE);
        // `part` excludes its right and upper edges, but GpiBox includes both corners. A part from
        // 0 to 100 is therefore covered by a box from 0 to 99.
        POINTL corner = {part.xLeft, part.yBottom}, other = {part.xRight - 1, part.yTop - 1};
        GpiMove(ps, &corner);
        GpiBox(ps, DRO_FILL, &other);
    }
    WinEndPaint(ps);
    return 0;
}

void Say(const std::string& text) {
    WinSetWindowText(status, text.c_str());
    // StatusProc draws the window text, so a new text needs a repaint. This only marks the window;
    // the painting follows with WM_PAINT.
    WinInvalidateRect(status, nullptr, false);
}

// --- The page: a long sheet of lines that scrolls, with a note that lies on it -------------

int32_t top = 0; // how far the first line is above the window's upper edge

void ScrollTo(int32_t to) {
    RECTL rect = RectOf(page);
    // With a page 500 pixels high, `top` stays between 0 and 7500. If the page is higher than the
    // sheet, the inner max makes the upper bound 0, since std::clamp needs bounds in order.
    to = std::clamp(to, 0, std::max(0, kLines * kLine - rect.yTop));
    if (to == top) return;
    int32_t up = to - top;
    // Must precede the scrolling: WinUpdateWindow paints the uncovered strip at once, and DrawPage
    // reads `top` to find the lines in it.
    top = to;
    // A positive distance moves the content up, which matches a growing `top`. SW_SCROLLCHILDREN
    // takes the note along.
    WinScrollWindow(page, 0, up, nullptr, 0, SW_SCROLLCHILDREN | SW_INVALIDATERGN);
    WinUpdateWindow(page);
}

void DrawPage(HPS ps, const RECTL& part) {
    RECTL rect = RectOf(page);
    WinFillRect(ps, &part, 0xFFFFFF);
    int32_t first = (rect.yTop - part.yTop + top) / kLine, last = (rect.yTop - part.yBottom + top) / kLine;
    for (int32_t line = std::max(first, 0); line <= std::min(last, kLines - 1); line++) {
        int32_t y = rect.yTop + top - (line + 1) * kLine;
        char text[80];
        std::snprintf(text, sizeof text, "Line %d: the quick brown fox jumps over the lazy dog", line + 1);
        RECTL row = {44, y, rect.xRight, y + kLine};
        WinDrawText(ps, -1, text, &row, line % 10 ? kText : kAccent, 0, DT_VCENTER);
        // The stroke ends between 6 pixels above and 6 below the middle of its row, so it stays
        // within the 20 pixels of the row and can be repainted with that row alone.
        POINTL from = {12, y + kLine / 2}, to = {12 + line % 25, y + kLine / 2 + 6 - line % 13};
        GpiSetColor(ps, kAccent);
        GpiMove(ps, &from);
        GpiLine(ps, &to);
    }
}

// Lets the user drag a rubber band until the button is released.
void DragBand(POINTL from) {
    // With the capture, the page gets the button's release even if the pointer has left the
    // window. Without it, the loop below could miss the release.
    WinSetCapture(page);
    HPS ps = WinGetPS(page);
    GpiSetColor(ps, CLR_BLACK);
    // With this mix, drawing the same band twice restores the pixels. Each band on the screen must
    // therefore be drawn again, at the same place, before `at` changes or the function ends.
    GpiSetMix(ps, FM_NOTXORSRC);
    GpiSetPattern(ps, PATSYM_HALFTONE);
    POINTL at = from;
    auto band = [&] {
        // Sorts the corners, since the user may drag in any direction. The + 1 includes the far
        // pixel, because a rectangle excludes its right and upper edges; a click without movement
        // gives a band of 1 x 1.
        RECTL rect = {std::min(from.x, at.x), std::min(from.y, at.y), std::max(from.x, at.x) + 1,
                      std::max(from.y, at.y) + 1};
        WinDrawBorder(ps, &rect, 1, 1, 0, DB_AREAATTRS | DB_AREAMIXMODE);
    };
    band();
    // Takes just the button's release and mouse moves from the queue. Timer messages for the page
    // wait meanwhile, so automatic scrolling does not shift the page under the band.
    for (QMSG message; !WinPeekMsg(&message, page, WM_BUTTON1UP, WM_BUTTON1UP, PM_REMOVE);) {
        POINTL now;
        // Removes a waiting move so that moves do not pile up. Its content is not used, as the
        // position is queried directly.
        WinPeekMsg(&message, page, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE);
        WinQueryPointerPos(&now);
        // The pointer's position is in screen coordinates, while `from` is relative to the page.
        WinMapWindowPoints(HWND_DESKTOP, page, &now, 1);
        if (now == at) continue;
        // Erases the old band, which works only while `at` still has the old position.
        band();
        at = now;
        band();
    }
    band();
    WinReleasePS(ps);
    WinSetCapture(0);
    char text[80];
    std::snprintf(text, sizeof text, "Marked %d x %d pixels", abs(at.x - from.x), abs(at.y - from.y));
    Say(text);
}

MRESULT PageProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(window, DrawPage);
    case WM_BUTTON1DOWN: DragBand(PointOf(mp1)); return 1;
    // Any command other than SB_LINEUP scrolls down by one line.
    case WM_VSCROLL: ScrollTo(top + (HighWord(mp2) == SB_LINEUP ? -kLine : kLine)); return 1;
    // At the end of the sheet, ScrollTo clamps the target to the current `top` and returns without
    // scrolling, so later ticks have no effect.
    case WM_TIMER: ScrollTo(top + 4); return 0;
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

// --- Small parts ---------------------------------------------------------------------------

MRESULT NoteProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_PAINT)
        return Paint(window, [&](HPS ps, const RECTL&) {
            RECTL rect = RectOf(window);
            WinFillRect(ps, &rect, 0xFFF3B0);
            WinDrawBorder(ps, &rect, 1, 1, 0xC8B040, DB_STANDARD);
            WinInflateRect(&rect, -8, -6);
            WinDrawText(ps, -1,
                        "A note of its own, a child of the page. It moves along when the page scrolls.",
                        &rect, kText, 0, DT_WORDBREAK);
        });
    return WinDefWindowProc(window, message, mp1, mp2);
}

MRESULT StatusProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_PAINT)
        return Paint(window, [&](HPS ps, const RECTL&) {
            char text[200];
            WinQueryWindowText(window, text, sizeof text);
            RECTL rect = RectOf(window);
            // DT_ERASERECT fills the background with the text, so an earlier, longer text leaves
            // nothing behind.
            WinDrawText(ps, -1, text, &rect, kText, kBarColor, DT_VCENTER | DT_ERASERECT);
        });
    return WinDefWindowProc(window, message, mp1, mp2);
}

// The window procedure of a simple text field. Ctrl+C and Ctrl+V copy and paste its text.
MRESULT FieldProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // The text lives here and not in the window, so all windows of this class would share it.
    static std::string text;
    switch (message) {
    case WM_PAINT:
        return Paint(window, [&](HPS ps, const RECTL&) {
            RECTL rect = RectOf(window);
            bool focus = WinQueryFocus() == window;
            WinFillRect(ps, &rect, 0xFFFFFF);
            WinDrawBorder(ps, &rect, 1, 1, focus ? kAccent : kFaint, DB_STANDARD);
            WinInflateRect(&rect, -6, 0);
            const char* shown = text.empty() && !focus ? "Click and type" : text.c_str();
            WinDrawText(ps, -1, shown, &rect, text.empty() ? kFaint : kText, 0, DT_VCENTER);
            POINTL box[TXTBOX_COUNT];
            GpiQueryTextBox(ps, int32_t(text.size()), text.c_str(), TXTBOX_COUNT, box);
            // TXTBOX_CONCAT is the point where a following string would start, so the caret stands
            // right after the text.
            int32_t caret = rect.xLeft + box[TXTBOX_CONCAT].x;
            RECTL line = {caret, rect.yBottom + 5, caret + 1, rect.yTop - 5};
            if (focus) WinFillRect(ps, &line, kText);
        });
    case WM_BUTTON1DOWN: WinSetFocus(window); return 1;
    // This message comes both when the field gains and when it loses the focus. Border, caret and
    // hint depend on the focus, so both cases need a repaint.
    case WM_SETFOCUS: WinInvalidateRect(window, nullptr, false); return 0;
    case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_TEXT)); return 1;
    case WM_CHAR: {
        uint16_t flags = LowWord(mp1), character = LowWord(mp2), key = HighWord(mp2);
        // A key sends a message when it goes down and another when it goes up. Without this line,
        // the release would be handled as a second key press.
        if (flags & KC_KEYUP) return 1;
        if (key == VK_BACKSPACE)
            text.resize(text.size() - std::min<size_t>(text.size(), 1));
        else if (flags & KC_CTRL && character == 'v')
            text += platform::HostText();
        else if (flags & KC_CTRL && character == 'c')
            platform::SetHostUtf8(platform::ToUtf8(text));
        else if (flags & KC_CHAR && character >= ' ') {
            // A double-byte character has its first byte in the low half: 0xA082 adds 0x82 and
            // then 0xA0.
            text += char(character);
            if (character > 0xFF) text += char(character >> 8);
        } else
            break;
        WinInvalidateRect(window, nullptr, false);
        return 1;
    }
    }
    // Keys that the field does not use, such as F2 and Esc, also get here. The default procedure
    // passes them to the owner, which is the main window.
    return WinDefWindowProc(window, message, mp1, mp2);
}

// --- Floating windows ----------------------------------------------------------------------

void DragWindow(HWND window, POINTL grip) {
    WinSetCapture(window);
    for (QMSG message; !WinPeekMsg(&message, window, WM_BUTTON1UP, WM_BUTTON1UP, PM_REMOVE);) {
        WinPeekMsg(&message, window, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE);
        POINTL at;
        WinQueryPointerPos(&at);
        // Keeps the gripped point under the pointer: with the grip at (30, 110) and the pointer at
        // (400, 300), the window moves to (370, 190). The zeros for the size are ignored, as only
        // SWP_MOVE is set.
        WinSetWindowPos(window, 0, at.x - grip.x, at.y - grip.y, 0, 0, SWP_MOVE);
    }
    WinSetCapture(0);
}

void DrawFloating(HWND window, HPS ps) {
    RECTL rect = RectOf(window);
    bool active = WinQueryActiveWindow() == window;
    WinFillRect(ps, &rect, 0xFAFAFA);
    RECTL title = {0, rect.yTop - kTitle, rect.xRight, rect.yTop};
    char text[100];
    WinQueryWindowText(window, text, sizeof text);
    WinFillRect(ps, &title, active ? kAccent : 0xB8C4D0);
    title.xLeft += 10;
    WinDrawText(ps, -1, text, &title, 0xFFFFFF, 0, DT_VCENTER);
    WinDrawBorder(ps, &rect, 1, 1, active ? kAccent : 0xB8C4D0, DB_STANDARD);

    for (int32_t i = 0; i < 12; i++) {
        // The lines fan out from (20, 20). Odd `i` end on the upper edge of a square of 60 pixels,
        // even ones on its right edge: 1 ends at (25, 80), 10 at (80, 74).
        POINTL from = {20, 20}, to = {20 + 60 * (i % 2 ? i : 11) / 11, 20 + 60 * (i % 2 ? 11 : i) / 11};
        GpiSetColor(ps, 0x306090 + i * 0x0A0600);
        GpiMove(ps, &from);
        GpiLine(ps, &to);
    }
    // The points are in the order in which a star is drawn without lifting the pen. As the edges
    // cross, POLYGON_ALTERNATE leaves the middle unfilled.
    POINTL star[5] = {{130, 84}, {148, 20}, {96, 60}, {164, 60}, {112, 20}};
    POLYGON polygon = {5, star};
    GpiSetColor(ps, 0xD08020);
    GpiPolygons(ps, 1, &polygon, POLYGON_BOUNDARY | POLYGON_ALTERNATE);
    POINTL corner = {184, 20}, other = {240, 84};
    GpiSetColor(ps, 0x50A070);
    GpiMove(ps, &corner);
    GpiBox(ps, DRO_OUTLINEFILL, &other);
    GpiSetPattern(ps, PATSYM_HALFTONE);
    GpiSetColor(ps, 0xFFFFFF);
    corner = {192, 28}, other = {232, 76};
    GpiMove(ps, &corner);
    GpiBox(ps, DRO_FILL, &other);
    GpiSetPattern(ps, PATSYM_SOLID);
}

MRESULT FloatingProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(window, [&](HPS ps, const RECTL&) { DrawFloating(window, ps); });
    // The colors of title and border show whether the window is active, so they are repainted at
    // each change.
    case WM_ACTIVATE: WinInvalidateRect(window, nullptr, false); return 0;
    case WM_BUTTON1DOWN: DragWindow(window, PointOf(mp1)); return 1;
    case WM_CLOSE: WinDestroyWindow(window); return 0;
    // Lets the main window's keys work while a floating window is active.
    case WM_CHAR: return WinSendMsg(mainWindow, message, mp1, mp2);
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

// --- The main window -----------------------------------------------------------------------

void LayOut() {
    RECTL rect = RectOf(mainWindow);
    // For a main window of 800 x 600, the field gets y 571 and height 24 within the bar, which
    // covers 566 to 600. The page becomes 752 x 518, with a margin of 24 on each side.
    WinSetWindowPos(field, 0, 10, rect.yTop - kBar + 5, 260, kBar - 10, SWP_MOVE | SWP_SIZE);
    WinSetWindowPos(status, 0, 290, rect.yTop - kBar + 2, std::max(0, rect.xRight - 300), kBar - 4,
                    SWP_MOVE | SWP_SIZE);
    WinSetWindowPos(page, 0, 24, 24, std::max(0, rect.xRight - 48), std::max(0, rect.yTop - kBar - 48),
                    SWP_MOVE | SWP_SIZE);
}

MRESULT MainProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT:
        return Paint(window, [&](HPS ps, const RECTL&) {
            RECTL rect = RectOf(window), bar = {0, rect.yTop - kBar, rect.xRight, rect.yTop};
            WinFillRect(ps, &rect, 0xC8CED4);
            WinFillRect(ps, &bar, kBarColor);
        });
    case WM_SIZE:
        // While WinCreateWindow is still creating the main window, `mainWindow` is not set and the
        // children that LayOut moves do not exist.
        if (window == mainWindow) LayOut();
        return 0;
    case WM_CHAR: {
        uint16_t key = HighWord(mp2);
        if (LowWord(mp1) & KC_KEYUP) return 0;
        // WM_CLOSE then goes to the default procedure, which posts WM_QUIT and so ends the loop in
        // main.
        if (key == VK_ESC) WinPostMsg(window, WM_CLOSE, 0, 0);
        if (key == VK_F2) tinting = !tinting, Say(tinting ? "What is painted is tinted" : "No tint");
        if (key == VK_F5) WinStartTimer(page, 1, 16);
        if (key == VK_PAGEDOWN || key == VK_PAGEUP) ScrollTo(top + (key == VK_PAGEUP ? -400 : 400));
        return 1;
    }
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

} // namespace

int main(int argc, char** argv) {
    HAB thread = WinInitialize();
    HMQ queue = WinCreateMsgQueue();
    if (argc > 1) {
        int result = 0;
        // Without a file name, "dialog" falls through to ShowControls(false).
        if (argc > 2 && std::strcmp(argv[1], "dialog") == 0) {
            result = ShowDialogOf(argv[2]);
        } else {
            if (argc > 2) platform::SetCodePage(std::atoi(argv[2]));
            ShowControls(std::strcmp(argv[1], "frame") == 0);
        }
        WinDestroyMsgQueue(queue);
        WinTerminate(thread);
        return result;
    }
    // CS_SIZEREDRAW repaints the whole window on a new size, since the bar has to move with the
    // upper edge.
    WinRegisterClass("Main", MainProc, CS_FRAME | CS_SIZEREDRAW, 0);
    WinRegisterClass("Floating", FloatingProc, CS_FRAME, 0);
    WinRegisterClass("Page", PageProc, 0, 0);
    WinRegisterClass("Note", NoteProc, 0, 0);
    WinRegisterClass("Field", FieldProc, 0, 0);
    WinRegisterClass("Status", StatusProc, 0, 0);

    constexpr uint32_t style = WS_VISIBLE | WS_CLIPCHILDREN;
    mainWindow =
        WinCreateWindow(HWND_DESKTOP, "Main", "Windows", WS_CLIPCHILDREN, 0, 0, 0, 0, 0, HWND_TOP, 1);
    field = WinCreateWindow(mainWindow, "Field", "", style, 0, 0, 0, 0, mainWindow, HWND_TOP, 2);
    status =
        WinCreateWindow(mainWindow, "Status", "Drag the floating windows; mark on the page; turn the wheel",
                        style, 0, 0, 0, 0, mainWindow, HWND_TOP, 3);
    page = WinCreateWindow(mainWindow, "Page", "", style, 0, 0, 0, 0, mainWindow, HWND_TOP, 4);
    platform::SetMainWindow(mainWindow);
    LayOut();
    // The page was created with height 0, so LayOut must have run before this. With a height of
    // 518, the note covers y 328 to 438, which is 80 pixels below the upper edge.
    int32_t height = RectOf(page).yTop;
    WinCreateWindow(page, "Note", "", style, 460, height - 190, 220, 110, page, HWND_TOP, 5);
    WinShowWindow(mainWindow, true);
    for (int i = 0; i < 3; i++)
        WinCreateWindow(HWND_DESKTOP, "Floating",
                        i == 0   ? "One"
                        : i == 1 ? "Two"
                                 : "Three",
                        style, 120 + 90 * i, 260 - 70 * i, 262, 130, mainWindow, HWND_TOP, uint32_t(10 + i));
    WinSetActiveWindow(mainWindow);
    // The main window takes the keys but goes to the bottom, so that it does not cover the
    // floating windows.
    WinSetWindowPos(mainWindow, HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER);

    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}
