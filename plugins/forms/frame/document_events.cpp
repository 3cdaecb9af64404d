// What happens to a form when its document is opened, saved and closed.
#include "docmodel/docmodel_api.h"
#include "objects/files/save.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/pending.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/web/support/plug_in.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"

namespace forms {
namespace {

LumObj FormEntryOf(PDDoc* doc) { return doc ? CatalogFormEntry(PDDocGetLumDoc(doc)) : LumObj(); }

// Draws all widgets again if NeedAppearances is true. A field without a value stays empty, because its
// default value is only for resetting the form: somebody may have left the field empty on purpose.
void HonorNeedAppearances(PDDoc* doc, LumObj form) {
    const LumObj request = LumDictGet(form, names::NeedAppearances);
    if (LumObjIs(request, kLumBoolean) && LumBooleanValue(request)) {
        std::vector<FormField*> widgets;
        FormsEnumAnnots(doc, names::Widget, [&](LumObj annot, PDPage*) {
            widgets.push_back(FormsFieldFromAnnot(annot));
            FormsFieldMarkForAppearance(widgets.back());
            return true;
        });
        // Drawing a widget removes its mark. So a widget that is on many pages is drawn only once.
        for (FormField* widget : widgets) {
            if (FormsFieldNeedsAppearance(widget))
                RTTryRead([=] { UpdateWidget(widget, FormsFieldGetValue(widget)); });
        }
    }
    RemoveEntry(form, names::NeedAppearances);
}

void FormsOnDocDidOpen(UIDoc* view, RTErrorCode error, RTWord) {
    // A record is marked as dead before its document is closed. If the document has stayed open after all,
    // the dead record must be deleted, because the form needs a new one.
    FormsDocRecordsPurge();
    PDDoc* doc = view && !error ? UIDocGetPDDoc(view) : nullptr;
    const LumObj form = FormEntryOf(doc);
    if (!IsDict(form)) return;
    FormsDocRecord& record = FormsDocRecordGet(PDDocGetLumDoc(doc));
    if (!IsAcceptedForm(form)) record.editable = false;
    if (!record.editable) return;
    HonorNeedAppearances(doc, form);
    if (UIDocIsExternal(view)) ImportPendingData(view);
}

void FormsOnDocWillSaveEx(PDDoc* doc, RTWord parameters, RTWord) {
    const LumObj form = FormsDocGetFormDict(doc);
    if (!IsDict(form)) return;
    // First store the text that the user is typing. If it is a password, FormsCleanUpBeforeSave then removes
    // it, so that it is not saved.
    UIDoc* active = UIAppGetActiveDoc();
    if (active && UIDocGetPDDoc(active) == doc) RTIgnoreErrors([&] { UIDocClearSelection(active, true); });
    RTIgnoreErrors([&] { FormsCleanUpBeforeSave(form); });
    const auto* save = reinterpret_cast<const PDDocSaveParams*>(parameters);
    if (save && (save->flags & kSaveBecomesFile)) FormsDocClearFields(doc, false);
    FormsDocRecordGet(PDDocGetLumDoc(doc)).editable = false;
}

// Allows changes to the form again after a save, even after a failed one.
void FormsOnDocDidSave(PDDoc* doc, RTErrorCode, RTWord) {
    if (FormsDocRecord* record = FindDocRecord(doc)) record->editable = FormsDocIsEditable(doc);
}

void FormsOnDocWillClose(UIDoc* view, RTWord) {
    PDDoc* doc = UIDocGetPDDoc(view);
    const bool hasOtherWindows = std::ranges::count(OpenViews(), doc, UIDocGetPDDoc) > 1;
    if (!FindDocRecord(doc) || hasOtherWindows) return;
    RTIgnoreErrors([&] {
        const LumObj form = FormsDocGetFormDict(doc);
        FormsCleanUpBeforeSave(form);
        if (IsDict(form)) FormsSaveExternalDocData(view);
    });
    FormsDocClearFields(doc, true);
}

void FormsOnDocDidClose(UIDoc* view, RTWord) {
    ViewWatch::Forget(view);
    FormsDocRecordsPurge();
}

bool TakesFromForm(FormField* field, uint32_t attributes) {
    for (FormsAttribute attribute :
         {kAttributeAppearance, kAttributeHeight, kAttributeResources, kAttributeQuadding}) {
        if ((attributes & attribute) &&
            LumObjIsNull(FormsFieldGetInheritedKey(field, FormsAttributeKey(attribute))))
            return true;
    }
    return false;
}

void FormsOnFormDefaultsChanged(FormsEvent* event, RTWord) {
    FormsDocLoadFields(event->doc);
    for (FormField* field : ListFields(event->doc, true, false)) {
        if (FormsFieldIsWidget(field) &&
            (FormsFieldNeedsAppearance(field) || TakesFromForm(field, event->attributes)))
            RegenerateWidget(field);
    }
}

} // namespace

void FormsRegisterDocNotifications() {
    PlugSupListen<kUIDocDidOpen>(FormsOnDocDidOpen);
    PlugSupListen<kPDDocWillSaveEx>(FormsOnDocWillSaveEx);
    PlugSupListen<kPDDocDidSave>(FormsOnDocDidSave);
    PlugSupListen<kUIDocWillClose>(FormsOnDocWillClose);
    PlugSupListen<kUIDocDidClose>(FormsOnDocDidClose);
    FormsAddHook(kHookDefaultsChanged, FormsOnFormDefaultsChanged, nullptr, 0);
}

} // namespace forms
