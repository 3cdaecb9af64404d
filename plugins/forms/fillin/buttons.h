// The behavior of push buttons, check boxes and radio buttons while a form is filled in. Most functions are
// procedures of these kinds of widgets (see widgets/kind.h).
#pragma once

#include "viewer/base/types.h"

namespace forms {

// Switches a check box or a radio button on or off. A field with kFieldNoToggleToOff is never switched off.
// Raises kErrorBadStructure if Off is the only state with an appearance.
void FormsButtonToggle(LumObj annot);

bool FormsButtonDraw(LumObj annot, UIPageView* pageView, bool active);
void FormsButtonKey(LumObj annot, uint16_t key, int16_t modifiers);
void ButtonClick(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks);
void RadioClick(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks);

} // namespace forms
