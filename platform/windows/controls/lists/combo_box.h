// Combination boxes: a field, and a list that drops down from it. The messages of entry
// fields and list boxes work on its parts.
#pragma once

#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/lists/list_box.h"

// The height that the window is made with is that of the field and the open list together;
// without room for a list there, the list is as high as it needs to be.
enum : uint32_t {
    CBS_DROPDOWN = 0x2,
    CBS_DROPDOWNLIST = 0x4, // only what is in the list
};

enum : uint32_t {
    CBM_SHOWLIST = 0x170, // mp1: open or closed
    CBM_ISLISTSHOWING = 0x172,
};

enum : uint16_t { CBN_EFCHANGE = 1, CBN_LBSELECT = 4, CBN_SHOWLIST = 6, CBN_ENTER = 7 };
