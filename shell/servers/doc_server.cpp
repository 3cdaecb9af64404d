// Attaches documents to frames and detaches them, and forwards the events of a frame to its document.
#include "viewer/doc/doc_server.h"
#include "viewer/doc/doc_views.h"

#include "shell/frames.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/print/print.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/system.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

namespace shell {

namespace {

UIDoc* DocumentOf(UIWindow* window) { return AddressOf<UIDoc>(UIWindowGetOwnerData(window)); }

// --- The handler of document windows -----------------------------------------------------------

RTBool UIDoc_UIWindowWillCloseProc(UIWindow* window, RTBool quitting) {
    return !DocumentOf(window) || UIDocClose(DocumentOf(window), quitting);
}

void UIDoc_UIWindowDidBecomeKeyProc(UIWindow* window) {
    if (DocumentOf(window) && UIAppGetNumDocs() >= 2) SetLastActiveDocument(DocumentOf(window));
}

void UIDoc_UIWindowKeyDownProc(UIWindow* window, char character, int32_t keyCode) {
    const int32_t modifiers = UISysGetModifiers() & (kModifierShift | kModifierCommand | kModifierOption);
    if (DocumentOf(window))
        UIDocDoKeyDown(DocumentOf(window), uint16_t(character | keyCode), int16_t(modifiers));
}

constexpr UIWindowHandler kWindowHandler = {.WillClose = UIDoc_UIWindowWillCloseProc,
                                            .DidBecomeKey = UIDoc_UIWindowDidBecomeKeyProc,
                                            .KeyDown = UIDoc_UIWindowKeyDownProc};

// --- The server ------------------------------------------------------------------------------

// Returns the window inside which the caller wants the frame of the document, or 0.
HWND ParentIn(const UIDocOpenParams* params) {
    const bool covered = params && params->size >= offsetof(UIDocOpenParams, useSourceDoc);
    return covered && params->useServerType ? HWND(params->serverCreationData) : 0;
}

UIDoc* UILDocOpen(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) {
    constexpr int32_t kLayer = 1;
    const UILFrame* current = CurrentFrame();
    // While a listener is running, the old document can't be replaced, because UIDocClose closes it later.
    const bool replaces = TheSettings().reuseWindow && !UIListenerIsRunning();
    const bool reuse = current && !ParentIn(params) && (!current->document || replaces);
    UIWindow* window = reuse ? current->window
                             : NewDocumentWindow(kLayer, kWindowSizable | kWindowClosable | kWindowZoomable,
                                                 ParentIn(params));
    UIDoc* document = nullptr;
    const AtExit dropUnused([&, frame = WindowOf(window)] {
        if (!document && !reuse && ViewerWindowOf(frame)) UIWindowDestroy(window);
    });
    document = UIDocOpenFromPDDocPrivate(pdDoc, title, params, WordOf(window));
    if (document && UIDocGetUIWindow(document)) SetLastActiveDocument(document);
    return document;
}

void UILDocResetName(UIDoc* document, const char* name, RTPath*) {
    if (UIWindow* window = UIDocGetUIWindow(document))
        UIWindowSetTitle(window, (Text(kTextApplicationTitle) + " - " + name).c_str());
}

void UILDocSetUp(UIDoc* document) {
    auto* window = AddressOf<UIWindow>(UIDocGetServerData(document));
    if (!window || !UILAttachFrame(window, document, false)) return;
    UIWindowSetOwnerData(window, WordOf(document));
    UIDocAddWindow(document, window);
    char title[101];
    UIDocGetTitle(document, title, sizeof title);
    UILDocResetName(document, title, nullptr);
    UIWindowShow(window);
    UIAppSetActiveDoc(document);
    SetLastActiveDocument(document);
}

// Removes a document from its frame. The frame stays open and is empty.
void UILDocCloseWindow(UIDoc* document) {
    if (UIWindow* window = UIDocGetUIWindow(document)) {
        if (const UILFrame* record = UILFindFrame(WindowOf(window))) {
            UIViewSetValue(record->clientView, kClientAreaDocument, 0);
            UIViewSetValue(record->clientView, kClientAreaContent, 0);
        }
        UIDocRemoveWindow(document, window);
        UILSetFrameDoc(window, nullptr);
    }
    // If the closed document was in the background, the document in front stays active.
    UIDoc* front = CurrentFrame() ? CurrentFrame()->document : nullptr;
    UIAppSetActiveDoc(front);
    SetLastActiveDocument(front);
}

void UILDocOpenInPlace(UIDoc* document, UIDoc* source) {
    UIWindow* window = UIDocGetUIWindow(source);
    DEFAULT_OpenInPlace(document, source);
    if (const UILFrame* record = window ? UILFindFrame(WindowOf(window)) : nullptr) {
        // DEFAULT_OpenInPlace has given the document to all views in the frame, including the hidden empty
        // view. But the splitter of the empty view must not be used for the document. So the document is
        // removed from all views, and then given only to the visible ones.
        UIView* client = record->clientView;
        UIViewSetValueChildren(client, viewer::kDocViewDoc, 0);
        UIViewSetValue(client, kClientAreaDocument, WordOf(document));
        UIViewSetValueChildren(AddressOf<UIView>(UIViewGetValue(client, kClientAreaContent)),
                               viewer::kDocViewDoc, WordOf(document));
    }
    if (window) UILSetFrameDoc(window, document);
    if (LastActiveDocument() == source) SetLastActiveDocument(document);
}

constexpr UIDocServer kFrameServer = {.name = "default",
                                      .openFromPDDocWithParams = UILDocOpen,
                                      .setupUIDoc = UILDocSetUp,
                                      .closeUIDoc = UILDocCloseWindow,
                                      .resetName = UILDocResetName,
                                      .printPages = PrintPages,
                                      .printPagesWithParams = PrintPagesWithParams,
                                      .openInPlace = UILDocOpenInPlace,
                                      .crossDocLink = DEFAULT_CrossDocLink};

constexpr UIDocServer kExternalServer = {.name = "EXTERNAL",
                                         .openFromPDDocWithParams = EXTERNAL_OpenFromPDDocWithParams,
                                         .setupUIDoc = EXTERNAL_SetupUIDoc,
                                         .closeUIDoc = EXTERNAL_CloseUIDoc,
                                         .resetName = DEFAULT_ResetName,
                                         .printPages = PrintPages,
                                         .printPagesWithParams = PrintPagesWithParams,
                                         .openInPlace = DEFAULT_OpenInPlace,
                                         .crossDocLink = EXTERNAL_CrossDocLink};

} // namespace

UIWindow* NewDocumentWindow(int32_t layer, uint32_t flags, HWND parent) {
    return UIWindowNewFromPlatformThing(layer, flags, &kWindowHandler, 0, parent);
}

void RegisterDocServers() {
    UIDocRegisterServer(&kFrameServer);
    UIDocRegisterServer(&kExternalServer);
}

} // namespace shell
