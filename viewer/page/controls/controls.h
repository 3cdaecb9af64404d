// The controls of a page view in the surrounding scroll view: the status row, the handle of the splitter, the
// progress view, and the scroll bars.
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

void TakeScrollBars(UIPageView* pageView, UIView* scrollView);
void ReturnScrollBars(UIPageView* pageView);
// In a continuous layout, connects the vertical scroll bar with the view, which then updates the bar by
// itself. For a single page, disconnects them.
void LendVerticalBar(UIPageView* pageView);

// Whether the view shows the bottom of a single page, or the top if `forward` is false. Scrolling by another
// line then turns the page.
bool IsAtEdge(UIPageView* pageView, bool forward);

// These functions scroll the page to match `position`, the new position of the thumb in the horizontal or
// vertical scroll bar. If `position` belongs to another page, FollowVerticalThumb goes to that page.
void FollowHorizontalThumb(UIPageView* pageView, int16_t position);
void FollowVerticalThumb(UIPageView* pageView, int16_t position);

} // namespace viewer
