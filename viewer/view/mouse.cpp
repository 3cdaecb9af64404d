// Mouse input for views: passes events to the view classes, follows drags, and converts points between views
// and the screen.
#include "viewer/view/view_internal.h"

#include "viewer/base/app_server.h"
#include "viewer/base/cause.h"
#include "viewer/base/idle.h"
#include "viewer/base/system.h"

#include <optional>

using namespace viewer;

namespace {

// This pointer does not hold the view, so ForgetViewUnderMouse must clear it before the view goes
// away.
UIView* viewUnderMouse; // the view that last adjusted the mouse cursor
// In pixels of the view, without the scroll origin. The origin is added at each use, so a repeated
// adjustment after scrolling refers to the content now under the mouse.
Point16 lastCursorPoint;
bool adjustingCursor;

using ClickSlot = decltype(&UIViewHandler::DoClick);

// Serves both mouse buttons. Without a handler, or while files are busy, it returns false and the
// handler does not run. The handler gets content coordinates: x = 10 in a view scrolled to 300
// arrives as 310.
RTBool Click(UIView* view, ClickSlot slot, int16_t x, int16_t y, int32_t clicks, int32_t modifiers) {
    if (!HasSlot(view->viewClass, slot) || UIAppCheckFilesBusy(true)) return false;
    Hold hold(view);
    Busy busy;
    const ByUser cause;
    return CallClass(view, slot, x + view->h.origin, y + view->v.origin, clicks, modifiers);
}

// The server function reads and overwrites the same two values. For a query such as
// GetMousePosition, the initial point is just a zero default.
Point16 Convert(UIView* view, decltype(&UIViewServer::PointToScreen) slot, Point16 point = {}) {
    CallServer(view, slot, &point.h, &point.v);
    return point;
}

// A view that shows the whole content along this axis does not scroll. Otherwise, with a length of
// 100 and a margin of 10, the mouse at 95 gives one line forwards, at 5 one line back, and at 50
// nothing.
int32_t AutoScrollStep(const ScrollAxis& axis, int32_t length, int32_t margin, int32_t mouse) {
    if (length >= axis.end - axis.start) return 0;
    return mouse > length - margin ? axis.line : mouse < margin ? -axis.line : 0;
}

// Scrolls the view by a line if the mouse is near one of the edges of the view. Returns whether the view has
// scrolled.
bool AutoScroll(UIView* view, Point16 mouse) {
    const int32_t dx = AutoScrollStep(view->h, Width(view->parentRect), view->autoScrollMargin, mouse.h);
    const int32_t dy = AutoScrollStep(view->v, Height(view->parentRect), view->autoScrollMargin, mouse.v);
    if (!dx && !dy) return false;
    const UIRect32 before = Aperture(view);
    UIViewScroll(view, dx, dy);
    UIViewUpdate(view);
    // A nonzero step does not prove movement, so the visible area is compared with the one before.
    return Aperture(view) != before;
}

// Returns screen coordinates in both cases. With automatic scrolling, UIViewGetMousePosition is
// called for its side effect of scrolling. Its result includes the new origin, which
// UIViewPointToScreen subtracts again.
void ReadDragPosition(UIView* start, bool allowAutoScroll, int32_t* x, int32_t* y) {
    if (!start->autoScroll || !allowAutoScroll) return UIViewGetMouseScreenPosition(start, x, y);
    UIViewGetMousePosition(start, x, y);
    UIViewPointToScreen(start, x, y);
}

// The view that is under the mouse during a drag, or null if there is none, or if it has been destroyed.
class DragTarget {
public:
    // The hold keeps the view's record readable, so that Get can still test `destroyed` after a
    // callback has destroyed the view.
    void Set(UIView* view) {
        if (view == view_) return;
        hold_.reset();
        view_ = view;
        if (view) hold_.emplace(view);
    }
    UIView* Get() const { return view_ && !view_->destroyed ? view_ : nullptr; }

private:
    UIView* view_ = nullptr;
    std::optional<Hold<UIView>> hold_;
};

} // namespace

// --- Events -----------------------------------------------------------------------

RTBool UIViewDoClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers) {
    return Click(view, &UIViewHandler::DoClick, x, y, clicks, modifiers);
}

RTBool UIViewDoRightClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers) {
    return Click(view, &UIViewHandler::DoRightClick, x, y, clicks, modifiers);
}

void UIViewDoDrop(UIView* view, RTWord dropData, int32_t x, int32_t y) {
    if (!HasSlot(view->viewClass, &UIViewHandler::DoDrop) || UIAppCheckFilesBusy(true)) return;
    Hold hold(view);
    Busy busy;
    // An error from the handler is caught here and then raised again for the caller.
    const RTErrorCode error =
        RTTry([&] { view->viewClass->DoDrop(view, dropData, x + view->h.origin, y + view->v.origin); });
    if (error) Raise(error);
}

void UIViewEnableDragAndDrop(UIView* view, RTBool enable) {
    // The server hears only of real changes. Both sides are reduced to true or false first, so
    // enabling with 1 and then with 2 counts as no change.
    if (std::exchange(view->dragAndDrop, enable != 0) != (enable != 0))
        CallServer(view, &UIViewServer::EnableDragAndDrop, enable);
}

int32_t UIViewQueryDragAndDrop(UIView* view, RTWord dropData, int32_t index, char* buffer, int32_t size) {
    return CallServer(view, &UIViewServer::QueryDragAndDrop, dropData, index, buffer, size);
}

// --- The cursor -------------------------------------------------------------------

RTBool UIViewDoAdjustCursor(UIView* view, int16_t x, int16_t y) {
    // Setting the cursor can lead back here. The nested call returns false and leaves the
    // remembered view and point alone.
    if (adjustingCursor || view->destroyed) return false;
    ScopedValue adjusting(adjustingCursor, true);
    // Remembered before the handler runs, and also when there is none, so that
    // UIViewAdjustThatCursor can repeat the adjustment without a mouse event.
    viewUnderMouse = view;
    lastCursorPoint = {x, y};
    Hold hold(view);
    Busy busy;
    if (HasSlot(view->viewClass, &UIViewHandler::DoAdjustCursor) && !UIAppCheckFilesBusy(true))
        return CallClass(view, &UIViewHandler::DoAdjustCursor, x + view->h.origin, y + view->v.origin);
    // Reached without a handler and also while files are busy, when the view's own handler must
    // not run.
    Guarded([] { UISysSetCursorID(kCursorArrow, true); });
    return true;
}

RTBool UIViewAdjustThatCursor() {
    return viewUnderMouse && UIViewDoAdjustCursor(viewUnderMouse, lastCursorPoint.h, lastCursorPoint.v);
}

void UIViewDoLeave(UIView* view) {
    // The view is forgotten before its handler runs, so a call of UIViewAdjustThatCursor from
    // within the handler does not reach this view again.
    ForgetViewUnderMouse(view);
    CallClass(view, &UIViewHandler::DoLeave);
}

void UIViewPointerLeft(UIView* view) {
    // A late notice about a view that the mouse has already left for another must not clear the
    // help text of the new one.
    if (view != viewUnderMouse) return;
    UIAppSetHelpText(nullptr);
    UIViewDoLeave(view);
}

void viewer::ForgetViewUnderMouse(const UIView* view) {
    if (viewUnderMouse == view) viewUnderMouse = nullptr;
}

Point16 viewer::LastCursorPoint() { return lastCursorPoint; }

// --- Where the mouse is -----------------------------------------------------------

UIView* UIViewFromMousePosition() {
    return CallSlot(FindViewServer(nullptr), &UIViewServer::ViewFromMousePosition);
}

RTBool UIViewGetMousePosition(UIView* view, int32_t* x, int32_t* y) {
    Hold hold(view);
    const Point16 mouse = Convert(view, &UIViewServer::GetMousePosition);
    // Scrolling comes before the origin is added, so the result is the content point now under the
    // mouse. With the mouse at 95 and the origin moving from 200 to 210, y is 305. Calling this
    // repeatedly keeps the view scrolling while the mouse rests near an edge.
    const bool scrolled = view->autoScroll && AutoScroll(view, mouse);
    *x = mouse.h + view->h.origin;
    *y = mouse.v + view->v.origin;
    return scrolled;
}

void UIViewGetMouseScreenPosition(UIView* view, int32_t* x, int32_t* y) {
    Point16 mouse{};
    // A server without this function is asked for the position in the view, which is then
    // converted to the screen.
    if (HasSlot(view->server, &UIViewServer::GetMouseScreenPosition))
        GuardedSlot(view->server, &UIViewServer::GetMouseScreenPosition, &mouse.h, &mouse.v);
    else
        mouse = Convert(view, &UIViewServer::PointToScreen, Convert(view, &UIViewServer::GetMousePosition));
    *x = mouse.h;
    *y = mouse.v;
}

// Calls `track` with true when the drag reaches a point and with false when it leaves that point,
// with the same coordinates, so that the callback can undo what it showed. Coordinates belong to
// the view passed along, or to the screen if that view is null. Returns the view under the mouse
// at the end, or null.
UIView* UIViewDragAcrossViews(UIView* view, int32_t* x, int32_t* y, RTBool allowAutoScroll,
                              UIViewTrackProc track, RTWord clientData) {
    Hold hold(view);
    DragTarget target;
    target.Set(view);
    track(view, *x, *y, true, clientData);
    while (!view->destroyed && UISysMouseIsStillDown()) {
        int32_t newX, newY;
        ReadDragPosition(view, allowAutoScroll, &newX, &newY);
        // `under` holds the new view while `track` runs for the old one, since that callback could
        // destroy it.
        DragTarget under;
        under.Set(UIViewFromMousePosition());
        if (under.Get()) UIViewScreenToPoint(under.Get(), &newX, &newY);
        // A resting mouse causes no calls, unless automatic scrolling has changed the content
        // point beneath it.
        if (under.Get() == target.Get() && newX == *x && newY == *y) continue;
        track(target.Get(), *x, *y, false, clientData);
        target.Set(under.Get());
        *x = newX;
        *y = newY;
        track(target.Get(), *x, *y, true, clientData);
    }
    // This ends the last point also when the loop stopped because the starting view was destroyed.
    // If that view was the target, `track` gets null.
    track(target.Get(), *x, *y, false, clientData);
    return target.Get();
}

// --- Between views and the screen -------------------------------------------------

void UIViewPointToScreen(UIView* view, int32_t* x, int32_t* y) {
    const Point16 point = Convert(view, &UIViewServer::PointToScreen,
                                  {Narrow(*x - view->h.origin), Narrow(*y - view->v.origin)});
    *x = point.h;
    *y = point.v;
}

void UIViewScreenToPoint(UIView* view, int32_t* x, int32_t* y) {
    const Point16 point = Convert(view, &UIViewServer::ScreenToPoint, {Narrow(*x), Narrow(*y)});
    *x = point.h + view->h.origin;
    *y = point.v + view->v.origin;
}

void UIViewRectToScreen(UIView* view, UIRect32* rect) {
    // Only the view's corner is converted, and the rectangle is moved by the difference. Its size
    // stays exact, and its coordinates need not fit 16 bits. With the corner at 200 on the screen
    // and an origin of 1000, a top of 1010 becomes 210.
    const Point16 corner = Convert(view, &UIViewServer::PointToScreen);
    UIRect32Offset(rect, corner.h - view->h.origin, corner.v - view->v.origin);
}

void UIViewScreenToRect(UIView* view, UIRect32* rect) {
    // The screen's zero point, seen from the view, is minus the view's position: -200 in the same
    // example, so 210 goes back to 210 - 200 + 1000 = 1010.
    const Point16 corner = Convert(view, &UIViewServer::ScreenToPoint);
    UIRect32Offset(rect, corner.h + view->h.origin, corner.v + view->v.origin);
}
