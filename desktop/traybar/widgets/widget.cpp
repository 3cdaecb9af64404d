/*
 * Implements the common behavior of widgets: painting, pressing and clicking, and the search
 * through nested widgets. Invalidate leaves the drawing to a later paint message, while PaintNow
 * draws at once. For a click, ButtonDown captures the mouse, MouseMove keeps the pressed look in
 * step with the pointer, and ButtonUp decides whether Click runs. The functions for vectors go
 * depth first and reach inner widgets through Objects.
 */
#include "desktop/traybar/widgets/widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/base/trace.h"
#include "platform/windows/paint.h"

#include <utility>

namespace traybar {

bool WidgetDragActive = false;

namespace {

void PaintWithChildren(StatusObject* widget, HPS ps, const RECTL& update) {
    // The widget comes first, because its children lie on top of it.
    widget->Paint(ps);
    if (const WidgetVector* children = widget->Objects()) PaintObjects(*children, ps, update);
}

// Closes the gap that the widget with the index `gap` will leave. Each widget behind the gap moves to the
// place of the one before it. But the first tray behind the gap only grows to the left, and everything behind
// that tray stays where it is.
void CloseGap(WidgetVector& widgets, size_t gap) {
    // Always holds the rectangle that was vacated last. If A (0 to 10) leaves, B (10 to 20) gets 0
    // to 10, and C (20 to 30) gets 10 to 20. Each widget thus takes over the width of its
    // predecessor too.
    RECTL place = widgets[gap]->rect;
    for (size_t i = gap + 1; i < widgets.size(); i++) {
        if (widgets[i]->Type() == WidgetType::Dock) {
            // The widget before the tray has already moved, so its new right edge is where the
            // tray must begin.
            widgets[i]->rect.xLeft = i == gap + 1 ? place.xLeft : widgets[i - 1]->rect.xRight;
            return;
        }
        std::swap(place, widgets[i]->rect);
    }
}

} // namespace

void StatusObject::SetBar(StatusBar*) { Invalidate(); }

void StatusObject::ContextMenu(POINTL at) { TheBar->ShowOwnerMenu(at); }

void StatusObject::Drop(DRAGINFO* info, POINTL at) {
    // Accepts only a drag that began in the bar, since the button to move comes from DraggedObject
    // and not from the DRAGINFO.
    if (!WidgetDragActive) return;
    TracePrintf("Widget dropped\n");
    if (DrgQueryDragitemPtr(info, 0)) TheBar->MoveObjectButton(TheBar->DraggedObject(), at);
}

bool StatusObject::Contains(POINTL at) const {
    return at.x >= rect.xLeft && at.x <= rect.xRight && at.y >= rect.yBottom && at.y <= rect.yTop;
}

void StatusObject::Invalidate() const {
    const RECTL pixels = {rect.xLeft, rect.yBottom, rect.xRight + 1, rect.yTop}; // includes the right edge
    if (TheBar) WinInvalidateRect(TheBar->Window(), &pixels, false);
}

void StatusObject::PaintNow() {
    if (!TheBar || !IsVisible()) return;
    const WindowSpace ps(TheBar->Window());
    // Leaves out the column at xLeft. Where two widgets share an edge, that column shows the right
    // side of the left neighbor's frame.
    const RECTL inside = {rect.xLeft + 1, rect.yBottom, rect.xRight + 1, rect.yTop};
    WinFillRect(ps, &inside, kBarColor);
    PaintWithChildren(this, ps, rect);
}

// Pressing swaps the roles of the edges: the light color moves from the left and top to the right
// and bottom, which makes the frame look sunken.
void StatusObject::DrawFrame(HPS ps) const {
    const int32_t left = rect.xLeft + 1, bottom = rect.yBottom, right = rect.xRight, top = rect.yTop - 2;
    const RECTL face = {left, bottom, right, top};
    if (pressed) WinFillRect(ps, &face, kPressedColor);
    DrawLines(ps, pressed ? kLightEdgeColor : kLineColor, {{right, top}, {right, bottom}, {left, bottom}});
    DrawLines(ps, pressed ? kBorderColor : kLightEdgeColor, {{left, bottom + 1}, {left, top}, {right, top}});
}

void TextWidget::Paint(HPS ps) {
    DrawFrame(ps);
    DrawWidgetText(ps, text, textColor);
}

void TextWidget::SetText(const std::string& newText) {
    // The new text is stored even if PaintNow skips a hidden widget, so a later Paint shows it.
    if (std::exchange(text, newText) != newText) PaintNow();
}

void TextWidget::DrawWidgetText(HPS ps, const std::string& shown, int32_t color) const {
    RECTL inside = rect;
    WinInflateRect(&inside, -2, -2);
    if (pressed) WinOffsetRect(&inside, 1, -1);
    WinDrawText(ps, -1, shown.c_str(), &inside, color, kBarColor, TextFlags() | DT_VCENTER);
}

void ButtonWidget::ButtonDown(POINTL at) {
    // The capture makes sure that the release is reported even if the pointer has left the button
    // by then.
    if (!IsClickable() || pressed || !Contains(at)) return;
    TheBar->SetCapture(this);
    pressed = tracking = true;
    Invalidate();
}

void ButtonWidget::MouseMove(POINTL at) {
    // Stricter than Contains: for a button from x = 10 to 40, the pointer is over it at 39 but not
    // at 40. The widget is redrawn only when this state changes.
    const bool over = Contains(at) && at.x != rect.xRight && at.y != rect.yBottom;
    if (tracking && std::exchange(pressed, over) != over) Invalidate();
}

// Releases the mouse capture before Click, which may open a menu or a message box that needs the mouse.
void ButtonWidget::ButtonUp(POINTL at) {
    if (!std::exchange(tracking, false)) return;
    TheBar->ReleaseCapture();
    // If the pointer was outside at the last move, the button already looks released, and there is
    // no click.
    if (!std::exchange(pressed, false)) return;
    Invalidate();
    if (!Contains(at)) return;
    clicked = true;
    // Must stay last, because Click may remove this widget from the bar.
    Guarded([&] { Click(); });
}

// Also finds hidden widgets, unlike HitTest. If several widgets have the same number, the first
// one wins, and a widget comes before its children.
StatusObject* FindObject(const WidgetVector& widgets, int id) {
    for (const auto& widget : widgets) {
        if (widget->id == id) return widget.get();
        const WidgetVector* children = widget->Objects();
        if (StatusObject* child = children ? FindObject(*children, id) : nullptr) return child;
    }
    return nullptr;
}

StatusObject* HitTest(const WidgetVector& widgets, POINTL at) {
    for (const auto& widget : widgets) {
        // The first visible match decides, even if later widgets also contain the point, as on a
        // shared edge. Children of a hidden widget are never hit.
        if (!widget->IsVisible() || !widget->Contains(at)) continue;
        const WidgetVector* children = widget->Objects();
        StatusObject* child = children ? HitTest(*children, at) : nullptr;
        return child ? child : widget.get();
    }
    return nullptr;
}

// Paints the visible widgets in the area `update`. The loop uses an index, because painting calls desktop
// objects, and such a call may remove a button from `widgets`.
void PaintObjects(const WidgetVector& widgets, HPS ps, const RECTL& update) {
    for (size_t i = 0; i < widgets.size(); i++) {
        StatusObject* widget = widgets[i].get();
        // Compares only the x range. Touching counts as overlap, so an update from 50 to 60 also
        // paints a widget that starts at 60.
        if (widget->IsVisible() && widget->rect.xRight >= update.xLeft && widget->rect.xLeft <= update.xRight)
            PaintWithChildren(widget, ps, update);
    }
}

std::unique_ptr<StatusObject> RemoveFromVector(WidgetVector& widgets, const StatusObject* widget) {
    for (size_t i = 0; i < widgets.size(); i++) {
        if (widgets[i].get() == widget) {
            // Must run while the widget is still in the vector, since it reads the gap from its
            // rectangle. It changes rectangles only and redraws nothing.
            CloseGap(widgets, i);
            // Takes ownership before the erase, which would otherwise destroy the widget. It now
            // lives only as long as the caller keeps the result.
            std::unique_ptr<StatusObject> removed = std::move(widgets[i]);
            widgets.erase(widgets.begin() + ptrdiff_t(i));
            return removed;
        }
        WidgetVector* children = widgets[i]->Objects();
        if (auto removed = children ? RemoveFromVector(*children, widget) : nullptr) return removed;
    }
    return nullptr;
}

} // namespace traybar
