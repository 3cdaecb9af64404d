// What the handler of widgets does while the form tool is active: selecting, moving, sizing, copying,
// renaming, and the order of tabs. The first three return whether they have dealt with the event.
#pragma once

#include "viewer/base/types.h"

#include <vector>

namespace forms {

bool EditingClick(UIPageView* pageView, LumObj annot, int16_t x, int16_t y, int16_t clicks);
bool EditingKey(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers);
bool EditingCursor(UIPageView* pageView, LumObj annot, int16_t x, int16_t y);
void DrawForEditing(UIPageView* pageView, LumObj annot);
// A widget that has no field yet is removed unless the user confirms.
void EditProperties(UIDoc* doc, LumObj annot);

// A further widget of the same field. Null if it cannot be made.
LumObj CopyWidget(LumObj source, PDPage* page, const FixedRect& rect);
std::vector<LumObj> WidgetsOf(PDPage* page); // in the order of tabs; the page may be null

} // namespace forms
