// List boxes. Rows count from 0.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    LS_MULTIPLESEL = 0x1,  // each click changes one row
    LS_NOADJUSTPOS = 0x4,  // always in force: the height need not be a whole number of rows
    LS_EXTENDEDSEL = 0x10, // Shift and Ctrl add to the selection
    LS_DROPPED = 0x100,    // of a combination box: follows the pointer
    LS_NOBORDER = 0x200,
};

enum : int16_t { LIT_END = -1, LIT_SORTASCENDING = -2, LIT_FIRST = -1, LIT_NONE = -3, LIT_ERROR = -3 };

enum : uint32_t {
    LM_QUERYITEMCOUNT = 0x160,
    LM_INSERTITEM = 0x161, // mp1: row, LIT_END or LIT_SORTASCENDING; mp2: text. Returns the row
    LM_SETTOPINDEX = 0x162,
    LM_DELETEITEM = 0x163,     // returns how many are left
    LM_SELECTITEM = 0x164,     // mp1: row, or LIT_NONE for all; mp2: selected or not
    LM_QUERYSELECTION = 0x165, // mp1: LIT_FIRST or a row: the next selected one behind it
    LM_SETITEMTEXT = 0x166,
    LM_QUERYITEMTEXTLENGTH = 0x167,
    LM_QUERYITEMTEXT = 0x168, // mp1: row and size; mp2: buffer. Returns the length
    LM_SETITEMHANDLE = 0x169, // a word of the program's for each row
    LM_QUERYITEMHANDLE = 0x16A,
    LM_SEARCHSTRING = 0x16B, // mp1: LSS_ flags and the row to begin behind, or LIT_FIRST; mp2: text
    LM_DELETEALL = 0x16C,
    LM_QUERYTOPINDEX = 0x16D,
    LM_SETITEMHEIGHT = 0x16E, // mp1: pixels; 0: as the font needs
};
enum : uint16_t { LSS_SUBSTRING = 1, LSS_PREFIX = 2, LSS_CASESENSITIVE = 4 }; // else the whole text

enum : uint16_t { LN_SELECT = 1, LN_SETFOCUS = 2, LN_KILLFOCUS = 3, LN_ENTER = 5 };
