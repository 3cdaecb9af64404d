// Message boxes: a text, an icon, and a few buttons to answer with.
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
    MB_CUSTOMICON = 0x80, // second form only

    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200,
    MB_SYSTEMMODAL = 0x1000, // no other window can be used meanwhile
    MB_MOVEABLE = 0x4000,    // always in force
    MB_NONMODAL = 0x8000,    // second form only
    MB_COMMAND = 0x10000,    // the last line but one is a command, and Ctrl+C copies only that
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
    MBID_ERROR = 0xFFFF, // there is no screen, or no thread with a message queue
};

// The title may be null: "Error". `id` becomes the identifier of the box's window.
VELX_API uint32_t WinMessageBox(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                                uint32_t style);

struct MB2D {      // a button of one's own
    char text[72]; // with "~"
    uint32_t id;
    uint32_t style; // BS_DEFAULT
};
struct MB2INFO {
    HPOINTER icon;
    uint32_t buttons;
    uint32_t style;
    HWND notify; // of a non-modal box: gets WM_COMMAND with the button; 0: the owner
    MB2D button[3];
};
// For a non-modal box the call returns 0 at once, and the box is the active window.
VELX_API uint32_t WinMessageBox2(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                                 const MB2INFO* info);
