// Fields for many lines. Positions are bytes; a line end is CR LF, two of them.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    MLS_WORDWRAP = 0x1,
    MLS_BORDER = 0x2,
    MLS_HSCROLL = 0x4, // always in force, without a bar
    MLS_VSCROLL = 0x8, // a bar when there is more than fits
    MLS_READONLY = 0x10,
};

enum : uint32_t {
    MLM_SETTEXTLIMIT = 0x1B0, // mp1: bytes; 0 or less for no limit
    MLM_QUERYTEXTLIMIT = 0x1B1,
    MLM_QUERYLINECOUNT = 0x1BC,  // wrapped lines count
    MLM_CHARFROMLINE = 0x1BD,    // mp1: line. Returns its first position
    MLM_LINEFROMCHAR = 0x1BE,    // mp1: position; -1: the cursor
    MLM_QUERYLINELENGTH = 0x1BF, // mp1: position. From there to the line's end
    MLM_QUERYTEXTLENGTH = 0x1C0,
    MLM_FORMAT = 0x1C1,          // mp1: 1, the only format: texts go in and out as they are
    MLM_SETIMPORTEXPORT = 0x1C2, // mp1: buffer; mp2: its size
    MLM_EXPORT = 0x1C4,          // mp1, mp2: int32_t* position and count; they move on. Returns the bytes
    MLM_INSERT = 0x1C9,          // mp1: text for the place of the selection; mp2: as for EM_INSERT
    MLM_SETSEL = 0x1CA,          // mp1, mp2: its beginning and the cursor; -1: the end
    MLM_QUERYSEL = 0x1CB,        // mp1: MLFQS_
    MLM_QUERYUNDO = 0x1CD,
    MLM_UNDO = 0x1CE,
    MLM_QUERYFONT = 0x1D0, // mp1: FATTRS*
    MLM_SETFONT = 0x1D1,
    MLM_SETBACKCOLOR = 0x1D4, // 0xRRGGBB or SYSCLR_
    MLM_QUERYFIRSTCHAR = 0x1D6,
    MLM_SETFIRSTCHAR = 0x1D7,
    MLM_CUT = 0x1D8,
    MLM_COPY = 0x1D9,
    MLM_PASTE = 0x1DA,
    MLM_CLEAR = 0x1DB,
    MLM_QUERYREADONLY = 0x1DC,
    MLM_SETREADONLY = 0x1DD,
};
enum { MLFQS_BOTH, MLFQS_FIRST, MLFQS_LAST, MLFQS_ANCHOR, MLFQS_CURSOR }; // both: in half words

enum : uint16_t { MLN_VSCROLL = 5, MLN_CHANGE = 7, MLN_SETFOCUS = 8, MLN_KILLFOCUS = 9 };
