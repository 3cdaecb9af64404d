// The arrow that shows where the text of an article continues. DrawIconCallback flashes it.
// Internal to viewer/annots.
#pragma once

#include "viewer/base/types.h"

// It is to flash beside the line below this point of the current page, the next time that is drawn.
void UIPageViewSetThreadIndicator(UIPageView* pageView, int16_t x, int16_t y);
void UIPageViewInvalidateThreadIndicator(UIPageView* pageView);
