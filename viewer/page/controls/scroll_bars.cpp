// The scroll bars of a page view.
//
// In a continuous layout they show the scroll area, as in any other view. If a single page is shown, the
// vertical bar stands for the whole document instead, with an equal part for each page. While the user drags
// the vertical thumb, a tip shows the number of the page there. The view scrolls only when the thumb is
// released.
#include "support/atom.h"
#include "viewer/base/idle.h"
#include "viewer/base/system.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"
#include "viewer/view/button.h"
#include "viewer/view/canvas.h"
#include "viewer/view/scroll_view.h"
#include "viewer/view/view_record.h"

#include <optional>

using namespace viewer;

namespace {

// Positions are passed as int16_t and also kept as 16.16 fixed-point numbers, so this value must
// stay below 32768.
constexpr int16_t kBarRange = 32000;
// Real positions are never negative, so -1 cannot be mistaken for one. UIPageViewUpdateVScrollBar
// disables the vertical bar when it gets this value.
constexpr int16_t kNothingToScroll = -1;

// Returns the highest position that the vertical bar can have in a continuous layout. This function does not
// ask the bar for its maximum, because on some platforms that includes the length of the thumb.
int32_t HighestPosition(UIPageView* pageView) { return pageView->view->v.maximum; }

// --- The bars of a single page -------------------------------------------------------------------

// Returns the number of lines by which the page can be scrolled.
Fixed LinesOfPage(UIPageView* pageView, int32_t height, int32_t overflow) {
    // With full scrolling, the page can move until only this many pixels of it are left in the
    // view. Both branches return at least one line, because VerticalPosition divides by the
    // result.
    constexpr int32_t kLeftInSight = 20;
    if (!pageView->layout.fullScrolling) return IntToFixed(std::max(overflow / kLinePixels, 0) + 1);
    return std::max(IntToFixed(height + UIPageViewGetPageMargin(pageView) - kLeftInSight) / kLinePixels,
                    kFixedOne);
}

// Returns the thumb's position from 0 to kBarRange, or kNothingToScroll. It also stores the scale
// in `bars`, which FollowVerticalThumb needs to convert a position back. With 10 pages, each page
// gets 3200 units, so the top of page index 4 is at 12800. If that page has 20 lines to scroll,
// each line adds 160.
int16_t VerticalPosition(UIPageView* pageView) {
    const int32_t count = std::max(PageCount(pageView), 1), margin = UIPageViewGetPageMargin(pageView);
    const int32_t height = Height(PageRect(pageView));
    const UIRect32 seen = Aperture(pageView->view);
    const int32_t overflow = height - Height(seen) + 2 * margin;
    pageView->bars.vRange = IntToFixed(kBarRange);
    pageView->bars.vPerPage = pageView->bars.vRange / count;
    pageView->bars.vInPage = overflow > 0;
    pageView->bars.vLineStep = FixedDiv(pageView->bars.vPerPage, LinesOfPage(pageView, height, overflow));
    // A document with several pages keeps its bar even if each page fits the view, because the bar
    // then turns the pages.
    if (!pageView->bars.vInPage && count == 1) return kNothingToScroll;

    // Coordinates start at the top of the page and the margin lies above it, so adding the margin
    // gives the distance scrolled.
    const int32_t lines = pageView->bars.vInPage ? (margin + seen.top) / kLinePixels : 0;
    const int64_t position =
        int64_t(pageView->pageNum) * pageView->bars.vPerPage + int64_t(lines) * pageView->bars.vLineStep;
    pageView->bars.vPos = Fixed(std::clamp<int64_t>(position, 0, pageView->bars.vRange));
    // Whole lines and rounding could leave the thumb just short of the end, so the bottom of the
    // last page is reported as exactly kBarRange.
    const bool isAtEnd = pageView->pageNum == count - 1 && seen.bottom >= height;
    return isAtEnd ? kBarRange : int16_t(FixedRound(pageView->bars.vPos));
}

// Returns the length of the thumb in units of the bar. A page that fits the view gets its whole
// part, such as 3200 units with 10 pages. A taller page gets the visible fraction of that part,
// less one line. The lower limit of 1 applies if the view is shorter than a line or if there are
// more than 32000 pages.
int32_t ThumbSize(UIPageView* pageView) {
    const int64_t viewHeight = UIPageViewGetHeight(pageView), count = std::max(PageCount(pageView), 1);
    const int64_t height = Height(PageRect(pageView)) + 2 * UIPageViewGetPageMargin(pageView);
    const int64_t size =
        viewHeight < height ? kBarRange * (viewHeight - kLinePixels) / (height * count) : kBarRange / count;
    return int32_t(std::clamp<int64_t>(size, 1, kBarRange));
}

// --- The tip ---------------------------------------------------------------------------------------

UIView* NewPageTip(UIPageView* pageView) {
    // The tip is measured for the widest label expected, so it need not be resized while the
    // number changes. PageLabel adds 1 to the page number, hence kLargestNumber - 1. Without a
    // canvas, the initial width and height are used.
    constexpr int32_t kLargestNumber = 99999, kFontSize = 12, kGap = 20, kPadding = 5;
    int32_t width = 120, height = kFontSize;
    if (ViewCanvas canvas{pageView->view}) {
        const std::string widest = PageLabel(kLargestNumber - 1, kLargestNumber);
        UICanvasSetFont(canvas, "Helvetica", kFontSize, 0);
        UICanvasGetTextExtent(canvas, widest.c_str(), int32_t(widest.size()), &width, &height);
    }
    const UIRect32 seen = Aperture(pageView->view);
    // The tip is centred vertically at the right edge of the visible area. With the default size
    // and a visible area of 600 by 400 at the origin, it spans 460 to 580 across and 189 to 211
    // down.
    const int32_t middle = seen.top + Height(seen) / 2, half = height / 2 + kPadding;
    const UIRect32 rect = {seen.right - width - kGap, middle - half, seen.right - kGap, middle + half};
    UIView* tip = UIViewCreate("UIButton", 0, &rect, pageView->view);

    const char* name;
    int32_t size, style;
    UISysGetFont(atom::System, kAnyEncoding, &name, &size, &style);
    const UIViewValue values[] = {{kButtonFontFollowsHeight, false},
                                  {kButtonFontName, ToWord(name)},
                                  {kButtonFontSize, size},
                                  {kButtonFontStyle, style}};
    UIViewSetValues(tip, values, int32_t(std::size(values)));
    return tip;
}

// The tip is created at the first tracking event and reused for the following ones.
// PageViewVScrollProc destroys it at the next event of another kind.
void ShowPageTip(UIPageView* pageView, int16_t position) {
    if (!pageView->pageTip) pageView->pageTip = NewPageTip(pageView);
    if (!pageView->pageTip) return;
    const std::string label =
        PageLabel(UIPageViewGetPageFromScrollbarPosition(pageView, position), PageCount(pageView));
    UIViewSetValue(pageView->pageTip, kButtonText, ToWord(label.c_str()));
    UIViewUpdate(pageView->pageTip);
}

// --- Events ------------------------------------------------------------------------------------------

bool IsLine(int16_t event) { return event == kScrollLineBack || event == kScrollLineForward; }

void LetViewScroll(UIPageView* pageView, void (*scroll)(UIView*, int16_t, int16_t), int16_t event,
                   int16_t position) {
    // The step exists only for line events. It lasts until the function returns, so it also covers
    // the update of the view at the end.
    std::optional<ScrollStep> step;
    if (IsLine(event)) step.emplace();
    scroll(pageView->view, event, position);
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled);
    // The call above runs the server and the listeners, which may detach the view, so the pointer
    // is checked again.
    if (pageView->view) UIViewUpdate(pageView->view);
}

void ScrollColumns(UIPageView* pageView, int16_t event, int16_t position) {
    const int32_t pageNum = UIPageViewGetPageFromScrollbarPosition(pageView, position);
    // At either end the view scrolls to the exact position. Going to the page there would not
    // necessarily reach the very start or end of the scroll area.
    const bool isAtEnd = position <= 0 || position >= HighestPosition(pageView);
    if (event == kScrollToPosition && pageNum != pageView->pageNum && !isAtEnd)
        UIPageViewGoTo(pageView, pageNum);
    else
        LetViewScroll(pageView, UIViewDoVScroll, event, position);
}

// Whether to ignore an event of the mouse wheel at the edge of a page, instead of turning the page. Only the
// last event of a notch can turn the page, and only if no event of the notch has scrolled the page (see
// lastScrollEvent).
bool StaysOnPage(UIPageView* pageView, int16_t event, int16_t line) {
    // `line` counts down to 1 within a notch. `last` is the line of the latest event in this notch
    // that found the page away from its edge, or 0 if there was none.
    int16_t& last = pageView->bars.lastScrollEvent;
    if (line >= last) last = 0; // a new notch
    const bool isAtEdge = IsAtEdge(pageView, event == kScrollLineForward) && !IsReadingThread(pageView);
    const bool stays = isAtEdge && (line > 1 || last);
    if (!isAtEdge || line == 1) last = line == 1 ? 0 : line;
    return stays;
}

void ScrollSinglePage(UIPageView* pageView, int16_t event, int16_t position) {
    // The event is the index into this table, so the order must match the values of the events.
    // Other events are dropped.
    constexpr UIScrollCode kCodes[] = {kScrollLineUp, kScrollLineDown, kScrollScreenUp, kScrollScreenDown,
                                       kScrollVerticalThumb};
    if (event < 0 || size_t(event) >= std::size(kCodes)) return;
    // For a line event, a position other than 0 is the line number within a wheel notch. With 0,
    // the event goes straight on and may turn the page at once.
    if (IsLine(event) && position && StaysOnPage(pageView, event, position)) return;
    UIPageViewDoScroll(pageView, kCodes[event], position);
}

// Runs `work` for an event of a scroll bar, unless there is no current page or no live document.
// Errors in `work` stop here instead of reaching the scroll bar that made the call.
template <class Work> void HandleEvent(UIPageView* pageView, Work work) {
    if (!IsOnSomePage(pageView) || !HasLiveDoc(pageView)) return;
    const Hold hold(pageView);
    const Busy busy;
    RTIgnoreErrors(work);
}

void PageViewVScrollProc(UIView*, RTWord clientData, int16_t event, int16_t position) {
    UIPageView* pageView = PageViewOf(clientData);
    HandleEvent(pageView, [&] {
        if (event == kScrollTracking) return ShowPageTip(pageView, position);
        // The field is cleared before the tip is destroyed, so it never points to a destroyed
        // view.
        UIViewDestroy(std::exchange(pageView->pageTip, nullptr));
        (pageView->layout.columnsOn ? ScrollColumns : ScrollSinglePage)(pageView, event, position);
    });
}

void PageViewHScrollProc(UIView*, RTWord clientData, int16_t event, int16_t position) {
    UIPageView* pageView = PageViewOf(clientData);
    if (event != kScrollTracking)
        HandleEvent(pageView, [&] { LetViewScroll(pageView, UIViewDoHScroll, event, position); });
}

// Reads the bar's procedure and data before replacing them, so that ReturnScrollBars can put them
// back.
TakenScrollBar Take(UIPageView* pageView, UIView* bar, UIScrollProc procedure) {
    const TakenScrollBar taken = {bar, UIViewGetValue(bar, kScrollBarProc),
                                  UIViewGetValue(bar, kScrollBarData)};
    UIViewSetValue(bar, kScrollBarProc, ToWord(procedure));
    UIViewSetValue(bar, kScrollBarData, ToWord(pageView));
    return taken;
}

} // namespace

// Must be paired with ReturnScrollBars. A second call in between would save the page view's own
// procedures as the previous ones, and the original ones would be lost.
void viewer::TakeScrollBars(UIPageView* pageView, UIView* scrollView) {
    const auto bar = [&](UIScrollViewTag tag) { return FromWord<UIView*>(UIViewGetValue(scrollView, tag)); };
    pageView->hScroll = Take(pageView, bar(kScrollViewHBar), PageViewHScrollProc);
    pageView->vScroll = Take(pageView, bar(kScrollViewVBar), PageViewVScrollProc);
}

void viewer::ReturnScrollBars(UIPageView* pageView) {
    for (TakenScrollBar* taken : {&pageView->hScroll, &pageView->vScroll}) {
        UIViewSetValue(taken->bar, kScrollBarProc, taken->previousProc);
        UIViewSetValue(taken->bar, kScrollBarData, taken->previousData);
        *taken = {};
    }
}

void viewer::LendVerticalBar(UIPageView* pageView) {
    UIViewSetVScrollBar(pageView->view, pageView->layout.columnsOn ? pageView->vScroll.bar : nullptr);
}

// --- Positions -----------------------------------------------------------------------------------------

void UIPageViewCalculateScrollPositions(UIPageView* pageView, int16_t* hMin, int16_t* hPos, int16_t* hMax,
                                        int16_t* vMin, int16_t* vPos, int16_t* vMax) {
    // In a continuous layout the three vertical results are not written, so callers must not read
    // them. The zero in vLineStep also makes FollowVerticalThumb return before it divides by it.
    if (pageView->layout.columnsOn) {
        pageView->bars.vRange = pageView->bars.vPerPage = pageView->bars.vLineStep = pageView->bars.vPos = 0;
        pageView->bars.vInPage = false;
    } else {
        *vMin = 0;
        *vMax = kBarRange;
        *vPos = VerticalPosition(pageView);
    }
    const int32_t margin = UIPageViewGetPageMargin(pageView);
    const int32_t overflow = Width(PageRect(pageView)) - UIPageViewGetWidth(pageView) + 2 * margin;
    *hMin = *hMax = 0;
    *hPos = kNothingToScroll;
    pageView->bars.hScrollable = overflow > 0;
    if (!pageView->bars.hScrollable) return;
    *hMax = Narrow(overflow / kLinePixels + 1);
    // The step is the number of pixels per position. The 1 added above keeps the divisor from
    // being 0. With an overflow of 200 pixels and a maximum of 11, a step is about 18.18 pixels,
    // so position 11 is exactly at the end.
    pageView->bars.hStep = FixedDivInt32(overflow, *hMax);
    pageView->bars.hPos = FixedDiv(IntToFixed(Narrow(margin + ViewOrigin(pageView).x)), pageView->bars.hStep);
    *hPos = Narrow(FixedRound(pageView->bars.hPos));
}

void UIPageViewUpdateVScrollBar(UIPageView* pageView) {
    if (!IsOnSomePage(pageView) || pageView->operations.depth > 0) return;
    if (!pageView->layout.columnsOn) {
        // All three horizontal results share one variable. This works only because the function
        // reads *hMax for the step before it writes the final *hPos.
        int16_t unused, minimum, position, maximum;
        UIPageViewCalculateScrollPositions(pageView, &unused, &unused, &unused, &minimum, &position,
                                           &maximum);
        const bool isEnabled = position != kNothingToScroll;
        const UIViewValue values[] = {{kScrollBarEnabled, isEnabled},
                                      {kScrollBarMinimum, minimum},
                                      {kScrollBarMaximum, maximum},
                                      {kScrollBarPosition, position},
                                      {kScrollBarVisibleAmount, isEnabled ? ThumbSize(pageView) : 1}};
        UIViewSetValues(pageView->vScroll.bar, values, int32_t(std::size(values)));
    }
    UIViewUpdateScrollPositions(pageView->view);
}

int32_t UIPageViewGetPageFromScrollbarPosition(UIPageView* pageView, int16_t position) {
    const int64_t count = std::max(PageCount(pageView), 1);
    // The 1 added for a single page makes up for rounding. With 3 pages, page index 2 starts at
    // 21333, and 21333 * 3 / 32000 would give 1, but 21334 * 3 / 32000 gives 2. At the end of the
    // bar the result equals the page count, so it is clamped to the last page.
    const int64_t pageNum = pageView->layout.columnsOn
                                ? position * count / std::max(HighestPosition(pageView), 1)
                                : (position + 1) * count / kBarRange;
    return int32_t(std::clamp<int64_t>(pageNum, 0, count - 1));
}

// Reverses the calculation of hPos. UIPageViewScroll takes a distance, so the current origin is
// subtracted: if position 11 stands for 200 pixels, the margin is 10 and the origin is at 40, the
// page moves by 150.
void viewer::FollowHorizontalThumb(UIPageView* pageView, int16_t position) {
    if (!pageView->bars.hScrollable) return;
    const int64_t x =
        RoundShift(int64_t(position) * pageView->bars.hStep, 16) - UIPageViewGetPageMargin(pageView);
    UIPageViewScroll(pageView, Narrow(x - ViewOrigin(pageView).x), 0);
}

void viewer::FollowVerticalThumb(UIPageView* pageView, int16_t position) {
    const int32_t pageNum = UIPageViewGetPageFromScrollbarPosition(pageView, position);
    if (pageNum != pageView->pageNum) return UIPageViewGoTo(pageView, pageNum);
    if (pageView->bars.vLineStep <= 0) return;
    // With 10 pages, position 13120 is on page index 4, which starts at 12800. The remaining 320
    // units at 160 per line make 2 lines, which are then converted to pixels. Multiplying before
    // dividing keeps fractions of a line.
    const int64_t intoPage = IntToFixed(position) - int64_t(pageNum) * pageView->bars.vPerPage;
    const int64_t y = RoundShift(intoPage * kLinePixels * kFixedOne / pageView->bars.vLineStep, 16) -
                      UIPageViewGetPageMargin(pageView);
    // VerticalPosition reports the end of the document as kBarRange. Here that position asks for
    // the largest possible distance, to reach the bottom despite rounding.
    UIPageViewScroll(pageView, 0, position >= kBarRange ? INT16_MAX : Narrow(y - ViewOrigin(pageView).y));
}
