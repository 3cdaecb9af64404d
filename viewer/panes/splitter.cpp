// The splitter: laying out two panes beside a divider, and dragging the divider.
#include "viewer/panes/splitter.h"

#include "viewer/app/app.h"
#include "viewer/base/system.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/toolbar.h"
#include "viewer/view/axis.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view_internal.h"

#include <algorithm>

using namespace viewer;

namespace {

// The position of the divider is that of its second row or column of pixels. The first one is a side of the
// divider's frame. If the first pane is collapsed, the position is 0, so this side of the frame is outside
// the view.
constexpr int32_t kThickness = 7, kAfterPosition = kThickness - 1;
constexpr int32_t kCursorSplitSideways = 33, kCursorSplitStacked = 35;

// The class data of a splitter view, allocated by Create and freed by Destroy. The pane pointers
// do not own the panes, and ChildRemoved clears them.
struct Splitter {
    UIDoc* doc = nullptr;
    Axis axis{.horizontal = true}; // horizontal if the panes are side by side
    UIView *firstPane = nullptr, *secondPane = nullptr;
    // Kept as it was set, in pixels or as one of the two collapsed values. ClampedPosition fits it
    // to the view at each use, so a divider pushed aside by a small window returns when the window
    // grows.
    int32_t position = kSplitterFirstCollapsed;
    int32_t minPane = 0;
    bool singlePane = false;
    // Worked out by DoSize for DoDraw and DoClick. It is empty in single-pane mode.
    UIRect32 divider{};
};

// In a view 300 pixels long, `last` is 294. With a minimum of 50, a stored 30 gives 0, a stored
// 200 stays, and a stored 250 gives 294, because it is above 294 - 50.
int32_t ClampedPosition(const UIView* view, const Splitter& splitter) {
    const int32_t last = splitter.axis.Length(ClientRect(view)) - kAfterPosition;
    if (splitter.position == kSplitterSecondCollapsed) return last;
    if (splitter.position == kSplitterFirstCollapsed || splitter.position < splitter.minPane) return 0;
    return splitter.position > last - splitter.minPane ? last : splitter.position;
}

// The document points back to its splitter, so the old document's pointer is cleared before the
// new one is set. A null `doc` only detaches.
void Attach(UIView* view, Splitter& splitter, UIDoc* doc) {
    if (splitter.doc) UIDocSetSplitterView(splitter.doc, nullptr);
    splitter.doc = doc;
    if (doc) UIDocSetSplitterView(doc, view);
}

RTWord Create(UIView* view, RTWord doc) {
    auto splitter = std::make_unique<Splitter>();
    Attach(view, *splitter, FromWord<UIDoc*>(doc));
    return ToWord(splitter.release());
}

void Destroy(UIView* view) {
    const std::unique_ptr<Splitter> splitter(ClassData<Splitter>(view));
    Attach(view, *splitter, nullptr);
}

void ChildRemoved(UIView* view, UIView* child) {
    Splitter& splitter = *ClassData<Splitter>(view);
    if (splitter.firstPane == child) splitter.firstPane = nullptr;
    if (splitter.secondPane == child) splitter.secondPane = nullptr;
}

void DoSize(UIView* view, int32_t, int32_t) {
    Splitter* splitter = ClassData<Splitter>(view);
    if (!splitter) return;
    const UIRect32 client = ClientRect(view);
    UIRect32 first{}, second = client;
    splitter->divider = {};
    if (!splitter->singlePane) {
        const Axis axis = splitter->axis;
        // At position 100 in a view of 300, `end` is 106: the first pane gets 0 to 99, the divider
        // 99 to 106 and the second pane 106 to 300.
        const int32_t end = ClampedPosition(view, *splitter) + kAfterPosition;
        splitter->divider = axis.Piece(client, end - kThickness, end);
        // At position 0 the divider begins at -1. The limits here and in the next line make a pane
        // empty where its length would otherwise be negative.
        first = axis.Piece(client, 0, std::max(end - kThickness, 0));
        second = axis.Piece(client, end, std::max(axis.End(client), end));
        UIViewInvalidateAll(view);
    }
    if (splitter->secondPane) UIViewSetParentRect(splitter->secondPane, &second);
    if (splitter->firstPane) UIViewSetParentRect(splitter->firstPane, &first);
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    Splitter& splitter = *ClassData<Splitter>(view);
    switch (tag) {
    case kSplitterFirstPane: splitter.firstPane = FromWord<UIView*>(value); break;
    case kSplitterSecondPane: splitter.secondPane = FromWord<UIView*>(value); break;
    case kSplitterPosition: splitter.position = int32_t(value); break;
    case kSplitterStacked: splitter.axis.horizontal = !RTBool(value); break;
    case kSplitterSinglePane: splitter.singlePane = value; break;
    // A new minimum does not move the divider by itself. It takes effect at the next layout.
    case kSplitterMinPane: splitter.minPane = int32_t(value); return;
    case kSplitterDocument: return Attach(view, splitter, FromWord<UIDoc*>(value));
    default: return;
    }
    UIViewResize(view);
    UIViewInvalidateAll(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const Splitter* splitter = ClassData<Splitter>(view);
    // Without class data the switch runs on 0, so no tag of this class may be 0, or its case would
    // read through the null pointer.
    switch (splitter ? tag : 0) {
    case kSplitterFirstPane: return ToWord(splitter->firstPane);
    case kSplitterSecondPane: return ToWord(splitter->secondPane);
    case kSplitterPosition: return splitter->position;
    case kSplitterClampedPosition: return ClampedPosition(view, *splitter);
    case kSplitterStacked: return !splitter->axis.horizontal;
    case kSplitterSinglePane: return splitter->singlePane;
    default: return 0;
    }
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    const Splitter* splitter = ClassData<Splitter>(view);
    ViewCanvas canvas(view);
    if (!splitter || !canvas || IsEmpty(splitter->divider)) return true;
    UICanvasSetMode(canvas, kCanvasPaint);
    FillRect(canvas, splitter->divider, kColorFace);
    FrameRect(canvas, splitter->divider, kColorFrame);
    DrawBevel(canvas, Inset(splitter->divider, 1, 1, 2, 2), kColorHighlight, kColorShadow);
    return true;
}

RTBool DoClick(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    if (PointInUIRect32(x, y, &ClassData<Splitter>(view)->divider)) UISplitterViewTrackDrag(view, x, y);
    return true;
}

RTBool DoAdjustCursor(UIView* view, int32_t, int32_t) {
    UISysSetCursorID(ClassData<Splitter>(view)->axis.horizontal ? kCursorSplitSideways : kCursorSplitStacked,
                     true);
    return true;
}

// Shows a dotted bar that follows the mouse until it is released. Returns the position of the bar.
int32_t DragBar(UIView* view, Axis axis, int32_t position, int32_t grab, int32_t last) {
    ViewCanvas canvas(view, ViewCanvas::kOverChildren);
    if (!canvas) return position;
    // Inverting the same bar twice restores what was beneath it, so the old bar must be inverted
    // again before `position` changes.
    auto invertBar = [&] {
        const UIRect32 bar = axis.Piece(ClientRect(view), position, position + kThickness);
        UICanvasFillRect(canvas, &bar);
    };
    UICanvasSetMode(canvas, kCanvasInvertDotted);
    SetGray(canvas, 0);
    invertBar();
    for (bool down = true; down;) {
        // The button is read before the mouse position, so the pass that notices the release still
        // takes the final position.
        down = UISysMouseIsStillDown();
        int32_t x, y;
        UIViewGetMousePosition(view, &x, &y);
        // `grab` keeps the bar at a constant distance from the mouse. If the divider is at 100 and
        // is pressed at 103, `grab` is -3, and moving to 150 puts the bar at 147.
        const int32_t wanted = std::clamp(axis.Of(x, y) + grab, 0, last);
        if (wanted == position) continue;
        invertBar();
        position = wanted;
        invertBar();
    }
    invertBar();
    return position;
}

} // namespace

// The address of this table also identifies the class, as in UISplitterViewTrackDrag.
const UIViewHandler viewer::splitterClass = {
    .name = "UISplitterView",
    .CreateHandlerData = Create,
    .DestroyHandlerData = Destroy,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = DoClick,
    .DoAdjustCursor = DoAdjustCursor,
    .DoSize = DoSize,
    .ChildRemoved = ChildRemoved,
};

void UISplitterViewTrackDrag(UIView* view, int32_t x, int32_t y) {
    // The class data is read as a Splitter below, so a view of another class has to be turned
    // away.
    if (!view || view->viewClass != &splitterClass) return;
    Hold hold(view);
    // This is a copy, so the drag keeps the values from its start even if the class data changes
    // meanwhile.
    const Splitter splitter = *ClassData<Splitter>(view);
    const int32_t start = ClampedPosition(view, splitter);
    // The bar begins at its position, not one pixel before it, so its last position is 293 in a
    // view of 300, where ClampedPosition has 294. The limit of 0 keeps the range valid for
    // std::clamp in a tiny view.
    const int32_t last = std::max(splitter.axis.Length(ClientRect(view)) - kThickness, 0);
    int32_t position = DragBar(view, splitter.axis, start, start - splitter.axis.Of(x, y), last);
    // With a minimum of 50 in a view of 300, a release at 30 collapses the first pane and one at
    // 250 the second, as 250 is above 243. If the second pane is already collapsed, a click
    // without movement gives 293 and leaves it so.
    if (position <= 0 || position < splitter.minPane)
        position = kSplitterFirstCollapsed;
    else if (position >= last || position > last - splitter.minPane)
        position = kSplitterSecondCollapsed;
    // Setting the value, rather than the field, also lays out the panes again.
    UIViewSetValue(view, kSplitterPosition, position);
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
}
