// Updates a page view when the pages of its document change, and before the document is saved or closed.
#include "content/words/word_finder.h"
#include "docmodel/drawing/page_cache.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"

using namespace viewer;

namespace {

// Returns the page view in `clientData`, or null if it does not show `doc`.
UIPageView* Showing(PDDoc* doc, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    // UIPageViewGetDoc can return null, so without the first test a null `doc` would match a page
    // view that has no document.
    return doc && UIPageViewGetDoc(pageView) == doc ? pageView : nullptr;
}

// Tests whether two closed ranges overlap. If pages 3 to 5 are visible, a change of pages 5 to 9
// counts (9 >= 3 and 5 <= 5), but a change of pages 6 to 9 does not (6 > 5).
bool IsAnyVisible(UIPageView* pageView, int32_t first, int32_t last) {
    return last >= UIPageViewGetFirstVisiblePageNum(pageView) &&
           first <= UIPageViewGetLastVisiblePageNum(pageView);
}

bool IsCurrentAmong(UIPageView* pageView, int32_t first, int32_t last) {
    return pageView->pageNum >= first && pageView->pageNum <= last;
}

void UIPageViewReleaseDrawing(UIPageView* pageView) {
    ReleasePageDrawing(pageView->view);
    pageView->drawing.visiblePages.clear();
}

void PageViewNotifyWillSave(PDDoc* doc, RTWord clientData) {
    if (UIPageView* pageView = Showing(doc, clientData)) UIPageViewReleaseDrawing(pageView);
}

void PageViewNotifyPDPageDidChangeContentsEx(PDPage* page, int16_t redraw, RTWord clientData) {
    PDDoc* doc = PDPageGetDoc(page);
    UIPageView* pageView = Showing(doc, clientData);
    if (!pageView) return;
    const int32_t pageNum = PDPageGetNumber(page);
    // The cache is flushed before the view is invalidated, so that the redraw cannot pick up the
    // old contents. The flush and the word finder update are needed even if `redraw` is 0.
    PDPageCacheFlushDoc(doc);
    PDDocVerifyWordFinder(doc, kChangeAddContents, pageNum, pageNum, 0);
    if (redraw && UIPageViewPageNumIsVisible(pageView, pageNum)) UIPageViewInvalidateAll(pageView);
}

void PageViewNotifyPagesWillDelete(PDDoc* doc, int32_t first, int32_t last, RTWord clientData) {
    UIPageView* pageView = Showing(doc, clientData);
    if (!pageView) return;
    UIPageViewReleaseDrawing(pageView);
    if (IsAnyVisible(pageView, first, last)) UIPageViewInvalidateAll(pageView);
    if (IsCurrentAmong(pageView, first, last)) UIPageViewInvalidatePageNum(pageView);
}

// Shows the current page again after pages have changed. If the current page was deleted, shows the page that
// now has its number.
void ShowCurrentPageAgain(UIPageView* pageView) {
    // The page object is asked because its number may have moved: if page 2 is current and a page
    // is inserted in front of it, the object now has number 3. This must happen before
    // UIPageViewInvalidatePageNum releases the page.
    const int32_t pageNum = GuardedOr(pageView->pageNum, [&] {
        return pageView->page ? PDPageGetNumber(pageView->page) : pageView->pageNum;
    });
    RenumberCurrentView(ViewHistoryState().history, pageNum);
    {
        // While the depth is raised, the page view counts as being in an operation, so
        // UIPageViewUpdateUIExtras only collects changes.
        const ScopedValue unrecorded(pageView->operations.depth, pageView->operations.depth + 1);
        UIPageViewInvalidatePageNum(pageView);
        RTIgnoreErrors([&] { UIPageViewGoTo(pageView, pageNum); });
    }
    // The depth has its old value again, so 0 is enough to pass on what the block collected.
    UIPageViewUpdateUIExtras(pageView, 0);
}

void PageViewNotifyPagesChanged(PDDoc* doc, int16_t change, int32_t first, int32_t last, RTErrorCode,
                                RTWord clientData) {
    UIPageView* pageView = Showing(doc, clientData);
    if (!pageView) return;
    if (change == kChangeInsert || change == kChangeDelete) UIViewResize(pageView->view);
    if (IsAnyVisible(pageView, first, last)) UIPageViewInvalidateAll(pageView);
    if (IsCurrentAmong(pageView, first, last))
        ShowCurrentPageAgain(pageView);
    else
        UIPageViewUpdateUIExtras(pageView, kPageViewPageChanged);
}

void PageViewNotifyDocWillClose(UIDoc* doc, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (pageView->doc != doc) return;
    // A page change that is still waiting for idle time must not run on a closing document.
    CancelGoToAtIdle(pageView);
    UIPageViewReleaseDrawing(pageView);
    RunPageCloseAction(pageView, true);
}

} // namespace

// Create calls this with true and UIPageViewDestroy with false, so a listener added to this list
// is also removed again.
void viewer::ListenForPageChanges(UIPageView* pageView, bool listen) {
    Listen<kPDDocWillSave>(pageView, listen, PageViewNotifyWillSave);
    Listen<kPDPageContentsDidChangeEx>(pageView, listen, PageViewNotifyPDPageDidChangeContentsEx);
    Listen<kPDDocWillDeletePages>(pageView, listen, PageViewNotifyPagesWillDelete);
    Listen<kPDDocDidChangePages>(pageView, listen, PageViewNotifyPagesChanged);
    Listen<kUIDocWillClose>(pageView, listen, PageViewNotifyDocWillClose);
}
