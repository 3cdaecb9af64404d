/*
 * Creates and checks the form dictionary in the catalog, edits its root fields, and cleans it up
 * before saving. FormOf and FormsDocGetFormDict return the dictionary only if IsAcceptedForm
 * agrees. AppendRoot and RemoveRoot change the Fields array together with its index in the
 * document's record, so root fields should be added and removed through them.
 */
#include "plugins/forms/model/form.h"

#include "docmodel/navigation/annotations.h"
#include "objects/document.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/text_appearance.h"
#include "plugins/forms/model/widget.h"

namespace forms {
namespace {

// The oldest version of forms that is accepted, 0.8. Old forms have a version number, in the entry kFormKey
// of their dictionary.
constexpr Fixed kOldestVersion = 0xCCCB;

void MakeFormDict(LumDoc* doc) {
    LumObj form = CatalogFormEntry(doc);
    if (!IsDict(form)) {
        form = LumNewDict(doc, true, 4);
        // Without this array, IsAcceptedForm would reject the new dictionary.
        SubArray(form, names::Fields);
        LumDictPut(LumDocGetRoot(doc), names::InteractiveForm, form);
    }
    RemoveEntry(form, names::InteractiveForm);
    FormsFormSetTextAppearance(form, FormsTextAppearance());
}

void RemoveHiddenOrphans(PDPage* page, ObjectSet& placed) {
    // Goes backward, because removing an annotation changes the index of those after it.
    for (int32_t i = PDPageGetNumAnnots(page) - 1; i >= 0; i--) {
        const PDAnnot annot = PDPageGetAnnot(page, i);
        if (!IsWidgetDict(annot)) continue;
        if (FormsFieldFromAnnot(annot))
            placed.insert(annot);
        else if ((IntegerOf(Entry(annot, names::F)) & kAnnotInvisibleAndHidden) == kAnnotInvisibleAndHidden)
            RTIgnoreErrors([&] { RemoveAnnotFromPage(page, i); });
    }
}

void RemoveOrphans(PDDoc* doc) {
    ObjectSet placed;
    for (int32_t number = 0; number < PDDocGetNumPages(doc); number++) {
        const PDPagePtr page(PDDocAcquirePage(doc, number));
        RemoveHiddenOrphans(page.get(), placed);
    }
    // This has to wait until the pages have been searched, or a widget on a later page would seem
    // to be on none. ListFields returns a separate list, so fields can be unregistered during the
    // loop.
    for (FormField* field : ListFields(doc, true, false)) {
        if (FormsFieldIsWidget(field) && !placed.contains(field->dict)) FormsFieldUnregister(field);
    }
}

} // namespace

LumObj CatalogFormEntry(LumDoc* doc) { return Entry(LumDocGetRoot(doc), names::InteractiveForm); }

// A form without a version number counts as 1.0 and passes. The limit is 52427, just below 0.8 *
// 65536 = 52428.8, so 0.8 also passes when it was rounded down.
bool IsAcceptedForm(LumObj form) {
    return IsDict(form) && IsArray(LumDictGet(form, names::Fields)) &&
           NumberOf(LumDictGet(form, names::InteractiveForm)).value_or(kFixedOne) >= kOldestVersion;
}

LumObj FormOf(LumObj dictOfDocument) {
    const LumObj form = CatalogFormEntry(LumObjGetDoc(dictOfDocument));
    return IsAcceptedForm(form) ? form : LumObj();
}

LumObj FormsDocGetFormDict(PDDoc* doc) {
    return FormsDocCanUpdate(doc) ? FormOf(LumDocGetRoot(PDDocGetLumDoc(doc))) : LumObj();
}

LumObj FormsCreateFormDict(PDDoc* doc) {
    if (!FormsDocCanUpdate(doc) || RTTryRead([&] { MakeFormDict(PDDocGetLumDoc(doc)); })) return {};
    FormsEvent event = {.doc = doc};
    FormsHookListRun(kHookFormCreated, event);
    return FormsDocGetFormDict(doc);
}

void RemoveRoot(LumObj form, LumObj dict) {
    if (!IsDict(form)) return;
    const LumObj fields = LumDictGet(form, names::Fields);
    FormsDocRecord::RootIndex& index = FormsDocRecordGet(LumObjGetDoc(form)).roots;
    // This must be found out before the removal, which shortens the array.
    const bool isCurrent = index.length == LengthOf(fields);
    index.Remove(dict);
    RemoveElement(fields, dict);
    // With five elements, the length of a valid index goes from 5 to 4. If Remove has set it to
    // -1, it stays so, and the index remains invalid.
    if (isCurrent && index.length >= 0) index.length = LengthOf(fields);
}

void AppendRoot(LumObj form, LumObj dict) {
    RemoveRoot(form, dict);
    const LumObj fields = LumDictGet(form, names::Fields);
    const int32_t before = LengthOf(fields);
    Append(fields, dict);
    FormsDocRecord::RootIndex& index = FormsDocRecordGet(LumObjGetDoc(form)).roots;
    // An index that did not match the array before would not become complete by adding this one
    // element, so it is left alone.
    if (index.length != before) return;
    index.Add(dict, PartialName(dict));
    index.length = LengthOf(fields);
}

void FormsCleanUpBeforeSave(LumObj form) {
    if (!IsAcceptedForm(form)) return;
    // Passwords are cleared first, so that they are not saved even if a later step fails.
    for (LumObj dict : Elements(LumDictGet(form, names::Passwords)))
        RTIgnoreErrors([&] { FormsFieldSetValue(FormsFieldFromLumObj(dict), {}); });
    RemoveEntry(form, names::Passwords);
    RemoveEntry(form, names::MaxLen);
    if (!Has(form, names::WasRepaired)) return;
    RTTryRead([&] { RemoveOrphans(FormsPDDocFromLumDoc(LumObjGetDoc(form))); });
    // This happens even if RemoveOrphans failed, so the next save does not try again.
    RemoveEntry(form, names::WasRepaired);
}

} // namespace forms

// Also returns false if the document has a form but cannot be updated at present.
RTBool FormsDocHasForm(PDDoc* doc) { return forms::IsDict(forms::FormsDocGetFormDict(doc)); }
