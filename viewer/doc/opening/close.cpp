// Closing a document. Once it has begun, it runs to its end whatever fails on the way.
#include "docmodel/drawing/page_cache.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/guards.h"
#include "viewer/base/idle.h"
#include "viewer/base/replaceable.h"
#include "viewer/commands/menus.h"
#include "viewer/commands/toolbar.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"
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

// Views can outlive their document, in a frame that stays. None may keep pointing to it.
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
        // An action of the document may still use it, and open the same file. What was changed must not be
        // in that again.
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

// Not while a command, a click or a dialog may be using them.
void CloseDueDocs(RTWord) {
    if (!UIAppIsIdle() || UIDlgAppModalVisP() || UIAppIsPrinting()) return;
    UIAppUnregisterIdleProc(CloseDueDocs, 0);
    ForEachDoc([](UIDoc* doc) {
        if (doc->closeIsDue) DEFAULTUIDocClose(doc, true);
    });
}

// What notifies a listener goes on with the document. One that a listener closes is dead at once, but
// taken apart only when everything has returned.
bool CloseSoon(UIDoc* doc) {
    doc->closeIsDue = doc->dead = true;
    constexpr uint32_t kPause = kTicksPerSecond / 10; // until it looks again
    if (!IsIdleProcRegistered(CloseDueDocs, 0)) UIAppRegisterIdleProc(CloseDueDocs, 0, kPause);
    return true;
}

// A closed document may leave an empty frame in front, which takes no keys: nothing would end the mode.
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

// Listeners, and the action of the page that is left, may ask for the same close again.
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
                UIMenubarShow(UIAppGetMenubar()); // which the document may have hidden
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

// The windows are the server's to destroy.
void viewer::DiscardDoc(UIDoc* doc) {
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
