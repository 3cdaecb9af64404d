// The arrow that shows where the text of an article continues. DrawIconCallback flashes it.
// Internal to viewer/annots.
#pragma once

#include "viewer/base/types.h"

// Sets the position of the arrow that shows where an article continues. The arrow is placed just below the
// point (x, y) in device space, and flashes when the current page is next drawn.
void UIPageViewSetThreadIndicator(UIPageView* pageView, int16_t x, int16_t y);
void UIPageViewInvalidateThreadIndicator(UIPageView* pageView);
