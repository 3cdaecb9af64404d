// Desktop objects may be of faulty classes from other libraries. So each call of an object runs under a
// guard.
#include "desktop/traybar/docks/app_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/clip.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/trace.h"
#include "desktop/traybar/buttons/object_menu.h"
#include "desktop/traybar/docks/dock_widget.h"
#include "platform/control/clock.h"
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <cinttypes>

namespace traybar {

namespace {

// Lets the user drag `object`, and returns after the drop. A window that accepts the drop frees the drag
// information.
void Drag(WPObject* object, HPOINTER icon) {
    DRAGITEM item = {.hwndItem = TheBar->Window()};
    if (!object->wpFormatDragItem(&item))
        return void(TracePrintf("Error asking object to format a DragItem: %x\n", WinGetLastError()));
    DRAGINFO* info = DrgAllocDraginfo(1);
    if (!info) return void(TracePrintf("    Error allocing DragInfo\n"));
    if (!DrgSetDragitem(info, &item, sizeof item, 0)) TracePrintf("    Error Adding DragItem\n");
    info->hwndSource = TheBar->Window();
    const DRAGIMAGE image = {icon};
    // After an accepted drop nothing is left to free here. Otherwise the string handles go first,
    // because they are found through the drag information.
    if (DrgDrag(TheBar->Window(), info, &image)) return;
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
}

} // namespace

// Puts a shadow of `target` into a hidden folder and works with that shadow from then on;
// RestoreRecord finds a shadow again by its handle. If no shadow can be made, object_ remains the
// target itself.
AppWidget::AppWidget(const RECTL& area, WPObject* target) : MenuWidget(area, 0), object_(target) {
    if (!target) return;
    Guarded([&] {
        char name[20];
        snprintf(name, sizeof name, "%" PRIx64, platform::Seconds());
        auto* hidden = dynamic_cast<WPFolder*>(wpclsQueryObjectFromName(kNowhereId));
        WPObject* shadow = target->CreateShadow(kShadowClass, name, hidden);
        // The new handle may equal one that a tray keeps for a shadow in other user profiles, and
        // that button would then show this object. Such a shadow is given up, and another is made
        // until the handle is free of such claims.
        while (shadow && DockWidget::IsOfOtherProfiles(shadow->wpQueryHandle())) {
            shadow->wpFree();
            shadow = target->CreateShadow(kShadowClass, name, hidden); // gets the next free handle
        }
        if (!Assert(shadow, {"dock", "CreateShadow()"}, "s")) return;
        object_ = shadow;
        handle_ = shadow->wpQueryHandle();
    });
}

// Looks the object up by its handle when it is first needed, so a button can exist while its
// object cannot be found. False means that there is no object or that it has been freed, and
// object_ must not be called.
bool AppWidget::LockObject() {
    if (!object_ && handle_) Guarded([&] { object_ = wpclsQueryObject(handle_); });
    if (!object_) TraceRaise({"dock", "AppWidget::LockObject()"});
    return object_ && !object_->IsFreed();
}

bool AppWidget::RestoreRecord(const WidgetRecord& record) {
    handle_ = record.data;
    object_ = nullptr;
    // If the desktop now uses other user profiles, the handle may belong to any other object. So the class is
    // checked.
    return LockObject() && object_->somIsA(kShadowClass);
}

void AppWidget::SwapObject(StatusObject& other) {
    std::swap(object_, static_cast<AppWidget&>(other).object_);
    std::swap(handle_, static_cast<AppWidget&>(other).handle_);
}

WPObject* AppWidget::Target() {
    return Guarded<WPObject*>(nullptr, [&] { return LockObject() ? object_->Target() : nullptr; });
}

// Writes the identity of the dock into the shadow, or 0 when the button leaves its dock. The class
// check keeps this setup string away from objects that are not shadows.
void AppWidget::SetDock(DockWidget* dock) {
    dock_ = dock;
    const SetupString owner("DOCKOWNER=" + std::to_string(dock ? dock->Identity() : 0));
    if (LockObject() && object_->somIsA(kShadowClass)) Guarded([&] { object_->wpSetup(owner); });
}

void AppWidget::Detach() {
    // Has to come before SetDock(nullptr), which clears dock_ and would leave the dock pointing to
    // a button that is no longer its own.
    if (dock_ && dock_->dragButton == this) dock_->dragButton = nullptr;
    SetDock(nullptr);
    MenuWidget::Detach();
}

// The whole icon has to fit into the dock: with the dock's right edge at 300 and icons of 32, a
// button at 268 is visible and one at 269 is not.
bool AppWidget::IsVisible() const {
    return visible && (!dock_ || rect.xLeft + TheBar->Options().iconSize <= dock_->rect.xRight);
}

HPOINTER AppWidget::QueryIcon() {
    return Guarded(HPOINTER(0), [&] { return LockObject() ? object_->wpQueryIcon() : 0; });
}

TextRef AppWidget::HelpTextId() {
    return Guarded(std::string(), [&] { return LockObject() ? object_->wpQueryTitle() : ""; });
}

bool AppWidget::HasMenu() { return dynamic_cast<WPFolder*>(Target()); }

void AppWidget::Paint(HPS ps) {
    const ClipTo clip(ps, {rect.xLeft, rect.yBottom,
                           std::min(rect.xRight + 1, dock_ ? dock_->rect.xRight : INT32_MAX), rect.yTop});
    DrawFrame(ps);
    if (!LockObject()) return;
    const HPOINTER icon = QueryIcon();
    if (!icon) return void(TracePrintf("Error querying pointer!\n"));
    const int32_t size = TheBar->Options().iconSize;
    // Centres the icon: in a button 40 wide, an icon of 32 starts 20 - 16 = 4 pixels from the
    // left. A pressed button shows it one pixel further right and down.
    WinStretchPointer(ps, rect.xLeft + (rect.xRight - rect.xLeft) / 2 - size / 2 + pressed,
                      rect.yBottom + (rect.yTop - rect.yBottom) / 2 - size / 2 - pressed, size, size, icon);
}

void AppWidget::Click() {
    if (auto* folder = dynamic_cast<WPFolder*>(Target()))
        Navigate(folder);
    else if (LockObject())
        OpenFromBar(object_);
}

// Opens the context menu of the button's shadow object. The menu window is destroyed only when the next menu
// opens, because the chosen command arrives after the menu has closed.
void AppWidget::ContextMenu(POINTL at) {
    static HWND menu = 0;
    if (!LockObject()) return;
    WinDestroyWindow(menu);
    // The bar learns whose menu it is before the menu opens; if none appears, this is taken back
    // below.
    TheBar->MenuOpened(this);
    at.x -= WinQuerySysValue(SV_CXICON);
    menu = Guarded(HWND(0), [&] { return object_->wpDisplayMenu(TheBar->Window(), at); });
    if (!menu) TheBar->MenuOpened(nullptr);
}

void AppWidget::DoCommand(uintptr_t command) {
    TracePrintf("id %d selected\n", int(command));
    TheBar->MenuOpened(nullptr);
    if (LockObject()) Guarded([&] { object_->wpMenuItemSelected(TheBar->Window(), uint16_t(command)); });
}

bool AppWidget::IsAtSide(POINTL at) const {
    return at.x - rect.xLeft <= kButtonSide || rect.xRight - at.x <= kButtonSide;
}

bool AppWidget::Takes(DRAGINFO* info) {
    const auto isTaken = [&](WPObject* dragged) {
        return !dragged->IsFreed() && object_->wpDragOver(dragged, DragOperation(info));
    };
    // all_of is true for an empty list, so a drag without objects is refused separately. One
    // object that is not taken refuses the whole drag.
    return LockObject() && Guarded(false, [&] {
               const std::vector<WPObject*> objects = DraggedObjects(info);
               return !objects.empty() && std::ranges::all_of(objects, isTaken);
           });
}

// Near its sides, a button in a dock leaves the drag to the dock; only the middle offers it to the
// object.
MRESULT AppWidget::DragOver(DRAGINFO* info, POINTL at) {
    if (dock_ && IsAtSide(at)) return dock_->DockDragOver(info);
    const bool takes = Takes(info);
    TheBar->SetDropTarget(takes ? this : nullptr);
    return takes ? Words(DOR_DROP, DragOperation(info)) : Words(DOR_NODROP, 0);
}

void AppWidget::Drop(DRAGINFO* info, POINTL at) {
    if (dock_ && IsAtSide(at)) return dock_->DockDrop(info, at);
    if (!Takes(info)) return;
    Guarded([&] { platform::desktop::DropForUser(DraggedObjects(info), object_, DragOperation(info), 0); });
}

void AppWidget::BeginDrag(POINTL) {
    pressed = tracking = false;
    TheBar->ReleaseCapture();
    if (!LockObject()) return;
    // Drag returns only after the drop, so the flag and dragButton hold for the whole drag and are
    // cleared behind it.
    WidgetDragActive = true;
    if (dock_) dock_->dragButton = this;
    Guarded([&] { Drag(object_, QueryIcon()); });
    // Detach may have set dock_ to null during the drag, so it is tested again.
    if (dock_) dock_->dragButton = nullptr;
    WidgetDragActive = false;
}

} // namespace traybar
