// Renames, copies and removes fields that are in the tree, and changes their types.
#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/look.h"

namespace forms {
namespace {

constexpr uint32_t kFlagsOfAllTypes = 0xFFF;

// Calls `change`, which changes the entry `key` of `dict`. If `dict` is an annotation, also notifies the
// document model.
void Change(LumObj dict, RTAtom key, const std::function<void()>& change) {
    if (Has(dict, names::Subtype)) return AnnounceChange(dict, key, change);
    change();
}

// Merges a field with its only widget. The widget takes over the field's entries and its place in the tree.
void FoldParent(FormField* widget) {
    FormField* parent = widget->parent;
    FormField* above = parent->parent;
    const LumObj dict = widget->dict, parentDict = parent->dict;
    RemoveEntry(parentDict, names::Kids);
    RemoveEntry(dict, names::Parent);
    FormsDictFillMissing(parentDict, dict, true);
    if (above) {
        RemoveElement(LumDictGet(above->dict, names::Kids), parentDict);
        Append(SubArray(above->dict, names::Kids), dict);
    } else {
        RemoveRoot(FormOf(dict), parentDict);
        AppendRoot(FormOf(dict), dict);
    }
    LinkToParent(widget, above);
    ForgetField(parent);
}

// Copies the entries of `source` that `dict` lacks, except the name, the links to other fields, and an
// appearance that can be redrawn. If `dict` is no annotation, the entries of annotations are not copied
// either.
void CopyEntries(LumObj source, LumObj dict) {
    const bool redraw = Has(dict, names::Subtype) && IsWidgetDict(source) && IsDict(FormsGetMK(source));
    std::vector<RTAtom> leftOut = {names::T, names::Parent, names::Kids};
    if (redraw) leftOut.push_back(names::AP);
    if (!Has(dict, names::Subtype)) {
        leftOut.insert(leftOut.end(), {names::A, names::AA, names::AP, names::AS, names::Border, names::Rect,
                                       names::Subtype, names::Type});
    }
    for (RTAtom key : leftOut) LumDictPut(dict, key, LumDirectBoolean(false));
    FormsDictFillMissing(source, dict, false);
    for (RTAtom key : leftOut) LumDictRemove(dict, key);
    if (redraw) PutOrRemove(dict, names::MK, FormsCopyObject(LumObjGetDoc(dict), false, FormsGetMK(source)));
}

// Keeps a field whose only widget is about to be removed: puts a new dictionary with the same entries into
// the widget's place in the tree.
void KeepFieldOf(FormField* field) {
    const LumObj widget = field->dict;
    const LumObj dict = LumNewDict(LumObjGetDoc(widget), true, 10);
    FormsDictFillMissing(widget, dict, true);
    if (!field->parent) AppendRoot(FormOf(widget), dict);
    const LumObj kids = field->parent ? LumDictGet(field->parent->dict, names::Kids) : LumObj();
    for (int32_t i = 0; i < LengthOf(kids); i++) {
        if (LumObjEqual(LumArrayGet(kids, i), widget)) LumArrayPut(kids, i, dict);
    }
    MoveFieldToDict(field, dict);
}

void Strip(LumObj widget) {
    RemoveElement(Entry(LumDictGet(widget, names::Parent), names::Kids), widget);
    RemoveRoot(FormOf(widget), widget);
    for (RTAtom key : {names::T, names::Parent, names::V, names::Opt}) RemoveEntry(widget, key);
}

} // namespace

FormField* FormsFieldRename(FormField* field, const std::string& fullName) {
    if (!FormsFieldIsValid(field) || !field->kids.empty() || FormsSplitFullName(fullName).empty())
        Raise(kErrorBadParameter);
    if (fullName == field->name->text) return field;
    FormField* target = FormsFieldFromName(FormsFieldGetDoc(field), fullName.c_str());
    if (target && !FormsFieldIsTerminal(target)) Raise(kErrorBadParameter);

    const LumObj dict = field->dict;
    const bool marked = FormsFieldHasWidgetMark(field);
    const std::string oldName = field->name->text;
    RemoveEntry(dict, names::T);
    FormsDictUnshare(dict);
    FormsFieldUnregister(field);
    FormField* renamed = FormsFieldCreate(dict, fullName);
    // If the field cannot have the new name, for example because a field of another type has this name, the
    // field gets its old name back.
    FormsFieldSetWidgetMark(renamed ? renamed : FormsFieldCreate(dict, oldName), marked);
    return renamed;
}

bool FormsFieldSetType(FormField* field, RTAtom type) {
    if (!FormsFieldIsValid(field)) return false;
    if (field->type == type) return true;
    if (field->type != kNoAtom && field->Is(kStateShared)) {
        if (FieldLevel(field) == field || field->name->fields.size() > 2 ||
            LengthOf(Entry(field->parent->dict, names::Kids)) > 1) // a kid may also be a field of its own
            return false;
        FoldParent(field);
    }
    Change(field->dict, names::FT, [&] { LumDictPut(field->dict, names::FT, LumDirectName(type)); });
    field->type = type;
    FormsFieldSetFlags(field, kFieldFlagWord, field->fieldFlags & kFlagsOfAllTypes);
    FormsFieldMarkForAppearance(field);
    return true;
}

FormField* FormsFieldDuplicate(LumObj dict, FormField* source, const char* fullName) {
    if (!LumObjIsIndirect(dict) || !IsDict(dict) || !FormsFieldIsValid(source) || !source->kids.empty())
        return nullptr;
    const std::string name = fullName ? fullName : source->name->text;
    FormField* copy = nullptr;
    Change(dict, names::Fields, [&] {
        CopyEntries(source->dict, dict);
        if (name != source->name->text) RemoveEntry(dict, names::V);
        copy = FormsFieldCreate(dict, name);
        if (FormsFieldIsWidget(copy)) RegenerateWidget(copy);
    });
    return copy;
}

void FormsWidgetDetach(LumObj annot, bool keep) {
    FormField* field = FormsFieldFromAnnot(annot);
    if (!field || field->Is(kStateBusy)) return;
    AnnounceChange(annot, names::Widget, [&] {
        if (keep && !field->Is(kStateShared) && Has(annot, names::V))
            KeepFieldOf(field);
        else
            FormsFieldUnregister(field);
        Strip(annot);
    });
}

void FormsWidgetSetBusy(LumObj annot, bool on) {
    if (FormField* field = FormsFieldFromAnnot(annot)) field->Set(kStateBusy, on);
}

} // namespace forms
