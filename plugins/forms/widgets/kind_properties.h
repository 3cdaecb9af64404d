// The properties that only some kinds of widgets have. Texts are in the platform's encoding.
//
// Without the widget mark (FormsFieldSetWidgetMark), applying the properties of a text or choice field only
// stores its value and, for a list box, the first visible line.
#pragma once

#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/properties.h"

namespace forms {

struct FormsTextProps : FormsWidgetProps {
    std::string value, defaultValue;
    // The bytes of the value in the document, which may contain characters that `value` lacks.
    std::string stored;
    bool multiLine = false, password = false;
    int32_t maxLength = 0; // 0 if none
};
FormsTextProps FormsTextPropsNew(LumObj annot);
void FormsTextPropsApply(FormsTextProps& properties, LumObj annot);

// The properties of combo boxes and list boxes.
struct FormsChoiceProps : FormsWidgetProps {
    std::string value;
    FormsChoiceOptions options;
    int32_t defaultIndex = 0, topIndex = 0;
    bool sorted = false, editable = false;
};
FormsChoiceProps FormsChoicePropsNew(LumObj annot);
void FormsChoicePropsApply(FormsChoiceProps& properties, LumObj annot);

struct FormsPushButtonProps : FormsWidgetProps {
    std::string caption, downCaption;
    LumObj icon, downIcon;
    int32_t captionPosition = 0;
    RTAtom highlight = names::I;
};
FormsPushButtonProps FormsPushButtonPropsNew(LumObj annot);
void FormsPushButtonPropsApply(FormsPushButtonProps& properties, LumObj annot);

// The properties of check boxes and radio buttons.
struct FormsToggleProps : FormsWidgetProps {
    LumObj icon;
    std::string style; // The first character is the mark, in ZapfDingbats.
    bool defaultOn = false;
    RTAtom onState = names::Off;
};
FormsToggleProps FormsTogglePropsNew(LumObj annot);
void FormsTogglePropsApply(FormsToggleProps& properties, LumObj annot);

} // namespace forms
