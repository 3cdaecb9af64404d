// The appearances of the six kinds of widgets: their buildAppearance procedures (kind.h). When a new
// appearance cannot be made, the old one stays.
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

// FormsApPushButton draws the normal appearance of a push button from the widget's entries.
// FormsApPushButtonDown also draws the appearance of the pressed button.
void FormsApPushButton(LumObj annot);
void FormsApPushButtonDown(LumObj annot);

// Whether a text field or a combo box has room for the whole text. For a list box, whether it has room for
// all its options.
bool HasRoomFor(LumObj annot, const std::string& text);

// Returns the background of a field's text: a new form XObject drawn from the widget's MK, or the normal
// appearance if there is no MK. Returns null if there is nothing to draw.
LumObj FormsGetWidgetBackground(LumObj annot);

} // namespace forms
