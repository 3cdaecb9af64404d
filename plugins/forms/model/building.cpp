// Creates the field object of a dictionary, and repairs the most common defects of forms:
//
// - A widget whose own name contains periods, such as "a.b", gets the ancestors that are missing.
// - In a form with NeedAppearances, root fields with the same name are merged into the last one of them in
//   the Fields array. A root field that is missing in this array is added to it.
// - A widget that cannot be made part of any field is hidden.
#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"

#include <ranges>

namespace forms {
namespace {

FormField* FieldOf(LumObj dict);

// Limits the recursion of repairs, which create field objects that may need repairs in turn.
class NestingGuard {
public:
    NestingGuard() {
        if (depth_ > 2 * kMaxDepth) Raise(kErrorBadStructure);
        depth_++;
    }
    ~NestingGuard() { depth_--; }

private:
    static inline int depth_ = 0;
};

// Gives `field` the value that a new widget had before it joined the field. Does nothing if the field has a
// value already, or if the user has deleted its value.
void KeepValue(FormField* field, LumObj value) {
    const auto unset = [](LumObj v) { return LumObjIsNull(v) || NameOf(v) == names::Off; };
    if (!field->name->isEntered && !unset(value) && unset(FormsFieldGetValue(field)))
        FormsFieldSetValue(field, value);
}

FormField* RepairWidget(FormsDocRecord& record, LumObj dict, const std::string& name) {
    if (!IsWidgetDict(dict) || !PDAnnotIsValid(dict)) return nullptr;
    const LumObj value = LumDictGet(dict, names::V);
    const std::string ownName = PartialName(dict);
    RemoveEntry(dict, names::T);
    record.roots.Remove(dict);
    FormField* field = nullptr;
    const RTErrorCode error = RTTry([&] { field = FormsWidgetMakeField(dict, name); });
    if (RTIsTransient(error)) {
        // The next call tries again, because missing data may still arrive. It needs the widget's name,
        // unless the widget has already been put into the tree of fields.
        if (!Has(dict, names::T) && !Has(dict, names::Parent))
            LumDictPut(dict, names::T, NewString(record.lumDoc, NameAsString(ownName)));
        Raise(error);
    }
    if (!field) field = FormsFieldCached(dict); // The field was created, but not its appearance.
    if (field) {
        KeepValue(field, value);
        return field;
    }
    PDAnnotSetFlags(dict, kAnnotInvisibleAndHidden);
    if (const LumObj form = FormOf(dict); IsDict(form))
        LumDictPut(form, names::WasRepaired, LumDirectBoolean(true));
    return nullptr;
}

// Calls RepairWidget, but returns null for a widget that an earlier repair has hidden.
FormField* RepairVisibleWidget(FormsDocRecord& record, LumObj dict, const std::string& name) {
    const uint32_t flags = IntegerOf(LumDictGet(dict, names::F));
    if ((flags & kAnnotInvisibleAndHidden) == kAnnotInvisibleAndHidden) return nullptr;
    return RepairWidget(record, dict, name);
}

// Turns the descendants of `dict` that have no kids into root fields. Each gets its full name, and the
// entries that it inherited.
void Dissolve(LumObj dict, const std::string& name) {
    const NestingGuard guard;
    const std::vector<LumObj> kids = Elements(LumDictGet(dict, names::Kids));
    RemoveEntry(dict, names::T);
    RemoveEntry(dict, names::Kids);
    for (LumObj kid : kids) {
        if (!IsDict(kid) || !LumObjEqual(LumDictGet(kid, names::Parent), dict)) continue;
        const std::string kidName = Has(kid, names::T) ? name + '.' + PartialName(kid) : name;
        ForgetField(FormsFieldCached(kid));
        RemoveEntry(kid, names::Parent);
        LumDictPut(kid, names::T, NewString(LumObjGetDoc(kid), NameAsString(kidName)));
        FormsDictFillMissing(dict, kid, true);
        if (IsArray(LumDictGet(kid, names::Kids))) Dissolve(kid, kidName);
    }
}

const FormsDocRecord::RootIndex& IndexOfRoots(FormsDocRecord& record, LumObj form) {
    const LumObj fields = LumDictGet(form, names::Fields);
    if (record.roots.length == LumArrayLength(fields)) return record.roots;
    FormsDocRecord::RootIndex index;
    index.length = LumArrayLength(fields);
    for (int32_t i = 0; i < index.length; i++) {
        RTTryRead([&] {
            const LumObj root = LumArrayGet(fields, i);
            if (IsDict(root))
                index.Add(root, IsDict(LumDictGet(root, names::Parent)) ? "" : PartialName(root));
        });
    }
    return record.roots = std::move(index);
}

// Returns whether `dict` can be a root field with the name `name`. If so, adds `dict` to the end of the
// form's Fields array, unless it is already in this array.
//
// Among root fields with the same name, only the last one in the array is accepted, so that the others can be
// merged into it. So this function returns false if a root field with the name `name` comes after `dict`. For
// the name "a.b", it also returns false if a root field "a" comes after `dict`, because "a.b" belongs below
// "a". If `dict` is not in the array yet, all root fields in the array count as coming after it.
bool AdmitRoot(FormsDocRecord& record, LumObj form, LumObj dict, const std::string& name) {
    const FormsDocRecord::RootIndex& index = IndexOfRoots(record, form);
    const auto listed = index.byDict.find(dict);
    const int32_t place = listed == index.byDict.end() ? -1 : listed->second.place;
    for (size_t end = 1; end <= name.size(); end++) {
        if (end < name.size() && name[end] != '.') continue;
        const auto rival = index.byName.find(name.substr(0, end));
        if (rival != index.byName.end() && rival->second > place) return false;
    }
    if (place < 0) AppendRoot(form, dict);
    return true;
}

FormField* NewField(LumObj dict, const std::string& name, FormField* parent) {
    FormField* field = FormsFieldRegister(dict, name);
    if (!field) return nullptr;
    bool built = false;
    const AtExit undo([&] {
        if (!built) ForgetField(field);
    });
    LinkToParent(field, parent);
    ReadField(field);
    // If the user has already entered a value in another field with this name, this field must show it, too.
    if (field->name->isEntered) {
        RemoveEntry(dict, names::V);
        RTTryRead([&] { UpdateWidget(field, FormsFieldGetValue(field)); });
    }
    // The field's other widgets get field objects, too. Without one, a widget would not show a new value.
    if (parent && parent->name == field->name && parent->kids.size() == 1) BuildKids(FieldLevel(parent));
    built = true;
    return field;
}

FormField* BuildRoot(FormsDocRecord& record, LumObj dict, const std::string& name) {
    const bool hasKids = Has(dict, names::Kids);
    if (!hasKids && name.find('.') != name.npos) return RepairWidget(record, dict, name);

    if (LumObjIsNull(CatalogFormEntry(record.lumDoc))) FormsCreateFormDict(record.doc);
    const LumObj form = FormOf(dict);
    if (!IsDict(form)) return nullptr;
    RemoveEntry(dict, names::Parent);

    const bool check = Has(form, names::NeedAppearances) || Has(dict, names::NeedAppearances);
    if (!check || AdmitRoot(record, form, dict, name)) return NewField(dict, name, nullptr);
    if (!hasKids) return RepairVisibleWidget(record, dict, name);
    RemoveRoot(form, dict);
    Dissolve(dict, name);
    return nullptr;
}

FormField* BuildKid(FormsDocRecord& record, LumObj dict, const std::string& name) {
    FormField* parent = FieldOf(LumDictGet(dict, names::Parent));
    if (FormField* built = FormsFieldCached(dict)) return built; // It was created together with its parent.
    if (parent) return NewField(dict, name, parent);
    return Has(dict, names::T) ? RepairVisibleWidget(record, dict, name) : nullptr;
}

FormField* FieldOf(LumObj dict) {
    if (!LumObjIsIndirect(dict) || !IsDict(dict)) return nullptr;
    if (FormField* known = FormsFieldCached(dict)) return known;
    const NestingGuard guard;
    const std::string name = FormsFieldFullName(dict);
    if (name.empty() || !FormsDocCanUpdate(FormsPDDocFromLumDoc(LumObjGetDoc(dict)))) return nullptr;
    FormsDocRecord& record = FormsDocRecordGet(LumObjGetDoc(dict));
    return IsDict(LumDictGet(dict, names::Parent)) ? BuildKid(record, dict, name)
                                                   : BuildRoot(record, dict, name);
}

void LoadArray(LumObj array, ObjectSet& seen, int depth) {
    if (depth > kMaxDepth) return;
    const std::vector<LumObj> elements = Elements(array);
    for (LumObj element : std::views::reverse(elements)) {
        LumObj kids;
        RTTryRead([&] {
            if (IsWidgetDict(element)) RemoveEntry(element, names::Kids);
            kids = Entry(element, names::Kids);
            if (LumObjIsNull(kids)) FieldOf(element);
            if (!IsArray(kids) || !seen.insert(kids).second) kids = {};
        });
        LoadArray(kids, seen, depth + 1);
    }
}

} // namespace

void BuildKids(FormField* field) {
    if (!FormsFieldIsValid(field) || field->Is(kStateWalkingKids)) return;
    field->Set(kStateWalkingKids);
    const AtExit done([&] { field->Set(kStateWalkingKids, false); });
    const std::vector<LumObj> kids = Elements(LumDictGet(field->dict, names::Kids));
    for (LumObj kid : std::views::reverse(kids)) FormsFieldFromLumObj(kid);
}

void FormsLoadFieldArray(LumObj array) {
    ObjectSet seen;
    LoadArray(array, seen, 0);
}

} // namespace forms

using namespace forms;

FormField* FormsFieldFromLumObj(LumObj dict) {
    FormField* field = nullptr;
    RTTryRead([&] { field = FieldOf(dict); });
    return field;
}

void FormsDocLoadFields(PDDoc* doc) {
    const LumObj form = FormsDocGetFormDict(doc);
    if (!IsDict(form)) return;
    FormsDocRecord& record = FormsDocRecordGet(LumObjGetDoc(form));
    if (record.loaded) return;
    record.loaded = true;
    if (const RTErrorCode error = RTTry([&] { FormsLoadFieldArray(LumDictGet(form, names::Fields)); })) {
        record.loaded = false; // The next call tries again, because missing data may still arrive.
        Raise(error);
    }
}
