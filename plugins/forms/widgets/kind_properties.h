// What each kind of widget adds to the common properties. Texts are host text.
//
// Without the field's widget mark (FormsFieldSetWidgetMark), applying the record of a text or choice field
// only stores its value.
#pragma once

#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/properties.h"

namespace forms {

struct FormsTextProps : FormsWidgetProps {
    std::string value, defaultValue;
    std::string
        stored; // the value as the string in the document, which may have characters that host text lacks
    bool multiLine = false, password = false;
    int32_t maxLength = 0; // 0 if none
};
FormsTextProps FormsTextPropsNew(LumObj annot);
void FormsTextPropsApply(FormsTextProps& properties, LumObj annot);

// Of combo boxes and list boxes.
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

// Of check boxes and radio buttons.
struct FormsToggleProps : FormsWidgetProps {
    LumObj icon;
    std::string style; // its first character is the mark
    bool defaultOn = false;
    RTAtom onState = names::Off;
};
FormsToggleProps FormsTogglePropsNew(LumObj annot);
void FormsTogglePropsApply(FormsToggleProps& properties, LumObj annot);

} // namespace forms
