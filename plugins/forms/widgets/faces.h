// The appearances of the six kinds of widgets: their buildAppearance procedures (kind.h). On failure, the old
// appearance stays.
#pragma once

#include "support/types.h"

#include <string>

namespace forms {

void BuildTextAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);
void BuildComboAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);
void BuildListAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);
void BuildPushButtonAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);
void BuildRadioButtonAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);
void BuildCheckBoxAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj value);

// These functions draw the normal appearance of a push button. FormsApPushButtonDown also draws the pressed
// one.
void FormsApPushButton(LumObj annot);
void FormsApPushButtonDown(LumObj annot);

// Whether a text field or combo box has room for the whole text, or a list box for all its options.
bool HasRoomFor(LumObj annot, const std::string& text);

// Returns the background of a field's text, drawn from the widget's MK, or the normal appearance if there is
// no MK. Returns null if there is nothing to draw.
LumObj FormsGetWidgetBackground(LumObj annot);

} // namespace forms
