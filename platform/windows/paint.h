// Invalidating and painting windows.
//
// A window keeps track of its invalid pixels and gets WM_PAINT for them when its thread has
// nothing more urgent to do. Painting outside WM_PAINT is allowed at any time. Only pixels that
// the window owns are ever asked for.
#pragma once

#include "platform/windows/drawing/region.h"

// A null rectangle, or region 0, is the whole window.
VELX_API bool WinInvalidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinInvalidateRegion(HWND window, HRGN region, bool children);
VELX_API bool WinValidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinValidateRegion(HWND window, HRGN region, bool children);
VELX_API bool WinQueryUpdateRect(HWND window, RECTL* rect); // false: nothing to paint
VELX_API RegionKind WinQueryUpdateRegion(HWND window, HRGN region);

// Paints the window and its children now, if there is anything to paint.
VELX_API bool WinUpdateWindow(HWND window);

// While updates are off nothing is painted or drawn; the invalid parts are painted afterwards.
VELX_API bool WinEnableWindowUpdate(HWND window, bool enable);

// Takes over what is to be painted: it becomes valid, and the presentation space is
// clipped to it. `rect` gets its bounds.
VELX_API HPS WinBeginPaint(HWND window, RECTL* rect = nullptr);
VELX_API bool WinEndPaint(HPS ps);

// A presentation space on all that the window owns.
VELX_API HPS WinGetPS(HWND window);
VELX_API bool WinReleasePS(HPS ps);

// Scrolls the contents of the window. The exposed area becomes invalid and is added to
// `uncovered`, unless that is null.
enum : uint32_t {
    SW_SCROLLCHILDREN = 0x1, // children move along
    SW_INVALIDATERGN = 0x2,  // without it the caller paints what was uncovered
};
VELX_API RegionKind WinScrollWindow(HWND window, int32_t dx, int32_t dy, const RECTL* area, HRGN uncovered,
                                    uint32_t flags);
