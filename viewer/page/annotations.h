// The annotations on the current page of a page view: where they are, and which one the pointer is on.
//
// An annotation is ignored if it has no subtype or no area, or if it is hidden and kPrefFitAnnotations is not
// set. Each handler tells in which layer its annotations are, and this determines which one is on top.
//
// While an annotation is selected, the selection of the document has the type "Annotation". Its data is a
// PDAnnot that was allocated with RTmalloc. The selection server frees it.
//
// Coordinates are in the device space of the current page.
#pragma once

#include "viewer/base/types.h"

// Returns whether there is an annotation at the point (x, y). Stores the topmost one in `annot`, which may be
// null.
VELX_API RTBool UIPageViewIsAnnotAtPoint(UIPageView* pageView, int16_t x, int16_t y, LumObj* annot);

// These functions pass a click or a pointer movement to the annotation at the point (x, y). They return
// whether its handler has handled the event. While Shift is held, no annotation gets the event, and they
// return false.
VELX_API RTBool UIPageViewDeferClickToAnnot(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                            int16_t clicks);
VELX_API RTBool UIPageViewDeferAdjustToAnnot(UIPageView* pageView, int16_t x, int16_t y);

VELX_API void UIPageViewGetAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect);
// Returns the part of the annotation's rectangle that is visible in the view.
VELX_API void UIPageViewGetClippedAnnotRect(UIPageView* pageView, LumObj annot, UIRect* rect);
VELX_API void UIPageViewSetAnnotRect(UIPageView* pageView, LumObj annot, const UIRect* rect);
VELX_API void UIPageViewSetAnnotLocation(UIPageView* pageView, LumObj annot, int16_t x, int16_t y);
VELX_API void UIPageViewScrollToAnnot(UIPageView* pageView, LumObj annot);

// Redraws the annotations with this subtype on the visible pages, or all annotations there if `subtype` is
// kNoAtom.
VELX_API void UIPageViewInvalidateAnnots(UIPageView* pageView, RTAtom subtype);

// These functions return and set the pop-up, which is the view that shows the selected note while it is open.
// It is null until it is needed for the first time.
VELX_API UIView* UIPageViewGetActiveTextNote(UIPageView* pageView);
VELX_API void UIPageViewSetActiveTextNote(UIPageView* pageView, UIView* popup);
VELX_API int32_t UIPageViewGetSelectedAnnotPageNum(UIPageView* pageView); // -1 if none is selected

namespace viewer {
// Called before the document of `pageView` is closed or detached. If the pointer was last on an annotation of
// this page view, calls the CursorLeave procedure of the annotation's handler.
void LeaveHoveredAnnot(const UIPageView* pageView);
}
