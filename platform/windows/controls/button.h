// Buttons. A push button posts WM_COMMAND to its owner, or WM_HELP or WM_SYSCOMMAND if it has that style. The
// others notify the owner of clicks with WM_CONTROL.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    BS_PUSHBUTTON = 0,
    BS_CHECKBOX = 1, // the owner has to change the mark; "auto" buttons change it themselves
    BS_AUTOCHECKBOX = 2,
    BS_RADIOBUTTON = 3,
    BS_AUTORADIOBUTTON = 4,
    BS_3STATE = 5,
    BS_AUTO3STATE = 6,
    BS_USERBUTTON = 7, // the owner draws it
    BS_KIND = 0xF,

    BS_HELP = 0x100,
    BS_SYSCOMMAND = 0x200,
    BS_DEFAULT = 0x400, // the default button, which Enter presses
    BS_NOPOINTERFOCUS = 0x800,
};

enum : uint32_t {
    BM_CLICK = 0x120,       // acts as if the user had clicked the button
    BM_QUERYCHECK = 0x124,  // returns 0 (not marked), 1 (marked) or 2 (undetermined)
    BM_SETCHECK = 0x125,    // mp1: the new state. Returns the previous one
    BM_QUERYHILITE = 0x126, // whether the button is drawn as pressed
    BM_SETHILITE = 0x127,
    BM_SETDEFAULT = 0x128,
};

enum : uint16_t { BN_CLICKED = 1, BN_DBLCLICKED = 2, BN_PAINT = 3 };

// The data of BN_PAINT, which asks the owner to draw a user button. Colors on `hps` are 0xRRGGBB.
struct USERBUTTON {
    HWND hwnd;
    HPS hps;
    uint32_t fsState, fsStateOld; // BDS_ flags, now and at the last painting
};
enum : uint32_t { BDS_HILITED = 0x100, BDS_DISABLED = 0x200, BDS_DEFAULT = 0x400 };
