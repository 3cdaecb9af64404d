// Reads and changes the names, flags, marks and inherited attributes of fields.
#include "plugins/forms/model/field.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/widget.h"

#include <utility>

namespace forms {
namespace {

// Returns the number that replaces the partial name of `kid`. `numbering` is the entry AI of its parent,
// which determines the numbers of all kids.
std::string KidNumber(LumObj kid, LumObj parent, LumObj numbering) {
    const LumObj kids = Entry(parent, names::Kids);
    int32_t index = LengthOf(kids) - 1;
    while (index >= 0 && !LumObjEqual(LumArrayGet(kids, index), kid)) index--;
    const auto element = [&](int32_t i) { return int64_t(IntegerOf(LumArrayGet(numbering, i))); };
    const bool downwards = element(2) == 90 || element(2) == 180;
    return std::to_string(downwards ? element(0) + element(1) - index : element(0) + index);
}

std::string FullName(LumObj dict, int depth) {
    if (depth > kMaxDepth) return {};
    const LumObj parent = Entry(dict, names::Parent);
    std::string part = PartialName(dict);
    if (!IsDict(parent)) return NameLength(part) <= kMaxNameLength ? part : "";

    if (Has(dict, names::T)) {
        if (part.empty() && !IsString(Entry(dict, names::T))) return {};
    } else {
        const LumObj numbering = Entry(parent, names::AI);
        if (!IsArray(numbering)) return FullName(parent, depth + 1);
        part = KidNumber(dict, parent, numbering);
    }
    if (part.find('.') != part.npos) Raise(kErrorBadName);
    const std::string above = FullName(parent, depth + 1);
    if (above.empty() || NameLength(above) + NameLength(part) >= kMaxNameLength - 1) return {};
    return above + '.' + part;
}

bool IsButtonWithState(const FormField* field) {
    return field->type == names::Btn && !(field->fieldFlags & kFieldPushButton);
}

LumObj SharedValue(FormField* field, RTAtom key) {
    if (const LumObj own = LumDictGet(field->dict, key); !LumObjIsNull(own)) return WithoutArray(field, own);
    for (const FormField* other : field->name->fields) {
        if (const LumObj value = LumDictGet(other->dict, key); !LumObjIsNull(value))
            return WithoutArray(field, value);
    }
    return IsButtonWithState(field) ? LumDirectName(names::Off) : LumObj();
}

// Whether a kid of `dict` has a name of its own, so that it is a field, and not only a widget of `dict`. If
// `dict` has the entry AI, each kid without the entry T has a number as its name. This function reads the
// dictionaries, because the field objects may not exist yet.
bool HasNamedKid(LumObj dict) {
    const LumObj kids = Entry(dict, names::Kids);
    const int32_t count = LengthOf(kids);
    if (count > 0 && IsArray(Entry(dict, names::AI))) return true;
    for (int32_t i = 0; i < count; i++) {
        if (Has(LumArrayGet(kids, i), names::T)) return true;
    }
    return false;
}

void WriteFieldFlags(FormField* field, uint32_t flags) {
    FormField* level = FieldLevel(field);
    for (const FormField* same : field->name->fields) RemoveEntry(same->dict, names::Ff);
    const uint32_t inherited = level->parent ? level->parent->fieldFlags : 0;
    if (flags != inherited) LumDictPut(level->dict, names::Ff, LumDirectInteger(int32_t(flags)));
    FormsFieldRefreshFlags(level);
    for (FormField* same : field->name->fields) FormsFieldRefreshFlags(same);
}

} // namespace

std::string PartialName(LumObj dict) {
    const LumObj name = Entry(dict, names::T);
    return LumObjIs(name, kLumInteger) ? std::to_string(LumIntegerValue(name)) : StringAsName(name);
}

std::string FormsFieldFullName(LumObj dict) { return FullName(dict, 0); }

LumObj WithoutArray(FormField* field, LumObj value) {
    return FormsFieldGetType(field) == names::Ch && LengthOf(value) == 1 ? LumArrayGet(value, 0) : value;
}

PDDoc* FormsFieldGetDoc(FormField* field) { return FormsFieldIsValid(field) ? field->record->doc : nullptr; }
RTAtom FormsFieldGetType(FormField* field) { return FormsFieldIsValid(field) ? field->type : kNoAtom; }

FormField* FieldLevel(FormField* field) {
    while (field && field->parent && field->parent->name == field->name) field = field->parent;
    return field;
}

RTAtom FormsAttributeKey(FormsAttribute attribute) {
    switch (attribute) {
    case kAttributeDefaultValue: return names::DV;
    case kAttributeValue: return names::V;
    case kAttributeAppearance: return names::DA;
    case kAttributeHeight: return names::OH;
    case kAttributeResources: return names::DR;
    case kAttributeQuadding: return names::Q;
    }
    return kNoAtom;
}

LumObj FormsFieldGetInheritedKey(FormField* field, RTAtom key) {
    for (; FormsFieldIsValid(field); field = field->parent) {
        if (const LumObj value = LumDictGet(field->dict, key); !LumObjIsNull(value)) return value;
    }
    return {};
}

LumObj FormsGetAttribute(FormField* field, FormsAttribute attribute) {
    const RTAtom key = FormsAttributeKey(attribute);
    if (!FormsFieldIsValid(field) || key == kNoAtom) return {};
    if (key == names::V || key == names::DV) return SharedValue(field, key);
    const LumObj value = FormsFieldGetInheritedKey(field, key);
    return LumObjIsNull(value) ? Entry(FormOf(field->dict), key) : value;
}

void FormsFieldRefreshFlags(FormField* field) {
    if (!FormsFieldIsValid(field)) return;
    field->annotFlags = IntegerOf(LumDictGet(field->dict, names::F));
    const uint32_t inherited = field->parent ? field->parent->fieldFlags : 0;
    const uint32_t flags = IntegerOf(LumDictGet(field->dict, names::Ff), int32_t(inherited));
    if (std::exchange(field->fieldFlags, flags) != flags) {
        for (FormField* kid : field->kids) FormsFieldRefreshFlags(kid);
    }
    if (Has(field->dict, names::NeedAppearances)) {
        FormsFieldMarkForAppearance(field);
        LumDictRemove(field->dict, names::NeedAppearances);
    }
}

void ReadField(FormField* field) {
    const RTAtom own = NameOf(LumDictGet(field->dict, names::FT));
    field->type = own == kNoAtom && field->parent ? field->parent->type : own;
    field->Set(kStateInvalid, false);
    FormsFieldRefreshFlags(field);
}

void LinkToParent(FormField* field, FormField* parent) {
    if (field->parent == parent) return;
    if (field->parent) {
        std::erase(field->parent->kids, field);
        field->parent->terminalKids = 0;
    }
    field->parent = nullptr;
    if (!parent) return;
    parent->kids.push_back(field);
    field->parent = parent;
    if (parent->name == field->name) return;
    for (; parent && !parent->Is(kStateNonTerminal); parent = parent->parent) parent->Set(kStateNonTerminal);
}

void FormsFieldMarkForAppearance(FormField* field) {
    if (FormsFieldIsWidget(field)) field->Set(kStateNeedsAppearance);
}

bool FormsFieldNeedsAppearance(FormField* field) { return field && field->Is(kStateNeedsAppearance); }

void FormsFieldSetWidgetMark(FormField* field, bool on) {
    if (FormsFieldIsWidget(field)) field->Set(kStateWidgetMark, on);
}

bool FormsFieldHasWidgetMark(FormField* field) { return field && field->Is(kStateWidgetMark); }

void FormsFieldSetEditMark(FormField* field) {
    if (field) field->Set(kStateEditMark);
}

void FormsFieldClearEditMark(FormField* field) {
    if (field) field->Set(kStateEditMark, false);
}

} // namespace forms

using namespace forms;

RTBool FormsFieldIsValid(FormField* field) { return field && !field->Is(kStateInvalid); }
RTBool FormsFieldIsWidget(FormField* field) { return FormsFieldIsValid(field) && IsWidgetDict(field->dict); }
LumObj FormsFieldGetLumObj(FormField* field) { return FormsFieldIsValid(field) ? field->dict : LumObj(); }
LumObj FormsFieldGetValue(FormField* field) { return FormsGetAttribute(field, kAttributeValue); }

const char* FormsFieldGetName(FormField* field) {
    return FormsFieldIsValid(field) ? field->name->text.c_str() : nullptr;
}

RTBool FormsFieldIsTerminal(FormField* field) {
    if (!FormsFieldIsValid(field) || field->Is(kStateNonTerminal)) return false;
    bool terminal = !field->kids.empty() || !HasNamedKid(field->dict);
    for (size_t& known = field->terminalKids; terminal && known < field->kids.size(); known += terminal)
        terminal = FormsFieldIsTerminal(field->kids[known]);
    field->Set(kStateNonTerminal, !terminal);
    return terminal;
}

uint32_t FormsFieldGetFlags(FormField* field, int32_t word) {
    if (!FormsFieldIsValid(field)) return 0;
    switch (word) {
    case kAnnotFlagWord: return field->annotFlags;
    case kFieldFlagWord: return field->fieldFlags;
    case kStateFlagWord: return field->state;
    default: return 0;
    }
}

void FormsFieldSetFlags(FormField* field, int32_t word, uint32_t flags) {
    if (!FormsFieldIsValid(field) || flags == FormsFieldGetFlags(field, word)) return;
    if (word == kFieldFlagWord) WriteFieldFlags(field, flags);
    if (word == kAnnotFlagWord && FormsFieldIsWidget(field)) PDAnnotSetFlags(field->dict, int32_t(flags));
    FormsFieldRefreshFlags(field);
}
