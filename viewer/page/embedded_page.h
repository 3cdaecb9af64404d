// A page that fills a view in another program's window: the implementation of the class "UIEmbeddedView".
#pragma once

#include "viewer/base/types.h"

// Draws the page stretched over `pageRect`, as far as it lies in `update`; both are in view space. With a
// pass other than 0 it stops after so many ticks, or when the interrupt procedure says so, and continues at
// the next call. Returns whether the page is complete.
VELX_API RTBool UIViewDrawPage(UIView* view, PDPage* page, const UIRect32* pageRect, const UIRect32* update,
                               int16_t pass, int32_t ticks, RTBool (*cancel)(RTWord), RTWord cancelData,
                               RTBool (*interrupt)(RTWord), RTWord interruptData);

namespace viewer {

// Gives up a page that is partly drawn. Called for every view that is destroyed.
void ReleasePageDrawing(UIView* view);

// The procedures of the page view's class that the embedded view's class shares. The data is a UIPageView.
RTWord CreatePageViewData(UIView* view, RTWord doc);
RTWord CreateEmbeddedPageViewData(UIView* view, RTWord doc);
void DestroyPageViewData(UIView* view);
void SetPageViewValue(UIView* view, int32_t tag, RTWord value);

} // namespace viewer
