// The name, the value and the options of a widget's field, as text in the platform's encoding.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

std::string FormsGetFieldName(LumObj annot);
std::string FormsGetFieldValueText(LumObj annot);
// Sets the value of a widget's field to `text`. An empty text clears the field. If `type` is a string or a
// name, and `text` is the export value of an option, selects that option. Otherwise, stores the text as an
// object of the type `type`. `editedFrom` has the bytes of the string before the user's changes, to keep
// characters that the editor cannot show.
void FormsSetFieldValueText(LumObj annot, LumType type, const std::string& text,
                            const std::string& editedFrom = "");

struct ChoiceOption {
    std::string display;
    std::optional<std::string> exported;
    friend bool operator==(const ChoiceOption&, const ChoiceOption&) = default;
};
using FormsChoiceOptions = std::vector<ChoiceOption>;

FormsChoiceOptions FormsReadChoiceOptions(LumObj annot);
void FormsWriteChoiceOptions(LumObj annot, const FormsChoiceOptions& options);
// Returns the index of the option whose export text is `text`, or else of the option whose display text is
// `text`. Returns `byDefault` if there is no such option.
int32_t FormsFindChoiceText(const FormsChoiceOptions& options, const std::string& text, int32_t byDefault);
int32_t FormsFindOptionByText(FormField* field, const std::string& pdfText); // by export value; -1 if none
// Returns the index of the option that is the field's default value. If the default value is an array, only
// its first element counts. Returns 0 if the default value is missing or not one of the options. Removes a
// default value that is not one of the options, unless the user can type other values into the field.
int32_t RepairDefaultOption(FormField* field);

int32_t FormsGetTopIndex(FormField* field);
void FormsSetTopIndex(FormField* field, int32_t index);
int32_t FormsGetMaxLen(FormField* field); // 0: no limit
void FormsSetMaxLen(FormField* field, int32_t length);

} // namespace forms
