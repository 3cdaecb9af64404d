// Spin buttons: a field with a number that the user can type, or change with two arrows.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t { SPBS_READONLY = 0x1 };

enum : uint32_t {
    SPBM_SETLIMITS = 0x200,       // mp1, mp2: the highest and the lowest value
    SPBM_QUERYLIMITS = 0x201,     // mp1, mp2: int32_t*, get the highest and the lowest value
    SPBM_SETCURRENTVALUE = 0x202, // mp1: the value. Returns false if the limits have changed it
    // mp1: int32_t*, gets the number in the field, which can be outside the limits. Returns false if the text
    // is not a number.
    SPBM_QUERYVALUE = 0x203,
    SPBM_SPINUP = 0x204, // mp1: by how much
    SPBM_SPINDOWN = 0x205,
    SPBM_SETTEXTLIMIT = 0x206,
};

enum : uint16_t {
    SPBN_UPARROW = 0x20A,
    SPBN_DOWNARROW = 0x20B,
    SPBN_SETFOCUS = 0x20C,
    SPBN_CHANGE = 0x20D,
    SPBN_KILLFOCUS = 0x20E,
};
