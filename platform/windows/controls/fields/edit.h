// Text fields with several lines. Positions are counted in bytes. A line end is normally CR LF, two bytes.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    MLS_WORDWRAP = 0x1,
    MLS_BORDER = 0x2,
    MLS_HSCROLL = 0x4, // no effect: long lines can always be scrolled
    MLS_VSCROLL = 0x8, // shows a scroll bar if the text does not fit
    MLS_READONLY = 0x10,
};

enum : uint32_t {
    MLM_SETTEXTLIMIT = 0x1B0, // mp1: bytes; 0 or less for no limit
    MLM_QUERYTEXTLIMIT = 0x1B1,
    MLM_QUERYLINECOUNT = 0x1BC,  // each part of a wrapped line counts
    MLM_CHARFROMLINE = 0x1BD,    // mp1: line; -1: that of the cursor. Returns the position of its start
    MLM_LINEFROMCHAR = 0x1BE,    // mp1: position; -1: that of the cursor
    MLM_QUERYLINELENGTH = 0x1BF, // mp1: position. Returns how many bytes follow in the line
    MLM_QUERYTEXTLENGTH = 0x1C0,
    MLM_FORMAT = 0x1C1,          // no effect: texts are not converted
    MLM_SETIMPORTEXPORT = 0x1C2, // mp1: buffer; mp2: its size
    // Copies a part of the text to the buffer of MLM_SETIMPORTEXPORT. mp1, mp2: int32_t* with the position
    // and the number of bytes. Both are updated for the next part. Returns the number of copied bytes.
    MLM_EXPORT = 0x1C4,
    MLM_INSERT = 0x1C9,   // mp1: the text that replaces the selection; mp2: as for EM_INSERT
    MLM_SETSEL = 0x1CA,   // mp1, mp2: start of the selection, and the cursor; -1: end of the text
    MLM_QUERYSEL = 0x1CB, // mp1: which position to return (MLFQS_)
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
// The values for mp1 of MLM_QUERYSEL. With MLFQS_BOTH, this message returns Words(first, last).
enum { MLFQS_BOTH, MLFQS_FIRST, MLFQS_LAST, MLFQS_ANCHOR, MLFQS_CURSOR };

enum : uint16_t { MLN_VSCROLL = 5, MLN_CHANGE = 7, MLN_SETFOCUS = 8, MLN_KILLFOCUS = 9 };
