// What a widget's field holds, as host text: its name, its value and its options.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

std::string FormsGetFieldName(LumObj annot);
std::string FormsGetFieldValueText(LumObj annot);
// Makes a value of the type and sets it. An empty text clears the field; that of an option selects it. A
// string gets the characters that the text lacks from the one that it was edited from.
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
// Searches the export texts, then the display texts.
int32_t FormsFindChoiceText(const FormsChoiceOptions& options, const std::string& text, int32_t byDefault);
int32_t FormsFindOptionByText(FormField* field, const std::string& pdfText); // by export value; -1 if none
// The option of the default value, or of the first of several. If there is none, the answer is 0, and the
// default value is removed from a field that the user cannot type into.
int32_t DefaultOptionIndex(FormField* field);

int32_t FormsGetTopIndex(FormField* field);
void FormsSetTopIndex(FormField* field, int32_t index);
int32_t FormsGetMaxLen(FormField* field); // 0: no limit
void FormsSetMaxLen(FormField* field, int32_t length);

} // namespace forms
