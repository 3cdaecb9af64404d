// The current page, and the commands that go to another page.
#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/annots/articles.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/idle.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/selection.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"

using namespace viewer;

// --- The current page ------------------------------------------------------------------------

int32_t UIPageViewGetPageNum(UIPageView* pageView) { return pageView->page ? pageView->pageNum : -1; }
PDPage* UIPageViewGetPage(UIPageView* pageView) { return pageView->page; }
RTBool UIPageViewPageNumIsValid(UIPageView* pageView) { return pageView->page != nullptr; }

void UIPageViewInvalidatePageNum(UIPageView* pageView) {
    ForgetAnnotEntries(pageView);
    PDPageRelease(std::exchange(pageView->page, nullptr));
}

// Enlarges the cells of a continuous layout if a page of this size does not fit. The current page keeps its
// place. This is not a step of the history, and does not end the reading of an article.
static void MakeRoomFor(UIPageView* pageView, Fixed width, Fixed height) {
    if (width <= pageView->layout.maxPageWidth && height <= pageView->layout.maxPageHeight) return;
    pageView->layout.maxPageWidth = std::max(width, pageView->layout.maxPageWidth);
    pageView->layout.maxPageHeight = std::max(height, pageView->layout.maxPageHeight);
    if (!pageView->layout.columnsOn || !pageView->page) return;
    const ScopedValue staysCurrent(pageView->operations.tempPageSwitch, true);
    const ScopedValue staysWanted(pageView->wantedPage, pageView->wantedPage);
    int16_t& resizeDepth = ViewHistoryState().resizeDepth;
    const ScopedValue notRecorded(resizeDepth, resizeDepth + 1);
    const ScopedCount keepReading(pageView->article.keepDepth);
    UIPageViewZoomTo(pageView, pageView->zoomType, pageView->zoom);
    UIPageViewInvalidateAll(pageView);
}

int32_t UIPageViewSetPageNum(UIPageView* pageView, int32_t pageNum) {
    const int32_t before = pageView->pageNum;
    if (pageNum == -1 || !pageView->doc || (pageNum == before && pageView->page)) return before;

    PDPagePtr page;
    Fixed width = pageView->pageWidth, height = pageView->pageHeight;
    const RTErrorCode error = RTTry([&] {
        page.reset(PDDocAcquirePage(UIPageViewGetDoc(pageView), pageNum));
        PDPageGetSize(page.get(), &width, &height);
        MakeRoomFor(pageView, width, height);
    });
    if (error == kErrorTransferAborted) Raise(error);

    PDPageRelease(std::exchange(pageView->page, page.release()));
    pageView->pageNum = pageNum;
    if (!pageView->turning.pending) pageView->turning.targetPage = pageNum;
    pageView->pageWidth = width;
    pageView->pageHeight = height;
    UpdateMatrices(pageView);
    if (error && std::exchange(pageView->pageError, error) != error) ReportPageError(pageView, error);
    return before;
}

PageSwitch::PageSwitch(UIPageView* pageView, int32_t pageNum)
    : pageView_(pageView), attachments_(pageView->attachments),
      before_(UIPageViewSetPageNum(pageView, pageNum)) {
    pageView_->holds++;
}

PageSwitch::~PageSwitch() {
    const Hold hold(pageView_);
    pageView_->holds--;
    if (pageView_->attachments == attachments_)
        RTTryInCleanUp([&] { UIPageViewSetPageNum(pageView_, before_); });
}

// --- Going to a page ---------------------------------------------------------------------------

static int32_t Limited(UIPageView* pageView, int32_t pageNum) {
    return std::max(std::min(pageNum, PageCount(pageView) - 1), 0);
}

void UIPageViewGoTo(UIPageView* pageView, int32_t pageNum) {
    if (!pageView->doc) return;
    pageNum = pageView->turning.targetPage = Limited(pageView, pageNum);
    if (pageNum == UIPageViewGetPageNum(pageView)) return;

    const Attachment attached(pageView);
    const PageViewOperation operation(pageView);
    UIPageViewSetThreadIndex(pageView, kNoThread);
    if (SelectedAnnot(pageView->doc)) UIDocClearSelection(pageView->doc, true);
    if (!attached) return;
    const WaitUntilInput giveWay;
    const RTErrorCode error = RTTry([&] {
        PDDocReadAheadPages(UIPageViewGetDoc(pageView), pageNum, 1);
        UIPageViewSetPageNum(pageView, pageNum);
    });
    if (error && attached) pageView->turning.targetPage = pageView->pageNum;
    if (error) Raise(error);
    if (!attached) return;
    UIPageViewInvalidateAll(pageView);

    const int16_t margin = UIPageViewGetPageMargin(pageView);
    int16_t x;
    UIPageViewGetOrigin(pageView, &x, nullptr);
    UIPageViewZoomTo(pageView, pageView->zoomType, pageView->zoom);
    UIRect area;
    UIPageViewGetPageArea(pageView, &area);
    // In a continuous layout, the fitted content must begin at the left side of the view. Otherwise its right
    // side would be cut off.
    if (pageView->layout.columnsOn) x = Narrow(area.left - margin);
    UIPageViewScrollTo(pageView, x, Narrow(area.top - margin));
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled | kPageViewPageChanged | kPageViewZoomChanged);
}

void viewer::TurnToPage(UIPageView* pageView, int32_t pageNum) {
    const PageViewOperation operation(pageView);
    if (IsReadingThread(pageView))
        UIPageViewZoomTo(pageView, UIZoomType(PrefNumber(kPrefDefaultZoomType)),
                         PrefNumber(kPrefDefaultZoomScale));
    UIPageViewGoTo(pageView, pageNum);
}

namespace {

constexpr int32_t kBeepAtEnd = 5;
constexpr uint32_t kGoToDelay = 6; // ticks

bool IsOnFirstPage(UIPageView* pageView) { return pageView->pageNum <= 0; }
bool IsOnLastPage(UIPageView* pageView) { return pageView->pageNum >= PageCount(pageView) - 1; }

// Returns the page before or after `from`. With two columns, skips that page if it is already completely
// visible, or if the zoom type is kZoomFitWidth.
int32_t Neighbor(UIPageView* pageView, int32_t from, int32_t step) {
    const int32_t next = from + step;
    const bool isSeen =
        pageView->zoomType == kZoomFitWidth || UIPageViewPageNumIsCompletelyVisible(pageView, next);
    return pageView->layout.numColumns == 2 && isSeen ? next + step : next;
}

void TurnOrBeep(UIPageView* pageView, bool isAtEnd, int32_t pageNum) {
    isAtEnd ? UISysBeep(kBeepAtEnd) : TurnToPage(pageView, pageNum);
}

// --- Going there at idle time ----------------------------------------------------------------------

// Returns false if data of the page is missing. In this case, requests the data, but does not wait for it,
// because all other documents would have to wait, too.
bool HasArrived(UIPageView* pageView, int32_t pageNum) {
    PDDoc* doc = UIPageViewGetDoc(pageView);
    const RTNeverWait neverWait(PDDocGetFile(doc));
    const RTErrorCode error = RTTry([=] {
        PDDocReadAheadPages(doc, pageNum, 1);
        const PDPagePtr page(PDDocAcquirePage(doc, pageNum));
        // The zoom type kZoomFitVisible depends on the content of the page. The content is read here first,
        // because ZoomFor would ignore the error if data is missing.
        if (pageView->zoomType == kZoomFitVisible) VisibleContent(page.get());
        ZoomFor(pageView, page.get(), pageView->zoomType, pageView->zoom);
    });
    return error != kErrorNotThereYet;
}

void GoToAtIdle(RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (RTTicks() - pageView->turning.requestTicks < kGoToDelay) return;
    if (!HasArrived(pageView, pageView->turning.targetPage)) return;
    CancelGoToAtIdle(pageView);
    UIPageViewInvalidateAll(pageView); // the view is gray, even if the page stays the same
    if (pageView->turning.targetPage != pageView->pageNum) TurnToPage(pageView, pageView->turning.targetPage);
}

void RequestOrBeep(UIPageView* pageView, bool isAtEnd, int32_t pageNum) {
    constexpr int32_t kDataComesLate = 1; // one of the file's flags
    // At either end of the document, beep. But if the view is still waiting for the page of an earlier
    // request, the new request replaces the earlier one.
    if (isAtEnd && !pageView->turning.pending) return UISysBeep(kBeepAtEnd);
    const int32_t flags = RTFileGetFlags(PDDocGetFile(UIPageViewGetDoc(pageView)));
    const bool isLate = flags & kDataComesLate ||
                        (flags & kFileIsRemote && !HasArrived(pageView, Limited(pageView, pageNum)));
    if (!isLate) return TurnToPage(pageView, pageNum);

    CancelGoToAtIdle(pageView);
    UIAppRegisterIdleProc(GoToAtIdle, ToWord(pageView), kGoToDelay);
    pageView->turning.targetPage = Limited(pageView, pageNum);
    pageView->turning.requestTicks = RTTicks();
    pageView->turning.pending = true;
    UIPageViewInvalidateAll(pageView);
    UIViewUpdate(pageView->view);
}

} // namespace

void viewer::CancelGoToAtIdle(UIPageView* pageView) {
    if (std::exchange(pageView->turning.pending, false))
        UIAppUnregisterIdleProc(GoToAtIdle, ToWord(pageView));
}

void UIPageViewGoToNext(UIPageView* pageView) {
    if (!IsOnLastPage(pageView)) TurnToPage(pageView, Neighbor(pageView, pageView->pageNum, 1));
}

void UIPageViewGoToPrev(UIPageView* pageView) {
    TurnOrBeep(pageView, IsOnFirstPage(pageView), Neighbor(pageView, pageView->pageNum, -1));
}

void UIPageViewGoToFirst(UIPageView* pageView) { TurnOrBeep(pageView, IsOnFirstPage(pageView), 0); }
void UIPageViewGoToLast(UIPageView* pageView) {
    TurnOrBeep(pageView, IsOnLastPage(pageView), PageCount(pageView) - 1);
}

void UIPageViewGoToNextAtIdle(UIPageView* pageView) {
    RequestOrBeep(pageView, IsOnLastPage(pageView), Neighbor(pageView, pageView->turning.targetPage, 1));
}

void UIPageViewGoToPrevAtIdle(UIPageView* pageView) {
    RequestOrBeep(pageView, IsOnFirstPage(pageView), Neighbor(pageView, pageView->turning.targetPage, -1));
}

void UIPageViewGoToFirstAtIdle(UIPageView* pageView) {
    RequestOrBeep(pageView, pageView->page && IsOnFirstPage(pageView), 0);
}

void UIPageViewGoToLastAtIdle(UIPageView* pageView) {
    RequestOrBeep(pageView, IsOnLastPage(pageView), PageCount(pageView) - 1);
}
