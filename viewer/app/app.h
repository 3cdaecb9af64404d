// The application: its documents and which of them is active, the registries of tools and handlers,
// performing actions, going back, quitting. What it passes on to the shell is in
// viewer/base/app_server.h, idle time in viewer/base/idle.h.
//
// Enumerations run in the order of opening or registration, while the procedure returns true. The
// procedure may close documents and register things.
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

// Closes all documents and ends the application, unless a plug-in, a modal window or printing forbids it.
VELX_API void UIAppQuit();
VELX_API RTBool UIAppCanQuit(); // can be replaced
VELX_API RTBool DEFAULTUIAppCanQuit();

// Flags that are kept for others.
VELX_API void UIAppBeginPrinting();
VELX_API void UIAppEndPrinting();
VELX_API RTBool UIAppIsPrinting();
VELX_API void UIAppSetFullUpdate(RTBool needed);
VELX_API RTBool UIAppNeedFullUpdate();
VELX_API void UIAppSetBlindOpen(RTBool blind);
VELX_API RTBool UIAppGetBlindOpen();

// --- Documents --------------------------------------------------------------------

VELX_API void UIAppAddDoc(UIDoc* doc);
VELX_API void UIAppRemoveDoc(UIDoc* doc);

// External documents lie in the window of another program.
VELX_API int32_t UIAppGetNumDocs();
VELX_API int32_t UIAppGetNumInternalDocs();
VELX_API int32_t UIAppGetNumExternalDocs();
VELX_API void UIAppEnumDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API void UIAppEnumInternalDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API void UIAppEnumExternalDocs(UIDocEnumProc procedure, RTWord clientData);
VELX_API RTBool UIAppEnumDocsFrontToBack(UIDocEnumProc procedure, RTWord clientData);

VELX_API UIDoc* UIAppGetUIDocByPDDoc(PDDoc* pdDoc);
VELX_API UIDoc* UIAppGetLeastRecentlyUsedDoc(); // of the internal ones

enum UIDocPane : int16_t { kPaneNone, kPaneThumbnails, kPaneBookmarks, kPanePage };
VELX_API UIDoc* UIAppGetDocFromMousePosition(int16_t* pane);

// These stop at a document that refuses, and return whether all were closed.
VELX_API RTBool UIAppCloseAllDocs(RTBool noAsk);
VELX_API RTBool UIAppCloseAllInternalDocs(RTBool noAsk);
VELX_API RTBool UIAppCloseAllExternalDocs(RTBool noAsk);

VELX_API void UIAppInvalidateAllDocs(); // their pages and panes

// The front document is the one that was set active, or else the one whose window is in front. The active
// one is the same unless another was pushed. Both are null for a document that is dead or not open yet.
VELX_API void UIAppSetActiveDoc(UIDoc* doc);
VELX_API UIDoc* UIAppGetSetActiveDoc();
VELX_API UIDoc* UIAppGetFrontDoc();
VELX_API UIDoc* UIAppGetActiveDoc();
VELX_API void UIAppPushActiveDoc(UIDoc* doc); // ten deep; beyond that there is no active document
VELX_API UIDoc* UIAppPopActiveDoc();
VELX_API void UIAppForgetDoc(UIDoc* doc); // it is not active any more, nor pushed

VELX_API const RTProgressMonitor* UIAppGetDocProgressMonitor(RTWord* clientData); // of the active document

// The numbered items of the Window menu. The caller releases the result, which is null if there is no room.
VELX_API UIMenuItem* UIAppAddWindowMenuItem(UIDoc* doc);
VELX_API void UIAppUpdateWindowMenuItem(UIDoc* doc, UIMenuItem* item); // after its title has changed
VELX_API void UIAppRemoveWindowMenuItem(UIMenuItem* item);

// --- Going back -------------------------------------------------------------------

VELX_API void UIAppAddGoBack(UIDoc* doc); // records its view, if it is internal and active
VELX_API void UIAppGoBack();
VELX_API void UIAppGoForward();
VELX_API RTBool UIAppCanGoBack();
VELX_API RTBool UIAppCanGoForward();

// --- Tools and handlers -----------------------------------------------------------
//
// The callers keep ownership of the records. A new one replaces an older one of the same type.

using UIToolEnumProc = RTBool (*)(UITool* tool, RTWord clientData);
VELX_API void UIAppRegisterTool(UITool* tool);
VELX_API void UIAppRegisterDefaultTool(UITool* tool);
VELX_API UITool* UIAppGetToolByName(RTAtom type);
VELX_API void UIAppEnumTools(UIToolEnumProc procedure, RTWord clientData);

VELX_API void UIAppSetActiveTool(UITool* tool, RTBool persistent); // ignored for a disabled tool
VELX_API UITool* UIAppGetActiveTool();
VELX_API UITool* UIAppGetLastActiveTool();
VELX_API UITool* UIAppGetDefaultTool();
VELX_API RTBool UIAppToolIsEnabled(UITool* tool);
VELX_API void UIAppCheckActiveTool(); // a tool that has become disabled gives way to the default one

// For a type without a handler these two kinds fall back on that of the type "Unknown".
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

// Performs the action and those that follow it through "Next". The first error ends the chain and is raised.
VELX_API void UIDocPerformAction(UIDoc* doc, LumObj action);
VELX_API void OpenFilePerform(RTWord clientData, LumObj action, UIDoc* doc); // performs a Launch action

// Whether the document that the action opens is to replace the current one.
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

VELX_TYPE bool IsOpenDoc(const UIDoc* doc); // whether it is in the application's list; the pointer may dangle

// Calls visit(doc) for every document.
template <class Visit> void ForEachDoc(Visit visit) {
    auto call = [](UIDoc* doc, RTWord data) -> RTBool {
        (*reinterpret_cast<Visit*>(data))(doc);
        return true;
    };
    UIAppEnumDocs(call, reinterpret_cast<RTWord>(&visit));
}

// Makes a document the active one for the length of a scope.
class ActiveDocScope {
public:
    explicit ActiveDocScope(UIDoc* doc) { UIAppPushActiveDoc(doc); }
    ~ActiveDocScope() { UIAppPopActiveDoc(); }
    ActiveDocScope(const ActiveDocScope&) = delete;
    ActiveDocScope& operator=(const ActiveDocScope&) = delete;
};

} // namespace viewer
