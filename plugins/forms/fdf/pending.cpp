#include "plugins/forms/fdf/pending.h"

#include "docmodel/docmodel_api.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/forms.h"
#include "viewer/doc/doc.h"

#include <utility>

namespace forms {

struct FormsPendingFDF {
    std::vector<TemporaryFile> files; // the oldest first
    bool isFinal = false;             // what the form holds when it is closed does not count
};
static std::unordered_map<std::string, FormsPendingFDF> pending;
static std::string expected;

void FormsPendingAdd(const std::string& url, TemporaryFile file) {
    pending[url].files.push_back(std::move(file));
}

void FormsPendingReplace(const std::string& url, TemporaryFile file) {
    pending[url] = {.files = {}, .isFinal = true};
    FormsPendingAdd(url, std::move(file));
}

void FormsPendingExpect(const std::string& url) { expected = url; }

void FormsPendingFree() { pending.clear(), expected.clear(); }

// The address under which the data for an arriving form is kept.
static std::string KeyFor(const std::string& url) {
    constexpr int kStringOtherAddress = 1102;
    const std::string meant = std::exchange(expected, "");
    return meant != url && pending.contains(meant) && AskAboutServer(kStringOtherAddress, url) ? meant : url;
}

// Returns whether the file is used up. Data for another version of the form is dropped.
static bool Import(UIDoc* doc, const TemporaryFile& file) {
    const FDFPtr fdf = OpenFDF(file.Path());
    return !FormsDocIDMatches(UIDocGetPDDoc(doc), Entry(FDFDict(fdf.get()), names::ID)) ||
           ImportIntoView(doc, fdf.get());
}

void ImportPendingData(UIDoc* view) {
    const ViewWatch doc(view);
    const std::string url = PathText(PathOfDoc(UIDocGetPDDoc(view)));
    auto waiting = pending.extract(KeyFor(url));
    if (!waiting) return;
    for (TemporaryFile& file : waiting.mapped().files) {
        bool usedUp = false;
        const RTErrorCode error = doc ? RTTry([&] { usedUp = Import(view, file); }) : 0;
        if (!usedUp && !RTIsDamage(error)) FormsPendingAdd(url, std::move(file));
        ShowError(FormsReportFDFError(error));
    }
}

void FormsSaveExternalDocData(UIDoc* view) {
    PDDoc* doc = UIDocGetPDDoc(view);
    if (!UIDocIsExternal(view) || !(PDDocGetFlags(doc) & kDocChanged)) return;
    const std::string url = PathText(PathOfDoc(doc));
    if (pending[url].isFinal) return;
    TemporaryFile file;
    FormsSaveFDF(FDFPtr(FormsExportFDF(doc, {}, true, false, true, false, nullptr)), file.Path());
    FormsPendingAdd(url, std::move(file));
}

} // namespace forms
