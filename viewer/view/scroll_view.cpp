// The layout of a scroll view:
//
//     +------------------------------+---+
//     |                              | r |   r: the views of the right column
//     |           content            +---+
//     |                              | V |   V, H: the scroll bars
//     +---+---+----------------------+---+
//     | b | b |          H           | c |   b: the views of the bottom row, c: the corner view
//     +---+---+----------------------+---+
#include "viewer/view/scroll_view.h"

#include "support/atom.h"
#include "viewer/base/system.h"
#include "viewer/view/appearance.h"
#include "viewer/view/axis.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view_internal.h"

#include <algorithm>
#include <optional>

using namespace viewer;

namespace {

constexpr size_t kMostExtraViews = 10;
constexpr int32_t kShortestBar = 50; // in pixels; the extra views leave a scroll bar this length

// A scroll bar, and the extra views that are placed before it in the same row or column.
struct Strip {
    struct Extra {
        UIView* view;
        bool wasVisible = true; // whether it was visible before the status view replaced it
    };
    UIView* bar = nullptr;
    bool shown = true;
    std::vector<Extra> extras;

    void Add(UIView* view) {
        if (view && extras.size() < kMostExtraViews) extras.push_back({view});
    }
    bool Remove(const UIView* view) {
        return std::erase_if(extras, [&](const Extra& extra) { return extra.view == view; }) != 0;
    }
};

struct ScrollView {
    Strip bottom, right;
    UIView *content = nullptr, *corner = nullptr, *status = nullptr;
    int32_t thickness = 0;
    bool statusMode = false;
    bool statusFillsRow = false; // the status view has replaced visible views of the bottom row
    bool barsHidden = false;
};

void Place(UIView* view, const UIRect32& rect) {
    if (view) UIViewSetParentRect(view, &rect);
}

// Places the extra views of `strip` one after the other. The first view that does not fit, and all views
// after it, get the length 0. Returns the rest of `area`, for the scroll bar.
UIRect32 PlaceExtras(const Strip& strip, Axis axis, const UIRect32& area, bool hidden) {
    int32_t start = axis.Start(area);
    int32_t limit = hidden ? start : axis.End(area) - kShortestBar;
    for (const Strip::Extra& extra : strip.extras) {
        if (!UIViewIsVisible(extra.view)) continue;
        int32_t width, height;
        UIViewGetDesiredSize(extra.view, &width, &height);
        if (start + axis.Of(width, height) > limit) limit = start;
        const int32_t end = std::min(start + axis.Of(width, height), limit);
        Place(extra.view, axis.Piece(area, start, end));
        start = end;
    }
    return axis.Piece(area, start, axis.End(area));
}

UIRect32 CornerRect(UIView* view, const UIRect32& square) {
    UIRect32 rect = square;
    if (ViewCanvas canvas{view}) UIAppearServItemLoc(atom::DragButton, canvas, &rect);
    return rect;
}

void DoSize(UIView* view, int32_t, int32_t) {
    const ScrollView* self = ClassData<ScrollView>(view);
    if (!self) return;
    const int32_t thickness = self->thickness;
    auto reserved = [&](const Strip& strip) { return strip.shown && !self->barsHidden ? thickness : 0; };
    const UIRect32 inner = Inset(ClientRect(view), 0, 0, reserved(self->right), reserved(self->bottom));
    const UIRect32 column = {inner.right, inner.top, inner.right + thickness, inner.bottom};
    const UIRect32 row = {inner.left, inner.bottom, inner.right, inner.bottom + thickness};

    Place(self->right.bar, PlaceExtras(self->right, {.horizontal = false}, column, self->barsHidden));
    UIRect32 hBar = PlaceExtras(self->bottom, {.horizontal = true}, row, self->barsHidden);
    if (self->statusFillsRow && self->status) {
        const UIRect32 before = self->status->parentRect;
        Place(self->status, {before.left, row.top, before.right, row.bottom});
        hBar.left = std::max(hBar.left, before.right);
    }
    if (UIViewIsVisible(self->corner)) {
        const UIRect32 corner = CornerRect(view, {column.left, row.top, column.right, row.bottom});
        hBar.right = corner.left;
        Place(self->corner, corner);
    }
    Place(self->bottom.bar, hBar);
    Place(self->content, inner);
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    if (ViewCanvas canvas{view}) {
        UICanvasSetMode(canvas, kCanvasPaint);
        FillRect(canvas, ClientRect(view), kColorFace);
    }
    ScrollView* self = ClassData<ScrollView>(view);
    const int32_t thickness = UISysGetMetric(kMetricScrollBar);
    if (self && std::exchange(self->thickness, thickness) != thickness) UIViewResize(view);
    return true;
}

template <void (*DoScroll)(UIView*, int16_t, int16_t)>
void ScrollContent(UIView*, RTWord view, int16_t code, int16_t position) {
    const ScrollView* self = ClassData<ScrollView>(FromWord<UIView*>(view));
    if (!self || !self->content) return;
    UIView* content = self->content;
    Hold hold(content);
    DoScroll(content, code, position);
    UIViewUpdate(content);
}

UIView* MakeBar(UIView* view, bool vertical, UIScrollProc procedure) {
    UIView* bar = UIViewCreate(scrollBarClass.name, vertical, nullptr, view);
    UIViewSetValue(bar, kScrollBarProc, ToWord(procedure));
    UIViewSetValue(bar, kScrollBarData, ToWord(view));
    return bar;
}

RTWord Create(UIView* view, RTWord) {
    auto self = std::make_unique<ScrollView>();
    self->right.bar = MakeBar(view, true, ScrollContent<UIViewDoVScroll>);
    self->bottom.bar = MakeBar(view, false, ScrollContent<UIViewDoHScroll>);
    self->thickness = UISysGetMetric(kMetricScrollBar);
    return ToWord(self.release());
}

// Destroys the class data of a scroll view. Also destroys the content if that is not a child of the scroll
// view. A child has already been destroyed, and ChildRemoved has cleared the pointer to it.
void Destroy(UIView* view) {
    const std::unique_ptr<ScrollView> self(ClassData<ScrollView>(view));
    UIViewDestroy(self->content);
}

void SetContent(ScrollView& self, UIView* content) {
    self.content = content;
    if (!content) return;
    UIViewSetVScrollBar(content, self.right.bar);
    UIViewSetHScrollBar(content, self.bottom.bar);
}

// Returns the smallest rectangle around all visible extra views of the bottom row, or nothing if there are
// none.
std::optional<UIRect32> RowExtent(const Strip& row) {
    std::optional<UIRect32> extent;
    for (const Strip::Extra& extra : row.extras) {
        if (!UIViewIsVisible(extra.view)) continue;
        const UIRect32 soFar = extent.value_or(extra.view->parentRect);
        UIRect32Union(&soFar, &extra.view->parentRect, &extent.emplace());
    }
    return extent;
}

void SetStatusMode(ScrollView& self, bool on) {
    if (!self.status || std::exchange(self.statusMode, on) == on) return;
    const std::optional<UIRect32> extent = RowExtent(self.bottom);
    self.statusFillsRow = on && extent;
    if (self.statusFillsRow) Place(self.status, *extent);
    UIViewShow(self.status, on);
    for (Strip::Extra& extra : self.bottom.extras) {
        if (on) extra.wasVisible = UIViewIsVisible(extra.view);
        UIViewShow(extra.view, !on && extra.wasVisible);
    }
}

// Stores the value of a tag, and returns whether the scroll view must be arranged again.
bool Store(ScrollView& self, int32_t tag, RTWord value) {
    UIView* const other = FromWord<UIView*>(value);
    switch (tag) {
    case kScrollViewContent: SetContent(self, other); return true;
    case kScrollViewShowHBar: self.bottom.shown = RTBool(value); return true;
    case kScrollViewShowVBar: self.right.shown = RTBool(value); return true;
    case kScrollViewAddToBottom: self.bottom.Add(other); return true;
    case kScrollViewAddToRight: self.right.Add(other); return true;
    case kScrollViewRemoveFromBottom: return self.bottom.Remove(other);
    case kScrollViewRemoveFromRight: return self.right.Remove(other);
    case kScrollViewCorner: self.corner = other; return true;
    case kScrollViewClearCorner: self.corner = nullptr; return true;
    case kScrollViewStatusView:
        self.status = other;
        if (other) UIViewShow(other, self.statusMode);
        return true;
    case kScrollViewStatusMode: SetStatusMode(self, RTBool(value)); return true;
    case kScrollViewBarsHidden: self.barsHidden = value; return true;
    default: return false;
    }
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    if (Store(*ClassData<ScrollView>(view), tag, value)) UIViewResize(view);
    if (tag == kScrollViewBarsHidden) UIViewInvalidateAll(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const ScrollView& self = *ClassData<ScrollView>(view);
    return ToWord(tag == kScrollViewHBar   ? self.bottom.bar
                  : tag == kScrollViewVBar ? self.right.bar
                                           : nullptr);
}

void ChildRemoved(UIView* view, UIView* child) {
    ScrollView* self = ClassData<ScrollView>(view);
    if (!self) return;
    const bool tookRoom = self->bottom.Remove(child) || self->right.Remove(child) || child == self->corner;
    for (UIView** place :
         {&self->content, &self->corner, &self->status, &self->bottom.bar, &self->right.bar}) {
        if (*place == child) *place = nullptr;
    }
    if (tookRoom) UIViewResize(view);
}

} // namespace

const UIViewHandler viewer::scrollViewClass = {
    .name = "UIScrollView",
    .CreateHandlerData = Create,
    .DestroyHandlerData = Destroy,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = [](UIView*, int32_t, int32_t, int32_t, int32_t) -> RTBool { return true; },
    .DoSize = DoSize,
    .ChildRemoved = ChildRemoved,
};
