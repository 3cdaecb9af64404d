// Invalidating and painting windows.
//
// A window keeps track of its invalid pixels. It gets WM_PAINT for them when its thread has no more urgent
// messages. A program may also draw at any other time. Pixels of a window that are covered by its children do
// not become invalid.
#pragma once

#include "platform/windows/drawing/region.h"

// If `rect` is null or `region` is 0, these functions apply to the whole window. If `children` is true, they
// also apply to the windows inside it.
VELX_API bool WinInvalidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinInvalidateRegion(HWND window, HRGN region, bool children);
VELX_API bool WinValidateRect(HWND window, const RECTL* rect, bool children);
VELX_API bool WinValidateRegion(HWND window, HRGN region, bool children);
// Stores the bounds of the invalid pixels. Returns false if there is nothing to paint.
VELX_API bool WinQueryUpdateRect(HWND window, RECTL* rect);
VELX_API RegionKind WinQueryUpdateRegion(HWND window, HRGN region);

// Paints the window and its children now, if there is anything to paint.
VELX_API bool WinUpdateWindow(HWND window);

// Switches the painting of a window and the windows inside it off or on. While it is off, nothing can be
// drawn there. The invalid parts are painted when it is switched on again.
VELX_API bool WinEnableWindowUpdate(HWND window, bool enable);

// Begins to paint a window. The invalid pixels become valid, and the presentation space that is returned is
// clipped to them. `rect` gets their bounds.
VELX_API HPS WinBeginPaint(HWND window, RECTL* rect = nullptr);
VELX_API bool WinEndPaint(HPS ps);

// Returns a presentation space for the whole window. The program can draw with it at any time.
VELX_API HPS WinGetPS(HWND window);
VELX_API bool WinReleasePS(HPS ps);

// The flags of WinScrollWindow.
enum : uint32_t {
    SW_SCROLLCHILDREN = 0x1, // moves the children along
    SW_INVALIDATERGN = 0x2,  // makes the exposed pixels invalid; otherwise the caller paints them
};
// Scrolls the contents of the window, or of the part `area`. The pixels that scrolling exposes are added to
// the region `uncovered`, unless that is 0.
VELX_API RegionKind WinScrollWindow(HWND window, int32_t dx, int32_t dy, const RECTL* area, HRGN uncovered,
                                    uint32_t flags);
