// The drawing procedure of page views, functions to invalidate them, and the information for the page cache.
#include "viewer/page/drawing/draw_view.h"

#include "docmodel/drawing/page_cache.h"
#include "support/files/read_mode.h"
#include "support/notifications.h"
#include "viewer/base/app_server.h"
#include "viewer/base/cause.h"
#include "viewer/base/idle.h"
#include "viewer/base/replaceable.h"
#include "viewer/doc/full_screen.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/internals.h"
#include "viewer/page/page_view_server.h"
#include "viewer/view/view_record.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr int32_t kHandScrollingTicks = 3; // short, because the page must follow the hand
// The drawing time that is reported to the page cache in full-screen mode, instead of the actual one. The
// cache keeps only the bitmaps of slow pages. With the default preferences, this time counts as slow, so that
// the cache keeps the bitmaps of quick pages, too.
constexpr uint32_t kFullScreenTicks = 30;

TimeSlice SliceFor(UIPageView* pageView, int32_t pass) {
    Poll cancel, interrupt;
    cancel.procedure = UIPageViewGetDrawCancelProc(pageView, &cancel.clientData);
    interrupt.procedure = UIAppGetDrawingInterruptProc(&interrupt.clientData);
    return {pass, pageView->drawing.handScrolling ? kHandScrollingTicks : UIAppGetDrawingTicks(), cancel,
            interrupt};
}

void TellPageCache(UIPageView* pageView) {
    PDDoc* doc = UIPageViewGetDoc(pageView);
    if (PDPageCacheIsDisabled() || PDPageCacheIsOff() || IsSlowFile(doc)) return;
    const RTNoWaiting isOnlyAhead;
    PDDoc* nextDoc = doc;
    int32_t nextPage = -1;
    Fixed nextZoom = 0;
    if (!UIPageViewGetNextView(pageView, &nextDoc, &nextPage, &nextZoom)) nextPage = -1;
    PDPageCacheNoteRenderedPage(doc, pageView->pageNum, pageView->zoom, nextDoc, nextPage, nextZoom,
                                UIDocIsFullScreenDoc(pageView->doc) ? kFullScreenTicks
                                                                    : pageView->drawing.ticks);
}

DrawOutcome DrawPages(UIPageView* pageView, const UIRect32& update, int32_t pass, bool isFirstDrawing) {
    if (!pageView->layout.columnsOn) {
        pageView->drawing.visiblePages.clear();
        if (ShowWithTransition(pageView, update, isFirstDrawing)) return {};
    }
    TimeSlice slice = SliceFor(pageView, pass);
    const DrawOutcome outcome =
        (pageView->layout.columnsOn ? DrawColumns : DrawSheet)(pageView, update, pass, slice);
    if (slice.GaveWay() && pageView->view) UIViewInvalidateRect(pageView->view, &update);
    return outcome;
}

bool HasSomethingToShow(const UIPageView* pageView) {
    return IsOnSomePage(pageView) && !pageView->turning.pending &&
           (pageView->page || pageView->layout.columnsOn);
}

// Whether the view can be drawn now. If not, it has been filled with gray, or will be painted again.
bool GetReady(UIPageView* pageView, const UIRect32& update) {
    if (!HasSomethingToShow(pageView)) {
        ReleasePageDrawing(pageView->view);
        UIViewFill(pageView->view, &update, &kMidGray);
        return false;
    }
    if (std::exchange(pageView->drawing.redrawAfterCancel, false)) {
        UIPageViewInvalidateAll(pageView);
        return false;
    }
    const Attachment attached(pageView);
    const int32_t invalidations = pageView->drawing.incomplete;
    if (pageView->layoutPending) UIPageViewSetLayoutMode(pageView, UIPageViewGetLayoutMode(pageView));
    pageView->layoutPending = false;
    if (!pageView->layout.columnsOn) RunPageCloseAction(pageView);
    if (!attached) return false;
    if (pageView->drawing.incomplete == invalidations && HasSomethingToShow(pageView)) return true;
    UIPageViewInvalidateAll(pageView);
    return false;
}

// The page views that were drawn, but whose problems the user has not been told of yet.
std::vector<UIPageView*> unreported;

void ReportProblems(UIPageView* pageView) {
    const Attachment attached(pageView);
    for (const auto& [page, error] : std::exchange(pageView->drawing.errors, {}))
        if (attached) UIDocAlertError(pageView->doc, kAlertContextDrawing, error);
    if (attached) UIDocReportPDErrors(pageView->doc);
}

// Lets the shell report the problems of the page after the drawing (UIPageViewReportProblems). While a page
// is being drawn into a view, the view cannot repaint its window. So if a message appeared now and the window
// were resized, the view would look damaged behind the message.
void ReportProblemsSoon(UIPageView* pageView, RTErrorCode error) {
    if (error) pageView->drawing.errors.insert({pageView->pageNum, error});
    if (!std::ranges::count(unreported, pageView)) unreported.push_back(pageView);
    UIAppScheduleIdle(RTTicks());
}

// Tells the rest of the viewer that the drawing is complete. This may close the document.
void AfterDrawing(UIPageView* pageView, const DrawOutcome& outcome, int32_t pass) {
    const Attachment attached(pageView);
    if (!pageView->layout.columnsOn) UIPageViewDidDrawBROADCAST(pageView);
    if (attached && std::exchange(pageView->operations.extrasWaitForDraw, false) &&
        pageView->operations.extras)
        UIPageViewUpdateUIExtras(pageView, 0);
    if (attached && pass != kDrawAll) ReportProblemsSoon(pageView, outcome.error);
    if (attached && !pageView->layout.columnsOn) RunPageOpenAction(pageView);
}

} // namespace

RTBool UIPageViewDraw(UIView* view, const UIRect32* update, int32_t pass) {
    UIPageView* pageView = PageViewOf(view);
    if (!pageView) return UIViewFill(view, update, &kMidGray);
    if (pageView->isDrawing) return false;
    const Attachment attached(pageView);
    const ScopedValue drawing(pageView->isDrawing, true);
    const bool isFirstDrawing = pageView->layoutPending;
    if (!GetReady(pageView, *update)) return true;

    pageView->drawing.canceled = false;
    const DrawOutcome outcome = DrawPages(pageView, Common(*update, Aperture(view)), pass, isFirstDrawing);
    if (!attached) return true;
    pageView->drawing.unfinished = outcome.status == DrawOutcome::Unfinished && !pageView->drawing.canceled;
    if (pageView->drawing.unfinished) return false;
    if (outcome.status != DrawOutcome::Finished) {
        ReleasePageDrawing(view);
        return true;
    }
    pageView->drawing.incomplete = 0;
    pageView->drawing.shownPage = pageView->pageNum;
    if (!pageView->layout.columnsOn) pageView->drawing.lastPage = pageView->pageNum;
    if (!outcome.error) TellPageCache(pageView);
    AfterDrawing(pageView, outcome, pass);
    return true;
}

void UIPageViewReportProblems() {
    // While a message is open, the pages behind it can be drawn. Their messages come after it, and do not
    // cover it.
    static bool isReporting = false;
    if (isReporting) return;
    const ScopedValue reporting(isReporting, true);
    const ByDocument cause;
    while (!unreported.empty() && !UIAppCheckFilesBusy(false)) {
        UIPageView* pageView = unreported.front();
        unreported.erase(unreported.begin());
        if (PageViewExists(pageView)) Guarded([&] { ReportProblems(pageView); });
    }
}

void UIPageViewSetUserCanceledDrawing(UIPageView* pageView, RTBool redraw) {
    pageView->drawing.canceled = true;
    pageView->drawing.redrawAfterCancel = redraw;
}

void UIPageViewInvalidateAll(UIPageView* pageView) {
    pageView->drawing.incomplete++;
    UIViewInvalidateAll(pageView->view);
}

void UIPageViewInvalidateRect(UIPageView* pageView, const UIRect* rect) {
    if (!rect) return UIPageViewInvalidateAll(pageView);
    // An area that is not visible is never drawn. If it counted as incomplete, the view would stay incomplete
    // forever.
    const UIRect32 seen = Common(ToView(pageView, *rect), Aperture(pageView->view));
    if (IsEmpty(seen)) return;
    pageView->drawing.incomplete++;
    UIViewInvalidateRect(pageView->view, &seen);
}

void UIPageViewDrawNow(UIPageView* pageView) {
    UIView* view = pageView->view;
    if (pageView->isDrawing) return;
    if (!view->idleDraw) return UIViewUpdate(view);
    const Hold hold(view);
    UIViewEnableIdleDraw(view, false);
    if (!view->destroyed) UIViewEnableIdleDraw(view, true);
}

RTBool UIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum, Fixed* zoom) {
    return Guarded([&] {
        return Current(kEntryPageViewGetNextView, DEFAULTUIPageViewGetNextView)(pageView, doc, pageNum, zoom);
    });
}

RTBool DEFAULTUIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum, Fixed* zoom) {
    if (pageView->pageNum + 1 >= PageCount(pageView)) return false;
    *doc = UIPageViewGetDoc(pageView);
    *pageNum = pageView->pageNum + 1;
    return !RTTry([&] {
        const PDPagePtr page(PDDocAcquirePage(*doc, *pageNum));
        *zoom = ZoomFor(pageView, page.get(), pageView->zoomType, pageView->zoom);
    });
}
