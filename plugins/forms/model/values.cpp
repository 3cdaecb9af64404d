#include "plugins/forms/model/values.h"

#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/kind.h"

#include <functional>

namespace forms {
namespace {

bool IsPushButton(const FormField* field) {
    return field->type == names::Btn && (field->fieldFlags & kFieldPushButton);
}

// Returns `value`, or null if it is the state Off of a check box or a radio button, which is the same as no
// value.
LumObj WithoutOff(const FormField* field, LumObj value) {
    return field->type == names::Btn && NameOf(value) == names::Off ? LumObj() : value;
}

// Returns the state of a check box or a radio button as a name. Some programs write it as a string instead.
// Returns any other value unchanged.
LumObj AsState(const FormField* field, LumObj value) {
    if (field->type != names::Btn || !IsString(value)) return value;
    RTAtom state = kNoAtom;
    RTAtomExistsForString(StringAsName(value).c_str(), &state);
    return state == kNoAtom ? LumObj() : LumDirectName(state);
}

// Whether a value equals the export value of an option. Strings are compared by their characters, because one
// of them may be in Unicode, and the other one in PDFDocEncoding.
bool SameChoice(LumObj a, LumObj b) {
    return IsString(a) && IsString(b) ? StringAsName(a) == StringAsName(b) : FormsValuesEqual(a, b);
}

// Stores `value` under `key` in the topmost dictionary of a field. Removes `key` from all other dictionaries
// with the same full name, such as those of the field's widgets, because they share this value.
void StoreShared(FormField* field, RTAtom key, LumObj value) {
    const FormField* level = FieldLevel(field->name->fields.front());
    const LumObj copy = FormsCopyObject(LumObjGetDoc(level->dict), true, value);
    if (LumObjIsNull(copy) != LumObjIsNull(value)) Raise(kErrorBadParameter);
    for (const FormField* same : field->name->fields) RemoveEntry(same->dict, key);
    PutOrRemove(level->dict, key, copy);
}

void RememberPassword(FormField* field) {
    if (field->type != names::Tx || !(field->fieldFlags & kFieldPassword)) return;
    const LumObj form = FormOf(field->dict);
    if (!IsDict(form)) return;
    const LumObj passwords = SubArray(form, names::Passwords);
    RemoveElement(passwords, FieldLevel(field)->dict);
    Append(passwords, FieldLevel(field)->dict);
}

// Makes all widgets show the value, and then raises the first error of a widget.
void UpdateWidgets(const std::vector<FormField*>& widgets, LumObj value) {
    RTErrorCode firstError = 0;
    for (FormField* widget : widgets) {
        const RTErrorCode error = RTTry([&] { UpdateWidget(widget, value); });
        if (!firstError) firstError = error;
    }
    if (firstError) Raise(firstError);
}

void ChangeValue(FormField* field, LumObj value) {
    const LumObj old = WithoutOff(field, FormsFieldGetValue(field));
    FormsEvent event = {
        .doc = FormsFieldGetDoc(field), .field = field, .value = WithoutOff(field, AsState(field, value))};
    FormsHookListRun(kHookValueWillChange, event);
    if (event.cancel || !FormsFieldIsValid(field)) return;

    value = WithoutOff(field, event.value);
    std::vector<FormField*> widgets = field->name->fields;
    if (!FormsValuesEqual(old, value)) {
        StoreShared(field, names::V, value);
        field->Set(kStateEmptied, LumObjIsNull(value));
        RememberPassword(field);
        FormsHookListRun(kHookValueDidChange, event);
        // UpdateWidgets must replace the appearances of all widgets, because they show the old value. But a
        // widget with the flag kStateNeedsAppearance may keep its old appearance if our fonts lack a
        // character of the new value. So remove this flag.
        if (field->type != names::Btn)
            for (FormField* widget : widgets) widget->Set(kStateNeedsAppearance, false);
    } else {
        std::erase_if(widgets, std::not_fn(FormsFieldNeedsAppearance)); // the others already show the value
    }
    UpdateWidgets(widgets, value);
}

bool IsAmongOptions(LumObj value, LumObj options) {
    const auto known = [&](LumObj one) {
        return LumObjIsNull(one) || !LumObjIsNull(FormsFindOption(one, options));
    };
    if (!IsArray(value)) return !IsArray(options) || known(value);
    return IsArray(options) && LengthOf(options) >= LengthOf(value) &&
           std::ranges::all_of(Elements(value), known);
}

} // namespace

LumObj FormsOptionExportValue(LumObj option) {
    if (!IsArray(option)) return option;
    return LumArrayGet(option, LumObjIsNull(LumArrayGet(option, 0)) ? 1 : 0);
}

LumObj OptionDisplayValue(LumObj option) {
    if (!IsArray(option)) return option;
    return LumArrayGet(option, LumObjIsNull(LumArrayGet(option, 1)) ? 0 : 1);
}

LumObj FieldOptions(FormField* field) {
    const LumObj options = FormsFieldGetInheritedKey(field, names::Opt);
    return IsArray(options) ? options : LumObj();
}

int32_t OptionIndex(LumObj value, LumObj options) {
    int32_t index = LengthOf(options) - 1;
    while (index >= 0 && !SameChoice(FormsOptionExportValue(LumArrayGet(options, index)), value)) index--;
    return index;
}

LumObj FormsFindOption(LumObj value, LumObj options) {
    const int32_t index = OptionIndex(value, options);
    return index < 0 ? LumObj() : FormsOptionExportValue(LumArrayGet(options, index));
}

int32_t FormsFieldFindOption(FormField* field) {
    return OptionIndex(FormsFieldGetValue(field), FieldOptions(field));
}

void FormsFieldSelectOption(FormField* field, int32_t index) {
    if (index < 0 || !FormsFieldIsValid(field)) return;
    const LumObj options = FieldOptions(field);
    if (!IsArray(options)) return UpdateWidgets(std::vector(field->name->fields), {});
    FormsFieldSetValue(field, FormsOptionExportValue(LumArrayGet(options, index)));
}

void EmptyField(FormField* field) {
    FormsFieldSetValue(field, {});
    if (FormsFieldIsValid(field)) field->name->fields.front()->Set(kStateEmptied);
}

bool FormsFieldSetDefaultValue(FormField* field, LumObj value) {
    if (!FormsFieldIsValid(field) || IsPushButton(field)) return false;
    value = WithoutOff(field, value);
    if (FormsValuesEqual(WithoutOff(field, FormsGetAttribute(field, kAttributeDefaultValue)), value))
        return true;
    if (!IsAmongOptions(value, FieldOptions(field))) return false;
    StoreShared(field, names::DV, value);
    FormsFieldReset(field);
    return true;
}

void UpdateWidget(FormField* widget, LumObj value) {
    if (!FormsFieldIsWidget(widget)) return;
    const LumObj annot = widget->dict;
    const RTAtom state = NameOf(value);
    const bool rebuild = FormsFieldNeedsAppearance(widget);
    const AtExit isDone([=] { widget->Set(kStateNeedsAppearance, false); });
    if (!rebuild && state != kNoAtom && FormsWidgetHasAppearance(annot, names::N, state))
        return FormsWidgetSetState(annot, state);
    const FormsWidgetTypeHandler* handler = HandlerOf(annot);
    if (handler && handler->buildAppearance) handler->buildAppearance(annot, state, rebuild, value);
}

void RegenerateWidget(FormField* widget) {
    FormsFieldMarkForAppearance(widget);
    const LumObj value = FormsFieldGetValue(widget);
    if (LumObjIsNull(value))
        FormsFieldReset(widget);
    else
        UpdateWidget(widget, value);
}

} // namespace forms

using namespace forms;

void FormsFieldSetValue(FormField* field, LumObj value) {
    if (!FormsFieldIsTerminal(field)) return;
    if (field->kids.empty()) BuildKids(field);
    if (IsPushButton(field)) {
        if (FormsFieldNeedsAppearance(field)) UpdateWidget(field, {});
        return;
    }
    FormField* first = field->name->fields.front();
    if (first->Is(kStateChanging)) return;
    first->Set(kStateChanging);
    const AtExit done([&] { first->Set(kStateChanging, false); });
    ChangeValue(first, value);
}

void FormsFieldReset(FormField* field) {
    if (!FormsFieldIsTerminal(field)) return;
    FormsFieldSetValue(field, FormsGetAttribute(field, kAttributeDefaultValue));
}

int32_t FormsFieldSetOptions(FormField* field, LumObj options) {
    if (!FormsFieldIsValid(field)) return 1;
    const LumObj copy =
        LengthOf(options) > 0 ? FormsCopyObject(LumObjGetDoc(field->dict), true, options) : LumObj();
    PutOrRemove(field->dict, names::Opt, copy);
    return 0;
}
