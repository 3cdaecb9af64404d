// The history for going back and forward, and the operations of a page view, which keep intermediate states
// out of it.
//
// Going to an entry opens its file again, unless the document is still open. This can close other documents.
// If one of them is in another program's window, its own history is destroyed, too. So the code must check
// afterwards whether the history still exists.
#include "viewer/page/history.h"

#include "support/files/read_mode.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc_record.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/internals.h"
#include "viewer/view/window.h"

#include <deque>

using namespace viewer;

namespace {

// The file of a document. Entries of the history keep it after the document was closed.
struct UIViewHistoryDocRef {
    int32_t serial;
    const RTFileSys* fileSys;
    RTPathPtr path; // may be null
};

struct UIViewHistoryEntry {
    std::unique_ptr<DocWatch> doc; // null or empty if the document is closed
    // The file of the document. Null if the entry is a placeholder, or if the file could not be opened again.
    std::shared_ptr<const UIViewHistoryDocRef> docRef;
    bool placeholder = false;
    bool openedInPlace = false; // in the window of the previous entry's document
    std::optional<std::string> title;
    UIDocViewDef viewDef;

    UIDoc* Doc() const { return doc ? doc->Get() : nullptr; }
};

} // namespace

struct UIViewHistory : Holdable {
    std::deque<UIViewHistoryEntry> entries;
    size_t current = 0; // index of the current entry, if there are any
    size_t limit = 0;
};

namespace {

UIViewHistoryState state;

void UpdateButtons() { UIToolBarUpdateButtonStates(UIAppGetToolBar()); }

// --- Recording -------------------------------------------------------------------------------

std::shared_ptr<const UIViewHistoryDocRef> DocRefFor(const UIViewHistory* history, PDDoc* doc) {
    const int32_t serial = PDDocGetSerialNum(doc);
    for (const UIViewHistoryEntry& entry : history->entries) {
        if (entry.docRef && entry.docRef->serial == serial) return entry.docRef;
    }
    RTFile* file = PDDocGetFile(doc);
    const RTFileSys* fileSys = file ? RTFileGetFileSys(file) : nullptr;
    RTPathPtr path(file ? RTFileAcquirePathName(file) : nullptr, {fileSys});
    return std::make_shared<UIViewHistoryDocRef>(UIViewHistoryDocRef{serial, fileSys, std::move(path)});
}

bool IsFileOf(const UIViewHistoryDocRef* docRef, PDDoc* doc) {
    if (!docRef) return false;
    if (docRef->serial == PDDocGetSerialNum(doc)) return true;
    RTFile* file = PDDocGetFile(doc);
    const RTNoWaiting look;
    return file && docRef->path && RTFileIsSame(file, docRef->path.get(), docRef->fileSys);
}

// Whether two records stand for the same file. A file that was closed and opened again has a new record.
bool IsSameFile(const UIViewHistoryDocRef* a, const UIViewHistoryDocRef* b) {
    if (a == b) return true;
    if (!a || !b || a->fileSys != b->fileSys || !a->path || !b->path) return false;
    const auto textOf = [](const UIViewHistoryDocRef* docRef) {
        const RTBlock<char> text(RTFileSysDIPathFromPath(docRef->fileSys, docRef->path.get(), nullptr));
        return std::string(text ? text.get() : "");
    };
    return textOf(a) == textOf(b);
}

UIViewHistoryEntry EntryFor(const UIViewHistory* history, UIDoc* doc) {
    UIViewHistoryEntry entry;
    entry.placeholder = doc == nullptr;
    if (!doc) return entry;
    entry.doc = std::make_unique<DocWatch>(doc);
    entry.docRef = DocRefFor(history, doc->pdDoc);
    entry.openedInPlace = std::exchange(doc->openedInPlace, false);
    entry.title = doc->title;
    UIDocGetViewDef(doc, &entry.viewDef);
    entry.viewDef.splitterValid = entry.viewDef.frameValid = false;
    return entry;
}

// Adds an entry after the current one, or replaces the current one if it is a placeholder or `overCurrent` is
// true. The entries to which the reader could go forward are lost.
void Put(UIViewHistory* history, UIDoc* doc, bool overCurrent) {
    auto& entries = history->entries;
    UIViewHistoryEntry entry = EntryFor(history, doc);
    if (!entries.empty()) {
        entries.resize(history->current + 1);
        if (overCurrent) entry.openedInPlace |= entries.back().openedInPlace;
        if (overCurrent || entries.back().placeholder) entries.pop_back();
    }
    if (entries.size() >= history->limit) entries.pop_front();
    entries.push_back(std::move(entry));
    history->current = entries.size() - 1;
}

bool ShowsSamePage(const UIViewHistoryEntry& entry, UIPageView* pageView) {
    const UIDocViewDef& view = entry.viewDef;
    return IsFileOf(entry.docRef.get(), UIPageViewGetDoc(pageView)) &&
           view.pageNum == UIPageViewGetPageNum(pageView) && view.zoom == pageView->zoom &&
           view.zoomType == pageView->zoomType && view.layoutMode == UIPageViewGetLayoutMode(pageView);
}

// --- Moving ----------------------------------------------------------------------------------

// Opens the document of an entry, or brings it to the front if it is still open. If `source` is not null,
// uses the window of `source`. Returns null on failure.
UIDoc* Reopen(const UIViewHistoryEntry& entry, UIDoc* source) {
    const std::shared_ptr docRef = entry.docRef;
    const std::optional title = entry.title;
    if (!docRef) return nullptr;
    // The file of an open document is not needed. It may have been deleted or replaced by a new version.
    if (UIDoc* doc = entry.Doc(); doc || !docRef->path) {
        UIWindow* window = doc && !UIDocIsExternal(doc) ? UIDocGetUIWindow(doc) : nullptr;
        if (window) UIWindowBringToFront(window);
        return entry.Doc();
    }
    UIDocOpenParams params = {.useSourceDoc = source != nullptr, .sourceDoc = source};
    const ScopedValue ownTitle(state.titleFromDocument, false);
    return Guarded([&] {
        return UIDocOpenFromFileWithParams(docRef->path.get(), docRef->fileSys,
                                           title ? title->c_str() : nullptr, &params);
    });
}

void Show(UIDoc* doc, UIDocViewDef view) {
    doc->openedInPlace = false;
    if (!doc->pageView) return;
    const DocWatch watch(doc);
    UIDocUseViewDef(doc, &view);
    if (watch && doc->pageView) UIPageViewUpdateUIExtras(doc->pageView, 0);
}

// Goes back or forward by one entry. Skips entries whose file can't be opened any more, and tells the user
// about each such file only once.
void Move(UIViewHistory* history, bool backwards) {
    const ScopedValue suspended(state.suspendDepth, state.suspendDepth + 1);
    const ScopedValue navigating(state.navigating, true);
    auto& entries = history->entries;
    UIDoc* doc = nullptr;
    while (!doc && (backwards ? UIViewHistoryCanGoBack(history) : UIViewHistoryCanGoForward(history))) {
        const UIViewHistoryEntry& left = entries[history->current];
        UIViewHistoryEntry& entry = entries[backwards ? --history->current : ++history->current];
        const bool isInPlace = (backwards ? left : entry).openedInPlace;
        doc = Reopen(entry, isInPlace ? left.Doc() : nullptr);
        if (history->destroyed) return;
        entry.doc = doc ? std::make_unique<DocWatch>(doc) : nullptr;
        if (doc) continue;
        const std::shared_ptr missing = entry.docRef;
        for (UIViewHistoryEntry& other : entries)
            if (IsSameFile(other.docRef.get(), missing.get())) other.docRef = nullptr;
    }
    if (doc) Show(doc, entries[history->current].viewDef);
}

} // namespace

UIViewHistoryState& viewer::ViewHistoryState() { return state; }

UIViewHistory* UIViewHistoryNew(int32_t limit) {
    auto* history = new (std::nothrow) UIViewHistory;
    if (history) history->limit = size_t(std::max(limit, 1));
    return history;
}

void UIViewHistoryDestroy(UIViewHistory* history) {
    if (!history) return;
    const Hold hold(history);
    history->entries.clear();
    history->destroyed = true;
}

void UIViewHistoryAdd(UIViewHistory* history, UIDoc* doc) {
    if (!history || state.navigating) return;
    RTIgnoreErrors([&] { Put(history, doc, false); });
    UpdateButtons();
}

void UIViewHistoryRecord(UIViewHistory* history, UIDoc* doc) {
    UIPageView* pageView = doc ? doc->pageView : nullptr;
    if (!history || !pageView || pageView->operations.depth > 0) return;
    if (state.resizeDepth > 0 || state.suspendDepth > 0) return;
    const bool isScrolling = state.autoScrollDepth > 0;
    const bool wasScrolling = std::exchange(state.recordedWhileScrolling, isScrolling);
    if (history->entries.empty() || !ShowsSamePage(history->entries[history->current], pageView))
        return UIViewHistoryAdd(history, doc);

    const UIDocViewDef& view = history->entries[history->current].viewDef;
    int16_t x, y;
    UIPageViewGetOrigin(pageView, &x, &y);
    if (x == view.originX && y == view.originY) return;
    if (!isScrolling || !wasScrolling) return UIViewHistoryAdd(history, doc);
    const bool couldGoForward = UIViewHistoryCanGoForward(history);
    RTIgnoreErrors([&] { Put(history, doc, true); });
    if (couldGoForward) UpdateButtons();
}

void viewer::RenumberCurrentView(UIViewHistory* history, int32_t pageNum) {
    if (history && !history->entries.empty()) history->entries[history->current].viewDef.pageNum = pageNum;
}

RTBool UIViewHistoryCanGoBack(UIViewHistory* history) { return history && history->current > 0; }

RTBool UIViewHistoryCanGoForward(UIViewHistory* history) {
    return history && history->current + 1 < history->entries.size();
}

void UIViewHistoryGoBack(UIViewHistory* history) {
    if (!UIViewHistoryCanGoBack(history)) return;
    const Hold hold(history);
    const bool leavesPlaceholder = history->entries[history->current].placeholder;
    Move(history, true);
    if (leavesPlaceholder && !history->destroyed) history->entries.resize(history->current + 1);
    UpdateButtons();
}

void UIViewHistoryGoForward(UIViewHistory* history) {
    if (!UIViewHistoryCanGoForward(history)) return;
    const Hold hold(history);
    Move(history, false);
    UpdateButtons();
}

// --- Operations --------------------------------------------------------------------------------

void UIAppSuspendViewHistory() { state.suspendDepth++; }

void UIAppResumeViewHistory(UIDoc* doc) {
    if (state.suspendDepth > 0) state.suspendDepth--;
    if (state.suspendDepth == 0 && doc && doc->pageView) UIPageViewUpdateUIExtras(doc->pageView, 0);
}

void UIPageViewBeginOperation(UIPageView* pageView) {
    if (pageView) {
        UIViewBeginSuspend(pageView->view);
        pageView->operations.depth++;
    }
    UIAppSuspendViewHistory();
}

void UIPageViewEndOperation(UIPageView* pageView) {
    if (!PageViewExists(pageView)) return UIAppResumeViewHistory(nullptr);
    UIViewEndSuspend(pageView->view);
    if (pageView->operations.depth > 0) pageView->operations.depth--;
    UIAppResumeViewHistory(pageView->doc);
}

PageViewOperation::PageViewOperation(UIPageView* pageView) : pageView_(pageView) {
    UIPageViewBeginOperation(pageView);
    if (pageView) pageView->holds++;
}

PageViewOperation::~PageViewOperation() {
    RTTryInCleanUp([&] { UIPageViewEndOperation(pageView_); });
    if (!pageView_) return;
    const Hold hold(pageView_);
    pageView_->holds--;
}

RTBool UIPageViewIsSuspended(UIPageView* pageView) {
    return pageView->operations.depth > 0 || pageView->drawing.incomplete > 0;
}

void UIPageViewDoGoBack(UIPageView*) { UIAppGoBack(); }
void UIPageViewDoGoForward(UIPageView*) { UIAppGoForward(); }
