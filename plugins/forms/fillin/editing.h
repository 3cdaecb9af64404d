// Typing into text fields and combo boxes: procedures of their kinds (widgets/kind.h).
//
// An edit lasts as long as its editor is the document's selection; then its text becomes the field's
// value. The same happens when the editor loses the keyboard focus, for instance to the Print dialog.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

void BeginEdit(LumObj annot, UIPageView* pageView); // of a widget on any visible page
bool IsBeingEdited(LumObj annot, UIPageView* pageView);
// Stores what is being typed before the work, and lets the user type on after it, unless it has changed that
// text. With `takesFocus` also if another window had the focus before.
void InterruptEdit(UIDoc* view, const std::function<void()>& work, bool takesFocus = false);
void EditFocusChanged(UIPageView* pageView, LumObj annot, bool selected);
void ComboClick(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks);

// They keep an editor positioned over its widget, and end the edit when the widget scrolls out of view.
void RegisterEditTracking();

} // namespace forms
