// Buttons. Push buttons post WM_COMMAND (WM_HELP, WM_SYSCOMMAND) to their owner; the others
// tell it about clicks in WM_CONTROL.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    BS_PUSHBUTTON = 0,
    BS_CHECKBOX = 1, // the owner changes the mark, the "auto" ones do so themselves
    BS_AUTOCHECKBOX = 2,
    BS_RADIOBUTTON = 3,
    BS_AUTORADIOBUTTON = 4,
    BS_3STATE = 5,
    BS_AUTO3STATE = 6,
    BS_USERBUTTON = 7, // the owner draws it
    BS_KIND = 0xF,

    BS_HELP = 0x100,
    BS_SYSCOMMAND = 0x200,
    BS_DEFAULT = 0x400, // Enter presses it
    BS_NOPOINTERFOCUS = 0x800,
};

enum : uint32_t {
    BM_CLICK = 0x120,       // as if the user did it
    BM_QUERYCHECK = 0x124,  // 0, 1, or 2: neither
    BM_SETCHECK = 0x125,    // mp1: the state. Returns the one before
    BM_QUERYHILITE = 0x126, // whether it is pressed
    BM_SETHILITE = 0x127,
    BM_SETDEFAULT = 0x128,
};

enum : uint16_t { BN_CLICKED = 1, BN_DBLCLICKED = 2, BN_PAINT = 3 };

struct USERBUTTON { // what BN_PAINT brings; colors on `hps` are 0xRRGGBB
    HWND hwnd;
    HPS hps;
    uint32_t fsState, fsStateOld; // BDS_
};
enum : uint32_t { BDS_HILITED = 0x100, BDS_DISABLED = 0x200, BDS_DEFAULT = 0x400 };
