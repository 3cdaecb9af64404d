// Opens a PDDoc as a document in a window.
//
// Listeners and open actions run in the middle of this, and may close the new document. So a document
// acquires its own reference to the PDDoc, and the caller's reference is released only when a living document
// is returned.
#include "docmodel/navigation/articles.h"
#include "objects/document.h"
#include "support/memory.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/guards.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/lifetime.h"
#include "viewer/page/history.h"

#include <algorithm>
#include <cstring>

using namespace viewer;

namespace {

constexpr int kMostNestedOpens = 2;

UIDoc* SourceDoc(const UIDocOpenParams& params) { return params.useSourceDoc ? params.sourceDoc : nullptr; }

const UIDocServer* ChosenServer(const UIDocOpenParams& params) {
    return UIDocGetServerByName(params.useServerType && params.serverType ? params.serverType : "default");
}

void UIDocMakeRoom() {
    if (UIAppGetNumDocs() < PrefNumber(kPrefMaxOpenDocuments)) return;
    UIDoc* oldest = UIAppGetLeastRecentlyUsedDoc();
    if (!oldest || UIDocCanDoSave(oldest) || !UIDocClose(oldest, false)) Raise(kErrorTooManyOpen);
}

void CheckNesting() {
    if (UIDocOpenNestingDepth >= kMostNestedOpens) Raise(kErrorOpensTooDeep);
}

// Adds the references from pages to the beads (parts of articles) on them, which old files lack. This does
// not count as a change of the file.
void LinkPagesToBeads(PDDoc* pdDoc) {
    if (!PDDocNeedUpdatePageRefsToBeads(pdDoc)) return;
    LumDoc* objects = PDDocGetLumDoc(pdDoc);
    const RTBool wasDirty = LumDocIsDirty(objects);
    const CursorScope wait(kCursorWait);
    RTIgnoreErrors([&] { PDDocCreateAllPageRefsToBeads(pdDoc); });
    LumDocSetDirty(objects, wasDirty);
}

UIDoc* UIDocCreate(PDDoc* pdDoc, const char* title, const UIDocOpenParams& params, const UIDocServer* server,
                   RTWord serverData) {
    if (!server || !pdDoc || PDDocGetNumPages(pdDoc) == 0) Raise(kErrorNotAvailable);
    CheckNesting();
    LinkPagesToBeads(pdDoc);

    auto doc = std::make_unique<UIDoc>();
    doc->server = server;
    doc->serverData = serverData;
    doc->openParams = params;
    doc->pdDoc = pdDoc;
    if (title) doc->title = title;
    InstallFindProcs(doc.get());
    UIAppAddDoc(doc.get());
    UIAppLookForChanges();
    PDDocAcquire(pdDoc);
    return doc.release();
}

// Calls `bind`, with which the document server gives the document a window. Then applies the initial view. If
// `bind` raises an error, frees the document. Returns null if the document was closed meanwhile.
template <class Bind> UIDoc* Show(UIDoc* doc, Bind bind) {
    const DocWatch watch(doc);
    if (const RTErrorCode error = RTTry(bind)) {
        if (watch) DiscardDoc(doc);
        Raise(error);
    }
    if (watch) UIDocFinishOpen(doc, nullptr, !ViewHistoryState().navigating);
    return watch.Get();
}

// Opens a document in the window of `source`, with the same document server. Ignores the window and the
// document server in `params`, and overwrites these values.
UIDoc* OpenInPlace(PDDoc* pdDoc, const char* title, UIDocOpenParams* params, UIDoc* source) {
    params->useServerType = source->openParams.useServerType;
    params->serverType = source->openParams.serverType;
    params->serverCreationData = source->openParams.serverCreationData;
    params->useFrame = params->useVisible = false;
    if (RT_COVERS(params, useViewType)) params->useViewType = false;

    UIDoc* doc = UIDocCreate(pdDoc, title, CoveredParams(params), source->server, source->serverData);
    doc->externalData = source->externalData;
    return Show(doc, [&] { CallSlot(source->server, &UIDocServer::openInPlace, doc, source); });
}

UIDoc* OpenByServer(PDDoc* pdDoc, const char* title, UIDocOpenParams* params, const UIDocServer* server) {
    PDDocAcquire(pdDoc);
    PDDocPtr forServer(pdDoc);
    UIDoc* doc = CallSlot(server, &UIDocServer::openFromPDDocWithParams, pdDoc, title, params);
    if (doc) forServer.release();
    return doc;
}

void DecideFullScreen(UIDoc* doc) {
    const bool wanted = PDDocGetFullScreen(doc->pdDoc), external = UIDocIsExternal(doc);
    const bool hidden = doc->openParams.useVisible && !doc->openParams.visible;
    const ScopedValue opening(UIDocOpening, doc);
    const DocWatch watch(doc);
    if (wanted && !external && !hidden && !doc->viewerPrefsOff && !ViewHistoryState().navigating)
        UIAppBeginFullScreen(nullptr);
    if (watch && (external ? wanted : UIAppDoingFullScreen())) UIAppFullScreenBeginDoc(doc);
}

} // namespace

void viewer::UIDocCheckNotPrinting() {
    if (UIAppIsPrinting()) Raise(kErrorWhilePrinting);
}

UIDocOpenParams viewer::CoveredParams(const UIDocOpenParams* params) {
    UIDocOpenParams copy = {.size = 0};
    if (!params) return copy;
    memcpy(static_cast<void*>(&copy), params, std::min<size_t>(params->size, sizeof copy));
    // The record of the caller may end in the middle of a field. The copy then has only a part of this field.
    // A part of a pointer is not a valid address, so clear each pointer that is incomplete.
    if (!RT_COVERS(params, serverType)) copy.serverType = nullptr;
    if (!RT_COVERS(params, serverCreationData)) copy.serverCreationData = 0;
    if (!RT_COVERS(params, sourceDoc)) copy.sourceDoc = nullptr;
    if (!RT_COVERS(params, viewType)) copy.viewType = nullptr;
    if (!RT_COVERS(params, viewDef)) copy.viewDef = nullptr;
    return copy;
}

UIDoc* UIDocOpenFromPDDoc(PDDoc* pdDoc, const char* title) {
    return UIDocOpenFromPDDocWithParams(pdDoc, title, nullptr);
}

UIDoc* UIDocOpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) {
    UIDocCheckNotPrinting();
    if (!pdDoc) Raise(kErrorNotAvailable);
    // CheckNesting can refuse the new document. So this check must come before an old document is closed,
    // either to be replaced by the new one or to make room.
    CheckNesting();
    const UIDocOpenParams covered = CoveredParams(params);
    UIDoc* source = SourceDoc(covered);
    const UIDocServer* server = ChosenServer(covered);
    if (source ? !UIDocPrepareClose(source, false) : !server) return nullptr;
    if (!source) UIDocMakeRoom();

    RTBlock<char> madeTitle;
    if (!title && ViewHistoryState().titleFromDocument) {
        madeTitle.reset(AllocTitleFromPDDoc(pdDoc, nullptr));
        title = madeTitle.get();
    }
    UIDocWillOpenFromPDDocBROADCAST(pdDoc);

    UIAppSuspendViewHistory();
    UIDoc* doc = nullptr;
    RTErrorCode error = RTTry([&] {
        doc = source ? OpenInPlace(pdDoc, title, params, source) : OpenByServer(pdDoc, title, params, server);
    });
    const bool sourceStays = error != 0;
    const DocWatch watch(doc);
    if (watch) error = RTTry([&] { DecideFullScreen(doc); });
    if (source && sourceStays) {
        source->closing = false;
    } else if (source) {
        UIDocDestroy(source, false);
        if (watch) doc->openedInPlace = true;
    }
    UIAppResumeViewHistory(watch.Get());

    UIDocDidOpenBROADCAST(watch.Get(), error);
    if (error) Raise(error);
    if (!watch || doc->closeIsDue) return nullptr;
    PDDocRelease(pdDoc);
    return doc;
}

UIDoc* UIDocOpenFromPDDocPrivate(PDDoc* pdDoc, const char* title, UIDocOpenParams* params,
                                 RTWord serverData) {
    UIDocCheckNotPrinting();
    const UIDocOpenParams covered = CoveredParams(params);
    if (!SourceDoc(covered)) UIDocMakeRoom();
    UIDoc* doc = UIDocCreate(pdDoc, title, covered, ChosenServer(covered), serverData);

    const DocWatch watch(doc);
    UIAppSuspendViewHistory();
    const RTErrorCode error =
        RTTry([&] { Show(doc, [&] { CallSlot(doc->server, &UIDocServer::setupUIDoc, doc); }); });
    UIAppResumeViewHistory(watch.Get());
    if (error) Raise(error);
    if (watch) PDDocRelease(pdDoc);
    return watch.Get();
}
