// A frame is a window with a title bar, a border for changing its size, a menu bar and a client window.
//
// The parts, except the border, are children of the frame, with the identifiers FID_. After adding or
// removing a part, send WM_UPDATEFRAME to arrange them again. A main window (platform::SetMainWindow) shows
// neither title nor border, because the host's window has its own.
//
// F10 opens the menu bar, Alt+Space the system menu. Ctrl+Tab changes to another frame of the program. Alt
// alone also opens the menu bar, but not in a window of the host, where it may be a part of the host's own
// shortcuts.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/message.h"

enum : uint32_t {
    FCF_TITLEBAR = 0x1,
    FCF_SYSMENU = 0x2,
    FCF_MENU = 0x4, // a menu bar from the resources
    FCF_SIZEBORDER = 0x8,
    FCF_MINBUTTON = 0x10,
    FCF_MAXBUTTON = 0x20,
    FCF_BORDER = 0x200,        // a thin border
    FCF_SHELLPOSITION = 0x400, // the system chooses size and position
    FCF_TASKLIST = 0x800,
    FCF_ICON = 0x4000,
    FCF_ACCELTABLE = 0x8000,
};

// The identifiers of the parts of a frame, in addition to FID_CLIENT and FID_VERTSCROLL.
enum : uint32_t {
    FID_SYSMENU = 0x8002,
    FID_TITLEBAR = 0x8003,
    // The buttons in the title bar. MM_ITEMPOSITIONFROMID tells which of them exist.
    FID_MINMAX = 0x8004,
    FID_MENU = 0x8005,
};

// The commands of WM_SYSCOMMAND.
enum : uint16_t {
    SC_SIZE = 0x8000,
    SC_MOVE = 0x8001,
    SC_MINIMIZE = 0x8002,
    SC_MAXIMIZE = 0x8003,
    SC_CLOSE = 0x8004,
    SC_RESTORE = 0x8008,
    SC_HIDE = 0x802A,
    SC_SYSMENU = 0x8010,   // opens the system menu
    SC_APPMENU = 0x8011,   // opens the menu bar
    SC_NEXTFRAME = 0x8012, // Ctrl+Tab: activates another frame of the program
    SC_PREVIOUSFRAME = 0x8013,
};

enum : uint32_t {
    WM_UPDATEFRAME = 0x42, // mp1: FCF_ flags of what changed
    WM_QUERYICON = 0x43,   // returns the icon of the frame, or 0
    WM_SETICON = 0x44,
    WM_QUERYFRAMEFLAGS = 0x45, // returns the FCF_ flags of the frame
};

// The index of the window word with the FF_ flags of a frame or dialog.
inline constexpr int QWL_FLAGS = 2;
enum : uint32_t { FF_DLGDISMISSED = 0x10 };

// Creates a frame with a client window. `flags` may be null. The menu, the accelerators and the icon are
// resources of `module` with the identifier `id`. The icon has the format of a mouse pointer.
VELX_API HWND WinCreateStdWindow(HWND parent, uint32_t style, const uint32_t* flags, const char* clientClass,
                                 const char* title, uint32_t clientStyle, platform::Module* module, int id,
                                 HWND* client);
