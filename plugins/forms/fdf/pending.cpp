#include "plugins/forms/fdf/pending.h"

#include "docmodel/docmodel_api.h"
#include "platform/control/text/web_server.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/forms.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "viewer/doc/doc.h"
#include "viewer/view/window.h"

#include <map>
#include <utility>

namespace forms {

struct FormsPendingFDF {
    std::vector<PendingData> data; // the oldest first
    bool isFinal = false;          // Nothing is added when an open form with this URL is closed.
};
using FormPlace = std::pair<HWND, std::string>; // the browser's window, and the form's URL
static std::map<FormPlace, FormsPendingFDF> pending;
// The data that FormsPendingExpect has stored. The key is the process of the browser that will show the form,
// and the string is the form's URL.
static std::map<PID, std::pair<std::string, PendingData>> expected;

FDFSender SenderFor(const std::string& form, const std::string& source) {
    const bool isOwn = !source.empty() && (source == form || platform::IsSameServer(form, source));
    return isOwn ? FDFSender::FormsOwner : FDFSender::Anybody;
}

// Returns the top-level window of the browser that contains a view. The form's record remembers it, because
// the view's own window may be destroyed before the form is closed.
static HWND BrowserWindow(UIDoc* view) {
    FormsDocRecord& record = FormsDocRecordGet(PDDocGetLumDoc(UIDocGetPDDoc(view)));
    if (record.browserWindow) return record.browserWindow;
    HWND window = HWND(UIWindowGetPlatformThing(UIDocGetUIWindow(view)));
    for (HWND parent = window; parent && parent != HWND_DESKTOP; parent = WinQueryWindow(parent, QW_PARENT))
        window = parent;
    return record.browserWindow = window;
}

void FormsPendingAdd(UIDoc* view, const std::string& url, PendingData data) {
    pending[{BrowserWindow(view), url}].data.push_back(std::move(data));
}

void FormsPendingReplace(UIDoc* view, const std::string& url, PendingData data) {
    pending[{BrowserWindow(view), url}] = {.data = {}, .isFinal = true};
    FormsPendingAdd(view, url, std::move(data));
}

void FormsPendingExpect(PID browser, const std::string& url, PendingData data) {
    expected.insert_or_assign(browser, std::pair(url, std::move(data)));
}

void FormsPendingFree() { pending.clear(), expected.clear(); }

// Looks for data that FormsPendingExpect has stored for the browser of `view`, and moves it to `pending`,
// where it waits for the form at `url`. If the data was stored for a form at another address, first asks the
// user whether this form may have it. If the user refuses, the data waits for the form at the other address.
static void TakeExpected(UIDoc* view, const std::string& url) {
    constexpr int kStringOtherAddress = 1102;
    PID browser = 0;
    WinQueryWindowProcess(BrowserWindow(view), &browser, nullptr);
    auto started = expected.extract(browser);
    if (!started) return;
    auto& [meant, data] = started.mapped();
    const ViewWatch doc(view);
    const bool isTaken = meant == WithoutFragment(url) || AskAboutServer(kStringOtherAddress, url);
    if (doc) FormsPendingReplace(view, isTaken ? url : meant, std::move(data));
}

// Marks all fields as filled in by the user, except those that are never sent. Without these marks, the
// values that were just imported could be replaced by older data, for example by the data that the form's
// address names, as in form.pdf#FDF=URL.
static void KeepAsEntries(PDDoc* doc) {
    FormsDocLoadFields(doc);
    FormsDocRecordGet(PDDocGetLumDoc(doc)).wasFilledIn = true;
    for (const FormField* field : ListFields(doc, true, true))
        field->name->isEntered = !(field->fieldFlags & kFieldNoExport);
}

// Imports waiting data into a form, unless it is for another version of the form. Returns whether the data
// can be deleted.
static bool Import(UIDoc* view, const std::string& url, const PendingData& data, bool isFinal) {
    const ViewWatch doc(view);
    if (!FormsDocIDMatches(UIDocGetPDDoc(view), Entry(FDFDict(data.fdf.get()), names::ID))) return true;
    const bool isUsedUp = ImportIntoView(view, data.fdf.get(), SenderFor(url, data.source));
    if (doc && isFinal) KeepAsEntries(UIDocGetPDDoc(view));
    if (doc) FormsDocRecordGet(PDDocGetLumDoc(UIDocGetPDDoc(view))).wasFilledIn |= data.wasFilledIn;
    if (data.emptied.empty() || !doc) return isUsedUp;
    FormsDocLoadFields(UIDocGetPDDoc(view));
    for (const std::string& name : data.emptied)
        EmptyField(FormsFieldFromName(UIDocGetPDDoc(view), name.c_str()));
    return isUsedUp;
}

// Returns the names of the fields whose values were removed. ExportEntries leaves out fields without a value,
// so these names are stored separately. When the browser returns to the form, these fields are emptied again.
static std::vector<std::string> EmptiedFields(PDDoc* doc) {
    std::vector<std::string> names;
    for (FormField* field : ListFields(doc, true, true))
        if (field->name->fields.front()->Is(kStateEmptied) && LumObjIsNull(FormsFieldGetValue(field)))
            names.push_back(field->name->text);
    return names;
}

void ImportPendingData(UIDoc* view) {
    const ViewWatch doc(view);
    const std::string url = PathText(PathOfDoc(UIDocGetPDDoc(view)));
    TakeExpected(view, url);
    auto waiting = doc ? pending.extract({BrowserWindow(view), url}) : decltype(pending)::node_type();
    if (!waiting) return;
    const bool isFinal = waiting.mapped().isFinal;
    for (PendingData& data : waiting.mapped().data) {
        bool usedUp = false;
        const RTErrorCode error = doc ? RTTry([&] { usedUp = Import(view, url, data, isFinal); }) : 0;
        if (doc && !usedUp && !RTIsDamage(error)) FormsPendingAdd(view, url, std::move(data));
        ShowError(FormsReportFDFError(error));
    }
}

void FormsSaveExternalDocData(UIDoc* view) {
    PDDoc* doc = UIDocGetPDDoc(view);
    if (!UIDocIsExternal(view) || !(PDDocGetFlags(doc) & kDocChanged)) return;
    const std::string url = PathText(PathOfDoc(doc));
    if (pending[{BrowserWindow(view), url}].isFinal) return;
    FormsPendingAdd(
        view, url,
        {ExportEntries(doc), url, EmptiedFields(doc), FormsDocRecordGet(PDDocGetLumDoc(doc)).wasFilledIn});
}

} // namespace forms
