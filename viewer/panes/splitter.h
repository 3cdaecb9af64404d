// The view class "UISplitterView": two panes and a divider between them that the user can drag. Its
// creation data is the document that remembers the position, or null.
#pragma once

#include "viewer/view/view.h"

enum UISplitterTag : int32_t {
    kSplitterFirstPane = 1, // at the left or top
    kSplitterSecondPane = 2,
    kSplitterPosition = 3,
    kSplitterClampedPosition = 4, // can only be read: where the divider really is
    kSplitterMinPane = 5,         // a narrower pane collapses
    kSplitterStacked = 6,         // the panes lie one above the other
    kSplitterDocument = 1000,
    kSplitterSinglePane = kViewValueBare, // only the second pane is shown
};

// Positions.
inline constexpr int32_t kSplitterFirstCollapsed = 0;
inline constexpr int32_t kSplitterSecondCollapsed = 0x7FFF;

// Drags the divider from this point until the mouse is released. Other views are ignored.
VELX_API void UISplitterViewTrackDrag(UIView* view, int32_t x, int32_t y);

namespace viewer {
extern const UIViewHandler splitterClass;
}
