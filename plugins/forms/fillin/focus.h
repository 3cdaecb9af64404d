// Which widgets take input, and how the focus moves among them. The widget that has the focus is the
// document's selection.
#pragma once

#include "viewer/base/types.h"

namespace forms {

bool AcceptsInput(LumObj annot);
bool IsTabStop(LumObj annot);

// On the current page, backwards with Shift; null if there is none. A null widget stands outside.
LumObj NextTabStop(UIPageView* pageView, LumObj annot, int16_t modifiers);
void BeepForNoTabStop();
// These two take a widget of any visible page.
bool IsInSight(UIPageView* pageView, LumObj annot); // at least in part
void ScrollIntoView(UIPageView* pageView, LumObj annot);

// VK_TAB goes to the next field; any other key leaves this one.
void NavigateFields(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers);

void GiveFocus(UIPageView* pageView, LumObj annot);
// Tab when no field has the focus: goes on from the one that had it last. False: the page has no field for
// it.
bool ReturnFocus(UIPageView* pageView, int16_t modifiers);

// On a page that has newly come into view, the first field gets the focus as soon as it is in sight, unless
// it is filled in.
void FocusFirstFieldWhenDrawn(UIPageView* pageView);
void RegisterFocusListeners();

} // namespace forms
