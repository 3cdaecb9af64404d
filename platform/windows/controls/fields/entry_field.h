// Fields for one line of text. Positions are bytes.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    ES_LEFT = 0,
    ES_CENTER = 1,
    ES_RIGHT = 2,
    ES_AUTOSCROLL = 0x4,  // always in force
    ES_MARGIN = 0x8,      // with a border; without it the text fills the window
    ES_UNREADABLE = 0x10, // for passwords
    ES_READONLY = 0x20,
};

enum : uint32_t {
    EM_QUERYCHANGED = 0x140, // since the last time it was asked
    EM_QUERYSEL = 0x141,     // first and last position in half words
    EM_SETSEL = 0x142,       // mp1: the same
    EM_SETTEXTLIMIT = 0x143, // mp1: bytes; 32 unless set
    EM_CUT = 0x144,
    EM_COPY = 0x145,
    EM_CLEAR = 0x146, // takes out the selected text
    EM_PASTE = 0x147,
    EM_QUERYFIRSTCHAR = 0x148, // the first one that can be seen
    EM_SETFIRSTCHAR = 0x149,
    EM_QUERYREADONLY = 0x14A,
    EM_SETREADONLY = 0x14B,
    EM_INSERT = 0x14C, // mp1: text for the place of the selection; mp2: typed, and undone with its neighbors
};

enum : uint16_t { EN_SETFOCUS = 1, EN_KILLFOCUS = 2, EN_CHANGE = 4 };
