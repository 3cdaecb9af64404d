// CLIPOS2, the clipboard viewer: a small window that shows the text or picture on the clipboard.
#include "platform/control/help.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr char kClass[] = "ClipboardViewer";
constexpr int kMenu = 1;
enum { kTextTitle = 1, kTextNothing };
// kEmptyCommand is a menu command, and kTextField is the window ID of the text field.
enum : uint32_t { kEmptyCommand = 100, kTextField };
constexpr int32_t kWidth = 400, kHeight = 260, kMargin = 8, kFromCorner = 40;

std::string Text(int id) { return platform::LoadText(platform::ProgramModule(), id); }

// Draws the bitmap at the top left of `room`. Reduces it if it does not fit.
void DrawBitmap(HPS ps, HBITMAP bitmap, const RECTL& room) {
    BITMAPINFOHEADER2 size = {};
    if (!GpiQueryBitmapInfoHeader(bitmap, &size)) return;
    // The limit of 1.0 keeps small bitmaps at their own size. In a room of 384 by 244, a bitmap of
    // 768 by 400 gets the scale 0.5 and becomes 384 by 200.
    const double scale = std::min(
        {1.0, double(room.xRight - room.xLeft) / size.cx, double(room.yTop - room.yBottom) / size.cy});
    // The first two points are the target and the last two the source. Coordinates grow upward, so
    // the height is subtracted from the top edge.
    const POINTL corners[] = {{room.xLeft, room.yTop - int32_t(size.cy * scale)},
                              {room.xLeft + int32_t(size.cx * scale), room.yTop},
                              {0, 0},
                              {size.cx, size.cy}};
    // The scale is not positive if the window is smaller than its margins. Nothing is drawn then.
    if (scale > 0) GpiWCBitBlt(ps, bitmap, 4, corners, ROP_SRCCOPY, 0);
}

MRESULT Paint(HWND client) {
    RECTL room;
    const HPS ps = WinBeginPaint(client, &room);
    WinFillRect(ps, &room, SYSCLR_DIALOGBACKGROUND);
    // Until here `room` was only the part to be repainted. The layout needs the whole window, or a
    // partial repaint would put the contents elsewhere.
    WinQueryWindowRect(client, &room);
    WinInflateRect(&room, -kMargin, -kMargin);
    // The handles belong to the clipboard, so all drawing with them happens before it is closed.
    // If it cannot be opened, only the background appears.
    if (WinOpenClipbrd()) {
        if (const auto bitmap = HBITMAP(WinQueryClipbrdData(CF_BITMAP)))
            DrawBitmap(ps, bitmap, room);
        else if (const auto metafile = HMF(WinQueryClipbrdData(CF_METAFILE)))
            GpiPlayMetaFile(ps, metafile, &room);
        else
            WinDrawText(ps, -1, Text(kTextNothing).c_str(), &room, SYSCLR_FAINTTEXT, 0,
                        DT_CENTER | DT_VCENTER | DT_WORDBREAK);
        WinCloseClipbrd();
    }
    return WinEndPaint(ps);
}

// Updates the window. A text is shown in a field that covers the whole window. Anything else is drawn by the
// function Paint.
void ShowContents(HWND client) {
    const HWND field = WinWindowFromID(client, kTextField);
    const std::string text = platform::ClipboardText();
    WinSetWindowText(field, text.c_str());
    // Without text the field is hidden, which uncovers what Paint draws.
    WinShowWindow(field, !text.empty());
    WinInvalidateRect(client, nullptr, false);
}

// Does not update the window itself. The change brings WM_DRAWCLIPBOARD, which calls ShowContents.
void EmptyClipboard() {
    if (!WinOpenClipbrd()) return;
    WinEmptyClipbrd();
    WinCloseClipbrd();
}

MRESULT ClientProc(HWND client, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_CREATE:
        // A result other than 0 stops the creation of the window, so a missing field makes main
        // return 1. The field starts hidden and without a size; ShowContents and WM_SIZE change
        // that.
        return !WinCreateWindow(client, WC_MLE, "", MLS_READONLY | MLS_WORDWRAP | MLS_VSCROLL, 0, 0, 0, 0,
                                client, HWND_TOP, kTextField);
    case WM_SIZE:
        return WinSetWindowPos(WinWindowFromID(client, kTextField), 0, 0, 0, LowWord(mp2), HighWord(mp2),
                               SWP_SIZE);
    case WM_SETFOCUS: // so that keys scroll the text
        if (LowWord(mp2)) WinSetFocus(WinWindowFromID(client, kTextField));
        return 0;
    case WM_PAINT: return Paint(client);
    case WM_DRAWCLIPBOARD: return ShowContents(client), 0;
    case WM_COMMAND:
        if (LowWord(mp1) == kEmptyCommand) EmptyClipboard();
        return 0;
    }
    return WinDefWindowProc(client, message, mp1, mp2);
}

void PlaceInCorner(HWND frame) {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    // The corner is the lower right one. In a work area from 0 to 800, the left edge is 800 - 400
    // - 40 = 360. If the area is too narrow, the window starts at its left edge.
    WinSetWindowPos(frame, HWND_TOP, std::max(area.xLeft, area.xRight - kWidth - kFromCorner),
                    area.yBottom + kFromCorner, kWidth, kHeight,
                    SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
}

} // namespace

int main(int count, char** arguments) {
    // Help is answered before the screen is needed, so it also works without a display.
    if (platform::AnswersHelp(count, arguments)) return 0;
    if (!platform::HasScreen()) return std::fputs("clipos2: there is no display\n", stderr), 1;
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    // There is one clipboard viewer at a time. If one is registered, this program only activates
    // it and ends.
    if (const HWND running = WinQueryClipbrdViewer()) return !WinSetActiveWindow(running);

    // CS_SIZEREDRAW repaints the whole window after a change of size, because the scale of a
    // bitmap and the centered text depend on it.
    WinRegisterClass(kClass, ClientProc, CS_SIZEREDRAW, 0);
    const uint32_t flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MENU | FCF_SIZEBORDER | FCF_MINBUTTON |
                           FCF_MAXBUTTON | FCF_TASKLIST | FCF_ICON;
    HWND client = 0;
    const HWND frame = WinCreateStdWindow(HWND_DESKTOP, 0, &flags, kClass, Text(kTextTitle).c_str(), 0,
                                          platform::ProgramModule(), kMenu, &client);
    if (!frame) return 1;
    WinSetClipbrdViewer(client);
    // What is already on the clipboard is loaded here, while the frame is still hidden.
    // PlaceInCorner then shows it.
    ShowContents(client);
    PlaceInCorner(frame);
    platform::SetMainWindow(frame);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    WinDestroyMsgQueue(queue);
    return 0;
}
