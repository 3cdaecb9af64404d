// Passes changes of the page, the zoom or the scroll position on to the controls, the shell, the mouse cursor
// and the listeners.
#include "viewer/base/idle.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/full_screen.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/internals.h"
#include "viewer/page/page_view_server.h"
#include "viewer/view/button.h"

using namespace viewer;

namespace {

constexpr uint32_t kFollowPeriod = 5; // ticks

// Returns the page that the reader has gone to, while it is visible, and otherwise the page that fills most
// of the view. The size alone is not enough: if several pages are completely visible, it would always select
// the first of them.
int32_t PageToFollow(UIPageView* pageView) {
    return UIPageViewPageNumIsVisible(pageView, pageView->wantedPage)
               ? pageView->wantedPage
               : UIPageViewGetMostVisiblePage(pageView);
}

bool IsWholePageInSight(UIPageView* pageView) {
    const UIRect32 page = ToView(pageView, PageRect(pageView));
    return Common(Aperture(pageView->view), page) == page;
}

void NotePageToFollow(UIPageView* pageView) {
    const int16_t changes = pageView->operations.extras;
    const bool zoomKeepsPage = changes & kPageViewZoomChanged && IsWholePageInSight(pageView);
    if (changes & kPageViewPageChanged || zoomKeepsPage)
        pageView->wantedPage = pageView->pageNum;
    else if (changes & kPageViewScrolled)
        pageView->wantedPage = -1;
}

void MakeCurrent(UIPageView* pageView, int32_t pageNum) {
    if (UIPageViewSetPageNum(pageView, pageNum) != pageNum)
        pageView->operations.extras |= kPageViewPageChanged;
}

// An idle procedure that updates the number of the current page after the reader has scrolled to another
// page. Used if the data of that page may not have arrived yet. The procedure waits until the view is drawn,
// because the data has arrived by then.
void FollowAtIdle(RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (pageView->turning.pending || !UIViewIsValid(pageView->view)) return;
    CancelExtrasAtIdle(pageView);
    MakeCurrent(pageView, PageToFollow(pageView));
    UIPageViewUpdateUIExtras(pageView, 0);
}

void FollowVisiblePage(UIPageView* pageView) {
    CancelExtrasAtIdle(pageView);
    const int32_t pageNum = PageToFollow(pageView);
    if (pageNum == pageView->pageNum) return;
    PDDoc* doc = UIPageViewGetDoc(pageView);
    if (!IsSlowFile(doc) && PageHasArrived(doc, pageNum)) return MakeCurrent(pageView, pageNum);
    pageView->operations.extrasWaitForIdle = true;
    UIAppRegisterIdleProc(FollowAtIdle, ToWord(pageView), kFollowPeriod);
}

void ShowZoom(UIPageView* pageView) {
    const std::string label = Format(Text(kTextZoom), {RoundShift(int64_t(pageView->zoom) * 100, 16)});
    UIViewSetValue(pageView->zoomButton, kButtonText, ToWord(label.c_str()));
}

bool IsCursorManagedBySlideShow(UIDoc* doc) {
    return UIDocIsFullScreenDoc(doc) && !ViewerPrefs(doc).disableFullscreen &&
           PrefNumber(kPrefFullScreenCursor) != 0;
}

void PassOn(UIPageView* pageView, int16_t changes) {
    const Attachment attached(pageView);
    RTIgnoreErrors([&] { PlaceOpenNote(pageView); });
    CallSlot(pageView->server, &UIPageViewServer::updateUIExtras, pageView, changes);
    if (changes & kPageViewPageChanged) {
        UIPageViewSetPageButton(pageView, pageView->pageNum, false);
        UIDocClearStatusPanel(pageView->doc, 0);
    }
    if (changes & kPageViewZoomChanged) ShowZoom(pageView);
    UIPageViewUpdateVScrollBar(pageView);
    if (!IsCursorManagedBySlideShow(pageView->doc)) UIPageViewAdjustThatCursor(pageView);
    if (attached) UIPageViewDidChangeBROADCAST(pageView, changes);
}

} // namespace

void UIPageViewUpdateUIExtras(UIPageView* pageView, int16_t changes) {
    pageView->operations.extras |= changes;
    if (!IsOnSomePage(pageView) || pageView->operations.extrasDeferred) return;
    if (pageView->operations.depth > 0) {
        pageView->operations.extrasWaitForDraw = true;
        return;
    }
    NotePageToFollow(pageView);
    const Attachment attached(pageView);
    if (!pageView->operations.tempPageSwitch) FollowVisiblePage(pageView);
    if (attached && pageView->operations.extras)
        PassOn(pageView, std::exchange(pageView->operations.extras, int16_t(0)));
}

void viewer::CancelExtrasAtIdle(UIPageView* pageView) {
    if (std::exchange(pageView->operations.extrasWaitForIdle, false))
        UIAppUnregisterIdleProc(FollowAtIdle, ToWord(pageView));
}

void UIPageViewDeferUIExtras(UIPageView* pageView) { pageView->operations.extrasDeferred = true; }

void UIPageViewFlushUIExtras(UIPageView* pageView) {
    pageView->operations.extrasDeferred = false;
    UIPageViewUpdateUIExtras(pageView, 0);
}

std::string viewer::PageLabel(int32_t pageNum, int32_t pageCount) {
    return Format(Text(kTextPageOfPages), {pageNum + 1, pageCount});
}

void UIPageViewSetPageButton(UIPageView* pageView, int32_t pageNum, RTBool updateNow) {
    if (!pageView->pageButton) return;
    UIViewSetValue(pageView->pageButton, kButtonText,
                   ToWord(PageLabel(pageNum, PageCount(pageView)).c_str()));
    if (updateNow) UIViewUpdate(pageView->pageButton);
}
