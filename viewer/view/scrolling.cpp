// Scrolls views, and keeps their scroll bars up to date.
//
// The position of a scroll bar counts lines, not pixels, and has 16 bits. If a view has too many lines for
// that, the range of the bar is halved until it fits.
#include "viewer/view/view_internal.h"

#include <algorithm>

using namespace viewer;

namespace {

// Binds one axis of a view to the view's current length, so that the same code serves both
// directions. The axis is held by reference, so changes go straight into the view. The length is a
// copy: create a new Direction after the view's rectangle has changed.
class Direction {
public:
    // Both limits fit into the int16_t position that scroll events carry.
    static Direction Horizontal(UIView* view) { return {view->h, Width(view->parentRect), 32767}; }
    static Direction Vertical(UIView* view) { return {view->v, Height(view->parentRect), 32000}; }

    int32_t Clamp(int64_t origin) const {
        // An area that fits is pinned to its start. Here LastOrigin() can lie before the start:
        // for an area from 50 to 149 in a view of length 100 it is 49, but the result is 50.
        if (AreaLength() <= length_) return axis_.start;
        // The clamping is done in 64 bits, so a sum or target beyond the int32_t range is cut to
        // the area before the cast.
        return int32_t(std::min<int64_t>(std::max<int64_t>(origin, axis_.start), LastOrigin()));
    }

    // Returns the scroll position to which an event of the scroll bar leads. It may be outside the scroll
    // area.
    int64_t Target(int16_t code, int16_t position) const {
        const int64_t origin = axis_.origin;
        switch (code) {
        case kScrollLineBack: return origin - axis_.line;
        case kScrollLineForward: return origin + axis_.line;
        case kScrollPageBack: return origin - axis_.page;
        case kScrollPageForward: return origin + axis_.page;
        // Undoes the halving of UpdateRange. With a shift of 2 and a line of 1, position 9 leads
        // to 9 << 2 = 36 pixels after the start.
        case kScrollToPosition: return axis_.start + (int64_t(position) << axis_.shift) * axis_.line;
        case kScrollToStart: return axis_.start;
        case kScrollToEnd: return LastOrigin();
        default: return origin;
        }
    }

    void SetAmounts(int32_t page, int32_t line) {
        // The lower limit is applied last, so an empty area still gives a page of 1. The line is
        // limited by the page just stored, so this order matters.
        axis_.page = std::max(1, std::min(page, AreaLength()));
        axis_.line = std::max(1, std::min(line, axis_.page));
    }

    bool HasExtent() const { return AreaLength() > 0 && length_ > 0; }

    // Must run before UpdateRange and UpdatePosition, because both rely on `needed`. An area
    // exactly as long as the view needs no bar.
    void UpdateEnabled(bool usable) {
        axis_.needed = usable && length_ < AreaLength();
        UIViewSetValue(axis_.bar, kScrollBarEnabled, axis_.needed);
    }

    void UpdateRange() {
        // Rounds up, so that a last incomplete line gets a position too: 95 pixels in lines of 10
        // give (95 + 9) / 10 = 10.
        int64_t range = axis_.needed ? (int64_t(AreaLength()) - length_ + Line() - 1) / Line() : 0;
        // With a limit of 32000, a range of 64001 is halved once to 32000, but 64002 is halved
        // twice, by way of 32001, to 16000. Target and Position use the same shift to convert
        // between lines and positions.
        for (axis_.shift = 0; range > longestRange_; axis_.shift++) range >>= 1;
        axis_.maximum = int32_t(range);
        const int32_t visible = axis_.needed ? std::max(1, length_ / Line() >> axis_.shift) : 1;
        // Position() reads the shift and the maximum, so both must be stored before this list is
        // built.
        const UIViewValue values[] = {{kScrollBarMinimum, 0},
                                      {kScrollBarMaximum, axis_.maximum},
                                      {kScrollBarVisibleAmount, visible},
                                      {kScrollBarPosition, axis_.needed ? Position() : 0}};
        UIViewSetValues(axis_.bar, values, std::size(values));
    }

    void UpdatePosition() {
        // A bar that is not needed stays at the 0 that UpdateRange gave it.
        if (axis_.needed) UIViewSetValue(axis_.bar, kScrollBarPosition, Position());
    }

private:
    Direction(ScrollAxis& axis, int32_t length, int32_t longestRange)
        : axis_(axis), length_(length), longestRange_(longestRange) {}

    int32_t AreaLength() const { return axis_.end - axis_.start; }
    int32_t LastOrigin() const { return axis_.end - length_; }
    int32_t Line() const { return std::max(axis_.line, 1); }

    // Returns the position that the scroll bar shows. At the end of the scroll area, the division could miss
    // the maximum, because it rounds down.
    int32_t Position() const {
        // For example, 95 pixels in lines of 10 have the maximum 10, but the division gives 9 at
        // the end.
        if (axis_.origin == LastOrigin()) return axis_.maximum;
        return std::min((axis_.origin - axis_.start) / Line() >> axis_.shift, axis_.maximum);
    }

    ScrollAxis& axis_;
    int32_t length_; // the width or height of the view
    int32_t longestRange_;
};

// Clamps the wanted origin, then moves the picture and the origin together. The range of the bars
// does not depend on the origin, so refreshing their positions is enough.
void ScrollTo(UIView* view, int64_t wantedX, int64_t wantedY) {
    const int32_t x = Direction::Horizontal(view).Clamp(wantedX),
                  y = Direction::Vertical(view).Clamp(wantedY);
    if (x == view->h.origin && y == view->v.origin) return;
    Hold hold(view);
    // While scrolling is suspended, the server is not asked to move pixels. The whole view is
    // invalidated instead.
    if (view->suspendCount > 0)
        UIViewInvalidateAll(view);
    else
        CallServer(view, &UIViewServer::Scroll, x - view->h.origin, y - view->v.origin);
    // The distances for the server are differences from the old origin, so the origin may change
    // only after that call.
    view->h.origin = x;
    view->v.origin = y;
    RepositionTree(view);
    UIViewUpdateScrollPositions(view);
}

// Marks the bar, so that ForgetScrollBar can skip its search for views that have never been
// attached as bars. A null `bar` detaches the present one.
void Attach(UIView* view, ScrollAxis& axis, UIView* bar) {
    axis.bar = bar;
    if (bar) bar->isScrollBar = true;
    UIViewUpdateScrollBars(view);
}

} // namespace

// Passing the old origin through UIViewSetOrigin clamps it to the new area and brings the bars up
// to date.
void UIViewSetScrollArea(UIView* view, const UIRect32* area) {
    view->h.start = area->left;
    view->h.end = area->right;
    view->v.start = area->top;
    view->v.end = area->bottom;
    UIViewSetOrigin(view, view->h.origin, view->v.origin, true);
}

void UIViewGetScrollArea(const UIView* view, UIRect32* area) {
    *area = {view->h.start, view->v.start, view->h.end, view->v.end};
}

// True if the area exceeds the view in at least one direction.
RTBool UIViewCanScroll(const UIView* view) {
    UIRect32 area;
    UIViewGetScrollArea(view, &area);
    return Width(view->parentRect) < Width(area) || Height(view->parentRect) < Height(area);
}

void UIViewGetOrigin(const UIView* view, int32_t* x, int32_t* y) {
    if (x) *x = view ? view->h.origin : 0;
    if (y) *y = view ? view->v.origin : 0;
}

// Unlike ScrollTo, this moves no pixels: a changed aperture is invalidated as a whole, if the
// caller wants that. The bars are updated even if the origin stays the same, because
// UIViewSetScrollArea relies on it.
void UIViewSetOrigin(UIView* view, int32_t x, int32_t y, RTBool invalidate) {
    Hold hold(view);
    const UIRect32 before = Aperture(view);
    view->h.origin = Direction::Horizontal(view).Clamp(x);
    view->v.origin = Direction::Vertical(view).Clamp(y);
    if (invalidate && Aperture(view) != before) UIViewInvalidateAll(view);
    RepositionTree(view);
    UIViewUpdateScrollBars(view);
}

void UIViewScrollTo(UIView* view, int32_t x, int32_t y) { ScrollTo(view, x, y); }

void UIViewScroll(UIView* view, int32_t dx, int32_t dy) {
    // Adding in 64 bits keeps a large distance from overflowing before ScrollTo clamps the sum.
    ScrollTo(view, int64_t(view->h.origin) + dx, int64_t(view->v.origin) + dy);
}

// `position` matters only for kScrollToPosition. The target may lie outside the area, but ScrollTo
// clamps it, so a line forward at the end changes nothing.
void UIViewDoHScroll(UIView* view, int16_t code, int16_t position) {
    const int64_t x = Direction::Horizontal(view).Target(code, position);
    if (x != view->h.origin) ScrollTo(view, x, view->v.origin);
}

void UIViewDoVScroll(UIView* view, int16_t code, int16_t position) {
    const int64_t y = Direction::Vertical(view).Target(code, position);
    if (y != view->v.origin) ScrollTo(view, view->h.origin, y);
}

// Suspensions nest, and an unmatched end leaves the count at 0.
void UIViewBeginSuspend(UIView* view) { view->suspendCount++; }
void UIViewEndSuspend(UIView* view) { view->suspendCount = std::max(view->suspendCount - 1, 0); }

// The amounts are clamped to the area as it is now, so set the scroll area first: with an empty
// area, pages and lines all become 1. The bars count in lines, so they need a new range
// afterwards.
void UIViewSetScrollAmounts(UIView* view, int32_t hPage, int32_t vPage, int32_t hLine, int32_t vLine) {
    Direction::Horizontal(view).SetAmounts(hPage, hLine);
    Direction::Vertical(view).SetAmounts(vPage, vLine);
    UIViewUpdateScrollBars(view);
}

void UIViewGetScrollAmounts(const UIView* view, int32_t* hPage, int32_t* vPage, int32_t* hLine,
                            int32_t* vLine) {
    if (hPage) *hPage = view->h.page;
    if (vPage) *vPage = view->v.page;
    if (hLine) *hLine = view->h.line;
    if (vLine) *vLine = view->v.line;
}

void UIViewSetAutoScroll(UIView* view, RTBool on, int32_t margin) {
    view->autoScroll = on;
    if (on) view->autoScrollMargin = margin;
}

// --- Scroll bars ------------------------------------------------------------------

void UIViewSetHScrollBar(UIView* view, UIView* bar) { Attach(view, view->h, bar); }
void UIViewSetVScrollBar(UIView* view, UIView* bar) { Attach(view, view->v, bar); }
UIView* UIViewGetHScrollBar(const UIView* view) { return view->h.bar; }
UIView* UIViewGetVScrollBar(const UIView* view) { return view->v.bar; }

void viewer::ForgetScrollBar(const UIView* bar) {
    if (!bar->isScrollBar) return;
    // Goes through all views, because nothing keeps a bar from being attached to more than one. A
    // pointer left behind would be used at the next update.
    for (UIView* view : AllViews()) {
        if (view->h.bar == bar) view->h.bar = nullptr;
        if (view->v.bar == bar) view->v.bar = nullptr;
    }
}

void UIViewUpdateScrollBars(UIView* view) {
    // Changing a bar can lead back to this function. The flag makes such a nested call return at
    // once.
    if (view->updatingScrollBars || view->destroyed) return;
    Hold hold(view);
    ScopedValue updating(view->updatingScrollBars, true);
    Direction horizontal = Direction::Horizontal(view), vertical = Direction::Vertical(view);
    // If the view or its area is empty in one direction, neither bar is enabled.
    const bool usable = horizontal.HasExtent() && vertical.HasExtent();
    horizontal.UpdateEnabled(usable);
    vertical.UpdateEnabled(usable);
    vertical.UpdateRange();
    horizontal.UpdateRange();
    UIViewUpdateScrollPositions(view);
}

// Uses the shift and the maximum from the last UpdateRange, so a changed area, line or view size
// needs UIViewUpdateScrollBars instead.
void UIViewUpdateScrollPositions(UIView* view) {
    if (view->destroyed) return;
    Hold hold(view);
    Direction::Vertical(view).UpdatePosition();
    Direction::Horizontal(view).UpdatePosition();
}
