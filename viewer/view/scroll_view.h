// The view class "UIScrollView": a content view with a scroll bar at the right and one at the bottom.
// Further views can stand before the bars and in the corner between them; all are its children.
//
// The class "UIScrollBar" here serves where the shell has registered none of its own. Its creation data is
// 0 for a horizontal bar, and its values are in view.h.
#pragma once

#include "viewer/view/view.h"

enum UIScrollViewTag : int32_t {
    kScrollViewContent = 0,
    kScrollViewShowHBar = 1,
    kScrollViewShowVBar = 2,
    kScrollViewAddToBottom = 5, // up to ten views each
    kScrollViewAddToRight = 6,
    kScrollViewRemoveFromBottom = 7,
    kScrollViewRemoveFromRight = 8,
    kScrollViewCorner = 9,
    kScrollViewClearCorner = 10,
    kScrollViewHBar = 11, // only these two can be read
    kScrollViewVBar = 12,
    kScrollViewStatusView = 13,
    kScrollViewStatusMode = 14, // the status view stands in for the views of the bottom row
    kScrollViewBarsHidden = kViewValueBare,
};

namespace viewer {
extern const UIViewHandler scrollViewClass;
extern VELX_TYPE const UIViewHandler scrollBarClass;
} // namespace viewer
