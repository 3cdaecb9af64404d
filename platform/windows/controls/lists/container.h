// A container shows records as a table with column titles. LM_QUERYSELECTION and LM_SELECTITEM work for
// records, too.
#pragma once

#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/drawing/text.h"

struct CONTAINERCOLUMN {
    const char* title;
    uint32_t align; // DT_LEFT, DT_CENTER or DT_RIGHT
};

enum : uint32_t {
    CM_SETCOLUMNS = 0x330,   // mp1: CONTAINERCOLUMN*; mp2: how many. Removes all records
    CM_SETTITLE = 0x331,     // mp1: the text of a line above the column titles; empty for none
    CM_INSERTRECORD = 0x332, // mp1: index or LIT_END; mp2: const char* const*, a text for each column
    CM_REMOVERECORD = 0x333, // mp1: index, or LIT_END to remove all records
    CM_QUERYRECORDCOUNT = 0x334,
    CM_QUERYRECORDTEXT = 0x335, // mp1: record and column; mp2: char[256]. Returns the length
};

enum : uint16_t { CN_ENTER = 106, CN_SELECT = 107 };
