#include "plugins/forms/fdf/delivery.h"

#include "docmodel/navigation/file_spec.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/web_server.h"
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fdf/pending.h"
#include "plugins/forms/fillin/editing.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/replaced_entry.h"
#include "plugins/web/support/texts.h"
#include "plugins/web/urlplug/netjump.h"
#include "viewer/base/alerts.h"
#include "viewer/base/aux_data.h"
#include "viewer/doc/doc.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <utility>

namespace forms {
namespace {

enum {
    kStringNoFileKey = 79,
    kStringFormNotFound = 83,
    kStringOtherVersion = 84,
    kStringSubmissionFailed = 87,
    kStringNoOwnBrowser = 1101,
    kStringOtherServer = 1104
};
constexpr int32_t kEntryOpenFromFile = 44;
constexpr RTErrorCode kErrorNotOpened = 0x4003000C;

HFT netJump;
decltype(&UIDocOpenFromFileWithParams) replacedOpen;

void OpenURL(UIDoc* doc, const std::string& url) {
    PlugSupEntry<decltype(NetJumpOpenURL)>(netJump, kNetJumpOpenURL)(doc, url.c_str(), nullptr);
}

// --- An FDF file that is opened like a document --------------------------------------------------

// Opens a copy of an FDF file, because the file may change before its form is shown.
FDFPtr PrivateCopy(RTPathName path) {
    const TemporaryFile copy;
    CopyRest(RTFilePtr(RTFileOpen(nullptr, path, kFileRead)).get(), CreateFile(copy.Path()).get());
    return OpenFDF(copy.Path());
}

// Returns the address from which the browser has downloaded the file at `path` to open it with this program.
// Returns an empty text for other files.
std::string SourceOf(RTPathName path) {
    const char* const variable = std::getenv(platform::kDownloadVariable);
    const std::string download = variable ? variable : "";
    const size_t blank = download.rfind(' ');
    if (blank == download.npos) return "";
    const RTPathPtr file(RTPathFromPlatformPath(download.substr(0, blank).c_str()));
    return RTGetDefaultFileSys()->isSame(0, path, file.get()) ? download.substr(blank + 1) : "";
}

// Opens the form at `url` in the viewer's own browser, and returns the process ID of this browser. Returns 0
// if another browser is configured, if `url` is no web address, or if the browser can't be started.
//
// Only this process has the data for the form, so it must also show the form. The viewer's own browser lets
// this process show the form in the browser's window. In the host's browser, the form would stay empty.
PID ShowInOwnBrowser(const std::string& url) {
    const std::string program =
        PlugSupEntry<decltype(NetJumpGetApplication)>(netJump, kNetJumpGetApplication)(false);
    if (!PlugSupEqualsIgnoringCase(PlugSupSplitPath(program.c_str()).name, "netscape")) return 0;
    // The browser would take any other address for a file name.
    if (!url.starts_with("http://") && !url.starts_with("https://")) return 0;
    const std::string arguments = platform::ArgumentBlock(program, platform::QuotedArgument(url));
    RESULTCODES result;
    const APIRET error =
        DosExecPgm(nullptr, 0, EXEC_ASYNC, arguments.c_str(), nullptr, &result, program.c_str());
    return error ? 0 : result.codeTerminate;
}

// Opens the form at `address` in the viewer's own browser, and fills it with the FDF file at `path`. If this
// browser can't be used, tells the user so. Then the NetJump plug-in, if it is loaded, opens the form without
// the data. Does not fill a form that is already open, because it may have other data.
void FillWebForm(const std::string& address, RTPathName path) {
    if (!netJump) return UIAlertNote(LoadText(kStringNoOwnBrowser).c_str());
    const std::string url = WithoutFragment(address);
    PendingData data = {PrivateCopy(path), SourceOf(path)};
    if (const PID browser = ShowInOwnBrowser(address))
        return FormsPendingExpect(browser, url, std::move(data));
    UIAlertNote(LoadText(kStringNoOwnBrowser).c_str());
    OpenURL(nullptr, address);
}

RTPathPtr Browse(int question, const std::string& name) {
    return AskYesOrNo(question, name) ? FormsFileDialog(FileChoice::Form) : nullptr;
}

// Closes all windows of a form, so that new data does not mix with the entries in the form. Returns false if
// the user prefers to keep the entries.
bool CloseForm(const std::deque<ViewWatch>& views, const PDDoc* form) {
    bool isAgreed = false;
    for (const ViewWatch& view : views) {
        if (!view || UIDocGetPDDoc(view.Get()) != form) continue;
        if (!UIDocClose(view.Get(), std::exchange(isAgreed, true))) return false;
    }
    return true;
}

// Opens the form at `path`, and fills it with the data in `fdf`. If the data is for another version of the
// form, returns null, and closes the form unless it was already open.
UIDoc* FillLocalForm(const RTPathPtr& path, LumDoc* fdf) {
    const RTFileSys* fileSys = path.get_deleter().fileSys;
    if (IsDefaultFileSys(fileSys) && FormsIsFDFFile(path.get())) Raise(gFDFErrors.invalid);
    std::deque<ViewWatch> before;
    for (UIDoc* open : OpenViews()) before.emplace_back(open);
    const ViewWatch doc(UIDocOpenFromFile(path.get(), fileSys, nullptr));
    if (!doc) Raise(kErrorNotOpened);

    bool stays = std::ranges::count(before, doc.Get(), &ViewWatch::Get) > 0;
    const AtExit close([&] {
        if (doc && !stays) RTTryInCleanUp([&] { UIDocClose(doc.Get(), true); });
    });
    if (!FormsDocIDMatches(UIDocGetPDDoc(doc.Get()), Entry(FDFDict(fdf), names::ID))) return nullptr;
    if (stays) return CloseForm(before, UIDocGetPDDoc(doc.Get())) ? FillLocalForm(path, fdf) : doc.Get();
    ImportIntoView(doc.Get(), fdf, FDFSender::Anybody);
    stays = true;
    return doc.Get();
}

UIDoc* OpenFormOf(RTPathName fdfPath) {
    const FDFPtr fdf = OpenFDF(fdfPath);
    const LumObj spec = Entry(FDFDict(fdf.get()), names::F);
    if (LumObjIsNull(spec)) return UIAlertNote(LoadText(kStringNoFileKey).c_str()), nullptr;
    const std::string text = FormsFileSpecText(spec, true);
    if (text.starts_with("http:") || text.starts_with("https:")) return FillWebForm(text, fdfPath), nullptr;

    if (!PDFileSpecIsValid(spec)) Raise(gFDFErrors.invalid);
    // The path in a file from a server is ignored, because only the user may open a local file.
    RTPathPtr path(SourceOf(fdfPath).empty() ? PDFileSpecAcquireRTPath(spec, fdfPath) : nullptr,
                   {PDFileSpecGetFileSys(spec)});
    if (!path) path = Browse(kStringFormNotFound, FormsFileSpecText(spec, false));
    while (path) {
        if (UIDoc* doc = FillLocalForm(path, fdf.get())) return doc;
        path = Browse(kStringOtherVersion, PathText(path));
    }
    return nullptr;
}

// Opens a document for the viewer. If it was opened by a link, it usually replaces the old document in its
// window. If the old document is a form into which the user has entered something, the new document gets its
// own window.
UIDoc* OpenDocument(RTPathName path, const RTFileSys* fileSys, const char* title, UIDocOpenParams* params) {
    const bool inPlace = params && params->size >= sizeof *params && params->useSourceDoc;
    if (!inPlace || !HasEntriesToLose(params->sourceDoc)) return replacedOpen(path, fileSys, title, params);
    UIDocOpenParams beside = *params;
    beside.useSourceDoc = false;
    return replacedOpen(path, fileSys, title, &beside);
}

UIDoc* FormsOpenFileWithParams(RTPathName path, const RTFileSys* fileSys, const char* title,
                               UIDocOpenParams* params) {
    if (!path || !IsDefaultFileSys(fileSys) || !FormsIsFDFFile(path))
        return OpenDocument(path, fileSys, title, params);
    UIDoc* doc = nullptr;
    ShowError(RTTry([&] { doc = OpenFormOf(path); }));
    return doc;
}

// --- FDF that a browser delivers for its document ------------------------------------------------

// Whether form data that has just arrived must be ignored, because the user has already filled in the form.
// If such data were imported, a slow server could change the user's entries just before they are sent.
bool ComesTooLate(UIDoc* view, FDFSender sender, bool isOfBefore) {
    const ViewWatch doc(view);
    EndFormSelection(view);
    const FormsDocRecord* record = doc ? FindDocRecord(UIDocGetPDDoc(view)) : nullptr;
    return !doc || (record && ((isOfBefore && record->wasFilledIn) ||
                               (sender == FDFSender::Anybody && record->hasEntries)));
}

bool Deliver(UIDoc* view, FDFPtr fdf, FDFSender sender, bool isOfBefore) {
    if (ComesTooLate(view, sender, isOfBefore)) return true;
    PDDoc* doc = UIDocGetPDDoc(view);
    const std::string own = PathText(PathOfDoc(doc)), source = sender == FDFSender::FormsOwner ? own : "";
    const auto importHere = [&] {
        if (!ImportIntoView(view, fdf.get(), sender, true))
            FormsPendingAdd(view, own, {std::move(fdf), source});
        return true;
    };
    const LumObj spec = Entry(FDFDict(fdf.get()), names::F);
    if (LumObjIsNull(spec)) return importHere();

    // The copy is in the form's document, so that a relative path is resolved from there.
    const LumObj copy = FormsCopyObject(PDDocGetLumDoc(doc), false, spec);
    if (!PDFileSpecIsValid(copy)) Raise(gFDFErrors.invalid);
    const std::string url = PathText(ResolveFileSpec(doc, copy));
    if (url.empty()) return false;
    // If the data is for this form, and the user has entered something, the data is imported into the open
    // form. Opening the form again would lose the entries.
    const FormsDocRecord* record = FindDocRecord(doc);
    if (record && record->hasEntries && WithoutFragment(url) == WithoutFragment(own)) return importHere();
    // Data for another form on the same server is used without a question.
    const bool isElsewhere = !platform::IsSameServer(own, url);
    if (isElsewhere && !AskAboutServer(kStringOtherServer, url)) return true;
    FormsPendingReplace(view, url, {std::move(fdf), source});
    OpenURL(view, url);
    return true;
}

RTBool FormsFDFAuxDataHandler(RTAtom type, void* data, int32_t length, UIDoc* doc) {
    constexpr int32_t kShortestFDF = 74;
    const std::string_view name = RTAtomGetString(type);
    const bool isOfBefore = name.find(kAuxDataOfBefore) != name.npos;
    const FDFSender sender =
        name.ends_with(kAuxDataFromElsewhere) ? FDFSender::Anybody : FDFSender::FormsOwner;
    bool handled = false;
    const RTErrorCode error = RTTry([&] {
        if (!doc || length < kShortestFDF) return;
        InterruptEdit(doc, [&] { handled = Deliver(doc, OpenFDFData(data, length), sender, isOfBefore); });
    });
    ShowError(FormsReportFDFError(error));
    if (!handled && !error) UIAlertNote(LoadText(kStringSubmissionFailed).c_str());
    return handled;
}

} // namespace

bool ImportIntoView(UIDoc* view, LumDoc* fdf, FDFSender sender, bool keepsEntries) {
    const ViewWatch doc(view);
    EndFormSelection(view);
    return !doc || ImportFDF(UIDocGetPDDoc(view), fdf, sender, keepsEntries);
}

void FormsImportFDFFile(UIDoc* doc, RTPathName path) {
    const RTErrorCode error =
        FormsReportFDFError(RTTry([&] { ImportIntoView(doc, OpenFDF(path).get(), FDFSender::FormsOwner); }));
    if (error) Raise(error);
}

void RegisterFDFServices() {
    FormsAddFDFMenuItems();
    netJump = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion);
    if (netJump) RegisterSubmitAction();
    RegisterResetAndImportActions();
    static UIAuxDataHandler handler = {.perform = PlugSupCallback(FormsFDFAuxDataHandler)};
    const std::string before = kAuxDataOfBefore, elsewhere = kAuxDataFromElsewhere;
    for (const std::string& end : {std::string(), before, elsewhere, before + elsewhere}) {
        const std::string type = RTAtomGetString(names::FDF) + end;
        if (netJump) UIRegisterAuxDataHandler(gPlugIn.extension, RTAtomFromString(type.c_str()), &handler);
    }
    replacedOpen = PlugSupReplaceEntry(kEntryOpenFromFile, FormsOpenFileWithParams);
    FormsRegisterFDFErrors();
}

} // namespace forms
