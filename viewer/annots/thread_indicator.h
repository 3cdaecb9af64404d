// The arrow that shows where the text of an article continues. DrawIconCallback flashes it.
// Internal to viewer/annots.
#pragma once

#include "viewer/base/types.h"

// Places the arrow that shows where an article continues just below a point in device space. It flashes when
// the current page is next drawn.
void UIPageViewSetThreadIndicator(UIPageView* pageView, int16_t x, int16_t y);
void UIPageViewInvalidateThreadIndicator(UIPageView* pageView);
