/*
 * Opens popup menus at the buttons of the bar and acts on the choice. Click builds a menu and
 * gives it to OpenMenu, which closes the previous menu, then places and shows the new one.
 * AssistWidget takes another way: its menu comes from WinNavigate, so menu_ does not hold it, and
 * the choice goes to a callback instead of DoCommand.
 */
#include "desktop/traybar/buttons/menu_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/buttons/object_menu.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

namespace traybar {

namespace {

bool MenusOpenUpward() { return TheBar->Options().position == kBarAtBottom; }

// Returns the corner of a widget at which its menu opens, in screen coordinates.
POINTL MenuCorner(const RECTL& widget) {
    POINTL corner = {widget.xLeft, MenusOpenUpward() ? widget.yTop : widget.yBottom};
    WinMapWindowPoints(TheBar->Window(), HWND_DESKTOP, &corner, 1);
    return corner;
}

// Also returns null if the object exists but is not a folder.
WPFolder* FolderWithId(const char* identifier) {
    return dynamic_cast<WPFolder*>(wpclsQueryObjectFromName(identifier));
}

class TrayMenuItem : public MenuItem {
public:
    // The number of the tray is the item's identifier, so TrayWidget::DoCommand gets it back
    // unchanged.
    explicit TrayMenuItem(int tray)
        : MenuItem(tray == TheBar->CurrentTray() ? kItemChecked : 0, tray, TheBar->TrayName(tray)) {}

    HPOINTER QueryIcon() override {
        static const HPOINTER mark = WinLoadPointer(BarModule(), kIconCheckMark);
        return IsChecked() ? mark : 0;
    }
    int32_t IconSize() const override { return kSmallIcons; }
};

} // namespace

void MenuWidget::Click() {
    if (std::unique_ptr<PopupMenu> menu = BuildFolderMenu(FolderWithId(kDesktopId), kNavigateSorted))
        OpenMenu(std::move(menu));
}

void MenuWidget::OpenMenu(std::unique_ptr<PopupMenu> menu) {
    CloseMenu();
    MarkIfEmpty(menu.get());
    POINTL corner = MenuCorner(rect);
    // The row yBottom still belongs to the button, while yTop is the first row above it. So only a
    // menu below the button moves by one, for example from 100 to 99.
    if (!MenusOpenUpward()) corner.y--;
    menu->flags = (MenusOpenUpward() ? kOpenUpward : kOpenDownward) | kRevealScrolling;
    menu->MoveTo(corner);
    menu->owner = this;
    TheBar->MenuOpened(this);
    // From here on, this is a plain pointer without ownership. MenuClosed must clear it, or
    // CloseMenu would use a menu that is gone.
    menu_ = menu.release();
    menu_->Show();
}

void MenuWidget::CloseMenu() {
    if (menu_) menu_->Close(true);
}

void MenuWidget::MenuClosed() {
    menu_ = nullptr;
    if (TheBar) TheBar->MenuOpened(nullptr);
}

void MenuWidget::Navigate(WPFolder* folder) const {
    const POINTL corner = MenuCorner(rect);
    WinNavigate(&corner, folder, (MenusOpenUpward() ? kNavigateUpward : kNavigateDownward) | kNavigateSorted,
                OpenNavigatedObject);
}

void AssistWidget::Click() {
    WPFolder* help = FolderWithId("<WP_ASSISTANCE>");
    Navigate(help ? help : FolderWithId(kDesktopId));
}

void TrayWidget::Click() {
    auto menu = std::make_unique<PopupMenu>();
    for (int tray = 0; tray < kTrayCount; tray++) {
        if (!TheBar->IsTrayEnabled(tray)) continue;
        MenuItem* item = menu->AddItem(std::make_unique<TrayMenuItem>(tray));
        if (item->IsChecked()) menu->Select(item);
    }
    OpenMenu(std::move(menu));
}

void TrayWidget::DoCommand(uintptr_t tray) {
    if (!TheBar->IsTrayEnabled(int(tray))) return; // the tray was deleted while the menu was open
    TheBar->SelectTray(int(tray));
    TheBar->ScheduleSave();
}

} // namespace traybar
