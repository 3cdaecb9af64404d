// Static controls: texts, group boxes, icons, bitmaps and lines. The mnemonic of a text moves the focus to
// the control after it.
#pragma once

#include "platform/windows/controls/classes.h"
#include "platform/windows/drawing/text.h"

// SS_TEXT can be combined with DT_CENTER, DT_RIGHT, DT_VCENTER and DT_WORDBREAK.
enum : uint32_t {
    SS_TEXT = 0x1,
    SS_GROUPBOX = 0x2,
    SS_ICON = 0x3,   // an icon in its original size
    SS_BITMAP = 0x4, // a bitmap that is scaled to the size of the control
    SS_LINE = 0x5,
    SS_KIND = 0xF,
    SS_LITERAL = 0x10, // "~" is shown like any other character
};

enum : uint32_t {
    SM_SETHANDLE = 0x100, // mp1: the icon or bitmap, which the caller must free
    SM_QUERYHANDLE = 0x101,
};
