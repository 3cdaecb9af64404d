// The screen: its measures and colors, its sound, and how the host shows it.
//
// There is one screen. SDL shows it in a window of the host; without a display, or with
// PM_SCREEN=1024x768, it stays in memory. PM_SCALE=2 gives a unit 2 x 2 pixels; otherwise
// the host's display decides. PM_SCRIPT=FILE plays a script into the program, see script.h.
#pragma once

#include "platform/windows/types.h"

#include <cstdint>
#include <string>
#include <string_view>

enum SystemValue {
    SV_CXSCREEN = 1,
    SV_CYSCREEN,
    SV_CXBORDER,
    SV_CYBORDER,
    SV_CXSIZEBORDER,
    SV_CYSIZEBORDER,
    SV_CXICON,
    SV_CYICON,
    SV_DBLCLKTIME, // milliseconds
    SV_CXVSCROLL = 22,
    SV_CYHSCROLL = 23,
    SV_CXDROPBUTTON = 25, // the button that opens a list
    SV_CYTITLEBAR = 30,
};
VELX_API int32_t WinQuerySysValue(SystemValue which);

enum SystemColor : int32_t {
    SYSCLR_HILITEFOREGROUND = -33,
    SYSCLR_HILITEBACKGROUND = -32,
    SYSCLR_WINDOW = -34,
    SYSCLR_WINDOWTEXT = -35,
    SYSCLR_WINDOWFRAME = -36,
    SYSCLR_SCREEN = -37,
    SYSCLR_BUTTONDARK = -39,
    SYSCLR_BUTTONMIDDLE = -40,
    SYSCLR_BUTTONLIGHT = -41,
    // Of dialogs, controls and menus.
    SYSCLR_DIALOGBACKGROUND = -50,
    SYSCLR_DISABLEDTEXT = -51,
    SYSCLR_FAINTTEXT = -52, // shortcuts, titles of columns
    SYSCLR_FOCUS = -53,     // round what has the focus, and what is switched on
    SYSCLR_FIELDBORDER = -54,
    SYSCLR_BUTTON = -55,
    SYSCLR_BUTTONHOVER = -56, // under the pointer
    SYSCLR_BUTTONPRESSED = -57,
    SYSCLR_RESTINGSELECTION = -58, // in a list without the focus
    SYSCLR_LINE = -59,             // between parts
    SYSCLR_SCROLLTHUMB = -60,
    SYSCLR_MENU = -61,
    SYSCLR_TITLE = -62, // of the active frame
    SYSCLR_TITLETEXT = -63,
    SYSCLR_RESTINGTITLE = -64,
    SYSCLR_RESTINGTITLETEXT = -65,
    SYSCLR_CLOSEHOVER = -66,
    SYSCLR_ERROR = -67,
    SYSCLR_WARNING = -68,
    SYSCLR_ACCENTHOVER = -69, // of the default button
};
VELX_API int32_t WinQuerySysColor(int32_t color); // 0xRRGGBB

// The part of the screen that windows use when they fill it. Changing it sends WM_SYSVALUECHANGED to
// all windows on the screen. When a process ends, the space that it reserved is released.
VELX_API bool WinQueryDesktopWorkArea(RECTL* area);
VELX_API bool WinSetDesktopWorkArea(const RECTL* area);

enum Alarm { WA_WARNING, WA_NOTE, WA_ERROR };
VELX_API bool WinAlarm(Alarm kind);

namespace platform {

// The window that fills the screen from now on and gives the host's window its title and icon;
// without one the active frame gives them. The one before goes back to where it was. 0 for none.
// On the screen of another process a program has none, unless it says `alsoAsGuest`.
VELX_TYPE void SetMainWindow(HWND window, bool alsoAsGuest = false);
VELX_TYPE HWND MainWindow();

// These ask the host to change its window; WM_SYSVALUECHANGED tells when the screen has followed.
// They return false for a screen in memory, which keeps its size.
VELX_TYPE bool ResizeScreen(int32_t cx, int32_t cy);
VELX_TYPE bool SetFullScreen(bool on);

// Shows what was drawn without waiting for the painting to end: for a step of an animation.
VELX_TYPE void ShowScreenNow();

// Text shared with the other programs of the host.
VELX_TYPE void SetHostUtf8(const std::string& utf8);
VELX_TYPE std::string HostText();

// Begins to open the screen. The program can start meanwhile, until it needs a window there.
VELX_TYPE void PrepareScreen();

// Whether anybody can see the screen or drive it: false without a display, unless PM_SCREEN
// asks for a screen in memory.
VELX_TYPE bool HasScreen();

// Writes what the screen shows as a PNG file of the host.
VELX_TYPE bool SaveScreen(const std::string& hostPath);

} // namespace platform
