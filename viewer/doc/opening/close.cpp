// Closes documents. Once UIDocDestroy has begun to close a document, it continues, whatever fails on the way.
#include "docmodel/drawing/page_cache.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/guards.h"
#include "viewer/base/idle.h"
#include "viewer/base/replaceable.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/annotations.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/bookmark_pane.h"
#include "viewer/panes/thumbnail_pane.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <utility>

using namespace viewer;

namespace {

// Destroys what belongs to a document. Views can outlive the document, so none may keep a pointer to it.
void UIDocFreeMembers(UIDoc* doc) {
    UIViewHistoryDestroy(std::exchange(doc->history, nullptr));
    if (doc->bookmarkView) UIBookmarkViewDestroy(doc->bookmarkView);
    if (doc->thumbView) UIThumbViewDestroyData(doc->thumbView);
    if (doc->pageView) UIPageViewDestroy(doc->pageView);
    for (UIView* view : {doc->splitterView, doc->overView, doc->toolBarView})
        UIViewSetValue(view, kDocViewDoc, 0);
    UIFindDestroy(std::exchange(doc->find.state, nullptr));
}

void Release(UIDoc* doc) {
    UIAppRemoveDoc(doc);
    RTIgnoreErrors([&] { UIDocFreeMembers(doc); });
    RTIgnoreErrors([&] {
        const PDDocPtr pdDoc(std::exchange(doc->pdDoc, nullptr));
        PDPageCacheFlushDoc(pdDoc.get());
        // An action of the document may still be running and use the PDDoc. If that action opens the same
        // file again, the new document must show the file as it was saved. PDDocHide keeps PDDocOpen from
        // returning this PDDoc with its unsaved changes.
        if (PDDocGetFlags(pdDoc.get()) & kDocChanged && !UIAppGetUIDocByPDDoc(pdDoc.get()))
            PDDocHide(pdDoc.get());
    });
}

void Free(UIDoc* doc) {
    UIAppForgetDoc(doc);
    DocWatch::Forget(doc);
    delete doc;
}

void DestroyWindows(UIDoc* doc) {
    while (UIWindow* window = UIDocGetUIWindow(doc)) {
        UIDocRemoveWindow(doc, window);
        UIWindowSetOwnerData(window, 0);
        UIWindowDestroy(window);
    }
}

void RemoveMenuItem(UIDoc* doc) {
    const UIMenuItemPtr item(std::exchange(doc->windowMenuItem, nullptr));
    if (item) UIAppRemoveWindowMenuItem(item.get());
}

// Closes the documents that listeners wanted to close (see CloseSoon). Does nothing while a command, a click,
// a dialog or a print job may still use them. The viewer then calls this idle procedure again later.
void CloseDueDocs(RTWord) {
    if (!UIAppIsIdle() || UIDlgAppModalVisP() || UIAppIsPrinting()) return;
    UIAppUnregisterIdleProc(CloseDueDocs, 0);
    ForEachDoc([](UIDoc* doc) {
        if (doc->closeIsDue) DEFAULTUIDocClose(doc, true);
    });
}

// Marks a document as dead and closes it later. This is for documents that a listener closes, because the
// listener's caller still uses them. Always returns true.
bool CloseSoon(UIDoc* doc) {
    doc->closeIsDue = doc->dead = true;
    constexpr uint32_t kPause = kTicksPerSecond / 10;
    if (!IsIdleProcRegistered(CloseDueDocs, 0)) UIAppRegisterIdleProc(CloseDueDocs, 0, kPause);
    return true;
}

// Whether full-screen mode must end, because it has no document left to show. The command "FullScreen" is
// disabled without a document. So the user could not leave the mode if the preferences say that Esc does not
// end it.
bool FullScreenIsEmpty() {
    bool isOneOpening = false;
    ForEachDoc([&](UIDoc* doc) { isOneOpening |= doc->opening; });
    return UIAppGetNumInternalDocs() == 0 || (!isOneOpening && !UIAppGetFrontDoc());
}

} // namespace

RTBool UIDocClose(UIDoc* doc, RTBool userClose) {
    return Current(kEntryDocClose, DEFAULTUIDocClose)(doc, userClose);
}

RTBool DEFAULTUIDocClose(UIDoc* doc, RTBool userClose) {
    if (!doc->closing && UIListenerIsRunning()) return CloseSoon(doc);
    if (!UIDocPrepareClose(doc, userClose)) return false;
    UIDocDestroy(doc, true);
    return true;
}

RTBool UIDocCanClose(UIDoc*) { return true; }

// Sets `closing` first. The document can then not be closed a second time by a listener, or by the action
// that runs when its page is left.
bool viewer::UIDocPrepareClose(UIDoc* doc, bool userClose) {
    if (doc->closing || (!userClose && !UIDocCanClose(doc))) return false;
    doc->closing = true;
    if (doc->pageView) RTIgnoreErrors([&] { LeaveHoveredAnnot(doc->pageView); });
    RTIgnoreErrors([&] { UIDocClearSelection(doc, false); });
    UIDocWillCloseBROADCAST(doc);
    return true;
}

void viewer::UIDocDestroy(UIDoc* doc, bool callServer) {
    doc->dead = true;
    {
        const CursorScope wait(kCursorWait);
        RTIgnoreErrors([&] {
            if (UIDocIsExternal(doc))
                StopPrivateHistory(doc);
            else if (UIAppGetNumInternalDocs() == 1)
                UIMenubarShow(UIAppGetMenubar()); // the document may have hidden it
        });
        if (callServer) GuardedSlot(doc->server, &UIDocServer::closeUIDoc, doc);
        RTIgnoreErrors([&] { DestroyWindows(doc); });
        Release(doc);
        if (UIDocIsFullScreenDoc(doc) && FullScreenIsEmpty()) RTIgnoreErrors(UIAppEndFullScreen);
        RTIgnoreErrors([&] { RemoveMenuItem(doc); });
    }
    UIDocDidCloseBROADCAST(doc);
    Free(doc);
}

void viewer::DiscardDoc(UIDoc* doc) {
    // The windows are only detached here, because the document server destroys them.
    for (UIWindow* window : doc->windows) {
        if (UIView* main = UIWindowGetMainView(window)) UIViewSetValueChildren(main, kDocViewDoc, 0);
        UIWindowSetOwnerData(window, 0);
    }
    Release(doc);
    Free(doc);
}

void UIDocSetDead(UIDoc* doc, RTBool dead) {
    doc->dead = dead;
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
    if (dead) UIDocWantsToDieBROADCAST(doc);
}

RTBool UIDocIsDead(UIDoc* doc) { return doc->dead; }
