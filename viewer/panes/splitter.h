// The view class "UISplitterView": two panes and a divider between them that the user can drag. Its creation
// data is the document that the panes show, or null.
#pragma once

#include "viewer/view/view.h"

enum UISplitterTag : int32_t {
    kSplitterFirstPane = 1, // at the left or at the top
    kSplitterSecondPane = 2,
    kSplitterPosition = 3,
    kSplitterClampedPosition = 4, // the actual position of the divider; can only be read
    kSplitterMinPane = 5,         // the smallest pane size in pixels; a smaller pane collapses
    kSplitterStacked = 6,         // the first pane is above the second one
    kSplitterDocument = 1000,
    kSplitterSinglePane = kViewValueBare, // only the second pane is shown
};

// Special values of kSplitterPosition, for which the first or the second pane is collapsed.
inline constexpr int32_t kSplitterFirstCollapsed = 0;
inline constexpr int32_t kSplitterSecondCollapsed = 0x7FFF;

// Lets the user drag the divider until the mouse is released. The mouse was pressed at the point (x, y). Does
// nothing if `view` is not a splitter.
VELX_API void UISplitterViewTrackDrag(UIView* view, int32_t x, int32_t y);

namespace viewer {
extern const UIViewHandler splitterClass;
}
