// Frames: windows with a title bar, a border to size them by, a menu bar and a client.
//
// The parts are children of the frame with the identifiers below; WM_UPDATEFRAME makes the
// frame lay them out again after one was added or removed. A frame that fills the host's window
// shows neither title nor border, since that window has its own (platform::SetMainWindow).
//
// By keyboard: F10 or Alt (not under a host, whose key it is) opens the menu bar, Alt+Space the system menu,
// Alt+F4 closes, Ctrl+Tab changes to another frame of the program.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/message.h"

enum : uint32_t {
    FCF_TITLEBAR = 0x1,
    FCF_SYSMENU = 0x2,
    FCF_MENU = 0x4, // from the resources
    FCF_SIZEBORDER = 0x8,
    FCF_MINBUTTON = 0x10,
    FCF_MAXBUTTON = 0x20,
    FCF_BORDER = 0x200,        // thin
    FCF_SHELLPOSITION = 0x400, // a size and place that the screen has room for
    FCF_TASKLIST = 0x800,
    FCF_ICON = 0x4000,
    FCF_ACCELTABLE = 0x8000,
};

enum : uint32_t { // with FID_CLIENT and FID_VERTSCROLL
    FID_SYSMENU = 0x8002,
    FID_TITLEBAR = 0x8003,
    FID_MINMAX = 0x8004, // knows MM_ITEMPOSITIONFROMID for the buttons that it has
    FID_MENU = 0x8005,
};

enum : uint16_t { // WM_SYSCOMMAND
    SC_SIZE = 0x8000,
    SC_MOVE = 0x8001,
    SC_MINIMIZE = 0x8002,
    SC_MAXIMIZE = 0x8003,
    SC_CLOSE = 0x8004,
    SC_RESTORE = 0x8008,
    SC_HIDE = 0x802A,
    SC_SYSMENU = 0x8010,   // opens the system menu
    SC_APPMENU = 0x8011,   // opens the menu bar
    SC_NEXTFRAME = 0x8012, // Ctrl+Tab: another frame of the program comes to the top
    SC_PREVIOUSFRAME = 0x8013,
};

enum : uint32_t {
    WM_UPDATEFRAME = 0x42, // mp1: FCF_ flags of what changed
    WM_QUERYICON = 0x43,   // the frame's icon or 0
    WM_SETICON = 0x44,
    WM_QUERYFRAMEFLAGS = 0x45, // its FCF_ flags
};

// The flags word of frames and dialogs, at this index.
inline constexpr int QWL_FLAGS = 2;
enum : uint32_t { FF_DLGDISMISSED = 0x10 };

// `flags` may be null. Menu, accelerators and icon come from the module's resources `id`;
// the icon is a pointer there.
VELX_API HWND WinCreateStdWindow(HWND parent, uint32_t style, const uint32_t* flags, const char* clientClass,
                                 const char* title, uint32_t clientStyle, platform::Module* module, int id,
                                 HWND* client);
