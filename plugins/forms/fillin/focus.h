// Which widgets take input, and how the focus moves among them. The widget that has the focus is the
// document's selection.
#pragma once

#include "viewer/base/types.h"

namespace forms {

bool AcceptsInput(LumObj annot);
bool IsTabStop(LumObj annot);

// Returns the next widget on the current page to which Tab goes, or the previous one if `modifiers` contain
// Shift. Returns null if there is none. If `annot` is null, begins with the first or last widget.
LumObj NextTabStop(UIPageView* pageView, LumObj annot, int16_t modifiers);
void BeepForNoTabStop();
// IsInSight and ScrollIntoView accept a widget on any visible page.
bool IsInSight(UIPageView* pageView, LumObj annot); // whether at least a part of it is visible
void ScrollIntoView(UIPageView* pageView, LumObj annot);

// Handles a key with which the user leaves the widget `annot`. VK_TAB gives the focus to the next field, or
// with Shift to the previous one. Any other key only ends the focus.
void NavigateFields(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers);

void GiveFocus(UIPageView* pageView, LumObj annot);
// Handles Tab while no field has the focus. Continues from the field that had the focus last, if its page is
// still visible. Returns false if no field on the page can get the focus.
bool ReturnFocus(UIPageView* pageView, int16_t modifiers);

// Call this when a new page has come into view. Its first field gets the focus as soon as it is visible,
// unless it is filled in.
void FocusFirstFieldWhenDrawn(UIPageView* pageView);
void RegisterFocusListeners();

} // namespace forms
