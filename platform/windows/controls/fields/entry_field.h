// Text fields with one line. Positions are counted in bytes.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    ES_LEFT = 0,
    ES_CENTER = 1,
    ES_RIGHT = 2,
    ES_AUTOSCROLL = 0x4,  // no effect: the text of each field can be scrolled
    ES_MARGIN = 0x8,      // with a border; without it the text fills the window
    ES_UNREADABLE = 0x10, // for passwords
    ES_READONLY = 0x20,
};

enum : uint32_t {
    EM_QUERYCHANGED = 0x140, // whether the text has changed since the last such message
    EM_QUERYSEL = 0x141,     // returns Words(start, end)
    EM_SETSEL = 0x142,       // mp1: Words(start, end)
    EM_SETTEXTLIMIT = 0x143, // mp1: bytes; the default is 32, or more for a longer initial text
    EM_CUT = 0x144,
    EM_COPY = 0x145,
    EM_CLEAR = 0x146, // deletes the selected text
    EM_PASTE = 0x147,
    EM_QUERYFIRSTCHAR = 0x148, // returns the position of the first visible character
    EM_SETFIRSTCHAR = 0x149,
    EM_QUERYREADONLY = 0x14A,
    EM_SETREADONLY = 0x14B,
    // Replaces the selection. mp1: the text; mp2: whether the user has typed it. Typed characters are undone
    // word by word.
    EM_INSERT = 0x14C,
};

enum : uint16_t { EN_SETFOCUS = 1, EN_KILLFOCUS = 2, EN_CHANGE = 4 };
