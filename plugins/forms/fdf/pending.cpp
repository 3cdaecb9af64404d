#include "plugins/forms/fdf/pending.h"

#include "docmodel/docmodel_api.h"
#include "platform/control/text/web_server.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/forms.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "viewer/doc/doc.h"

#include <utility>

namespace forms {

struct FormsPendingFDF {
    std::vector<PendingData> data; // the oldest first
    bool isFinal = false;          // what the form holds when it is closed does not count
};
static std::unordered_map<std::string, FormsPendingFDF> pending;
static std::string expected;

FDFSender SenderFor(const std::string& form, const std::string& source) {
    const bool isOwn = !source.empty() && (source == form || platform::IsSameServer(form, source));
    return isOwn ? FDFSender::FormsOwner : FDFSender::Anybody;
}

void FormsPendingAdd(const std::string& url, PendingData data) {
    pending[url].data.push_back(std::move(data));
}

void FormsPendingReplace(const std::string& url, PendingData data) {
    pending[url] = {.data = {}, .isFinal = true};
    FormsPendingAdd(url, std::move(data));
}

void FormsPendingExpect(const std::string& url) { expected = url; }

void FormsPendingFree() { pending.clear(), expected.clear(); }

// The address under which the data for an arriving form is kept.
static std::string KeyFor(const std::string& url) {
    constexpr int kStringOtherAddress = 1102;
    const std::string meant = std::exchange(expected, "");
    return meant != url && pending.contains(meant) && AskAboutServer(kStringOtherAddress, url) ? meant : url;
}

// Returns whether the data is used up. Data for another version of the form is dropped.
static bool Import(UIDoc* view, const std::string& url, const PendingData& data) {
    const ViewWatch doc(view);
    if (!FormsDocIDMatches(UIDocGetPDDoc(view), Entry(FDFDict(data.fdf.get()), names::ID))) return true;
    const bool isUsedUp = ImportIntoView(view, data.fdf.get(), SenderFor(url, data.source));
    if (data.emptied.empty() || !doc) return isUsedUp;
    FormsDocLoadFields(UIDocGetPDDoc(view));
    for (const std::string& name : data.emptied)
        EmptyField(FormsFieldFromName(UIDocGetPDDoc(view), name.c_str()));
    return isUsedUp;
}

// They are not exported, but the form may have had values for them in its file.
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
    auto waiting = pending.extract(KeyFor(url));
    if (!waiting) return;
    for (PendingData& data : waiting.mapped().data) {
        bool usedUp = false;
        const RTErrorCode error = doc ? RTTry([&] { usedUp = Import(view, url, data); }) : 0;
        if (!usedUp && !RTIsDamage(error)) FormsPendingAdd(url, std::move(data));
        ShowError(FormsReportFDFError(error));
    }
}

void FormsSaveExternalDocData(UIDoc* view) {
    PDDoc* doc = UIDocGetPDDoc(view);
    if (!UIDocIsExternal(view) || !(PDDocGetFlags(doc) & kDocChanged)) return;
    const std::string url = PathText(PathOfDoc(doc));
    if (pending[url].isFinal) return;
    FormsPendingAdd(
        url, {FDFPtr(FormsExportFDF(doc, {}, true, false, true, false, nullptr)), url, EmptiedFields(doc)});
}

} // namespace forms
