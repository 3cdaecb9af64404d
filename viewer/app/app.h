// The application: its documents and which of them is active, the registries of tools and handlers,
// performing actions, going back, quitting.
//
// Enumerations go through documents in the order of opening, and through tools and handlers in the order of
// registration. Of the transition handlers, the newest comes first. Enumerations stop when the procedure
// returns false. The procedure may close documents, and register tools and handlers.
#pragma once

#include "viewer/base/app_server.h"
#include "viewer/base/idle.h"

struct UIActionHandler;
struct UIActionHandlerProcs;
struct RTProgressMonitor;
struct UITransHandler;

VELX_API void UIAppGetVersion(int16_t* major, int16_t* minor);
VELX_API UIMenubar* UIAppGetMenubar();
VELX_API UIToolBar* UIAppGetToolBar();
VELX_API void UIAppDoRightButton(UIView* view); // shows the edit menu at the mouse

// Closes all documents and ends the application. Does nothing if a plug-in, a modal window or printing
// forbids it. If a document refuses to close, the application does not end.
VELX_API void UIAppQuit();
VELX_API RTBool UIAppCanQuit(); // plug-ins can replace this function
VELX_API RTBool DEFAULTUIAppCanQuit();

// These functions only store and return whether a document is being printed.
VELX_API void UIAppBeginPrinting();
VELX_API void UIAppEndPrinting();
VELX_API RTBool UIAppIsPrinting();
// These functions only store and return whether all documents must be redrawn after printing.
VELX_API void UIAppSetFullUpdate(RTBool needed);
VELX_API RTBool UIAppNeedFullUpdate();
// These functions store and return a flag for plug-ins. The viewer itself does not use this flag.
VELX_API void UIAppSetBlindOpen(RTBool blind);
VELX_API RTBool UIAppGetBlindOpen();

// --- Documents --------------------------------------------------------------------

VELX_API void UIAppAddDoc(UIDoc* doc);
VELX_API void UIAppRemoveDoc(UIDoc* doc);

// Internal documents are those of the document server "default". All others are external (UIDocIsExternal).
VELX_API int32_t UIAppGetNumDocs();
VELX_API int32_t UIAppGetNumInternalDocs();
VELX_API int32_t UIAppGetNumExternalDocs();
VELX_API void UIAppEnumDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API void UIAppEnumInternalDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API void UIAppEnumExternalDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API RTBool UIAppEnumDocsFrontToBack(UIDocEnumProc procedure, RTWord clientData);

VELX_API UIDoc* UIAppGetUIDocByPDDoc(PDDoc* pdDoc);
VELX_API UIDoc* UIAppGetLeastRecentlyUsedDoc(); // among the internal documents

enum UIDocPane : int16_t { kPaneNone, kPaneThumbnails, kPaneBookmarks, kPanePage };
VELX_API UIDoc* UIAppGetDocFromMousePosition(int16_t* pane);

// These functions close all documents, or only the internal or the external ones (UIDocIsExternal). They stop
// at the first document that refuses to close, and then return false.
VELX_API RTBool UIAppCloseAllDocs(RTBool noAsk);
VELX_API RTBool UIAppCloseAllInternalDocs(RTBool noAsk);
VELX_API RTBool UIAppCloseAllExternalDocs(RTBool noAsk);

VELX_API void UIAppInvalidateAllDocs(); // redraws the pages and panes of all documents

// Makes UIAppGetFrontDoc return `doc`, no matter which window is in front. If `doc` is null, UIAppGetFrontDoc
// returns the document whose window is in front.
VELX_API void UIAppSetActiveDoc(UIDoc* doc);
VELX_API UIDoc* UIAppGetSetActiveDoc(); // returns the document that was passed to UIAppSetActiveDoc
// Returns the document that was passed to UIAppSetActiveDoc or, if there is none, the document whose window
// is in front. Returns null if this document is dead (UIDocIsDead), for example because it has lost its file.
VELX_API UIDoc* UIAppGetFrontDoc();
// Returns the document that was pushed last with UIAppPushActiveDoc or, if none is pushed, the result of
// UIAppGetFrontDoc. Returns null if the pushed document is dead (UIDocIsDead), for example because it has
// lost its file.
VELX_API UIDoc* UIAppGetActiveDoc();
// UIAppPushActiveDoc makes `doc` the active document until UIAppPopActiveDoc is called. If more than ten
// documents are pushed, none is active.
VELX_API void UIAppPushActiveDoc(UIDoc* doc);
VELX_API UIDoc* UIAppPopActiveDoc();
// Cancels the effect of UIAppPushActiveDoc and UIAppSetActiveDoc for `doc`. Called when `doc` is closed.
VELX_API void UIAppForgetDoc(UIDoc* doc);

VELX_API const RTProgressMonitor* UIAppGetDocProgressMonitor(RTWord* clientData); // for the active document

// Adds a numbered item for `doc` to the Window menu, or returns null if there is no room. The caller must
// release the item.
VELX_API UIMenuItem* UIAppAddWindowMenuItem(UIDoc* doc);
// Updates `item`, which stands for `doc` in the Window menu, after the title of `doc` has changed.
VELX_API void UIAppUpdateWindowMenuItem(UIDoc* doc, UIMenuItem* item);
VELX_API void UIAppRemoveWindowMenuItem(UIMenuItem* item);

// --- Going back -------------------------------------------------------------------

VELX_API void UIAppAddGoBack(UIDoc* doc); // records the view of `doc` if it is internal and active
VELX_API void UIAppGoBack();
VELX_API void UIAppGoForward();
VELX_API RTBool UIAppCanGoBack();
VELX_API RTBool UIAppCanGoForward();

// --- Tools and handlers -----------------------------------------------------------
//
// The records of tools and handlers remain the property of the code that registers them. A new record
// replaces an older one of the same type.

using UIToolEnumProc = RTBool (*)(UITool* tool, RTWord clientData);
VELX_API void UIAppRegisterTool(UITool* tool);
VELX_API void UIAppRegisterDefaultTool(UITool* tool);
VELX_API UITool* UIAppGetToolByName(RTAtom type);
VELX_API void UIAppEnumTools(UIToolEnumProc procedure, RTWord clientData);

VELX_API void UIAppSetActiveTool(UITool* tool, RTBool persistent); // does nothing if `tool` is disabled
VELX_API UITool* UIAppGetActiveTool();
VELX_API UITool* UIAppGetLastActiveTool();
VELX_API UITool* UIAppGetDefaultTool();
VELX_API RTBool UIAppToolIsEnabled(UITool* tool);
// If a document is active and the active tool has become disabled, the default tool becomes active.
VELX_API void UIAppCheckActiveTool();

// If there is no handler for a type, UIAppGetAnnotHandlerByName and UIAppGetTransHandlerByType return the
// handler of the type "Unknown", or null.
using UIAnnotHandlerEnumProc = RTBool (*)(UIAnnotHandler* handler, RTWord clientData);
VELX_API void UIAppRegisterAnnotHandler(UIAnnotHandler* handler);
VELX_API UIAnnotHandler* UIAppGetAnnotHandlerByName(RTAtom type);
VELX_API void UIAppEnumAnnotHandlers(UIAnnotHandlerEnumProc procedure, RTWord clientData);

using UITransHandlerEnumProc = RTBool (*)(UITransHandler* handler, RTWord clientData);
VELX_API void UIAppRegisterTransHandler(UITransHandler* handler);
VELX_API UITransHandler* UIAppGetTransHandlerByType(RTAtom type);
VELX_API void UIAppEnumTransHandlers(UITransHandlerEnumProc procedure, RTWord clientData);

// --- Actions ----------------------------------------------------------------------

using UIActionEnumProc = RTBool (*)(RTAtom type, const char* uiName, RTWord clientData);
VELX_API void UIAppRegisterActionHandler(const UIActionHandlerProcs* procs, RTWord clientData,
                                         const char* subtype, const char* uiName);
VELX_API UIActionHandler* UIAppGetActionHandlerByType(RTAtom type);
VELX_API RTAtom UIAppGetActionTypeByUIName(const char* uiName);
VELX_API void UIAppEnumSupportedActions(UIActionEnumProc procedure, RTWord clientData);

// Performs `action` and the actions that follow it through "Next". Skips those that the document may not
// perform now (viewer/app/gate.h). The first error ends the chain and is raised.
VELX_API void UIDocPerformAction(UIDoc* doc, LumObj action);
VELX_API void OpenFilePerform(RTWord clientData, LumObj action, UIDoc* doc); // performs a Launch action

// Whether the document that `action` opens replaces the current one in its window.
VELX_API RTBool UIAppGetOpenInPlacePref(LumObj action);
VELX_API void UIAppSetAllowCloseOnCrossDoc(RTBool allow);
VELX_API RTBool UIAppGetAllowCloseOnCrossDoc();

VELX_API void UIAppSetCurrentActionDialog(RTWord dialog);
VELX_API RTWord UIAppGetCurrentActionDialog();

// --- Preference commands ----------------------------------------------------------

VELX_API void UIAppDoGeneralPrefs();
VELX_API void UIAppDoNotePrefs();
VELX_API void UIAppDoFullScreenPrefs();
VELX_API void UIAppDoPageSetup();

namespace viewer {

// Whether `doc` is in the application's list of documents. The document may no longer exist.
VELX_TYPE bool IsOpenDoc(const UIDoc* doc);

template <class Visit> void ForEachDoc(Visit visit) {
    auto call = [](UIDoc* doc, RTWord data) -> RTBool {
        (*reinterpret_cast<Visit*>(data))(doc);
        return true;
    };
    UIAppEnumDocs(call, reinterpret_cast<RTWord>(&visit));
}

// Makes a document the active one until the end of the scope.
class ActiveDocScope {
public:
    explicit ActiveDocScope(UIDoc* doc) { UIAppPushActiveDoc(doc); }
    ~ActiveDocScope() { UIAppPopActiveDoc(); }
    ActiveDocScope(const ActiveDocScope&) = delete;
    ActiveDocScope& operator=(const ActiveDocScope&) = delete;
};

} // namespace viewer
