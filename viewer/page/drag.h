// Dragging on a page: each of these follows the pointer from (x, y) until the button comes up.
//
// Coordinates are in the device space of the current page. The view scrolls while the pointer is outside
// it. An error ends the drag and is dropped.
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
// Also returns the size of the rectangle relative to the view, or 0 if it is tiny.
VELX_API Fixed UIPageViewDragRatio(UIPageView* pageView, int16_t x, int16_t y, UIRect* result);

// kHandleNone moves the rectangle inside `limits` (null: the page). A corner resizes it; `limits` then holds
// the least width and height and the greatest ones (null: any), or without `limitsAreSizes` how far that
// corner may lie from the opposite one. Shift keeps the direction, or the proportions. The band procedure
// gets the address of a UIRect as its client data, and removes the band when it is called a second time.
VELX_API void UIPageViewGrowRect(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                 UIRect* result, int16_t corner, const UIRect* limits,
                                 UIPageViewDrawProc band, RTBool limitsAreSizes, RTBool autoScroll);
VELX_API void UIPageViewDragRect(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                 UIRect* result, int16_t corner, const UIRect* limits);
VELX_API void UIPageViewDragRectWithHandles(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                            UIRect* result, int16_t corner, const UIRect* limits);

// --- With feedback of the caller's -----------------------------------------------------------------

// Called for the first position and for each new one.
using UIPageViewTrackProc = void (*)(UIPageView* pageView, int16_t startX, int16_t startY, int16_t x,
                                     int16_t y, RTWord clientData);
// The page under the pointer is the current one during each call.
VELX_API void UIPageViewTrackDragAcrossPages(UIPageView* pageView, int16_t x, int16_t y,
                                             UIPageViewTrackProc procedure, RTWord clientData);
// The procedure may be null.
VELX_API void UIPageViewTrackDragRect(UIPageView* pageView, int16_t x, int16_t y, UIRect* result,
                                      UIPageViewTrackProc procedure, RTWord clientData);
