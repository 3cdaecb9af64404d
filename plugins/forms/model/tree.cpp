// Adds dictionaries to the tree of fields.
#include "plugins/forms/model/tree.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"

namespace forms {
namespace {

constexpr size_t kMaxNameParts = 126;

FormField* FindKid(LumObj array, const std::string& part, ObjectSet& seen, int depth) {
    if (depth > kMaxDepth || !IsArray(array) || !seen.insert(array).second) return nullptr;
    for (int32_t i = LumArrayLength(array) - 1; i >= 0; i--) {
        const LumObj kid = LumArrayGet(array, i);
        if (Has(kid, names::T)) {
            if (PartialName(kid) == part) return FormsFieldFromLumObj(kid);
        } else if (FormField* found = FindKid(Entry(kid, names::Kids), part, seen, depth + 1)) {
            return found;
        }
    }
    return nullptr;
}

// Returns the kids of a field, or the root fields of the form if `field` is null.
LumObj KidsOf(LumObj form, const FormField* field) {
    return field ? LumDictGet(field->dict, names::Kids) : LumDictGet(form, names::Fields);
}

void SetParent(LumObj dict, const FormField* parent) {
    PutOrRemove(dict, names::Parent, parent ? parent->dict : LumObj());
}

FormField* MakeAncestor(LumObj form, FormField* parent, const std::string& part) {
    if (FormsFieldIsTerminal(parent)) return nullptr;
    const LumObj dict = LumNewDict(LumObjGetDoc(form), true, 5);
    SubArray(dict, names::Kids);
    SetParent(dict, parent);
    FormField* field = FormsFieldPlace(dict, &part);
    if (field) field->Set(kStateNonTerminal);
    return field;
}

FormField* Enter(LumObj form, LumObj dict, const std::vector<std::string>& parts) {
    FormField* parent = nullptr;
    for (size_t i = 0; i + 1 < parts.size(); i++) {
        FormField* found = FormsFindKidByName(KidsOf(form, parent), parts[i]);
        parent = found ? found : MakeAncestor(form, parent, parts[i]);
        if (!parent) return nullptr;
    }
    FormField* existing = FormsFindKidByName(KidsOf(form, parent), parts.back());
    if (existing && LumObjEqual(existing->dict, dict)) return existing;
    if (existing) return FormsFieldJoin(existing, dict) ? FormsFieldPlace(dict, nullptr) : nullptr;
    if (FormsFieldIsWidget(parent)) return nullptr;
    SetParent(dict, parent);
    return FormsFieldPlace(dict, &parts.back());
}

void MoveEntry(LumObj from, LumObj to, RTAtom key) {
    const LumObj value = LumDictGet(from, key);
    RemoveEntry(from, key);
    PutOrRemove(to, key, value);
}

// Splits the dictionary that a field shares with its only widget. Returns the new parent of the widget, which
// has the field's name and value.
FormField* Split(FormField* merged) {
    const LumObj widget = merged->dict;
    const std::string part = PartialName(widget);
    const LumObj dict = LumNewDict(LumObjGetDoc(widget), true, 10);
    RemoveElement(Entry(LumDictGet(widget, names::Parent), names::Kids), widget);
    RemoveRoot(FormOf(widget), widget);
    for (RTAtom key :
         {names::Parent, names::FT, names::Ff, names::Q, names::DR, names::OH, names::DA, names::DV})
        MoveEntry(widget, dict, key);
    SubArray(dict, names::Kids);
    LumDictPut(widget, names::Parent, dict);
    LinkToParent(merged, nullptr);
    FormField* parent = FormsFieldPlace(dict, &part);
    // The value is moved only after `dict` has been placed. Otherwise, FormsFieldPlace would remove it if the
    // user has entered it, because it takes the value of a new dictionary for an older one.
    MoveEntry(widget, dict, names::V);
    return parent && FormsFieldPlace(widget, nullptr) ? parent : nullptr;
}

bool Fits(FormField* existing, LumObj dict) {
    const RTAtom type = NameOf(LumDictGet(dict, names::FT));
    if (type != kNoAtom && type != existing->type) return false;
    const int32_t flags = int32_t(existing->fieldFlags);
    return Has(existing->dict, names::Kids) || IntegerOf(LumDictGet(dict, names::Ff), flags) == flags;
}

// Returns the field object to which another widget of `existing` can be added as a kid. If the field shares
// one dictionary with its only widget, splits this dictionary. Returns null if there can be no other widget.
FormField* ParentOfWidgets(FormField* existing) {
    for (FormField* same : existing->name->fields) {
        if (Has(same->dict, names::Kids)) return same;
    }
    if (existing->Is(kStateShared)) return nullptr;
    FormsEvent event = {.doc = FormsFieldGetDoc(existing), .field = Split(existing)};
    if (event.field) FormsHookListRun(kHookFieldSplit, event);
    return event.cancel || !FormsFieldIsValid(event.field) ? nullptr : event.field;
}

void SetPartialName(LumObj dict, const std::string* part) {
    if (!part && !Has(dict, names::T)) return;
    const auto change = [&] {
        PutOrRemove(dict, names::T, part ? NewString(LumObjGetDoc(dict), NameAsString(*part)) : LumObj());
    };
    if (IsWidgetDict(dict)) return AnnounceChange(dict, names::T, change);
    change();
}

// Reads `dict` again after a change, and returns its field object. An existing object is kept if its full
// name is unchanged.
FormField* Reread(LumObj dict) {
    FormField* field = FormsFieldCached(dict);
    if (field && field->name->text == FormsFieldFullName(dict)) {
        LinkToParent(field, FormsFieldFromLumObj(LumDictGet(dict, names::Parent)));
        ReadField(field);
        return field;
    }
    ForgetField(field);
    return FormsFieldFromLumObj(dict);
}

// Removes entries from a field if it would inherit the same values from its parent.
void LeaveToParent(FormField* field) {
    const LumObj dict = field->dict;
    FormField* parent = field->parent;
    for (FormsAttribute attribute :
         {kAttributeQuadding, kAttributeResources, kAttributeHeight, kAttributeAppearance}) {
        const RTAtom key = FormsAttributeKey(attribute);
        if (FormsValuesEqual(LumDictGet(dict, key), FormsGetAttribute(parent, attribute)))
            RemoveEntry(dict, key);
    }
    if (field->type == parent->type) RemoveEntry(dict, names::FT);
    if (field->fieldFlags == parent->fieldFlags) RemoveEntry(dict, names::Ff);
    FormsFieldSetFlags(field, kAnnotFlagWord, field->annotFlags | parent->annotFlags);
}

} // namespace

std::vector<std::string> FormsSplitFullName(std::string_view fullName) {
    while (fullName.ends_with('.')) fullName.remove_suffix(1);
    if (fullName.empty() || NameLength(fullName) > kMaxNameLength) return {};
    std::vector<std::string> parts(1);
    for (char c : fullName) {
        if (c == '.')
            parts.emplace_back();
        else
            parts.back() += c;
    }
    if (parts.size() > kMaxNameParts) return {};
    return parts;
}

FormField* FormsFindKidByName(LumObj kidsOrFields, const std::string& part) {
    ObjectSet seen;
    return FindKid(kidsOrFields, part, seen, 0);
}

FormField* FormsFieldCreate(LumObj dict, std::string_view fullName) {
    const std::vector<std::string> parts = FormsSplitFullName(fullName);
    if (!LumObjIsIndirect(dict) || !IsDict(dict) || parts.empty()) return nullptr;
    PDDoc* doc = FormsPDDocFromLumDoc(LumObjGetDoc(dict));
    if (!FormsDocCanUpdate(doc)) return nullptr;
    if (!IsDict(CatalogFormEntry(LumObjGetDoc(dict)))) FormsCreateFormDict(doc);
    const LumObj form = FormOf(dict);
    if (!IsDict(form)) return nullptr;

    FormField* field = Enter(form, dict, parts);
    if (!field) {
        RemoveEntry(dict, names::T);
        RemoveEntry(dict, names::Parent);
    }
    return field;
}

bool FormsFieldJoin(FormField* existing, LumObj dict) {
    if (!FormsFieldIsTerminal(existing)) Raise(kErrorBadParameter);
    if (!Fits(existing, dict)) return false;
    const bool keepsOptions = IsArray(LumDictGet(dict, names::Opt)) &&
                              std::ranges::any_of(existing->name->fields, [](FormField* same) {
                                  return IsArray(FieldOptions(same));
                              });
    const FormField* parent = ParentOfWidgets(existing);
    if (!parent) return false;
    for (RTAtom key : {names::FT, names::Ff, names::V, names::DV}) RemoveEntry(dict, key);
    if (!keepsOptions) RemoveEntry(dict, names::Opt);
    SetParent(dict, parent);
    return true;
}

FormField* FormsFieldPlace(LumObj dict, const std::string* partialName) {
    if (!IsDict(dict) || (Has(dict, names::Subtype) && !IsWidgetDict(dict))) return nullptr;
    const LumObj form = FormOf(dict);
    if (!IsDict(form)) return nullptr;
    SetPartialName(dict, partialName);
    if (FormsFieldFullName(dict).empty()) return nullptr;

    // Put the dictionary at the end of its new array, Kids or Fields, before its field object is created.
    // Otherwise, AdmitRoot (building.cpp) could refuse a new root field, because another one with the same
    // name comes after it.
    if (const LumObj parent = LumDictGet(dict, names::Parent); IsDict(parent)) {
        RemoveRoot(form, dict);
        RemoveElement(SubArray(parent, names::Kids), dict);
        Append(SubArray(parent, names::Kids), dict);
    } else {
        AppendRoot(form, dict);
    }
    FormField* field = Reread(dict);
    if (field && field->parent) LeaveToParent(field);
    return field;
}

FormField* FormsWidgetMakeField(LumObj annot, std::string_view fullName) {
    if (!PDAnnotIsValid(annot) || !IsWidgetDict(annot)) return nullptr;
    if (FormField* known = FormsFieldCached(annot)) return known;
    FormField* field = FormsFieldCreate(annot, fullName);
    if (!field) return nullptr;
    // If the field already has a value, the new widget must show it. Look for this value only in the topmost
    // dictionary with the field's name. Searching the dictionaries of all its widgets, each time a widget is
    // added, would take quadratic time.
    const FormField* level = FieldLevel(field->name->fields.front());
    if (!LumObjIsNull(LumDictGet(level->dict, names::V))) RegenerateWidget(field);
    return field;
}

} // namespace forms
