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

// From the widget's entries: the normal appearance of a push button, and that with the pressed one.
void FormsApPushButton(LumObj annot);
void FormsApPushButtonDown(LumObj annot);

// Whether a text field or a combo box has room for the whole text, and a list box for all its options.
bool HasRoomFor(LumObj annot, const std::string& text);

// What lies under the text of a field: a new form drawn from its MK, or else its normal appearance, or null.
LumObj FormsGetWidgetBackground(LumObj annot);

} // namespace forms
