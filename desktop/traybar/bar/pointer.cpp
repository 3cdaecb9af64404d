// Passes clicks, menu commands and dragging on the bar on to the widgets.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/trace.h"
#include "platform/desktop/pmwp/classes/object.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <utility>

namespace traybar {

// Handles mouse messages. Returns false for other messages.
bool StatusBar::HandlePointer(uint32_t message, POINTL at, uint16_t keys) {
    switch (message) {
    case WM_MOUSEMOVE:
        if (!isTimerQuick_) SetTimer(true);
        pointerHasCome_ = true;
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        DispatchMouse(at, &StatusObject::MouseMove);
        return true;
    case WM_BUTTON1DOWN:
    case WM_BUTTON2DOWN: WinSetFocus(hwnd_); [[fallthrough]];
    case WM_BUTTON1UP:
    case WM_BUTTON2UP:
        lastMoveTime_ = WinGetCurrentTime();
        lastPointer_ = at;
        clickedWithCtrl = keys & KC_CTRL;
        DestroyBubble();
        if (message == WM_BUTTON1DOWN) DispatchMouse(at, &StatusObject::ButtonDown);
        if (message == WM_BUTTON1UP) DispatchMouse(at, &StatusObject::ButtonUp);
        return true;
    case WM_BUTTON1DBLCLK:
        // An object button ignores the second click of a double click, because the first one has already
        // opened its object.
        WinSetFocus(hwnd_);
        if (const StatusObject* widget = HitTest(objects_, at); widget && !widget->IsObjectButton())
            DispatchMouse(at, &StatusObject::ButtonDown);
        return true;
    case WM_BUTTON2DBLCLK: WinSetFocus(hwnd_); return true;
    case WM_CONTEXTMENU:
        CancelPress();
        DispatchMouse(at, &StatusObject::ContextMenu);
        return true;
    }
    return false;
}

void StatusBar::DispatchMouse(POINTL at, MouseEvent event) {
    if (captureObject_ && WinQueryCapture() != hwnd_) CancelPress(); // another window has captured the mouse
    if (StatusObject* widget = captureObject_ ? captureObject_ : HitTest(objects_, at))
        SendMouseEvent(widget, at, event);
}

void StatusBar::SendMouseEvent(StatusObject* widget, POINTL at, MouseEvent event) {
    if (widget->HasLostObject()) return RemoveObject(widget);
    if (bubble_.IsShown() && widget != bubbleObject_) ShowBubble(widget);
    (widget->*event)(at);
}

void StatusBar::SetCapture(StatusObject* widget) {
    captureObject_ = widget;
    WinSetCapture(hwnd_);
}

void StatusBar::ReleaseCapture() {
    captureObject_ = nullptr;
    if (WinQueryCapture() == hwnd_) WinSetCapture(0);
}

void StatusBar::CancelPress() {
    if (!captureObject_) return;
    captureObject_->pressed = captureObject_->tracking = false;
    captureObject_->Invalidate();
    ReleaseCapture();
}

// --- Menus ---

void StatusBar::MenuOpened(StatusObject* widget) {
    DestroyBubble();
    menuObject_ = widget;
    menuActive_ = widget != nullptr;
}

void StatusBar::ShowOwnerMenu(POINTL at) {
    if (!ownerObject) return;
    MenuOpened(nullptr);
    if (ownerMenu_) WinDestroyWindow(std::exchange(ownerMenu_, 0));
    at.x -= WinQuerySysValue(SV_CXICON);
    // The menu opens beside the bar. If it opened under the pointer, a second click would choose Close.
    at.y = options_.position == kBarAtTop ? 0 : Height();
    Guarded([&] { ownerMenu_ = ownerObject->wpDisplayMenu(hwnd_, at); });
    menuActive_ = ownerMenu_ != 0;
}

// Called when a menu has closed. Keeps `menuObject_`, because the command that the user has chosen arrives
// later (see OnCommand).
void StatusBar::OnMenuEnd(HWND menu) {
    if (menuObject_) menuObject_->MenuEnded(menu);
    menuActive_ = false;
}

void StatusBar::OnCommand(uint16_t id) {
    if (StatusObject* widget = std::exchange(menuObject_, nullptr))
        widget->Command(id);
    else if (ownerObject)
        ownerObject->wpMenuItemSelected(hwnd_, id);
}

// --- Dragging. In DragOver and Drop, `at` is in screen coordinates ---

void StatusBar::BeginDrag(POINTL at) {
    StatusObject* widget = HitTest(objects_, at);
    if (!widget || widget == captureObject_) return;
    CancelPress();
    dragObject_ = widget;
    Guarded([&] { widget->BeginDrag(at); });
    dragObject_ = nullptr;
    WidgetDragActive = false;
}

MRESULT StatusBar::DragOver(DRAGINFO* info, POINTL at) {
    if (!info) return TracePrintf("DragOver: NULL draginfo!\n"), Words(DOR_NEVERDROP, 0);
    if (!DrgAccessDraginfo(info))
        return TracePrintf("DragOver: Error accessing draginfo!\n"), Words(DOR_NODROPOP, 0);
    WinMapWindowPoints(HWND_DESKTOP, hwnd_, &at, 1);
    MRESULT answer = Words(DOR_NODROP, 0);
    if (StatusObject* widget = HitTest(objects_, at)) Guarded([&] { answer = widget->DragOver(info, at); });
    if (LowWord(answer) != DOR_DROP) SetDropTarget(nullptr);
    return answer;
}

void StatusBar::Drop(DRAGINFO* info, POINTL at) {
    SetDropTarget(nullptr);
    if (!DrgAccessDraginfo(info)) return;
    WinMapWindowPoints(HWND_DESKTOP, hwnd_, &at, 1);
    if (StatusObject* widget = HitTest(objects_, at)) Guarded([&] { widget->Drop(info, at); });
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
}

// Makes `widget` the drop target, and lets the bar repaint. StatusBar::Paint draws the border of the drop
// target after all widgets. A border that is drawn here would be lost when a widget is painted again.
void StatusBar::SetDropTarget(StatusObject* widget) {
    if (widget == dropTarget_) return;
    if (dropTarget_) dropTarget_->Invalidate();
    dropTarget_ = widget;
    if (widget) widget->Invalidate();
    WinUpdateWindow(hwnd_);
}

} // namespace traybar
