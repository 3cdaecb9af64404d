// The registry of document servers, the built-in ones, and the event procedures of their windows.
#include "viewer/doc/doc_server.h"

#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <cstring>

using namespace viewer;

// --- The registry --------------------------------------------------------------------------------

static std::vector<const UIDocServer*> servers; // the newest first

RTBool UIDocRegisterServer(const UIDocServer* server) {
    return RTTry([&] { servers.insert(servers.begin(), server); }) == 0;
}

const UIDocServer* UIDocGetServerByName(const char* name) {
    for (const UIDocServer* server : servers) {
        if (name && server->name && strcmp(server->name, name) == 0) return server;
    }
    return nullptr;
}

const UIDocServer* UIDocGetServer(UIDoc* doc) { return doc ? doc->server : nullptr; }
const char* UIDocGetServerType(UIDoc* doc) { return UIDocGetServer(doc) ? doc->server->name : "Unknown"; }

void UIDocRegisterBuiltInServers() {
    static const UIDocServer builtIn[] = {
        {.name = "default",
         .openFromPDDocWithParams = DEFAULT_OpenFromPDDocWithParams,
         .setupUIDoc = DEFAULT_SetupUIDoc,
         .closeUIDoc = DEFAULT_CloseUIDoc,
         .resetName = DEFAULT_ResetName,
         .openInPlace = DEFAULT_OpenInPlace,
         .crossDocLink = DEFAULT_CrossDocLink},
        {.name = "EXTERNAL",
         .openFromPDDocWithParams = EXTERNAL_OpenFromPDDocWithParams,
         .setupUIDoc = EXTERNAL_SetupUIDoc,
         .closeUIDoc = EXTERNAL_CloseUIDoc,
         .resetName = DEFAULT_ResetName,
         .openInPlace = DEFAULT_OpenInPlace,
         .crossDocLink = EXTERNAL_CrossDocLink},
        {.name = "UIWindow",
         .openFromPDDocWithParams = UIWindow_OpenFromPDDocWithParams,
         .setupUIDoc = DEFAULT_SetupUIDoc,
         .closeUIDoc = UIWindow_CloseUIDoc,
         .resetName = DEFAULT_ResetName,
         .openInPlace = DEFAULT_OpenInPlace,
         .crossDocLink = DEFAULT_CrossDocLink},
    };
    for (const UIDocServer& server : builtIn) UIDocRegisterServer(&server);
}

// --- The windows -----------------------------------------------------------------------------------

namespace {

constexpr int32_t kFrameLayer = 1, kExternalLayer = 0;
constexpr uint32_t kFrameFlags = 0xEE000000;    // all controls that a frame can have, and keyboard input
constexpr uint32_t kExternalFlags = 0x80000000; // the window can change its size

UIDoc* Owner(UIWindow* window) { return FromWord<UIDoc*>(UIWindowGetOwnerData(window)); }

RTBool UIDoc_UIWindowWillCloseProc(UIWindow* window, RTBool) {
    return !Owner(window) || UIDocCanClose(Owner(window));
}

void UIDoc_UIWindowDidCloseProc(UIWindow* window) {
    if (UIDoc* doc = Owner(window)) UIDocClose(doc, true);
}

void UIDoc_UIWindowKeyDownProc(UIWindow* window, char character, int32_t keyCode) {
    if (UIDoc* doc = Owner(window))
        UIDocDoKeyDown(doc, uint16_t(int8_t(character) | keyCode), int16_t(UISysGetModifiers()));
}

void UIDoc_UIWindowPerformEditOp(UIWindow* window, int16_t operation) {
    if (UIDoc* doc = Owner(window)) UIDocPerformTaskOp(doc, operation);
}

RTBool UIDoc_UIWindowCanPerformEditOp(UIWindow* window, int16_t operation) {
    return Owner(window) && UIDocCanPerformTaskOp(Owner(window), operation);
}

void Bind(UIDoc* doc, UIWindow* window) {
    UIWindowSetOwnerData(window, ToWord(doc));
    UIDocAddWindow(doc, window);
}

void Unbind(UIDoc* doc, UIWindow* window) {
    UIDocRemoveWindow(doc, window);
    UIWindowSetOwnerData(window, 0);
}

const char* MainViewClass(UIDoc* doc, const char* usual) {
    return doc->openParams.useViewType && doc->openParams.viewType ? doc->openParams.viewType : usual;
}

UIDoc* OpenInNewWindow(PDDoc* pdDoc, const char* title, UIDocOpenParams* params, UIWindow* window) {
    if (!window) return nullptr;
    UIDoc* doc = nullptr;
    const RTErrorCode error =
        RTTry([&] { doc = UIDocOpenFromPDDocPrivate(pdDoc, title, params, ToWord(window)); });
    if (!error) return doc;
    UIWindowDestroy(window);
    Raise(error);
}

const UIDocExternalCreateData* ExternalData(const UIDocOpenParams& params) {
    return FromWord<const UIDocExternalCreateData*>(params.serverCreationData);
}

} // namespace

const UIWindowHandler viewer::docWindowHandler = {
    .WillClose = UIDoc_UIWindowWillCloseProc,
    .DidClose = UIDoc_UIWindowDidCloseProc,
    .KeyDown = UIDoc_UIWindowKeyDownProc,
    .PerformEditOp = UIDoc_UIWindowPerformEditOp,
    .CanPerformEditOp = UIDoc_UIWindowCanPerformEditOp,
};

void COMMON_SetupUIDoc(UIDoc* doc, UIWindow* window) {
    if (!doc || !window) return;
    Bind(doc, window);
    if (UIView* main = UIWindowGetMainView(window))
        UIViewSetValueChildren(main, kDocViewDoc, ToWord(doc));
    else
        UIWindowCreateMainView(window, MainViewClass(doc, docViewClass.name), ToWord(doc));
}

// --- "default": a frame of its own -------------------------------------------------------------------

UIDoc* DEFAULT_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) {
    return OpenInNewWindow(pdDoc, title, params, UIWindowNew(kFrameLayer, kFrameFlags, &docWindowHandler, 0));
}

void DEFAULT_SetupUIDoc(UIDoc* doc) { COMMON_SetupUIDoc(doc, FromWord<UIWindow*>(doc->serverData)); }

void DEFAULT_CloseUIDoc(UIDoc* doc) {
    UIWindow* window = UIDocGetUIWindow(doc);
    if (!window) return;
    Unbind(doc, window);
    UIWindowDestroy(window);
}

void DEFAULT_ResetName(UIDoc* doc, const char* title, RTPath*) {
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowSetTitle(window, title);
}

void DEFAULT_OpenInPlace(UIDoc* doc, UIDoc* source) {
    UIWindow* window = UIDocGetUIWindow(source);
    if (!window) return;
    const bool wasActive = UIAppGetSetActiveDoc() == source;
    if (wasActive) UIAppSetActiveDoc(nullptr);
    UIView* main = UIWindowGetMainView(window);
    if (main) UIViewSetValueChildren(main, kDocViewDoc, 0);
    Unbind(source, window);
    Bind(doc, window);
    if (main) UIViewSetValueChildren(main, kDocViewDoc, ToWord(doc));
    if (wasActive) UIAppSetActiveDoc(doc);
}

UIDoc* DEFAULT_CrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef*, UIDoc* source,
                            LumObj action) {
    return UIDocOpenFromCrossDocLink(path, fileSys, source, action);
}

// --- "UIWindow": a window that the caller has made -----------------------------------------------------

UIDoc* UIWindow_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) {
    auto* window = FromWord<UIWindow*>(CoveredParams(params).serverCreationData);
    if (!window) return nullptr;
    UIWindowSetHandler(window, &docWindowHandler);
    return UIDocOpenFromPDDocPrivate(pdDoc, title, params, ToWord(window));
}

void UIWindow_CloseUIDoc(UIDoc* doc) { DEFAULT_CloseUIDoc(doc); }

// --- "EXTERNAL": inside the window of another program ----------------------------------------------------

UIDoc* EXTERNAL_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) {
    const UIDocExternalCreateData* data = ExternalData(CoveredParams(params));
    if (!data || !data->platformWindow) return nullptr;
    return OpenInNewWindow(pdDoc, title, params,
                           UIWindowNewFromServer(kExternalLayer, kExternalFlags, &docWindowHandler, 0,
                                                 "UIExternalWindow", data->platformWindow));
}

void EXTERNAL_SetupUIDoc(UIDoc* doc) {
    const UIDocExternalCreateData* given = ExternalData(doc->openParams);
    auto* window = FromWord<UIWindow*>(doc->serverData);
    if (!given || !window) return;
    doc->externalData = std::make_shared<UIDocExternalCreateData>(*given);
    doc->externalData->platformWindow = 0;
    doc->openParams.serverCreationData = ToWord(doc->externalData.get());

    Bind(doc, window);
    UIView* main = UIWindowCreateMainView(window, MainViewClass(doc, externalViewClass.name), ToWord(doc));
    if (!main || !given->buttonProc || !IsOfType(main, externalViewClass.name)) return;
    UIViewSetValue(main, kExternalViewButtonProc, ToWord(given->buttonProc));
    UIViewSetValue(main, kExternalViewButtonData, given->buttonData);
}

void EXTERNAL_CloseUIDoc(UIDoc* doc) {
    doc->openParams.serverCreationData = 0;
    doc->externalData.reset();
    DEFAULT_CloseUIDoc(doc);
}

UIDoc* EXTERNAL_CrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination, UIDoc* source,
                             LumObj) {
    const UIDocExternalCreateData* data = ExternalData(source->openParams);
    return data && data->linkProc ? data->linkProc(path, fileSys, destination, source, data->linkData)
                                  : nullptr;
}
