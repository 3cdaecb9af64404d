// Opens a file as a PDDoc. Asks for a password and repairs the file if necessary.
#include "docmodel/docmodel_api.h"
#include "docmodel/errors.h"
#include "support/notifications.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/replaceable.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/security.h"
#include "viewer/page/history.h"
#include "viewer/view/window.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr uint8_t kModelessRepairing = 0;

UIDocOpenParams* UIDocCurrentOpenParams = nullptr;

bool SameButForSeverity(RTErrorCode a, RTErrorCode b) { return ((a ^ b) & 0xFFFFFF) == 0; }

// Whether a file that could not be opened may open after a repair. A damaged file can also seem to have no
// catalog or no pages.
bool MayNeedRepair(RTErrorCode error) {
    constexpr RTErrorCode kErrors[] = {kErrorDamagedFile, kErrorNoCatalog, kErrorNoPages};
    return std::ranges::any_of(kErrors, [=](RTErrorCode each) { return SameButForSeverity(error, each); });
}

// Calls open(false) to open a file or, if it is damaged, open(true), which repairs it.
template <class Open> PDDocPtr OpenOrRepair(UIDocOpenParams* params, Open open) {
    const ScopedValue current(UIDocCurrentOpenParams, params);
    PDDocPtr pdDoc;
    const RTErrorCode error = RTTry([&] { pdDoc.reset(open(false)); });
    if (MayNeedRepair(error)) return PDDocPtr(open(true));
    if (error) Raise(error);
    return pdDoc;
}

PDDocPtr UIDocOpenPDDoc(RTPathName path, const RTFileSys* fileSys, UIDocOpenParams* params) {
    return OpenOrRepair(params, [&](bool repair) {
        if (repair) UISysOpenModelessAlert(kModelessRepairing);
        const AtExit close([&] {
            if (repair) UISysCloseModelessAlert();
        });
        return PDDocOpen(path, fileSys, UIAuthOpen, repair);
    });
}

// The result of opening a file. Exactly one of the fields is set.
struct OpenedFile {
    PDDocPtr pdDoc;
    // The document that shows the file already.
    UIDoc* existing = nullptr;
    RTErrorCode error = 0;
};

OpenedFile UIDocOpenPDDocOrFind(RTPathName path, const RTFileSys* fileSys, UIDocOpenParams* params) {
    UIDocCheckNotPrinting();
    OpenedFile file;
    file.error = RTTry([&] { file.pdDoc = UIDocOpenPDDoc(path, fileSys, params); });
    if (file.pdDoc) file.existing = UIAppGetUIDocByPDDoc(file.pdDoc.get());
    if (!file.existing) return file;
    file.pdDoc.reset();
    if (UIWindow* window = UIDocGetUIWindow(file.existing)) UIWindowBringToFront(window);
    return file;
}

// Gives up the reference in `pdDoc` if `doc` has taken it over, and returns `doc`.
UIDoc* Adopt(PDDocPtr& pdDoc, UIDoc* doc) {
    if (doc) pdDoc.release();
    return doc;
}

} // namespace

UIDocOpenParams* GetCurrentUIDocOpenParams() { return UIDocCurrentOpenParams; }

UIDoc* UIDocOpenFromFile(RTPathName path, const RTFileSys* fileSys, const char* title) {
    return UIDocOpenFromFileWithParams(path, fileSys, title, nullptr);
}

// Opens a file. If a window still shows an old version of this file, the new version is shown in that window,
// at the same page. But if `params` already names a document to be replaced, only that document is replaced.
//
// The parameters for replacing the old version are set here, and not in DEFAULTUIDocOpenFromFileWithParams.
// So a plug-in that replaces that function gets these parameters, too.
UIDoc* UIDocOpenFromFileWithParams(RTPathName path, const RTFileSys* fileSys, const char* title,
                                   UIDocOpenParams* params) {
    UIDocOpenParams inPlace = CoveredParams(params);
    UIDocViewDef view;
    UIDoc* outdated = path && !inPlace.useSourceDoc ? FindOutdatedDoc(path, fileSys) : nullptr;
    if (outdated) {
        UIDocGetViewDef(outdated, &view);
        view.bringToFront = true;
        view.threadIndex = kNoThread; // articles and their beads are objects of the old version
        view.activeBead = {};
        inPlace.size = sizeof inPlace;
        inPlace.useSourceDoc = inPlace.useViewDef = true;
        inPlace.sourceDoc = outdated;
        inPlace.viewDef = &view;
        params = &inPlace;
    }
    return Current(kEntryDocOpenFromFileWithParams, DEFAULTUIDocOpenFromFileWithParams)(path, fileSys, title,
                                                                                        params);
}

UIDoc* DEFAULTUIDocOpenFromFileWithParams(RTPathName path, const RTFileSys* fileSys, const char* title,
                                          UIDocOpenParams* params) {
    UIDoc* doc = nullptr;
    const RTErrorCode error = RTTry([&] { doc = UIDocOpenFromFileNoAlert(path, fileSys, title, params); });
    // Two errors are not shown. A file that is still arriving will be opened again later, and a user without
    // the password has seen the prompt for it.
    if (!error || SameButForSeverity(error, kErrorNotThereYet) ||
        SameButForSeverity(error, kErrorNotAuthorized))
        return doc;
    const ScopedValue current(UIDocCurrentOpenParams, params);
    UIAlertError(kAlertContextOpening, error);
    return nullptr;
}

UIDoc* UIDocOpenFromFileNoAlert(RTPathName path, const RTFileSys* fileSys, const char* title,
                                UIDocOpenParams* params) {
    OpenedFile file = UIDocOpenPDDocOrFind(path, fileSys, params);
    if (file.existing) return file.existing;
    UIDocWillOpenFromFileBROADCAST(path, fileSys);
    if (file.error) Raise(file.error);
    const ScopedValue noFixedTitle(ViewHistoryState().titleFromDocument, false);
    return Adopt(file.pdDoc, UIDocOpenFromPDDocWithParams(file.pdDoc.get(), title, params));
}

UIDoc* UIDocOpenFromFilePrivate(RTPathName path, const RTFileSys* fileSys, const char* title,
                                UIDocOpenParams* params, RTWord serverData) {
    OpenedFile file = UIDocOpenPDDocOrFind(path, fileSys, params);
    if (file.existing) return nullptr;
    UIDocWillOpenFromFileBROADCAST(path, fileSys);
    UIDocWillOpenFromPDDocBROADCAST(file.pdDoc.get());
    UIDoc* doc = nullptr;
    if (!file.error) {
        file.error = RTTry([&] {
            doc = Adopt(file.pdDoc, UIDocOpenFromPDDocPrivate(file.pdDoc.get(), title, params, serverData));
        });
    }
    const DocWatch watch(doc);
    UIDocDidOpenBROADCAST(doc, file.error);
    if (file.error) Raise(file.error);
    return watch.Get();
}

UIDoc* UIDocOpenFromRTFileWithParams(RTFile* file, const char* title, UIDocOpenParams* params) {
    UIDocCheckNotPrinting();
    PDDocPtr pdDoc =
        OpenOrRepair(params, [&](bool repair) { return PDDocOpenFromRTFile(file, UIAuthOpen, repair); });
    return Adopt(pdDoc, UIDocOpenFromPDDocWithParams(pdDoc.get(), title, params));
}

UIDoc* UIDocOpenFromCrossDocLink(RTPathName path, const RTFileSys* fileSys, UIDoc* source, LumObj action) {
    UIDocOpenParams params;
    if (source && UIAppGetOpenInPlacePref(action)) {
        params.useSourceDoc = true;
        params.sourceDoc = source;
    }
    return UIDocOpenFromFileWithParams(path, fileSys, nullptr, &params);
}

UIDoc* UIDocDuplicate(UIDoc* doc) {
    char title[48];
    UIDocGetTitle(doc, title, sizeof title);
    PDDocAcquire(doc->pdDoc);
    PDDocPtr pdDoc(doc->pdDoc);
    return Adopt(pdDoc, UIDocOpenFromPDDoc(pdDoc.get(), title));
}
