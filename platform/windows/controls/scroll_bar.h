// Scroll bars. They notify their owner of the user's actions with WM_VSCROLL or WM_HSCROLL.
#pragma once

#include "platform/windows/controls/classes.h"

enum : uint32_t { SBS_HORZ = 0, SBS_VERT = 1 };

enum : uint32_t {
    SBM_SETSCROLLBAR = 0x1A0, // mp1: position; mp2: first and last position
    SBM_SETPOS = 0x1A1,
    SBM_QUERYPOS = 0x1A2, // while the slider is dragged, where it is
    SBM_QUERYRANGE = 0x1A3,
    SBM_SETTHUMBSIZE = 0x1A6, // mp1: how much is visible, and of how much
};

// The identifiers of scroll bars that belong to a frame or a control.
enum : uint32_t { FID_VERTSCROLL = 0x8006, FID_HORZSCROLL = 0x8007 };

namespace platform {
// Positions 0 to `last`, of which `page` more can be seen; not bound to half words.
VELX_TYPE void SetScrollBar(HWND bar, int32_t position, int32_t last, int32_t page);
} // namespace platform
