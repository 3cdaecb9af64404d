// Updates the fields of a form when annotations and pages are added, changed or removed.
#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/model/widget.h"
#include "plugins/web/support/plug_in.h"

namespace forms {
namespace {

LumObj EnsureForm(PDDoc* doc) {
    const LumObj form = FormsDocGetFormDict(doc);
    return IsDict(form) ? form : FormsCreateFormDict(doc);
}

// Calls `visit` for each widget on a page, from the last to the first, so that `visit` may remove the widget.
template <class Visit> void ForEachWidget(PDDoc* doc, int32_t pageNumber, Visit visit) {
    const PDPagePtr page(PDDocAcquirePage(doc, pageNumber));
    for (int32_t index = PDPageGetNumAnnots(page.get()) - 1; index >= 0; index--) {
        const PDAnnot annot = PDPageGetAnnot(page.get(), index);
        if (IsWidgetDict(annot)) visit(page.get(), index, annot);
    }
}

void FormsOnAnnotWasCreated(LumObj annot, PDPage* page, RTWord) {
    if (!IsWidgetDict(annot) || FormsFieldFromAnnot(annot)) return;
    if (!IsDict(EnsureForm(PDPageGetDoc(page))))
        return RemoveAnnotFromPage(page, PDPageGetAnnotIndex(page, annot));
    PDAnnotSetFlags(annot, PDAnnotGetFlags(annot) | kAnnotPrint);
    if (const int32_t rotation = PDPageGetRotate(page))
        LumDictPut(FormsDictGetSubDict(annot, names::MK), names::R, LumDirectInteger(rotation));
}

void FormsOnPageWillRemoveAnnot(PDPage* page, int32_t index, RTWord) {
    FormsWidgetDetach(PDPageGetAnnot(page, index), false);
}

void FormsOnAnnotDidChange(LumObj annot, RTAtom key, RTErrorCode error, RTWord) {
    if (!error && key == names::F) FormsFieldRefreshFlags(FormsFieldCached(annot));
}

void FormsOnDocWillDeletePages(PDDoc* doc, int32_t first, int32_t last, RTWord) {
    if (!FormsDocHasForm(doc)) return;
    for (int32_t number = first; number <= last; number++)
        ForEachWidget(doc, number, [](PDPage*, int32_t, LumObj annot) {
            FormsFieldUnregister(FormsFieldFromAnnot(annot));
        });
}

// Adds the widgets on a new page to the form. Removes those that cannot become part of a field, except
// buttons. New fields are added to the form's Fields array only while the form has the entry NeedAppearances.
// So this function sets the entry, and removes it at the end.
void AdoptWidgets(PDDoc* doc, int32_t pageNumber) {
    RTTryRead([&] {
        ForEachWidget(doc, pageNumber, [&](PDPage* page, int32_t index, LumObj annot) {
            const LumObj form = EnsureForm(doc);
            if (IsDict(form) && !Has(form, names::NeedAppearances))
                LumDictPut(form, names::NeedAppearances, LumDirectBoolean(true));
            const bool stays =
                IsDict(form) && (FormsFieldFromAnnot(annot) || NameOf(Entry(annot, names::FT)) == names::Btn);
            if (!stays) RTIgnoreErrors([&] { RemoveAnnotFromPage(page, index); });
        });
    });
    RemoveEntry(FormsDocGetFormDict(doc), names::NeedAppearances);
}

void FormsOnDocDidInsertPages(PDDoc* doc, RTWord after, RTWord source, RTWord first, RTWord last,
                              RTWord error, RTWord) {
    if (error || !IsAcceptedForm(CatalogFormEntry(PDDocGetLumDoc(reinterpret_cast<PDDoc*>(source))))) return;
    for (RTWord number = after + 1; number <= after + 1 + last - first; number++)
        AdoptWidgets(doc, int32_t(number));
}

} // namespace

void FormsRegisterTreeNotifications() {
    PlugSupListen<kPDAnnotWasCreated>(FormsOnAnnotWasCreated);
    PlugSupListen<kPDPageWillRemoveAnnot>(FormsOnPageWillRemoveAnnot);
    PlugSupListen<kPDDocDidInsertPages>(FormsOnDocDidInsertPages);
    PlugSupListen<kPDDocWillDeletePages>(FormsOnDocWillDeletePages);
    PlugSupListen<kPDAnnotDidChange>(FormsOnAnnotDidChange);
}

} // namespace forms
