/*
 * Flashes a small arrow on the page by inverting its pixels, which a second inversion restores.
 * UIPageViewSetThreadIndicator stores the position and the page in pageView->article, invalidates
 * the spot and marks the flash as pending. DrawIconCallback then flashes the arrow if it is in
 * sight, and otherwise leaves it pending for a later draw.
 */
#include "viewer/annots/thread_indicator.h"

#include "support/wait.h"
#include "viewer/annots/articles.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"

using namespace viewer;

namespace {

constexpr int32_t kArrowWidth = 6, kArrowHeight = 12;

enum ArrowStyle { kArrowSolid = 1, kArrowHollow = 2 };

// How to flash the arrow that shows where an article continues. `bits` is the value of the preference
// kPrefThreadIndicator.
struct Flashing {
    // For example, 172 is 4 + (5 << 3) + (1 << 7): four inversions, pauses of 5 ticks and the
    // solid style. An even number of inversions leaves the page as it was, an odd one leaves the
    // arrow showing.
    explicit Flashing(int32_t bits)
        : inversions(bits & 7), pauseTicks(bits >> 3 & 15), style(bits >> 7 & 15) {}
    int inversions, pauseTicks, style;
};

void InvertTriangle(UIPageView* pageView, int32_t left, int32_t top, int32_t tip, int32_t bottom) {
    const int32_t x = pageView->article.iconX, y = pageView->article.iconY;
    // The tip is both the first and the last point, which closes the outline. The base is on the
    // left, so the arrow points right.
    const int16_t xs[] = {Narrow(x + tip), Narrow(x + left), Narrow(x + left), Narrow(x + tip)};
    const int16_t middle = Narrow(y + kArrowHeight / 2);
    const int16_t ys[] = {middle, Narrow(y + bottom), Narrow(y + top), middle};
    UIPageViewFillPolygon(pageView, xs, ys, int16_t(std::size(xs)), true);
}

void InvertArrow(UIPageView* pageView, int style) {
    if (style == kArrowSolid || style == kArrowHollow)
        InvertTriangle(pageView, 0, 0, kArrowWidth, kArrowHeight);
    // The second, smaller triangle inverts the inside back, so that only an outline is left.
    // Styles other than these two show nothing.
    if (style == kArrowHollow) InvertTriangle(pageView, 1, 2, kArrowWidth - 1, kArrowHeight - 1);
}

bool ArrowIsInSight(UIPageView* pageView) {
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    const int32_t x = pageView->article.iconX, y = pageView->article.iconY;
    return pageView->article.iconPage == pageView->pageNum && x <= aperture.right &&
           x + kArrowWidth >= aperture.left && y <= aperture.bottom && y + kArrowHeight >= aperture.top;
}

} // namespace

void UIPageViewInvalidateThreadIndicator(UIPageView* pageView) {
    constexpr int32_t kRoom = 32;
    const UIRect square =
        Narrow(Moved({0, 0, kRoom, kRoom}, pageView->article.iconX, pageView->article.iconY));
    UIPageViewInvalidateRect(pageView, &square);
}

void UIPageViewSetThreadIndicator(UIPageView* pageView, int16_t x, int16_t y) {
    // The old place is redrawn as well as the new one, because an odd number of inversions leaves
    // an arrow there.
    UIPageViewInvalidateThreadIndicator(pageView);
    pageView->article.iconX = x;
    pageView->article.iconY = Narrow(y + 5);
    pageView->article.iconPage = pageView->pageNum;
    UIPageViewInvalidateThreadIndicator(pageView);
    pageView->article.iconPending = true;
}

void DrawIconCallback(UIPageView* pageView, const UIRect*, RTWord) {
    if (!pageView->article.iconPending || pageView->article.index == kNoThread || !ArrowIsInSight(pageView))
        return;
    // Cleared before the flashing, so that later redraws do not repeat it.
    pageView->article.iconPending = false;
    UIPageViewAdjustThatCursor(pageView);
    const Flashing flashing(PrefNumber(kPrefThreadIndicator));
    for (int i = 0; i < flashing.inversions; i++) {
        InvertArrow(pageView, flashing.style);
        // Skip the pause if the user has already pressed a key or clicked.
        if (!InputIsWaiting()) RTWaitForTick(RTTicks() + uint32_t(flashing.pauseTicks));
    }
}
