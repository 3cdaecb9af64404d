// Static controls: texts, group boxes, icons, lines. A text with a mnemonic leads to the
// control behind it.
#pragma once

#include "platform/windows/controls/classes.h"
#include "platform/windows/drawing/text.h"

// The kind; a text also takes DT_CENTER, DT_RIGHT, DT_VCENTER and DT_WORDBREAK.
enum : uint32_t {
    SS_TEXT = 0x1,
    SS_GROUPBOX = 0x2,
    SS_ICON = 0x3,   // of the size that it has
    SS_BITMAP = 0x4, // stretched
    SS_LINE = 0x5,
    SS_KIND = 0xF,
    SS_LITERAL = 0x10, // "~" is a character like any other
};

enum : uint32_t {
    SM_SETHANDLE = 0x100, // mp1: the icon or bitmap; stays the caller's
    SM_QUERYHANDLE = 0x101,
};
