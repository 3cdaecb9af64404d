// The view class "UIScrollView": a content view with a scroll bar at the right and one at the bottom. Other
// views can be placed above the vertical bar, to the left of the horizontal bar, and in the corner.
//
// The class "UIScrollBar" in this file is used if the shell has not registered one. Its creation data is 0
// for a horizontal bar. Its values are the UIScrollBarTag in view.h.
#pragma once

#include "viewer/view/view.h"

enum UIScrollViewTag : int32_t {
    kScrollViewContent = 0,
    kScrollViewShowHBar = 1,
    kScrollViewShowVBar = 2,
    kScrollViewAddToBottom = 5, // places a view before the horizontal bar; there can be up to ten
    kScrollViewAddToRight = 6,  // places a view before the vertical bar; there can be up to ten
    kScrollViewRemoveFromBottom = 7,
    kScrollViewRemoveFromRight = 8,
    kScrollViewCorner = 9,
    kScrollViewClearCorner = 10,
    // The tags with which UIViewGetValue returns the two scroll bars. No other values can be read.
    kScrollViewHBar = 11,
    kScrollViewVBar = 12,
    kScrollViewStatusView = 13,
    kScrollViewStatusMode = 14, // whether the status view replaces the other views in the bottom row
    kScrollViewBarsHidden = kViewValueBare,
};

namespace viewer {
extern const UIViewHandler scrollViewClass;
extern VELX_TYPE const UIViewHandler scrollBarClass;
} // namespace viewer
