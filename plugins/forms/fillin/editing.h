// Typing into text fields and combo boxes. EditFocusChanged and ComboClick are procedures of these kinds of
// widgets (see widgets/kind.h).
//
// While the user types, the document's selection is an editor over the widget. Its text becomes the field's
// value when the selection ends, or when the editor loses the keyboard focus.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

void BeginEdit(LumObj annot, UIPageView* pageView); // the widget may be on any visible page
bool IsBeingEdited(LumObj annot, UIPageView* pageView);
// Stores the text that the user is typing, calls `work`, and then lets the user continue typing. If `work`
// has changed the text, the editing ends. If the editor does not have the keyboard focus and `takesFocus` is
// false, only calls `work`.
void InterruptEdit(UIDoc* view, const std::function<void()>& work, bool takesFocus = false);
void EditFocusChanged(UIPageView* pageView, LumObj annot, bool selected);
void ComboClick(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks);

// Registers callbacks that keep an editor over its widget. They end the editing when the widget is hidden or
// its page is no longer visible.
void RegisterEditTracking();

} // namespace forms
