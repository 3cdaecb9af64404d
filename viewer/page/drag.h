// Dragging on a page. The functions follow the pointer from the point (x, y) until the mouse button is
// released.
//
// Coordinates are in the device space of the current page. While the pointer is outside the view, the view
// scrolls, unless `autoScroll` is false. An error ends the drag, and is not passed on.
#pragma once

#include "viewer/page/page_view.h"

// --- Handles: the squares in the corners of a selected rectangle ----------------------------

enum UIRectHandle : int16_t {
    kHandleNone,
    kHandleTopLeft,
    kHandleTopRight,
    kHandleBottomRight,
    kHandleBottomLeft
};
VELX_API void UIRectGetHandles(const UIRect* rect, UIRect* topLeft, UIRect* topRight, UIRect* bottomRight,
                               UIRect* bottomLeft);
VELX_API int16_t UIRectHandleAtPoint(const UIRect* rect, int16_t x, int16_t y);
VELX_API void UIPageViewInvalidateRectHandles(UIPageView* pageView, const UIRect* rect);

// --- With a rubber band -----------------------------------------------------------------------

VELX_API void UIPageViewDragOutNewRect(UIPageView* pageView, int16_t x, int16_t y, UIRect* result);
VELX_API void UIPageViewDragOutNewRectWithHandles(UIPageView* pageView, int16_t x, int16_t y, UIRect* result);
// Lets the user drag out a rectangle. Returns how far the pointer has moved, relative to the size of the
// view: the larger of the horizontal and the vertical ratio. Returns 0 if the rectangle is tiny in either
// direction.
VELX_API Fixed UIPageViewDragRatio(UIPageView* pageView, int16_t x, int16_t y, UIRect* result);

// Lets the user move or resize the rectangle `start`, and stores the final rectangle in `result`.
//
// If `corner` is kHandleNone, the user moves the rectangle. It stays inside `limits`. If `limits` is null, it
// stays on the page and the space around the page. While Shift is held, it moves only horizontally or
// vertically.
//
// If `corner` is a corner, the user resizes the rectangle by dragging this corner. If `limits` is not null,
// it restricts the size:
//
// - If `limitsAreSizes` is true, `left` and `top` are the smallest width and height, and `right` and `bottom`
//   are the largest ones.
// - If `limitsAreSizes` is false, the dragged corner stays inside `limits`. The coordinates of `limits` are
//   relative to the opposite corner.
//
// While Shift is held, the resized rectangle keeps its proportions, and only its width is restricted.
//
// `band` is called to draw the rectangle. Its client data is a UIRect*, which points to the rectangle. A
// second call for the same rectangle must remove the drawing.
VELX_API void UIPageViewGrowRect(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                 UIRect* result, int16_t corner, const UIRect* limits,
                                 UIPageViewDrawProc band, RTBool limitsAreSizes, RTBool autoScroll);
VELX_API void UIPageViewDragRect(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                 UIRect* result, int16_t corner, const UIRect* limits);
VELX_API void UIPageViewDragRectWithHandles(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                            UIRect* result, int16_t corner, const UIRect* limits);

// --- With feedback of the caller's -----------------------------------------------------------------

// Called during a drag that began at the point (startX, startY), for the first position (x, y) of the pointer
// and for each new one.
using UIPageViewTrackProc = void (*)(UIPageView* pageView, int16_t startX, int16_t startY, int16_t x,
                                     int16_t y, RTWord clientData);
// Follows the pointer across the pages of a continuous layout. During each call of `procedure`, the page
// under the pointer is the current one.
VELX_API void UIPageViewTrackDragAcrossPages(UIPageView* pageView, int16_t x, int16_t y,
                                             UIPageViewTrackProc procedure, RTWord clientData);
// Lets the user drag out a rectangle, but does not draw the rectangle. `procedure`, which may be null, can
// draw it.
VELX_API void UIPageViewTrackDragRect(UIPageView* pageView, int16_t x, int16_t y, UIRect* result,
                                      UIPageViewTrackProc procedure, RTWord clientData);
