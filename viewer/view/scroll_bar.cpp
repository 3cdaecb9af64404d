// The viewer's own scroll bar: two arrow buttons, a track and a square thumb.
//
// The bar reports what the user does to its owner, which scrolls the content. The content's view then sets
// the new position of the bar.
#include "viewer/view/scroll_view.h"

#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/view/axis.h"
#include "viewer/view/button.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view_internal.h"

#include <algorithm>

using namespace viewer;

namespace {

// Holds the state of one scroll bar. `track` is the area between the arrow buttons and stays empty
// until DoSize sets it; the thumb is computed from it each time and not stored.
struct Bar {
    Axis axis;
    UIScrollProc procedure = nullptr;
    RTWord clientData = 0;
    int16_t minimum = 0, maximum = 100, position = 0;
    bool enabled = true;
    UIView *backButton = nullptr, *forwardButton = nullptr;
    UIRect32 track{};

    int32_t ThumbSize() const { return axis.Across().Length(track); }
    // The lower limit matters when the track is shorter than the thumb, which then starts at the
    // start of the track.
    int32_t LastThumbStart() const { return std::max(axis.End(track) - ThumbSize(), axis.Start(track)); }
    UIRect32 ThumbAt(int32_t start) const { return axis.Piece(track, start, start + ThumbSize()); }

    // Divides the thumb's travel by the number of positions, both ends included. With a travel of
    // 202 pixels and a range of 0 to 100, a unit is 2 pixels. The lower limit of 1 prevents a
    // division by zero when the maximum is below the minimum.
    Fixed PixelsPerUnit() const {
        return FixedDivInt32(LastThumbStart() - axis.Start(track), std::max(maximum - minimum + 1, 1));
    }

    UIRect32 Thumb() const {
        // The multiplication below would stop short of the end: in a travel of 202 pixels,
        // position 100 would be at 200.
        if (position >= maximum) return ThumbAt(LastThumbStart());
        return ThumbAt(axis.Start(track) + FixedMul(std::max(position - minimum, 0), PixelsPerUnit()));
    }

    // The reverse of Thumb(): at 2 pixels per unit, 100 pixels into the track give position 50.
    // The last pixels of the travel would give 101, so the result is limited to the maximum, and
    // this before it is narrowed to 16 bits. `thumbStart` must not lie before the track.
    int16_t PositionAt(int32_t thumbStart) const {
        const int64_t units = FixedDiv(thumbStart - axis.Start(track), std::max(PixelsPerUnit(), 1));
        return int16_t(std::min<int64_t>(minimum + units, maximum));
    }

    // Returns the part of the track before the thumb if `code` is kScrollPageBack, and otherwise the part
    // behind it.
    UIRect32 PageArea(UIScrollEvent code) const {
        return code == kScrollPageBack ? axis.Piece(track, axis.Start(track), axis.Start(Thumb()))
                                       : axis.Piece(track, axis.End(Thumb()), axis.End(track));
    }
};

// Calls the procedure of the scroll bar's owner. Returns false if the procedure has destroyed the scroll bar.
bool Report(UIView* view, UIScrollEvent code, int16_t position) {
    // Keeps the view readable for the check of `destroyed` below. After a false result, callers
    // must not touch the Bar either.
    Hold hold(view);
    const Bar& bar = *ClassData<Bar>(view);
    if (bar.procedure) bar.procedure(view, bar.clientData, code, position);
    return !view->destroyed;
}

// The scroll bar arrives as the second argument, from kButtonRepeatData. The position is not
// changed here; the owner's scrolling does that, and the next repeat reads the new one.
void RepeatBack(UIView*, RTWord view) {
    const Bar& bar = *ClassData<Bar>(FromWord<UIView*>(view));
    if (bar.position > bar.minimum) Report(FromWord<UIView*>(view), kScrollLineBack, bar.position);
}

void RepeatForward(UIView*, RTWord view) {
    const Bar& bar = *ClassData<Bar>(FromWord<UIView*>(view));
    if (bar.position < bar.maximum) Report(FromWord<UIView*>(view), kScrollLineForward, bar.position);
}

UIView* MakeArrow(UIView* view, int32_t icon, UIButtonProc repeat) {
    UIView* button = UIViewCreate(buttonClass.name, 0, nullptr, view);
    if (!button) Raise(kErrorOutOfMemory);
    UIViewSetValue(button, kButtonIcon, UISysGetStandardIcon(icon));
    UIViewSetValue(button, kButtonRepeatProc, ToWord(repeat));
    UIViewSetValue(button, kButtonRepeatData, ToWord(view));
    return button;
}

RTWord Create(UIView* view, RTWord vertical) {
    Bar bar{.axis = {!vertical}};
    bar.backButton = MakeArrow(view, vertical ? kIconArrowUp : kIconArrowLeft, RepeatBack);
    bar.forwardButton = MakeArrow(view, vertical ? kIconArrowDown : kIconArrowRight, RepeatForward);
    // Copied to the heap last, so an error raised by MakeArrow leaves no Bar behind.
    return ToWord(new Bar(bar));
}

// Invalidates the whole track, which covers both the old and the new place of the thumb, and
// updates at once so that the thumb also moves during the mouse loops.
void ShowThumb(UIView* view, const Bar& bar) {
    UIViewInvalidateRect(view, &bar.track);
    UIViewUpdate(view);
}

void DoSize(UIView* view, int32_t, int32_t) {
    Bar* bar = ClassData<Bar>(view);
    if (!bar) return;
    const UIRect32 client = ClientRect(view);
    // The buttons are squares. A bar 16 wide and 200 long gets buttons at 0 to 16 and 184 to 200,
    // and a track from 16 to 184.
    const int32_t length = bar->axis.Length(client), thickness = bar->axis.Across().Length(client);
    const UIRect32 back = bar->axis.Piece(client, 0, thickness);
    const UIRect32 forward = bar->axis.Piece(client, length - thickness, length);
    bar->track = bar->axis.Piece(client, thickness, length - thickness);
    UIViewSetParentRect(bar->backButton, &back);
    UIViewSetParentRect(bar->forwardButton, &forward);
    ShowThumb(view, *bar);
}

void Enable(UIView* view, Bar& bar, bool enabled) {
    // Setting the same state again must not cause a redraw.
    if (std::exchange(bar.enabled, enabled) == enabled) return;
    UIViewSetValue(bar.backButton, kButtonEnabled, enabled);
    UIViewSetValue(bar.forwardButton, kButtonEnabled, enabled);
    UIViewInvalidateAll(view);
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    Bar& bar = *ClassData<Bar>(view);
    // Remembered so that the bar is redrawn only if the change moves the thumb. Values are stored
    // without limits; Thumb() copes with positions outside the range.
    const UIRect32 thumb = bar.Thumb();
    switch (tag) {
    case kScrollBarMinimum: bar.minimum = int16_t(value); break;
    case kScrollBarMaximum: bar.maximum = int16_t(value); break;
    case kScrollBarPosition: bar.position = int16_t(value); break;
    case kScrollBarProc: bar.procedure = FromWord<UIScrollProc>(value); break;
    case kScrollBarData: bar.clientData = value; break;
    case kScrollBarEnabled: Enable(view, bar, RTBool(value)); break;
    }
    if (bar.Thumb() != thumb) ShowThumb(view, bar);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const Bar& bar = *ClassData<Bar>(view);
    switch (tag) {
    case kScrollBarMinimum: return bar.minimum;
    case kScrollBarMaximum: return bar.maximum;
    case kScrollBarPosition: return bar.position;
    case kScrollBarProc: return ToWord(bar.procedure);
    case kScrollBarData: return bar.clientData;
    case kScrollBarEnabled: return bar.enabled;
    default: return 0;
    }
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    const Bar* bar = ClassData<Bar>(view);
    ViewCanvas canvas(view);
    if (!bar || !canvas) return true;
    UICanvasSetMode(canvas, kCanvasPaint);
    FrameRect(canvas, ClientRect(view), kColorFrame);
    FillRect(canvas, Inset(ClientRect(view), 1), kColorTrack);
    if (!bar->enabled) return true;
    const UIRect32 thumb = bar->Thumb();
    FrameRect(canvas, thumb, kColorFrame);
    FillRect(canvas, Inset(thumb, 1), kColorFace);
    DrawBevel(canvas, Inset(thumb, 1, 1, 2, 2), kColorHighlight, kColorShadow);
    return true;
}

// Inverting the same pixels twice restores them, so the same call draws and removes the outline.
// Calls must therefore come in pairs with nothing drawn over it in between.
void InvertOutline(UIView* view, const UIRect32& rect) {
    ViewCanvas canvas(view);
    if (!canvas) return;
    UICanvasSetMode(canvas, kCanvasInvert);
    SetGray(canvas, 0);
    UICanvasFrameRect(canvas, &rect);
    UICanvasSetMode(canvas, kCanvasPaint);
}

// Lets the user drag an outline of the thumb. Reports each new position with kScrollTracking, and the final
// one with kScrollToPosition. The outline is drawn by inverting pixels, and removed before each report,
// because the owner may redraw the bar.
void DragThumb(UIView* view, const Bar& bar, int32_t grabbedAt) {
    UIRect32 outline = bar.Thumb();
    // Keeps the grabbed point under the mouse: a thumb at 100 grabbed at 106 starts at 144 when
    // the mouse is at 150.
    const int32_t grab = grabbedAt - bar.axis.Start(outline);
    // Computed from pixels, as in the loop, so that rounding alone is not taken for a movement.
    int16_t position = bar.PositionAt(bar.axis.Start(outline));
    if (!Report(view, kScrollTracking, position)) return;
    InvertOutline(view, outline);
    while (UISysMouseIsStillDown()) {
        int32_t x, y;
        UIViewGetMousePosition(view, &x, &y);
        const int32_t start =
            std::clamp(bar.axis.Of(x, y) - grab, bar.axis.Start(bar.track), bar.LastThumbStart());
        if (bar.PositionAt(start) == position) continue;
        InvertOutline(view, outline);
        outline = bar.ThumbAt(start);
        position = bar.PositionAt(start);
        // The outline is already gone here, and `bar` may no longer exist.
        if (!Report(view, kScrollTracking, position)) return;
        InvertOutline(view, outline);
    }
    InvertOutline(view, outline);
    Report(view, kScrollToPosition, position);
}

// Scrolls page by page while the mouse button is held. Pauses while the mouse is not in the part of the track
// for `code`, so that the thumb stops at the mouse.
void RepeatPages(UIView* view, const Bar& bar, UIScrollEvent code) {
    // The test comes last, so even a very short click scrolls one page. `continue` jumps to that
    // test and cannot skip it.
    do {
        int32_t x, y;
        UIViewGetMousePosition(view, &x, &y);
        // Computed anew in each round, because the owner's scrolling moves the thumb through the
        // same Bar.
        const UIRect32 area = bar.PageArea(code);
        if (!PointInUIRect32(x, y, &area)) continue;
        if (ViewCanvas canvas{view}) FillRect(canvas, Inset(area, 1, 0, 1, 0), kColorShadow);
        if (!Report(view, code, bar.position)) return;
        // Also erases the highlight drawn above, even if the thumb has not moved.
        ShowThumb(view, bar);
    } while (UISysMouseIsStillDown());
}

RTBool DoClick(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    const Bar& bar = *ClassData<Bar>(view);
    if (!bar.enabled || !PointInUIRect32(x, y, &bar.track)) return true;
    const int32_t at = bar.axis.Of(x, y);
    // With a thumb from 100 to 116, a click at 99 pages back, 100 to 115 drag, and 116 pages
    // forward.
    if (at < bar.axis.Start(bar.Thumb()))
        RepeatPages(view, bar, kScrollPageBack);
    else if (at >= bar.axis.End(bar.Thumb()))
        RepeatPages(view, bar, kScrollPageForward);
    else
        DragThumb(view, bar, at);
    return true;
}

} // namespace

const UIViewHandler viewer::scrollBarClass = {
    .name = "UIScrollBar",
    .CreateHandlerData = Create,
    .DestroyHandlerData = DeleteClassData<Bar>,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = DoClick,
    .DoSize = DoSize,
};
