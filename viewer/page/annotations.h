// The annotations of a page view's current page: where they are, and which one the pointer is on.
//
// Annotations that are hidden or have no handler are ignored. The stacking order is that of their handlers'
// layers. A document's selection of type "Annotation" is a PDAnnot from RTmalloc, which the selection
// server frees. Coordinates are in device space.
#pragma once

#include "viewer/base/types.h"

// The topmost one.
VELX_API RTBool UIPageViewIsAnnotAtPoint(UIPageView* pageView, int16_t x, int16_t y, LumObj* annot);

// Pass the event to the annotation under the point, unless Shift is held, and return whether it was handled.
VELX_API RTBool UIPageViewDeferClickToAnnot(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                            int16_t clicks);
VELX_API RTBool UIPageViewDeferAdjustToAnnot(UIPageView* pageView, int16_t x, int16_t y);

VELX_API void UIPageViewGetAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect);
VELX_API void UIPageViewGetClippedAnnotRect(UIPageView* pageView, LumObj annot,
                                            UIRect* rect); // what is visible
VELX_API void UIPageViewSetAnnotRect(UIPageView* pageView, LumObj annot, const UIRect* rect);
VELX_API void UIPageViewSetAnnotLocation(UIPageView* pageView, LumObj annot, int16_t x, int16_t y);
VELX_API void UIPageViewScrollToAnnot(UIPageView* pageView, LumObj annot);

// Those of this subtype on the visible pages are drawn again; kNoAtom: all.
VELX_API void UIPageViewInvalidateAnnots(UIPageView* pageView, RTAtom subtype);

// The view in which an open note is edited, or null.
VELX_API UIView* UIPageViewGetActiveTextNote(UIPageView* pageView);
VELX_API void UIPageViewSetActiveTextNote(UIPageView* pageView, UIView* popup);
VELX_API int32_t UIPageViewGetSelectedAnnotPageNum(UIPageView* pageView); // -1 if none is selected

namespace viewer {
void LeaveHoveredAnnot(const UIPageView* pageView); // if the pointer is on one of this view
}
