// Handles the events of widgets while the form tool is active. EditingKey and EditingCursor return whether
// they have handled the event, and EditingClick whether the user is determining the tab order by clicks.
#pragma once

#include "viewer/base/types.h"

#include <vector>

namespace forms {

bool EditingClick(UIPageView* pageView, LumObj annot, int16_t x, int16_t y, int16_t clicks);
bool EditingKey(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers);
bool EditingCursor(UIPageView* pageView, LumObj annot, int16_t x, int16_t y);
void DrawForEditing(UIPageView* pageView, LumObj annot);
// Shows the dialog with the properties of a widget. If the user cancels the dialog for a new widget, which
// has no kind yet, the widget is removed.
void EditProperties(UIDoc* doc, LumObj annot);

// Copies a widget to a page, as another widget of its field. Returns null if that fails.
LumObj CopyWidget(LumObj source, PDPage* page, const FixedRect& rect);
std::vector<LumObj> WidgetsOf(PDPage* page); // in tab order; `page` may be null

} // namespace forms
