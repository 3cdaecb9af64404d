// Drawing a page so that it fills a rectangle, and the class data of "UIEmbeddedView", which shows a single
// page in another program's window.
#pragma once

#include "viewer/base/types.h"

// Draws a page, stretched to fill `pageRect`. Only the part inside `update` is drawn. Both rectangles are in
// view space. Returns whether the drawing is finished. If `pass` is not kDrawAll, the drawing stops when the
// time `ticks` is over or `interrupt` returns true. The next call with kDrawContinue continues the drawing.
VELX_API RTBool UIViewDrawPage(UIView* view, PDPage* page, const UIRect32* pageRect, const UIRect32* update,
                               int16_t pass, int32_t ticks, RTBool (*cancel)(RTWord), RTWord cancelData,
                               RTBool (*interrupt)(RTWord), RTWord interruptData);

namespace viewer {

// Discards the state of an interrupted page drawing in `view`.
void ReleasePageDrawing(UIView* view);

// Procedures of the view classes "UIPageView" and "UIEmbeddedView". The class data of both is a UIPageView.
RTWord CreatePageViewData(UIView* view, RTWord doc);
RTWord CreateEmbeddedPageViewData(UIView* view, RTWord doc);
void DestroyPageViewData(UIView* view);
void SetPageViewValue(UIView* view, int32_t tag, RTWord value);

} // namespace viewer
