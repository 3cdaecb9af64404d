// The screen: its size and colors, its sound, and the window in which the host shows it.
//
// Without a display, or with PM_SCREEN=1024x768, the screen exists only in memory. With PM_SCALE=2, a unit
// (logical pixel) covers 2 x 2 device pixels. Without PM_SCALE, the host's display decides. PM_SCRIPT=FILE
// plays a script with user input, see script.h.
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
    SV_DBLCLKTIME, // for a double click, in milliseconds
    SV_CXVSCROLL = 22,
    SV_CYHSCROLL = 23,
    SV_CXDROPBUTTON = 25, // the button that opens a drop-down list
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
    // The colors of dialogs, controls and menus.
    SYSCLR_DIALOGBACKGROUND = -50,
    SYSCLR_DISABLEDTEXT = -51,
    SYSCLR_FAINTTEXT = -52, // less important text, such as shortcuts in menus
    SYSCLR_FOCUS = -53,     // highlights, such as the border of the focused control
    SYSCLR_FIELDBORDER = -54,
    SYSCLR_BUTTON = -55,
    SYSCLR_BUTTONHOVER = -56, // a button under the pointer
    SYSCLR_BUTTONPRESSED = -57,
    SYSCLR_RESTINGSELECTION = -58, // selected items or text in a control without the focus
    SYSCLR_LINE = -59,             // lines between the parts of a window
    SYSCLR_SCROLLTHUMB = -60,
    SYSCLR_MENU = -61,
    SYSCLR_TITLE = -62, // the title bar of the active frame
    SYSCLR_TITLETEXT = -63,
    SYSCLR_RESTINGTITLE = -64,
    SYSCLR_RESTINGTITLETEXT = -65,
    SYSCLR_CLOSEHOVER = -66,
    SYSCLR_ERROR = -67,
    SYSCLR_WARNING = -68,
    SYSCLR_ACCENTHOVER = -69, // the default button under the pointer
};
VELX_API int32_t WinQuerySysColor(int32_t color); // returns 0xRRGGBB

// These functions return and change the work area: the part of the screen that a maximized window fills. By
// changing it, a program can reserve space at the edges of the screen until its process ends. Each change
// posts WM_SYSVALUECHANGED to all top level windows.
VELX_API bool WinQueryDesktopWorkArea(RECTL* area);
VELX_API bool WinSetDesktopWorkArea(const RECTL* area);

enum Alarm { WA_WARNING, WA_NOTE, WA_ERROR };
VELX_API bool WinAlarm(Alarm kind);

namespace platform {

// Makes `window` the main window. It fills the work area, and the host's window gets its title and icon. If
// `window` is 0, there is no main window, and the host's window gets the title and icon of the active frame.
//
// If the screen belongs to another process, this function does not change the title and the icon. `window`
// then becomes the main window only if `alsoAsGuest` is true. Otherwise, this process has no main window.
VELX_TYPE void SetMainWindow(HWND window, bool alsoAsGuest = false);
VELX_TYPE HWND MainWindow();

// These functions ask the host to change the window in which it shows the screen: its size in units (logical
// pixels), and whether it is full screen. They return false if the screen exists only in memory, without such
// a window, or if it belongs to another process.
VELX_TYPE bool ResizeScreen(int32_t cx, int32_t cy);
VELX_TYPE bool SetFullScreen(bool on);

// Shows what has been drawn so far, without waiting until all windows are painted.
VELX_TYPE void ShowScreenNow();

// These functions write and read the text on the host's clipboard. HostText uses the process's code page.
VELX_TYPE void SetHostUtf8(const std::string& utf8);
std::string HostUtf8();
VELX_TYPE std::string HostText();

// Begins to open the screen, but does not wait until the host's window is open. Before the program ends, it
// must call HasScreen, which waits for that. Otherwise, the program could end while the window is still
// opening.
VELX_TYPE void PrepareScreen();

// Whether the program has a screen for its windows. If it uses the screen of another process, returns false
// after that process has ended. Otherwise, returns false if the host has no display on which the screen can
// be shown, unless the environment variable PM_SCREEN asks for a screen in memory.
VELX_TYPE bool HasScreen();

// Writes a picture of the screen to a PNG file.
VELX_TYPE bool SaveScreen(const std::string& hostPath);

} // namespace platform
