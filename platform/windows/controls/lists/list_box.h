// List boxes. Rows are counted from 0.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    LS_MULTIPLESEL = 0x1,  // each click selects or deselects one row
    LS_NOADJUSTPOS = 0x4,  // no effect: the height need not be a whole number of rows
    LS_EXTENDEDSEL = 0x10, // Shift selects a range, and Ctrl adds or removes a row
    LS_DROPPED = 0x100,    // the list of a combination box; the selection follows the pointer
    LS_NOBORDER = 0x200,
};

enum : int16_t { LIT_END = -1, LIT_SORTASCENDING = -2, LIT_FIRST = -1, LIT_NONE = -3, LIT_ERROR = -3 };

enum : uint32_t {
    LM_QUERYITEMCOUNT = 0x160,
    LM_INSERTITEM = 0x161, // mp1: row, LIT_END or LIT_SORTASCENDING; mp2: text. Returns the row
    LM_SETTOPINDEX = 0x162,
    LM_DELETEITEM = 0x163,     // returns the number of remaining rows
    LM_SELECTITEM = 0x164,     // mp1: row; mp2: selected or not. With LIT_NONE, no row remains selected
    LM_QUERYSELECTION = 0x165, // mp1: LIT_FIRST or a row. Returns the next selected row after it
    LM_SETITEMTEXT = 0x166,
    LM_QUERYITEMTEXTLENGTH = 0x167,
    // Copies the text of a row, and returns its length. mp1: the row in the low word, and the size of the
    // buffer in the high word; mp2: the buffer. If the row needs more than 16 bits, the upper 32 bits of mp1
    // contain the rest of its number.
    LM_QUERYITEMTEXT = 0x168,
    LM_SETITEMHANDLE = 0x169, // mp1: row; mp2: any number that the program stores with it
    LM_QUERYITEMHANDLE = 0x16A,
    LM_SEARCHSTRING = 0x16B, // mp1: LSS_ flags, and the row after which to begin or LIT_FIRST; mp2: text
    LM_DELETEALL = 0x16C,
    LM_QUERYTOPINDEX = 0x16D,
    LM_SETITEMHEIGHT = 0x16E, // mp1: units; 0: as the font needs
};
// How a text is searched. Without LSS_SUBSTRING and LSS_PREFIX, it must be the whole text of a row.
enum : uint16_t { LSS_SUBSTRING = 1, LSS_PREFIX = 2, LSS_CASESENSITIVE = 4 };

enum : uint16_t { LN_SELECT = 1, LN_SETFOCUS = 2, LN_KILLFOCUS = 3, LN_ENTER = 5 };
