// Scroll bars. They notify their owner of the user's actions with WM_VSCROLL or WM_HSCROLL.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t { SBS_HORZ = 0, SBS_VERT = 1 };

enum : uint32_t {
    SBM_SETSCROLLBAR = 0x1A0, // mp1: position; mp2: first and last position
    SBM_SETPOS = 0x1A1,
    SBM_QUERYPOS = 0x1A2, // returns the position, also while the user drags the slider
    SBM_QUERYRANGE = 0x1A3,
    SBM_SETTHUMBSIZE = 0x1A6, // mp1: the size of the visible part, and the total size
};

// The identifiers of scroll bars that belong to a frame or a control.
enum : uint32_t { FID_VERTSCROLL = 0x8006, FID_HORZSCROLL = 0x8007 };

namespace platform {
// Sets the position, which is from 0 to `last`, and the size `page` of the visible part. Unlike in the SBM_
// messages, these numbers can have more than 16 bits.
VELX_TYPE void SetScrollBar(HWND bar, int32_t position, int32_t last, int32_t page);
} // namespace platform
