// Message boxes with a text, an icon and a few buttons.
#pragma once

#include "platform/windows/types.h"

enum : uint32_t {
    MB_OK = 0x0,
    MB_OKCANCEL = 0x1,
    MB_RETRYCANCEL = 0x2,
    MB_ABORTRETRYIGNORE = 0x3,
    MB_YESNO = 0x4, // Esc and closing answer No
    MB_YESNOCANCEL = 0x5,
    MB_CANCEL = 0x6,
    MB_ENTER = 0x7,
    MB_ENTERCANCEL = 0x8,

    MB_QUERY = 0x10,
    MB_WARNING = 0x20,
    MB_INFORMATION = 0x30,
    MB_ERROR = 0x40,
    MB_CUSTOMICON = 0x80, // only for WinMessageBox2

    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200,
    MB_SYSTEMMODAL = 0x1000, // no other window can be used while the box is open
    MB_MOVEABLE = 0x4000,    // no effect, because all boxes can be moved
    MB_NONMODAL = 0x8000,    // only for WinMessageBox2
    // The text contains a command, followed by an empty line. Ctrl+C copies only the command: the line before
    // the last empty line.
    MB_COMMAND = 0x10000,
};

enum : uint32_t {
    MBID_OK = 1,
    MBID_CANCEL,
    MBID_ABORT,
    MBID_RETRY,
    MBID_IGNORE,
    MBID_YES,
    MBID_NO,
    MBID_ENTER = 9,
    MBID_ERROR = 0xFFFF, // the box was not shown
};

// Shows a message box, and returns the answer (MBID_). The default title is "Error". `id` becomes the
// identifier of the window.
VELX_API uint32_t WinMessageBox(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                                uint32_t style);

struct MB2D {      // a button that the program defines
    char text[72]; // a "~" marks the mnemonic
    uint32_t id;
    uint32_t style; // BS_DEFAULT or 0
};
struct MB2INFO {
    HPOINTER icon;
    uint32_t buttons;
    uint32_t style;
    // The window to which a non-modal box posts WM_COMMAND with the pressed button. 0 stands for the owner.
    HWND notify;
    MB2D button[3];
};
// Shows a message box with the buttons in `info`, and returns the id of the pressed one. With MB_NONMODAL,
// returns 0 at once.
VELX_API uint32_t WinMessageBox2(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                                 const MB2INFO* info);
