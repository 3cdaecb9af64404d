// The controls that a page view has in the scroll view around it: the buttons of the status row, the
// handle of the splitter, the progress view, and the scroll bars, which it takes over.
// Internal to viewer.
#pragma once

#include "viewer/view/view.h"

#include <string>

namespace viewer {

extern const UIViewHandler splitterHandleClass; // "UISplitterDrag"; its creation data is the document

// Nothing is made for a page view outside a scroll view.
void CreateControls(UIPageView* pageView, UIDoc* doc);
void DestroyControls(UIPageView* pageView);
void AttachControls(UIPageView* pageView); // to the page view's new document
void ShowLayout(UIPageView* pageView);     // after it has changed

void CancelExtrasAtIdle(UIPageView* pageView);
std::string PageLabel(int32_t pageNum, int32_t pageCount);
void PopUpAtMouse(UIPageView* pageView, UIMenu* menu, bool rightButton, int32_t initialItem);

// --- Scroll bars ---------------------------------------------------------------------------

void TakeScrollBars(UIPageView* pageView, UIView* scrollView);
void ReturnScrollBars(UIPageView* pageView);
// The view itself knows how to show a continuous layout on the vertical bar.
void LendVerticalBar(UIPageView* pageView);

// Whether a single page can't be scrolled further that way, so that the next line turns it.
bool IsAtEdge(UIPageView* pageView, bool forward);

// To a position of the bars that a single page has.
void FollowHorizontalThumb(UIPageView* pageView, int16_t position);
void FollowVerticalThumb(UIPageView* pageView, int16_t position);

} // namespace viewer
