// Invalidating and painting windows.
//
// A window gets WM_PAINT for its invalid pixels when its thread has no more urgent messages. A program may
// also draw at any other time. Pixels of a window that its children cover do not become invalid.
#pragma once

#include "platform/windows/drawing/region.h"

// These functions apply to the whole window if `rect` is null or `region` is 0, and also to the windows
// inside it if `children` is true.
VELX_API bool WinInvalidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinInvalidateRegion(HWND window, HRGN region, bool children);
VELX_API bool WinValidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinValidateRegion(HWND window, HRGN region, bool children);
// Stores the bounds of the invalid pixels. Returns false if there is nothing to paint.
VELX_API bool WinQueryUpdateRect(HWND window, RECTL* rect);
VELX_API RegionKind WinQueryUpdateRegion(HWND window, HRGN region);

// Paints the invalid pixels of the window and its children now.
VELX_API bool WinUpdateWindow(HWND window);

// Switches the painting of a window and the windows inside it off or on. While it is off, nothing can be
// drawn there. The invalid parts are painted afterwards.
VELX_API bool WinEnableWindowUpdate(HWND window, bool enable);

// Returns a presentation space that is clipped to the invalid pixels, and makes these valid. `rect` gets
// their bounds.
VELX_API HPS WinBeginPaint(HWND window, RECTL* rect = nullptr);
VELX_API bool WinEndPaint(HPS ps);

// Returns a presentation space for the whole window, to draw at any time.
VELX_API HPS WinGetPS(HWND window);
VELX_API bool WinReleasePS(HPS ps);

// The flags of WinScrollWindow.
enum : uint32_t {
    SW_SCROLLCHILDREN = 0x1, // moves the children along
    SW_INVALIDATERGN = 0x2,  // makes the exposed pixels invalid; otherwise the caller paints them
};
// Scrolls the window, or the part `area`. Adds the exposed pixels to the region `uncovered`, unless that is
// 0.
VELX_API RegionKind WinScrollWindow(HWND window, int32_t dx, int32_t dy, const RECTL* area, HRGN uncovered,
                                    uint32_t flags);
