// The controls of a page view that are in the scroll view around it: the buttons of the status row, the
// handle of the splitter, the progress view, and the scroll bars, whose events the page view handles.
// Internal to viewer.
#pragma once

#include "viewer/view/view.h"

#include <string>

namespace viewer {

extern const UIViewHandler splitterHandleClass; // "UISplitterDrag"; its creation data is the document

// Creates the controls of a page view. Does nothing if the page view is not inside a scroll view.
void CreateControls(UIPageView* pageView, UIDoc* doc);
void DestroyControls(UIPageView* pageView);
void AttachControls(UIPageView* pageView); // connects the controls with the page view's new document
void ShowLayout(UIPageView* pageView);     // call this after a change of the layout

void CancelExtrasAtIdle(UIPageView* pageView);
std::string PageLabel(int32_t pageNum, int32_t pageCount);
void PopUpAtMouse(UIPageView* pageView, UIMenu* menu, bool rightButton, int32_t initialItem);

// --- Scroll bars ---------------------------------------------------------------------------

void TakeScrollBars(UIPageView* pageView, UIView* scrollView);
void ReturnScrollBars(UIPageView* pageView);
// Connects the vertical scroll bar with the view in a continuous layout, because the view can then update the
// bar by itself. For a single page, disconnects them.
void LendVerticalBar(UIPageView* pageView);

// Whether the view shows the bottom of a single page, or the top if `forward` is false. If so, scrolling by
// another line turns the page.
bool IsAtEdge(UIPageView* pageView, bool forward);

// These functions scroll a single page to a position of its horizontal or vertical scroll bar.
void FollowHorizontalThumb(UIPageView* pageView, int16_t position);
void FollowVerticalThumb(UIPageView* pageView, int16_t position);

} // namespace viewer
