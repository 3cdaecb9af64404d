// Values, default values and the options of choice fields. FormsFieldSetValue and FormsFieldReset are
// declared in plugins/forms/forms.h.
//
// An option is a value, or a pair of the value that is exported and the text that is shown.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj FormsOptionExportValue(LumObj option);
LumObj OptionDisplayValue(LumObj option);
LumObj FieldOptions(FormField* field); // the inherited Opt array, or null

// Of several options with that export value the last counts.
int32_t OptionIndex(LumObj value, LumObj options);    // -1 if none
LumObj FormsFindOption(LumObj value, LumObj options); // the option's own export value, or null
int32_t FormsFieldFindOption(FormField* field);       // the index of the field's value; -1 if none
void FormsFieldSelectOption(FormField* field, int32_t index);

void EmptyField(FormField* field); // its default is not offered again, even if it had no value

// Also resets the field. False if the value is refused: by a push button, or because it is no option.
bool FormsFieldSetDefaultValue(FormField* field, LumObj value);

// Makes one widget show the value: by its state if it has one of that name, else through its kind.
void UpdateWidget(FormField* widget, LumObj value);
// Builds the widget's appearance again for the field's value; a field without a value is reset.
void RegenerateWidget(FormField* widget);

} // namespace forms
