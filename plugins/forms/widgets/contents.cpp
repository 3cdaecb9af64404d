/*
 * Translates between the entries of a field and text in the platform's encoding. Text on its way
 * into the document passes through FromHost before it is compared with options or stored, and text
 * on its way out passes through ToHost. Setting a value looks for a matching option first and
 * builds a new object only if there is none. Counts are read with inheritance, and written so that
 * a field can override its parent.
 */
#include "plugins/forms/widgets/contents.h"

#include "plugins/forms/base/text.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "support/extensions/support_tables.h"

namespace forms {
namespace {

std::string HostText(LumObj value) { return ToHost(FormsValueToText(value)); }

// For a Boolean only the first character counts: the value is true if the text for true begins
// with it, as with "Yes". Integers follow strtol, which reads "12a" as 12 and "a" as 0. A type
// without a case gives null.
LumObj NewValue(LumDoc* doc, LumType type, const std::string& text, const std::string& editedFrom) {
    switch (type) {
    case kLumInteger: return LumDirectInteger(int32_t(std::strtol(text.c_str(), nullptr, 10)));
    case kLumFixed: return LumDirectFixed(RTHFTClientCStringToFixed(text.c_str()));
    case kLumBoolean: return LumDirectBoolean(FormsValueToText(LumDirectBoolean(true)).starts_with(text[0]));
    case kLumName: return LumDirectName(RTAtomFromString(text.c_str()));
    case kLumString: return NewString(doc, EditedString(editedFrom, text));
    default: return {};
    }
}

// An option with an export value becomes a pair with that value first, such as [(AT) (Austria)].
// Otherwise it is the display string alone.
LumObj NewOption(LumDoc* doc, const ChoiceOption& option) {
    const LumObj display = NewString(doc, FromHost(option.display));
    if (!option.exported) return display;
    const LumObj pair = LumNewArray(doc, false, 2);
    Append(pair, NewString(doc, FromHost(*option.exported)));
    Append(pair, display);
    return pair;
}

int32_t InheritedCount(FormField* field, RTAtom key) {
    return std::max(IntegerOf(FormsFieldGetInheritedKey(field, key)), 0);
}

// Changes a count in a field's dictionary. Zero is stored only if the field would otherwise inherit another
// count.
void SetInheritedCount(FormField* field, RTAtom key, int32_t count) {
    count = std::max(count, 0);
    // The comparison includes inherited counts, so a field whose parent already has this count
    // gets no entry of its own.
    if (!FormsFieldIsValid(field) || count == InheritedCount(field, key)) return;
    // With 3 in the parent, setting 0 stores a 0 here. With no count above, it removes the entry.
    const bool needed = count > 0 || InheritedCount(field->parent, key) > 0;
    PutOrRemove(field->dict, key, needed ? LumDirectInteger(count) : LumObj());
    FormsFieldMarkForAppearance(field);
}

} // namespace

std::string FormsGetFieldName(LumObj annot) {
    const FormField* field = FormsFieldFromAnnot(annot);
    return field ? ShownName(field->name->text) : "";
}

std::string FormsGetFieldValueText(LumObj annot) {
    return HostText(FormsFieldGetValue(FormsFieldFromAnnot(annot)));
}

void FormsSetFieldValueText(LumObj annot, LumType type, const std::string& hostText,
                            const std::string& editedFrom) {
    FormField* field = FormsFieldFromAnnot(annot);
    if (!field) return;
    if (hostText.empty()) return FormsFieldSetValue(field, {});
    const std::string text = FromHost(hostText);
    const int32_t option = type == kLumName || type == kLumString ? FormsFindOptionByText(field, text) : -1;
    if (option >= 0) return FormsFieldSelectOption(field, option);
    const LumObj value = NewValue(LumObjGetDoc(annot), type, text, editedFrom);
    // Runs on every way out, also if FormsFieldSetValue raises an error.
    const AtExit destroy([&] { RTTryInCleanUp([&] { LumObjDestroy(value); }); });
    FormsFieldSetValue(field, value);
}

FormsChoiceOptions FormsReadChoiceOptions(LumObj annot) {
    FormsChoiceOptions options;
    for (LumObj option : Elements(FieldOptions(FormsFieldFromAnnot(annot)))) {
        options.push_back({HostText(OptionDisplayValue(option)), {}});
        // Only a pair gets an export value, even one equal to its display text, so that writing
        // the options back keeps their form.
        if (IsArray(option)) options.back().exported = HostText(FormsOptionExportValue(option));
    }
    return options;
}

void FormsWriteChoiceOptions(LumObj annot, const FormsChoiceOptions& options) {
    FormField* field = FormsFieldFromAnnot(annot);
    // Options that read back as equal are left alone, so the field is neither changed nor marked.
    if (!field || options == FormsReadChoiceOptions(annot)) return;
    LumDoc* doc = LumObjGetDoc(annot);
    const LumObj array = LumNewArray(doc, false, int32_t(options.size()));
    for (const ChoiceOption& option : options) Append(array, NewOption(doc, option));
    FormsFieldMarkForAppearance(field);
    if (FormsFieldSetOptions(field, array) != 0) Raise(kErrorBadParameter);
}

int32_t FormsFindChoiceText(const FormsChoiceOptions& options, const std::string& text, int32_t byDefault) {
    // Tries the export values of all options before any display text. An option without an export
    // value cannot match here, as an empty optional differs from every string.
    auto found =
        std::ranges::find_if(options, [&](const ChoiceOption& option) { return option.exported == text; });
    if (found == options.end()) found = std::ranges::find(options, text, &ChoiceOption::display);
    return found == options.end() ? byDefault : int32_t(found - options.begin());
}

int32_t FormsFindOptionByText(FormField* field, const std::string& pdfText) {
    const LumObj options = FieldOptions(field);
    int32_t index = LengthOf(options) - 1;
    // Runs from the end, so the last of several options with the same export value wins. Without
    // options, the index begins at -1 and is returned at once.
    while (index >= 0 && FormsValueToText(FormsOptionExportValue(LumArrayGet(options, index))) != pdfText)
        index--;
    return index;
}

int32_t RepairDefaultOption(FormField* field) {
    const LumObj value = FormsGetAttribute(field, kAttributeDefaultValue);
    const int32_t index = OptionIndex(IsArray(value) ? LumArrayGet(value, 0) : value, FieldOptions(field));
    const bool canBeTyped = FormsFieldGetFlags(field, kFieldFlagWord) & kFieldEdit;
    if (index < 0 && !canBeTyped) RemoveEntry(FormsFieldGetLumObj(field), names::DV);
    return std::max(index, 0);
}

int32_t FormsGetTopIndex(FormField* field) { return InheritedCount(field, names::TI); }
void FormsSetTopIndex(FormField* field, int32_t index) { SetInheritedCount(field, names::TI, index); }
int32_t FormsGetMaxLen(FormField* field) { return InheritedCount(field, names::MaxLen); }
void FormsSetMaxLen(FormField* field, int32_t length) { SetInheritedCount(field, names::MaxLen, length); }

} // namespace forms
