// The simple functions of a document: its views and windows, what is modal to it, and its view history.
#include "docmodel/docmodel_api.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/base/calls.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/lifetime.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/view/window.h"

#include <cstring>

using namespace viewer;

// Gives access to a document's record: its views, its list of windows, the stack of what is modal
// to it and its private view history. The history fills itself: StartPrivateHistory registers
// RecordView for page view changes, and UIDocGoBack and UIDocGoForward then move through what was
// recorded. Many getters accept a null document, but the setters do not. At the end, DocWatch
// objects register themselves in a shared list so that Forget can clear their pointers to a
// document.
PDDoc* UIDocGetPDDoc(UIDoc* doc) { return doc ? doc->pdDoc : nullptr; }
RTWord UIDocGetServerData(UIDoc* doc) { return doc->serverData; }
UIDocOpenParams* UIDocGetOpenParams(UIDoc* doc) { return &doc->openParams; }
RTBool UIDocCanDoSave(UIDoc*) { return false; }

RTBool UIDocIsExternal(UIDoc* doc) {
    // A document without a server, or with one that has no name or is named "default", is
    // internal, and so is null.
    return doc && doc->server && doc->server->name && strcmp(doc->server->name, "default") != 0;
}

// Lets only the kFileIsSlow bit through, whatever other flags the file has.
int32_t UIDocGetFileFlags(UIDoc* doc) { return RTFileGetFlags(PDDocGetFile(doc->pdDoc)) & kFileIsSlow; }

uint32_t UIDocGetActivationTick(UIDoc* doc) { return doc->activationTick; }
void UIDocSetActivationTick(UIDoc* doc, uint32_t tick) { doc->activationTick = tick; }

UIPageView* UIDocGetPageView(UIDoc* doc) { return doc ? doc->pageView : nullptr; }
UIThumbView* UIDocGetThumbView(UIDoc* doc) { return doc ? doc->thumbView : nullptr; }
UIBookmarkView* UIDocGetBookmarkView(UIDoc* doc) { return doc ? doc->bookmarkView : nullptr; }
UIView* UIDocGetToolBarView(UIDoc* doc) { return doc ? doc->toolBarView : nullptr; }

void UIDocSetPageView(UIDoc* doc, UIPageView* pageView) { doc->pageView = pageView; }
void UIDocSetThumbView(UIDoc* doc, UIThumbView* view) { doc->thumbView = view; }
void UIDocSetBookmarkView(UIDoc* doc, UIBookmarkView* view) { doc->bookmarkView = view; }
void UIDocSetToolBarView(UIDoc* doc, UIView* view) { doc->toolBarView = view; }

void UIDocAddWindow(UIDoc* doc, UIWindow* window) {
    if (window) doc->windows.push_back(window);
}

void UIDocRemoveWindow(UIDoc* doc, UIWindow* window) { std::erase(doc->windows, window); }
int32_t UIDocGetNumWindows(UIDoc* doc) { return doc ? int32_t(doc->windows.size()) : 0; }

UIWindow* UIDocGetNthWindow(UIDoc* doc, int32_t index) {
    return index >= 0 && index < UIDocGetNumWindows(doc) ? doc->windows[size_t(index)] : nullptr;
}

// The window added first is the main one. If it is removed, the next in the list takes its place.
UIWindow* UIDocGetUIWindow(UIDoc* doc) { return UIDocGetNthWindow(doc, 0); }

UIView* UIDocGetMainView(UIDoc* doc) {
    UIWindow* window = UIDocGetUIWindow(doc);
    return window ? UIWindowGetMainView(window) : nullptr;
}

void UIDocPushModal(UIDoc* doc, RTWord modal) { doc->modals.push_back(modal); }

void UIDocPopModal(UIDoc* doc) {
    if (!doc->modals.empty()) doc->modals.pop_back();
}

// 0 means that nothing is modal; otherwise the entry pushed last counts.
RTWord UIDocGetCurrentModal(UIDoc* doc) { return doc->modals.empty() ? 0 : doc->modals.back(); }

static void RecordView(UIPageView* pageView, int16_t, RTWord clientData) {
    auto* doc = FromWord<UIDoc*>(clientData);
    // The notification also arrives for page views of other documents, so these are filtered out.
    // The history can still be null, because registration comes before its creation.
    if (UIPageViewGetUIDoc(pageView) == doc && doc->history) UIViewHistoryRecord(doc->history, doc);
}

void viewer::StartPrivateHistory(UIDoc* doc) {
    UIExtensionMgrRegisterNotification(kUIPageViewDidChange, gRTExtension,
                                       UIListener<kUIPageViewDidChange>(RecordView), ToWord(doc));
    doc->history = UIViewHistoryNew(kDocHistoryLimit);
}

void viewer::StopPrivateHistory(UIDoc* doc) {
    // The procedure and the document word must be the same as at registration. The history itself
    // is not released here.
    UIExtensionMgrUnregisterNotification(kUIPageViewDidChange, gRTExtension,
                                         UIListener<kUIPageViewDidChange>(RecordView), ToWord(doc));
}

static bool HasHistory(UIDoc* doc) { return !doc->dead && doc->pdDoc && doc->history; }

RTBool UIDocCanGoBack(UIDoc* doc) { return HasHistory(doc) && UIViewHistoryCanGoBack(doc->history); }
RTBool UIDocCanGoForward(UIDoc* doc) { return HasHistory(doc) && UIViewHistoryCanGoForward(doc->history); }

void UIDocGoBack(UIDoc* doc) {
    if (doc->history) UIViewHistoryGoBack(doc->history);
}

void UIDocGoForward(UIDoc* doc) {
    if (doc->history) UIViewHistoryGoForward(doc->history);
}

static std::vector<DocWatch*> watches;

// The list holds the address of the watch itself, so a watch has to stay where it was constructed
// until its destructor removes it.
DocWatch::DocWatch(UIDoc* doc) : doc_(doc) { watches.push_back(this); }
DocWatch::~DocWatch() { std::erase(watches, this); }

// Several watches can point to one document, so the whole list is searched. Cleared watches stay
// registered and simply hold null.
void DocWatch::Forget(UIDoc* doc) {
    for (DocWatch* watch : watches) {
        if (watch->doc_ == doc) watch->doc_ = nullptr;
    }
}
