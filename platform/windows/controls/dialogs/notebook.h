// A notebook shows one of its pages under a row of tabs. Each page is a window of the program, usually a
// dialog, which becomes a child of the notebook.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t {
    BKM_INSERTPAGE = 0x350,    // mp1: BKA_FIRST or BKA_LAST; mp2: text of the tab. Returns the page's id
    BKM_DELETEPAGE = 0x351,    // mp1: id. This also destroys the window of the page
    BKM_SETPAGEWINDOW = 0x352, // mp1: id; mp2: window
    BKM_QUERYPAGEWINDOW = 0x353,
    BKM_SETTABTEXT = 0x354,
    BKM_TURNTOPAGE = 0x355,
    BKM_QUERYPAGEID = 0x356, // mp1: the page's index, or -1 for the visible one. Returns 0 if there is none
    BKM_QUERYPAGECOUNT = 0x357,
};
enum { BKA_FIRST, BKA_LAST };

enum : uint16_t { BKN_PAGESELECTED = 130 }; // mp2 of WM_CONTROL is the page's id
