// The application's documents: the list of them, which one is active, and closing them all.
#include "viewer/app/app_record.h"

#include "support/notifications.h"
#include "viewer/base/calls.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/bookmark_pane.h"
#include "viewer/panes/thumbnail_pane.h"
#include "viewer/view/view.h"

using namespace viewer;

namespace {

bool IsExternal(UIDoc* doc) { return UIDocIsExternal(doc); }
// This is the exact opposite of IsExternal, so the internal and external counts add up to
// UIAppGetNumDocs.
bool IsInternal(UIDoc* doc) { return !UIDocIsExternal(doc); }

template <class Test> UIDoc* FirstDoc(Test test) {
    auto doc = std::ranges::find_if(App().docs, test);
    return doc != App().docs.end() ? *doc : nullptr;
}

void EnumDocsThat(bool (*test)(UIDoc*), UIDocEnumProc procedure, RTWord clientData) {
    // A document that fails the test counts as visited with success, so only `procedure` can end
    // the enumeration.
    Enumerate(App().docs, [&](UIDoc* doc) { return !test(doc) || procedure(doc, clientData); });
}

// Both UIAppGetFrontDoc and UIAppGetActiveDoc pass their result through here, so callers never get
// a document without a PDDoc from them.
UIDoc* IfUsable(UIDoc* doc) { return doc && UIDocGetPDDoc(doc) && !UIDocIsDead(doc) ? doc : nullptr; }

// Whether `doc` is an internal document that is not about to be closed. While listeners are running,
// UIDocClose only marks a document (closeIsDue), which is closed afterwards.
bool StaysOpen(UIDoc* doc) { return !IsExternal(doc) && !(doc->closeIsDue && UIListenerIsRunning()); }

// Closes `doc` and returns whether it is closed. A plug-in that has replaced UIDocClose may report success
// and leave the document open.
bool Close(UIDoc* doc, bool noAsk) {
    // The watch must exist before the close, which may destroy `doc`. It is also tested before
    // StaysOpen, because StaysOpen reads the document. If a running listener makes UIDocClose only
    // mark the document, StaysOpen is false and the close counts as done.
    const DocWatch watch(doc);
    return UIDocClose(doc, noAsk) && !(watch && StaysOpen(doc));
}

// The depth may exceed the array, so each access to pushedDocs is checked here first. Valid slots
// are 0 to 9.
bool IsPushSlot(int32_t depth) { return depth >= 0 && size_t(depth) < App().pushedDocs.size(); }

} // namespace

void UIAppAddDoc(UIDoc* doc) { App().docs.push_back(doc); }
void UIAppRemoveDoc(UIDoc* doc) { std::erase(App().docs, doc); }
// Only the pointers are compared and `doc` is never read, so a pointer to a destroyed document
// does no harm.
bool viewer::IsOpenDoc(const UIDoc* doc) { return std::ranges::count(App().docs, doc) != 0; }

int32_t UIAppGetNumDocs() { return int32_t(App().docs.size()); }
int32_t UIAppGetNumInternalDocs() { return int32_t(std::ranges::count_if(App().docs, IsInternal)); }
int32_t UIAppGetNumExternalDocs() { return int32_t(std::ranges::count_if(App().docs, IsExternal)); }

void UIAppEnumDocs(UIDocEnumProc procedure, RTWord clientData) {
    Enumerate(App().docs, [&](UIDoc* doc) { return procedure(doc, clientData); });
}

void UIAppEnumInternalDocs(UIDocEnumProc procedure, RTWord clientData) {
    EnumDocsThat(IsInternal, procedure, clientData);
}

void UIAppEnumExternalDocs(UIDocEnumProc procedure, RTWord clientData) {
    EnumDocsThat(IsExternal, procedure, clientData);
}

RTBool UIAppEnumDocsFrontToBack(UIDocEnumProc procedure, RTWord clientData) {
    if (HasSlot(AppServer(), &UIAppServer::enumDocsFrontToBack))
        return AppServer()->enumDocsFrontToBack(procedure, clientData);
    // Without the server's function, the order is that of opening, and the result is true even if
    // `procedure` stopped early.
    UIAppEnumInternalDocs(procedure, clientData);
    return true;
}

UIDoc* UIAppGetUIDocByPDDoc(PDDoc* pdDoc) {
    // A document marked for closing is passed over, although it is still in the list.
    return FirstDoc([&](UIDoc* doc) { return UIDocGetPDDoc(doc) == pdDoc && !doc->closeIsDue; });
}

UIDoc* UIAppGetLeastRecentlyUsedDoc() {
    UIDoc* oldest = nullptr;
    for (UIDoc* doc : App().docs) {
        // With equal ticks, the document opened earlier wins. For the ticks 300, 100, 100 the
        // result is the second document.
        if (IsInternal(doc) && (!oldest || UIDocGetActivationTick(doc) < UIDocGetActivationTick(oldest)))
            oldest = doc;
    }
    return oldest;
}

UIDoc* UIAppGetDocFromMousePosition(int16_t* pane) {
    UIView* view = UIViewFromMousePosition();
    // Every return goes through this lambda, so `pane` is always set if given, and a view without
    // a document yields kPaneNone.
    auto found = [&](UIDocPane kind, UIDoc* doc) {
        if (pane) *pane = doc ? kind : kPaneNone;
        return doc;
    };
    if (!UIViewGetHandlerData(view)) return found(kPaneNone, nullptr);
    if (IsOfType(view, "UIThumbView"))
        return found(kPaneThumbnails, UIThumbViewGetUIDoc(ClassData<UIThumbView>(view)));
    if (IsOfType(view, "UIBookmarkView"))
        return found(kPaneBookmarks, UIBookmarkViewGetUIDoc(ClassData<UIBookmarkView>(view)));
    if (IsOfType(view, "UIPageView"))
        return found(kPanePage, UIPageViewGetUIDoc(ClassData<UIPageView>(view)));
    return found(kPaneNone, nullptr);
}

void UIAppInvalidateAllDocs() {
    for (UIDoc* doc : App().docs) {
        if (UIPageView* page = UIDocGetPageView(doc)) UIPageViewInvalidateAll(page);
        if (UIThumbView* pane = UIDocGetThumbView(doc)) UIThumbViewInvalidateAll(pane);
        if (UIBookmarkView* pane = UIDocGetBookmarkView(doc)) UIBookmarkViewInvalidate(pane);
    }
}

// Closes all internal documents, one after the other. Each time, the document in front is closed if it is
// internal, and otherwise the first internal one in the application's list.
RTBool UIAppCloseAllInternalDocs(RTBool noAsk) {
    // The search starts anew each time, since a close can change both the list and the front
    // document. StaysOpen leaves out documents that are only marked while listeners run. Otherwise
    // the loop would find them again and never end.
    while (UIDoc* first = FirstDoc(StaysOpen)) {
        UIDoc* front = UIAppGetFrontDoc();
        if (!Close(front && IsInternal(front) ? front : first, noAsk)) return false;
    }
    return true;
}

RTBool UIAppCloseAllExternalDocs(RTBool noAsk) {
    // Internal documents are skipped by reporting success. Each external one is tried once, and
    // the first refusal ends the enumeration.
    return Enumerate(App().docs, [&](UIDoc* doc) { return IsInternal(doc) || UIDocClose(doc, noAsk); });
}

RTBool UIAppCloseAllDocs(RTBool noAsk) {
    // If an internal document refuses, the external ones are not touched.
    return UIAppCloseAllInternalDocs(noAsk) && UIAppCloseAllExternalDocs(noAsk);
}

// A listener may close the old or the new active document, so both can be gone after a notification.
void UIAppSetActiveDoc(UIDoc* doc) {
    UIApp& app = App();
    if (doc == app.setActiveDoc) return;
    // The watch begins before the first notification. If a listener closes `doc` during the
    // deactivation, Get returns null, so no dangling pointer is stored, the activation is left
    // out, and the last notification announces null.
    const DocWatch watch(doc);
    if (app.setActiveDoc) UIDocDidDeactivateBROADCAST(app.setActiveDoc);
    app.setActiveDoc = watch.Get();
    if (watch) UIDocDidActivateBROADCAST(doc);
    // Get is called again because a listener of the activation may have closed `doc` too.
    UIAppFrontDocDidChangeBROADCAST(watch.Get());
}

UIDoc* UIAppGetSetActiveDoc() { return App().setActiveDoc; }

UIDoc* UIAppGetFrontDoc() {
    // The server is asked only if no document is set. A set document that is unusable gives null
    // and not the window in front.
    return IfUsable(App().setActiveDoc ? App().setActiveDoc
                                       : CallSlot(AppServer(), &UIAppServer::getFrontDoc));
}

UIDoc* UIAppGetActiveDoc() {
    // A depth of 0 gives the front document, 3 gives slot 2, and 11 gives slot 10, which does not
    // exist, so the result is null.
    const int32_t top = App().pushDepth - 1;
    if (top < 0) return UIAppGetFrontDoc();
    return IsPushSlot(top) ? IfUsable(App().pushedDocs[top]) : nullptr;
}

void UIAppPushActiveDoc(UIDoc* doc) {
    // The depth also counts pushes that find no slot, so that every push still pairs with one pop,
    // as ActiveDocScope requires.
    const int32_t slot = App().pushDepth++;
    if (IsPushSlot(slot)) App().pushedDocs[slot] = doc;
}

UIDoc* UIAppPopActiveDoc() {
    if (App().pushDepth == 0) return nullptr;
    const int32_t slot = --App().pushDepth;
    return IsPushSlot(slot) ? App().pushedDocs[slot] : nullptr;
}

void UIAppForgetDoc(UIDoc* doc) {
    // The slots are emptied but the depth stays, because the pops for these pushes are still to
    // come. Until then, an emptied slot on top means that no document is active.
    std::ranges::replace(App().pushedDocs, doc, nullptr);
    if (App().setActiveDoc == doc) App().setActiveDoc = nullptr;
}

const RTProgressMonitor* UIAppGetDocProgressMonitor(RTWord* clientData) {
    UIDoc* doc = UIAppGetActiveDoc();
    return doc ? UIDocGetProgressMonitor(doc, clientData) : nullptr;
}
