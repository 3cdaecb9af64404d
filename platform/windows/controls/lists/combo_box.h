// A combination box is an entry field with a drop-down list. It accepts most messages of both.
//
// The height that a program passes to WinSetWindowPos is normally that of the field alone. But if it is more
// than twice the usual height of a field, it includes the open list.
#pragma once

#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/lists/list_box.h"

enum : uint32_t {
    CBS_DROPDOWN = 0x2,
    CBS_DROPDOWNLIST = 0x4, // the user can choose from the list, but not type
};

enum : uint32_t {
    CBM_SHOWLIST = 0x170, // mp1: whether the list opens or closes
    CBM_ISLISTSHOWING = 0x172,
};

enum : uint16_t { CBN_EFCHANGE = 1, CBN_LBSELECT = 4, CBN_SHOWLIST = 6, CBN_ENTER = 7 };
