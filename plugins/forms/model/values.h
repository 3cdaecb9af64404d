// Values, default values and the options of choice fields. plugins/forms/forms.h has further functions.
//
// An option is a value, or a pair of the exported value and the text that is shown.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj FormsOptionExportValue(LumObj option);
LumObj OptionDisplayValue(LumObj option);
LumObj FieldOptions(FormField* field); // the inherited Opt array, or null

// Returns the index of the last option whose export value equals `value`, or -1 if there is none.
int32_t OptionIndex(LumObj value, LumObj options);
// Searches for `value` among the export values of the options. Returns the equal export value, whose
// characters may be encoded differently, or null if there is none.
LumObj FormsFindOption(LumObj value, LumObj options);
int32_t FormsFieldFindOption(FormField* field); // the index of the field's value; -1 if none
void FormsFieldSelectOption(FormField* field, int32_t index);

// Removes the value of a field. When the user edits the field, its default value is no longer offered either.
void EmptyField(FormField* field);

// Changes the default value of a field, and resets the field to it. Does nothing if `value` already is the
// default value. Returns false for a push button, or if `value` is not one of the field's options.
bool FormsFieldSetDefaultValue(FormField* field, LumObj value);

// Makes one widget show `value`. If `value` is a name, and the widget has an appearance for the state with
// this name, it changes to that state. Otherwise, or if the widget is marked for a new appearance, its
// appearance is built again.
void UpdateWidget(FormField* widget, LumObj value);
// Builds the widget's appearance again. If the field has no value, it is reset to its default value.
void RegenerateWidget(FormField* widget);

} // namespace forms
