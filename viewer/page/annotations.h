// The annotations on the current page of a page view: where they are, and which one the pointer is on.
//
// An annotation is ignored if it has no subtype or no area, or if it is hidden and kPrefFitAnnotations is not
// set. The layer that its handler returns determines which one is on top.
//
// A selected annotation is a selection of the type "Annotation". Its data is a PDAnnot from RTmalloc, which
// the selection server frees.
//
// Coordinates are in the device space of the current page.
#pragma once

#include "viewer/base/types.h"

// Whether there is an annotation at the point (x, y). Stores the topmost one in `annot`, which may be null.
VELX_API RTBool UIPageViewIsAnnotAtPoint(UIPageView* pageView, int16_t x, int16_t y, LumObj* annot);

// These functions pass a click or a pointer movement to the annotation at the point (x, y), and return
// whether its handler has handled it. They also return true if the document has been closed meanwhile. While
// Shift is held, no annotation gets the event.
VELX_API RTBool UIPageViewDeferClickToAnnot(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                            int16_t clicks);
VELX_API RTBool UIPageViewDeferAdjustToAnnot(UIPageView* pageView, int16_t x, int16_t y);

VELX_API void UIPageViewGetAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect);
// Returns the part of the annotation's rectangle that is visible in the view.
VELX_API void UIPageViewGetClippedAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect);
VELX_API void UIPageViewSetAnnotRect(UIPageView* pageView, LumObj annot, const UIRect* rect);
VELX_API void UIPageViewSetAnnotLocation(UIPageView* pageView, LumObj annot, int16_t x, int16_t y);
VELX_API void UIPageViewScrollToAnnot(UIPageView* pageView, LumObj annot);

// Redraws the annotations with this subtype on the visible pages. kNoAtom means all subtypes.
VELX_API void UIPageViewInvalidateAnnots(UIPageView* pageView, RTAtom subtype);

// These functions return and set the view that shows the selected note while it is open. The view is null
// until it is needed for the first time.
VELX_API UIView* UIPageViewGetActiveTextNote(UIPageView* pageView);
VELX_API void UIPageViewSetActiveTextNote(UIPageView* pageView, UIView* popup);
VELX_API int32_t UIPageViewGetSelectedAnnotPageNum(UIPageView* pageView); // -1 if none is selected

namespace viewer {
// Calls the CursorLeave procedure for the annotation that the pointer was last on, if that annotation is in
// `pageView`. Called before the document is closed or detached.
void LeaveHoveredAnnot(const UIPageView* pageView);
}
