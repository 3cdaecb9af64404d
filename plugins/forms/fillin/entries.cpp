#include "plugins/forms/fillin/entries.h"

#include "platform/windows/controls/dialogs/message_box.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fillin/editing.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/replaced_entry.h"
#include "support/files/read_mode.h"
#include "viewer/doc/doc.h"
#include "viewer/view/window.h"

namespace forms {
namespace {

constexpr int kStringLoseEntries = 1100;
constexpr int32_t kEntryDocClose = 47;

decltype(&UIDocClose) replacedClose;

// Asks whether the user gives up the entries in a form. Brings the form's window to the front first, to show
// which form is meant.
bool UserGivesUpEntries(UIDoc* doc) {
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowBringToFront(window);
    return Ask(LoadText(kStringLoseEntries), MB_WARNING | MB_DEFBUTTON2);
}

RTBool CloseAfterQuestion(UIDoc* doc, RTBool noAsk) {
    if (noAsk) return replacedClose(doc, noAsk);
    const ViewWatch watch(doc);
    bool closes = false;
    const auto close = [&] {
        closes = (!HasEntriesToLose(doc) || UserGivesUpEntries(doc)) && (!watch || replacedClose(doc, noAsk));
    };
    InterruptEdit(doc, close, true); // After a "No", the user can type on.
    return closes;
}

} // namespace

void NoteEntry(LumObj annot) {
    FormsDocRecord& record = FormsDocRecordGet(LumObjGetDoc(annot));
    record.hasEntries = record.wasFilledIn = true;
    const FormField* field = FormsFieldFromAnnot(annot);
    if (!field) return;
    field->name->isEntered = true;
    // Some forms have several fields with the same name. All of them must be known when one changes, so that
    // those on pages that were not shown yet get the new value, too. If the form is still arriving from a
    // server, the user does not wait for the missing fields.
    const RTNeverWait neverWait(PDDocGetFile(record.doc));
    RTIgnoreErrors([&] { FormsDocLoadFields(record.doc); });
}

void StoreEntry(const std::function<void()>& store) {
    const RTErrorCode error = RTTry(store);
    ShowError(error);
    if (error) Raise(error);
}

// Whether the user would lose entries if the document were closed. Returns false in a host that can edit
// documents, because this host asks the user itself. Also returns false for a form in a browser, which keeps
// its entries.
bool HasEntriesToLose(UIDoc* doc) {
    if (!FindDocRecord(UIDocGetPDDoc(doc)) || HostCanEdit() || UIDocIsExternal(doc)) return false;
    const ViewWatch watch(doc);
    RTIgnoreErrors([&] { EndFormSelection(doc); });
    const FormsDocRecord* record = FindDocRecord(UIDocGetPDDoc(watch.Get()));
    return record && record->hasEntries && !record->dead;
}

void RegisterCloseQuestion() { replacedClose = PlugSupReplaceEntry(kEntryDocClose, CloseAfterQuestion); }

} // namespace forms
