// Scrolls a page view: to a point, to a rectangle, and by the lines and screens of keys and scroll bars.
#include "viewer/annots/articles.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"

using namespace viewer;

// Returns how far the view must scroll to have the point (x, y) in its top left corner, limited by the scroll
// area.
static Offset WayTo(UIPageView* pageView, int32_t x, int32_t y) {
    UIRect32 area;
    UIViewGetScrollArea(pageView->view, &area);
    const UIRect32 aperture = Aperture(pageView->view);
    return {std::max(std::min(x, area.right - Width(aperture)), area.left) - aperture.left,
            std::max(std::min(y, area.bottom - Height(aperture)), area.top) - aperture.top};
}

void UIPageViewScrollTo(UIPageView* pageView, int16_t x, int16_t y) {
    const Offset page = PageOffset(pageView), origin = ViewOrigin(pageView);
    const Offset way = WayTo(pageView, page.x + x, page.y + y);
    if (!way.x && !way.y) return;
    UIPageViewSetThreadIndex(pageView, kNoThread);
    UIViewSetOrigin(pageView->view, origin.x + way.x, origin.y + way.y, true);
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled);
}

void UIPageViewScroll(UIPageView* pageView, int16_t dx, int16_t dy) {
    const Offset origin = ViewOrigin(pageView);
    const Offset way = WayTo(pageView, origin.x + dx, origin.y + dy);
    if (!way.x && !way.y) return;
    UIPageViewSetThreadIndex(pageView, kNoThread);
    UIPageViewScrollView(pageView, way.x, way.y);
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled);
}

void UIPageViewScrollView(UIPageView* pageView, int32_t dx, int32_t dy) {
    UIViewScroll(pageView->view, dx, dy);
}

// Returns where the view must begin on one axis, so that it shows the range from `wantedStart` to
// `wantedEnd`. The view now shows the range from `start` to `end`.
static int16_t StartShowing(int32_t start, int32_t end, int32_t wantedStart, int32_t wantedEnd,
                            bool preferStart, int32_t margin) {
    if (wantedStart - margin >= start && wantedEnd + margin <= end) return Narrow(start);
    const int32_t size = end - start, spare = size - (wantedEnd - wantedStart);
    if (spare > 0) {
        if (spare > 2 * margin) margin = (spare + !preferStart) / 2; // centers the wanted range
        preferStart = start + margin > wantedStart;
    }
    return Narrow(preferStart ? wantedStart - margin : wantedEnd + margin - size);
}

void UIPageViewScrollToRect(UIPageView* pageView, const UIRect* rect, RTBool preferLeft, RTBool preferTop,
                            int16_t margin) {
    const Offset page = PageOffset(pageView);
    const UIRect32 seen = Moved(Aperture(pageView->view), -page.x, -page.y);
    UIPageViewScrollTo(pageView,
                       StartShowing(seen.left, seen.right, rect->left, rect->right, preferLeft, margin),
                       StartShowing(seen.top, seen.bottom, rect->top, rect->bottom, preferTop, margin));
}

namespace {

enum class Amount { Line, Screen };

int32_t VerticalPixels(UIPageView* pageView, Amount amount) {
    if (amount == Amount::Line) return kLinePixels;
    const bool fitsRows = pageView->zoomType == kZoomFitPage || pageView->zoomType == kZoomFitHeight;
    return pageView->layout.columnsOn && fitsRows ? pageView->layout.cellHeight
                                                  : UIPageViewGetHeight(pageView) - kLinePixels;
}

// Scrolls the view. After scrolling by a line, redraws the view at once. Consecutive scrolls by a line make
// only one entry of the history.
void ScrollBy(UIPageView* pageView, Amount amount, int32_t dx, int32_t dy) {
    if (amount == Amount::Screen) return UIPageViewScroll(pageView, Narrow(dx), Narrow(dy));
    const ScrollStep step;
    UIPageViewScroll(pageView, Narrow(dx), Narrow(dy));
    UIViewUpdate(pageView->view);
}

void ScrollInThread(UIPageView* pageView, int32_t dy) {
    {
        const ScopedCount keep(pageView->article.keepDepth);
        UIPageViewScroll(pageView, 0, Narrow(dy));
    }
    UIPageViewCheckThreadEnds(pageView);
}

void ScrollDown(UIPageView* pageView, Amount amount) {
    const int32_t dy = VerticalPixels(pageView, amount);
    if (IsReadingThread(pageView)) return ScrollInThread(pageView, dy);
    if (pageView->layout.columnsOn) return ScrollBy(pageView, amount, 0, dy);
    if (IsAtEdge(pageView, true) && pageView->pageNum + 1 < PageCount(pageView))
        UIPageViewGoToNext(pageView);
    else
        ScrollBy(pageView, amount, 0, dy);
}

void ShowEndOfPreviousPage(UIPageView* pageView) {
    const PageViewOperation operation(pageView);
    UIPageViewGoToPrev(pageView);
    UIRect page;
    UIPageViewGetPageArea(pageView, &page);
    int16_t x;
    UIPageViewGetOrigin(pageView, &x, nullptr);
    // Scroll until the end of the page is at the bottom of the view. But if the whole page fits into the
    // view, UIPageViewScrollTo centers the page, because the scroll area allows no other position.
    const int32_t y = page.bottom + UIPageViewGetPageMargin(pageView) - UIPageViewGetHeight(pageView);
    UIPageViewScrollTo(pageView, x, Narrow(y));
}

void ScrollUp(UIPageView* pageView, Amount amount) {
    const int32_t dy = -VerticalPixels(pageView, amount);
    if (IsReadingThread(pageView)) return ScrollInThread(pageView, dy);
    if (pageView->layout.columnsOn) return ScrollBy(pageView, amount, 0, dy);
    if (!IsAtEdge(pageView, false))
        ScrollBy(pageView, amount, 0, dy);
    else if (pageView->pageNum > 0)
        ShowEndOfPreviousPage(pageView);
}

} // namespace

bool viewer::IsAtEdge(UIPageView* pageView, bool forward) {
    UIRect page;
    UIPageViewGetPageArea(pageView, &page);
    return forward ? Aperture(pageView->view).bottom >= page.bottom
                   : ViewOrigin(pageView).y <= page.top - UIPageViewGetPageMargin(pageView);
}

void UIPageViewDoScroll(UIPageView* pageView, int16_t code, int16_t position) {
    if (!IsOnSomePage(pageView)) return;
    const int32_t screenWidth = UIPageViewGetWidth(pageView) - kLinePixels;
    switch (code) {
    case kScrollLineDown: return ScrollDown(pageView, Amount::Line);
    case kScrollLineUp: return ScrollUp(pageView, Amount::Line);
    case kScrollScreenDown: return ScrollDown(pageView, Amount::Screen);
    case kScrollScreenUp: return ScrollUp(pageView, Amount::Screen);
    case kScrollLineRight: return ScrollBy(pageView, Amount::Line, kLinePixels, 0);
    case kScrollLineLeft: return ScrollBy(pageView, Amount::Line, -kLinePixels, 0);
    case kScrollScreenRight: return ScrollBy(pageView, Amount::Screen, screenWidth, 0);
    case kScrollScreenLeft: return ScrollBy(pageView, Amount::Screen, -screenWidth, 0);
    case kScrollHorizontalThumb: return FollowHorizontalThumb(pageView, position);
    case kScrollVerticalThumb: return FollowVerticalThumb(pageView, position);
    }
}

void UIPageViewReadPageUp(UIPageView* pageView) {
    if (IsReadingThread(pageView)) return UIPageViewFollowThread(pageView, false);
    UIPageViewDoScroll(pageView, kScrollScreenUp, 0);
}

void UIPageViewReadPageDown(UIPageView* pageView) {
    if (IsReadingThread(pageView)) return UIPageViewFollowThread(pageView, true);
    UIPageViewDoScroll(pageView, kScrollScreenDown, 0);
}
