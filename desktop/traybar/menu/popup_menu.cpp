// Opens and closes menus. A closed submenu is only hidden, and kept by its parent item for the next time.
#include "desktop/traybar/menu/popup_menu.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "platform/control/clock.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <utility>

namespace traybar {

namespace {

constexpr uint32_t kTimer = 999, kTickTime = 333, kConfirmTime = 100;
constexpr int32_t kSubmenuOverlap = 20;

} // namespace

PopupMenu::PopupMenu(POINTL at) : point_(at), followPointer_(HasSwitch("MENUSFOLLOWPOINTER")) {
    CreateWindow();
}

PopupMenu::~PopupMenu() { DestroyWindow(); }

void PopupMenu::DestroyWindow() {
    if (!hwnd_) return;
    // Cleared first, so that messages sent during the destruction no longer find this object.
    // Close and the destructor both come here; the second call finds no window.
    WinSetWindowPtr(hwnd_, QWL_USER, nullptr);
    WinDestroyWindow(std::exchange(hwnd_, 0));
}

// `item` must not be null. The returned pointer stays valid when the vector grows, because only
// the owning pointers move.
MenuItem* PopupMenu::AddItem(std::unique_ptr<MenuItem> item) {
    item->menu = this;
    return items.emplace_back(std::move(item)).get();
}

void PopupMenu::Clear() {
    // The open submenu belongs to one of the items, so it must be closed before they go.
    if (openSubmenu_) openSubmenu_->Close(false);
    current_ = nullptr;
    visibleCount_ = 0;
    // Deleted later, so that a method of an item that is still running can finish. Until the next
    // Show, the count of 0 keeps the menu from looking for items.
    DeleteLater(std::make_shared<decltype(items)>(std::exchange(items, {})));
}

void PopupMenu::MoveTo(POINTL at) { point_ = at; }

void PopupMenu::Show() {
    // The order matters: Layout counts the rows without doubled separators, and PlaceOnScreen
    // needs its size. ItemRect works only after `rect_` is set.
    RemoveDoubledSeparators();
    const RECTL place = PlaceOnScreen(Layout());
    rect_ = {0, 0, place.xRight - place.xLeft, place.yTop - place.yBottom};
    // A selection made before Show, or left from the last time a submenu was open, is kept.
    if (!current_ && visibleCount_) current_ = items[flags & kOpenUpward ? 0 : visibleCount_ - 1].get();
    shown_ = animate_ = true;
    lastActivity_.reset();
    if (!hwnd_) return;

    // When a window is destroyed, its owner gets the focus. So the owner is the window that shall have the
    // focus after the menu has closed.
    WinSetOwner(hwnd_, parent_ ? parent_->hwnd_ : TheBar ? TheBar->Window() : 0);
    if (TheBar) {
        TheBar->DestroyBubble();
        // Submenus come here too, but only the closing of the top menu takes it back, so the calls
        // must not be counted.
        TheBar->SetMenuActive(true);
    }
    WinSetWindowPos(hwnd_, HWND_TOP, place.xLeft, place.yBottom, rect_.xRight, rect_.yTop,
                    SWP_SHOW | SWP_ZORDER | SWP_MOVE | SWP_SIZE);
    WinInvalidateRect(hwnd_, nullptr, false);
    WinStartTimer(hwnd_, kTimer, kTickTime);
    TakeInput();
}

void PopupMenu::TakeInput() {
    WinSetCapture(hwnd_);
    WinSetFocus(hwnd_);
}

void PopupMenu::Hide() {
    WinStopTimer(hwnd_, kTimer);
    WinShowWindow(hwnd_, false);
}

void PopupMenu::Close(bool all) {
    // A second pass would hand `this` to another shared_ptr and delete the menu twice.
    if (closed_) return;
    if (all && parent_) return Top()->Close(true);
    if (openSubmenu_) openSubmenu_->Close(false);
    // A submenu is only hidden and `closed_` stays false, so OpenSubmenu can show it again. The
    // parent forgets it first; otherwise it would take the item for still open and ignore it.
    if (parent_) {
        parent_->openSubmenu_ = nullptr;
        parent_->openItem_ = nullptr;
        parent_->lastActivity_.reset();
        // The parent menu gets the focus and the mouse again, unless the user has turned to another window.
        if (WinQueryFocus() == hwnd_) parent_->TakeInput();
        return Hide();
    }
    // Set before the window is destroyed, so that a Close caused by the destruction returns at
    // once.
    closed_ = true;
    DestroyWindow();
    if (TheBar) TheBar->SetMenuActive(false);
    if (owner) owner->MenuClosed();
    // Takes ownership, so a top menu must have been created with new and released by its creator.
    DeleteLater(std::shared_ptr<PopupMenu>(this));
}

// Runs at each opening, so a submenu that was kept also gets the parent's present owner and
// callback.
void PopupMenu::SetParentMenu(PopupMenu* parent) {
    parent_ = parent;
    flags = kOpenCentered;
    owner = parent->owner;
    chooseCallback = parent->chooseCallback;
}

PopupMenu* PopupMenu::Top() { return parent_ ? parent_->Top() : this; }

void PopupMenu::Select(MenuItem* item) {
    if (item == current_) return;
    lastActivity_ = WinGetCurrentTime();
    // The list is evaluated from left to right: first the old selection, which is replaced in the
    // same step, then the new one. Null and items not shown give `visibleCount_` and are skipped,
    // so this also works before Show.
    for (const MenuItem* changed : {std::exchange(current_, item), item}) {
        const size_t index = IndexOf(changed);
        if (index == visibleCount_) continue;
        const RECTL rect = ItemRect(index);
        WinInvalidateRect(hwnd_, &rect, false);
    }
}

void PopupMenu::OpenSubmenu(MenuItem* item) {
    if (!item || item->IsSeparator() || item->IsInactive() || !item->HasSubmenu())
        return void(WinAlarm(WA_WARNING));
    if (item == openItem_) return;
    if (openSubmenu_) openSubmenu_->Close(false);
    WinUpdateWindow(hwnd_); // shows the selected item first, because building the submenu may take a while
    PopupMenu* submenu = item->Submenu();
    // Building the submenu may have closed the menu or replaced its items. IndexOf only compares
    // pointers, so it can be asked about an item that is gone.
    const size_t index = IndexOf(item);
    if (!submenu || Top()->closed_ || index == visibleCount_) return;

    openSubmenu_ = submenu;
    openItem_ = item;
    submenu->SetParentMenu(this);
    const RECTL rect = ItemRect(index);
    // The middle of the item's height, because SetParentMenu has the submenu open centered on its
    // point.
    POINTL point = {rect.xRight - kSubmenuOverlap, (rect.yBottom + rect.yTop) / 2};
    WinMapWindowPoints(hwnd_, HWND_DESKTOP, &point, 1);
    submenu->MoveTo(point);
    submenu->Show();
}

// Handles the choice of `item`. First hides all menus, because the item may open a window or ask a question.
void PopupMenu::Choose(MenuItem* item) {
    PopupMenu* top = Top();
    top->confirming_ = true;
    // Paints the selection and leaves it visible for a moment before the menus vanish.
    WinUpdateWindow(hwnd_);
    platform::ShowScreenNow();
    platform::Wait(kConfirmTime);
    if (top->openSubmenu_) top->openSubmenu_->Close(false);
    // Only hidden, not closed, because the owner and the item are still needed below.
    top->Hide();

    // Guarded separately, so that a fault in one call prevents neither the other nor the final
    // Close. If the menu has been closed meanwhile, that Close does nothing.
    if (top->owner) Guarded([&] { top->owner->ItemChosen(item); });
    Guarded([&] { item->Choose(); });
    top->Close(true);
}

} // namespace traybar

void TestMenu() {
    using namespace traybar;
    constexpr uint8_t kRun[] = {kItemSubmenu,
                                kItemSubmenu,
                                kItemSubmenu,
                                kItemSeparator,
                                kItemInactive,
                                0,
                                kItemSeparator,
                                0,
                                0,
                                kItemSeparator,
                                0,
                                0};
    auto menu = std::make_unique<PopupMenu>(POINTL{20, 20});
    // Ten rounds of the 12 kinds. No separators meet where the rounds join, so none are removed.
    for (size_t id = 0; id < 10 * std::size(kRun); id++)
        menu->AddItem(std::make_unique<MenuItem>(kRun[id % std::size(kRun)], id));
    // The menu has no owner to notify and deletes itself after closing.
    menu.release()->Show();
}

void DumpAllocs() {}
