// Creates and destroys the application object. This file also has its listeners, going back, and quitting.
#include "viewer/app/app_record.h"

#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "support/util.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/startup.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/base/replaceable.h"
#include "viewer/commands/menu_loader.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/opening/recent_files.h"
#include "viewer/doc/security.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/bookmark_pane.h"
#include "viewer/panes/thumbnail_pane.h"
#include "viewer/tools/tool.h"
#include "viewer/transitions/transition.h"
#include "viewer/view/view.h"

using namespace viewer;

namespace {

UIApp app;
HFTServer* pdScreenServer;

// The history is kept in the state of the view history and not in app, so DestroyApp has to clear
// it separately.
UIViewHistory*& History() { return ViewHistoryState().history; }

// --- Listeners ----------------------------------------------------------------------

void DocDidClose(UIDoc* doc, RTWord) {
    // The document is forgotten first, so that the count below no longer includes it.
    UIAppForgetDoc(doc);
    if (UIAppGetNumInternalDocs() == 0) {
        if (History()) UIViewHistoryAdd(History(), nullptr);
        // A document may have hidden the menu bar and the toolbar, so show them again.
        UIAppSetPreference(kPrefShowMenubar, true);
        // Unlike the menu bar, the toolbar returns only if its preference asks for it.
        if (PrefFlag(kPrefShowToolbar)) UIToolBarShow(app.toolBar);
    }
    UIToolBarUpdateButtonStates(app.toolBar);
}

// Gives the views of the newly active document a higher priority, so that they are drawn before those of
// other documents. The page view is drawn before the panes.
void DocDidActivate(UIDoc* doc, RTWord) {
    constexpr int32_t kPanePriority = 11, kPagePriority = 12;
    auto raise = [](UIView* view, int32_t priority) {
        if (view) UIViewSetPriority(view, priority);
    };
    // Takes the raised priorities back from the document that was active before.
    UIViewResetPriorities();
    if (UIThumbView* pane = UIDocGetThumbView(doc)) raise(UIThumbViewGetUIView(pane), kPanePriority);
    if (UIBookmarkView* pane = UIDocGetBookmarkView(doc)) raise(UIBookmarkViewGetUIView(pane), kPanePriority);
    if (UIPageView* page = UIDocGetPageView(doc)) raise(UIPageViewGetUIView(page), kPagePriority);
    UIDocSetActivationTick(doc, RTTicks());
    UIAppAddGoBack(doc);
}

void PageViewDidChange(UIPageView* pageView, int16_t, RTWord) {
    UIAppAddGoBack(UIPageViewGetUIDoc(pageView));
}
void FrontDocDidChange(UIDoc*, RTWord) { UIAppCheckActiveTool(); }

// CreateApp passes the register function and DestroyApp the unregister function. One list serves
// both, so a listener added here is also removed.
void ChangeListeners(decltype(UIExtensionMgrRegisterNotification) change) {
    change(kUIDocDidClose, gRTExtension, UIListener<kUIDocDidClose>(DocDidClose), 0);
    change(kUIDocDidActivate, gRTExtension, UIListener<kUIDocDidActivate>(DocDidActivate), 0);
    change(kUIPageViewDidChange, gRTExtension, UIListener<kUIPageViewDidChange>(PageViewDidChange), 0);
    change(kUIAppFrontDocDidChange, gRTExtension, UIListener<kUIAppFrontDocDidChange>(FrontDocDidChange), 0);
}

// --- Creation -----------------------------------------------------------------------

void CreateBars() {
    app.menubar = UIMenubarNew();
    UIMenubarLoadBuiltInMenus();
    app.toolBar = UIToolBarNew();
    // Updates wait until the built-in buttons are loaded, so that the bar is not updated for each
    // one.
    UIToolBarSuspendUpdates(app.toolBar);
    UIToolBarLoadBuiltInButtons(app.toolBar);
    UIToolBarResumeUpdates(app.toolBar);
}

void RegisterTools() {
    UIAppRegisterHandTool();
    UIAppRegisterZoomTools();
    UIAppRegisterSelectTextTool();
    UIAppRegisterSelectGraphicsTool();
    // The hand tool is looked up by name, so it must have been registered before.
    UIAppSetActiveTool(UIAppGetToolByName(atom::Hand), true);
}

void RegisterHandlers() {
    UIAppRegisterBuiltInTransHandlers();
    UIAppRegisterBuiltInActionHandlers();
    UIAppRegisterDefaultAnnotHandlers();
    UIAppRegisterLinkAnnotHandler();
    UIAppRegisterTextAnnotHandler();
    // Keeps the list as it is at this point. DestroyApp notifies just these handlers, so a new
    // built-in one has to be registered above this line.
    app.builtInAnnotHandlers = app.annotHandlers;
    UIAppRegisterStdSecurityHandler();
}

} // namespace

UIApp& viewer::App() { return app; }

void viewer::CreateApp() {
    UIViewInit();
    CreateBars();
    RegisterTools();
    RegisterHandlers();
    UIPageViewRegisterClass();
    UIBookmarkViewRegisterClass();
    UIThumbViewRegisterClass();
    History() = UIViewHistoryNew(kAppHistoryLimit);
    app.windowMenuSeparator =
        UIMenuItemNew("-", "WindowMenuSeparator", nullptr, false, 0, 0, 0, gRTExtension);
    app.mostWindowMenuItems = PrefNumber(kPrefMaxOpenDocuments);
    UIDocBuildRecentFileItems();
    // The listeners use the toolbar and the history, so both are created before this.
    ChangeListeners(UIExtensionMgrRegisterNotification);
    pdScreenServer = HFTServerNew("PdScreen", ProvidePdScreenHFT, DestroyPdScreenHFT, 0);
}

// Undoes CreateApp. The listeners go before the history and the bars, so that none of them can run
// on something already destroyed.
void viewer::DestroyApp() {
    HFTServerDestroy(std::exchange(pdScreenServer, nullptr));
    ChangeListeners(UIExtensionMgrUnregisterNotification);
    // The pointer becomes null before the history is destroyed, so that functions such as
    // UIAppAddGoBack find none and do nothing.
    UIViewHistoryDestroy(std::exchange(History(), nullptr));
    UIViewShutdown();
    for (UIAnnotHandler* handler : app.builtInAnnotHandlers)
        CallSlot(handler, &UIAnnotHandler::NotifyDestroy, handler);
    UIMenuItemRelease(app.windowMenuSeparator);
    if (app.menubar) UIMenubarDestroy(app.menubar);
    if (app.toolBar) UIToolBarDestroy(app.toolBar);
    // This has to be last, because the steps above still read the bars, the separator and the
    // handler list from app.
    app = {};
}

// --- The application as a whole -----------------------------------------------------

void UIAppGetVersion(int16_t* major, int16_t* minor) {
    *major = 3;
    *minor = 0;
}

UIMenubar* UIAppGetMenubar() { return app.menubar; }
UIToolBar* UIAppGetToolBar() { return app.toolBar; }

void UIAppDoRightButton(UIView* view) {
    // The menu is built anew for each call and released on return.
    const UIMenuPtr menu(UIMenuNewFromTable(UIEditPopUpTable, 0));
    int32_t x, y;
    UIViewGetMouseScreenPosition(view, &x, &y);
    UIMenuDoPopUp(menu.get(), Narrow(x), Narrow(y), true, 0);
}

void UIAppQuit() {
    // A request at a bad time is dropped and not kept for later, so the user has to ask again once
    // the window is closed or the printing is done.
    if (!UIAppCanQuit() || UIAppModalWindowIsOpen() || UIAppIsPrinting()) return;
    // The shell is told to quit only if UIAppCloseAllDocs reports success; otherwise the viewer
    // keeps running.
    if (UIAppCloseAllDocs(false)) CallSlot(AppServer(), &UIAppServer::quit);
}

// Calls the replacement for this entry if there is one, or else the default below, which permits
// quitting.
RTBool UIAppCanQuit() { return Current(kEntryAppCanQuit, DEFAULTUIAppCanQuit)(); }
RTBool DEFAULTUIAppCanQuit() { return true; }

void UIAppBeginPrinting() { app.printing = true; }
void UIAppEndPrinting() { app.printing = false; }
RTBool UIAppIsPrinting() { return app.printing; }
void UIAppSetFullUpdate(RTBool needed) { app.fullUpdate = needed; }
RTBool UIAppNeedFullUpdate() { return app.fullUpdate; }
void UIAppSetBlindOpen(RTBool blind) { app.blindOpen = blind; }
RTBool UIAppGetBlindOpen() { return app.blindOpen; }

// --- Going back ---------------------------------------------------------------------

void UIAppAddGoBack(UIDoc* doc) {
    // Only the active document adds to the history, so a page change in another one leaves no
    // entry. External documents are left out too.
    if (History() && doc && doc == UIAppGetActiveDoc() && !UIDocIsExternal(doc))
        UIViewHistoryRecord(History(), doc);
}

void UIAppGoBack() {
    if (History()) UIViewHistoryGoBack(History());
}

void UIAppGoForward() {
    if (History()) UIViewHistoryGoForward(History());
}

// Without a history the answer is false, which matches UIAppGoBack and UIAppGoForward, as they
// then do nothing.
RTBool UIAppCanGoBack() { return History() && UIViewHistoryCanGoBack(History()); }
RTBool UIAppCanGoForward() { return History() && UIViewHistoryCanGoForward(History()); }
