#include "plugins/forms/fdf/delivery.h"

#include "docmodel/navigation/file_spec.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/web_server.h"
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fdf/pending.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/model/field.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/replaced_entry.h"
#include "plugins/web/support/texts.h"
#include "plugins/web/urlplug/netjump.h"
#include "viewer/base/alerts.h"
#include "viewer/base/aux_data.h"
#include "viewer/doc/doc.h"

#include <algorithm>
#include <deque>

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

// Pending data is a copy of the file, because the original may be the user's own and must never be deleted.
TemporaryFile PrivateCopy(RTPathName path) {
    TemporaryFile copy;
    CopyRest(RTFilePtr(RTFileOpen(nullptr, path, kFileRead)).get(), CreateFile(copy.Path()).get());
    return copy;
}

// The browser that comes with the viewer has the form shown by this process, where the data waits. It must be
// started with the address, because it passes on to the host's browser what NetJump sends.
bool ShowInOwnBrowser(const std::string& url) {
    const std::string program =
        PlugSupEntry<decltype(NetJumpGetApplication)>(netJump, kNetJumpGetApplication)(false);
    if (!PlugSupEqualsIgnoringCase(PlugSupSplitPath(program.c_str()).name, "netscape")) return false;
    if (!url.starts_with("http://") && !url.starts_with("https://")) return false; // it would look for a file
    const std::string arguments = platform::ArgumentBlock(program, platform::QuotedArgument(url));
    RESULTCODES result;
    return DosExecPgm(nullptr, 0, EXEC_ASYNC, arguments.c_str(), nullptr, &result, program.c_str()) ==
           NO_ERROR;
}

UIDoc* FillWebForm(const std::string& address, LumDoc* fdf, RTPathName path) {
    if (!netJump) return UIAlertNote(LoadText(kStringNoOwnBrowser).c_str()), nullptr;
    const std::string url = address.substr(0, address.find('#'));
    const ViewWatch doc(FormsFindDocByPath(url));
    if (!doc) {
        FormsPendingReplace(url, PrivateCopy(path));
        if (ShowInOwnBrowser(address)) return FormsPendingExpect(url), nullptr;
        UIAlertNote(LoadText(kStringNoOwnBrowser).c_str());
        OpenURL(nullptr, address);
    } else if (!ImportIntoView(doc.Get(), fdf) && doc) {
        FormsPendingAdd(url, PrivateCopy(path));
    }
    return doc.Get();
}

RTPathPtr Browse(int question, const std::string& name) {
    return AskYesOrNo(question, name) ? FormsFileDialog(FileChoice::Form) : nullptr;
}

// Null if it is another version of the form. One that was open before stays open, with what it holds.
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
    ImportIntoView(doc.Get(), fdf);
    stays = true;
    return doc.Get();
}

UIDoc* OpenFormOf(RTPathName fdfPath) {
    const FDFPtr fdf = OpenFDF(fdfPath);
    const LumObj spec = Entry(FDFDict(fdf.get()), names::F);
    if (LumObjIsNull(spec)) return UIAlertNote(LoadText(kStringNoFileKey).c_str()), nullptr;
    const std::string text = FormsFileSpecText(spec, true);
    if (text.starts_with("http:") || text.starts_with("https:")) return FillWebForm(text, fdf.get(), fdfPath);

    if (!PDFileSpecIsValid(spec)) Raise(gFDFErrors.invalid);
    RTPathPtr path(PDFileSpecAcquireRTPath(spec, fdfPath), {PDFileSpecGetFileSys(spec)});
    if (!path) path = Browse(kStringFormNotFound, FormsFileSpecText(spec, false));
    while (path) {
        if (UIDoc* doc = FillLocalForm(path, fdf.get())) return doc;
        path = Browse(kStringOtherVersion, PathText(path));
    }
    return nullptr;
}

// A link does not replace a form that the user has started to fill in.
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

bool Deliver(UIDoc* view, const void* data, int32_t length) {
    TemporaryFile file;
    if (RTFileWrite(CreateFile(file.Path()).get(), data, length) != length) Raise(kErrorShortWrite);
    const FDFPtr fdf = OpenFDF(file.Path());
    PDDoc* doc = UIDocGetPDDoc(view);
    const LumObj spec = Entry(FDFDict(fdf.get()), names::F);
    if (LumObjIsNull(spec)) {
        const std::string own = PathText(PathOfDoc(doc));
        if (!ImportIntoView(view, fdf.get())) FormsPendingAdd(own, std::move(file));
        return true;
    }

    // It is resolved as if it stood in the document.
    const LumObj copy = FormsCopyObject(PDDocGetLumDoc(doc), false, spec);
    if (!PDFileSpecIsValid(copy)) Raise(gFDFErrors.invalid);
    const std::string url = PathText(ResolveFileSpec(doc, copy));
    if (url.empty()) return false;
    // A server may answer with another of its forms, as it may with any page.
    const bool isElsewhere = !platform::IsSameServer(PathText(PathOfDoc(doc)), url);
    if (isElsewhere && !AskAboutServer(kStringOtherServer, url)) return true;
    FormsPendingReplace(url, std::move(file));
    OpenURL(view, url);
    return true;
}

RTBool FormsFDFAuxDataHandler(RTAtom, void* data, int32_t length, UIDoc* doc) {
    constexpr int32_t kShortestFDF = 74;
    bool handled = false;
    const RTErrorCode error =
        RTTry([&] { handled = doc && length >= kShortestFDF && Deliver(doc, data, length); });
    ShowError(FormsReportFDFError(error));
    if (!handled && !error) UIAlertNote(LoadText(kStringSubmissionFailed).c_str());
    return handled;
}

} // namespace

bool ImportIntoView(UIDoc* view, LumDoc* fdf) {
    const ViewWatch doc(view);
    EndFormSelection(view);
    return !doc || FormsImportFDF(UIDocGetPDDoc(view), fdf);
}

void FormsImportFDFFile(UIDoc* doc, RTPathName path) {
    const RTErrorCode error = FormsReportFDFError(RTTry([&] { ImportIntoView(doc, OpenFDF(path).get()); }));
    if (error) Raise(error);
}

UIDoc* FormsFindDocByPath(const std::string& text) {
    for (UIDoc* doc : OpenViews()) {
        if (PDDoc* own = UIDocGetPDDoc(doc); own && PathText(PathOfDoc(own)) == text) return doc;
    }
    return nullptr;
}

void RegisterFDFServices() {
    FormsAddFDFMenuItems();
    netJump = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion);
    if (netJump) RegisterSubmitAction();
    RegisterResetAndImportActions();
    static UIAuxDataHandler handler = {.perform = PlugSupCallback(FormsFDFAuxDataHandler)};
    if (netJump) UIRegisterAuxDataHandler(gPlugIn.extension, names::FDF, &handler);
    replacedOpen = PlugSupReplaceEntry(kEntryOpenFromFile, FormsOpenFileWithParams);
    FormsRegisterFDFErrors();
}

} // namespace forms
