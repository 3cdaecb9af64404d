// Menus of the objects in a folder. A menu item can keep a plain pointer to its object, because objects stay
// in memory until the shell ends. But the object may have been deleted, so check IsFreed.
#include "desktop/traybar/buttons/object_menu.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/windows/pointer.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace traybar {

namespace {

class WaitPointer {
public:
    WaitPointer() { WinSetPointer(WinQuerySysPointer(SPTR_WAIT)); }
    ~WaitPointer() { WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); }
};

void FocusDesktop() {
    WPObject* desktop = wpclsQueryObjectFromName(kDesktopId);
    if (!desktop) return;
    const auto view = std::ranges::find(desktop->Views(), OPEN_CONTENTS, &VIEWITEM::view);
    if (view != desktop->Views().end()) WinSetFocus(view->handle);
}

void Open(WPObject* object, bool settings) {
    FocusDesktop();
    if (TheBar) TheBar->PostponeBubble();
    Guarded([&] {
        WPObject* target = object->IsFreed() ? nullptr : object->Target();
        platform::desktop::OpenForUser(target ? target : object, settings ? OPEN_SETTINGS : OPEN_DEFAULT, 0);
    });
}

bool IsNetworkObject(const WPObject* object) { return object->somIsA("WPNetwork"); }

// Whether `object` is a standard object of the desktop or of Vellixa. Menus show a standard shadow or drive
// with its own title and icon. Any other shadow or drive is shown with the title and icon of the object to
// which it leads.
bool IsStandardObject(WPObject* object) {
    const std::string identifier = object->wpQueryObjectID();
    return identifier.starts_with("<WP_") || identifier.starts_with("<VELLIXA_");
}

class ObjectMenuItem : public MenuItem {
public:
    // `face` is the object whose title and icon the item shows.
    ObjectMenuItem(WPObject* object, WPObject* face, bool isFolder)
        : MenuItem(isFolder ? kItemSubmenu : 0, 0, face->wpQueryTitle()), object_(object), face_(face) {}

    std::unique_ptr<PopupMenu> CreateSubmenu() override {
        std::unique_ptr<PopupMenu> submenu = BuildFolderMenu(object_, kNavigateSorted);
        if (submenu) MarkIfEmpty(submenu.get());
        return submenu;
    }
    void Choose() override { menu->chooseCallback ? menu->chooseCallback(object_) : OpenFromBar(object_); }
    void ContextRequest(POINTL) override { OpenNavigatedObject(object_); }
    void MenuCommand(uint16_t command) override {
        if (command && !object_->IsFreed()) object_->wpMenuItemSelected(HWND_DESKTOP, command);
    }
    HPOINTER QueryIcon() override {
        return Guarded(HPOINTER(0), [&] { return face_->wpQueryIcon(); });
    }
    int32_t IconSize() const override { return TheBar ? TheBar->Options().iconSize : kSmallIcons; }

private:
    WPObject *object_, *face_;
};

// Adds an item for each visible object, except for network folders. With kNavigateFoldersOnly, adds only
// folders. The item of a shadow or a drive opens the object to which it leads.
void AddObjectItems(PopupMenu* menu, const std::vector<WPObject*>& objects, uint32_t flags) {
    bool hasFolders = false, hasOthers = false;
    for (WPObject* object : objects)
        Guarded([&] {
            if (object->wpQueryStyle() & OBJSTYLE_NOTVISIBLE) return;
            WPFolder* folder = platform::desktop::AsFolder(object);
            if (folder ? IsNetworkObject(folder) : bool(flags & kNavigateFoldersOnly)) return;
            WPObject* shown = folder ? folder : object->Target() ? object->Target() : object;
            WPObject* face = IsStandardObject(object) ? object : shown;
            menu->AddItem(std::make_unique<ObjectMenuItem>(shown, face, folder));
            (folder ? hasFolders : hasOthers) = true;
        });
    if (hasFolders && hasOthers) menu->AddItem(std::make_unique<MenuItem>(kItemSeparator, 0));
}

// Returns the sort key of an item. Folders come first, then the separator, then other objects.
std::string SortKey(const MenuItem& item) {
    // Upper does not change a name with characters that the code page lacks. So Spelled replaces them first.
    const std::string name = platform::Upper(platform::Spelled(item.text.value_or("")));
    return (item.HasSubmenu() ? "1" : item.IsSeparator() ? "2" : "3") + platform::ShownUtf8(name);
}

void SortItems(PopupMenu* menu) {
    std::vector<std::pair<std::string, size_t>> order;
    for (const auto& item : menu->items) order.push_back({SortKey(*item), order.size()});
    std::ranges::sort(order);
    std::vector<std::unique_ptr<MenuItem>> sorted;
    for (const auto& [key, index] : order) sorted.push_back(std::move(menu->items[index]));
    menu->items = std::move(sorted);
}

} // namespace

std::unique_ptr<PopupMenu> BuildFolderMenu(WPObject* folder, uint32_t flags) {
    if (!folder || !folder->somIsA("WPFolder")) return nullptr;
    const WaitPointer waiting;
    auto menu = std::make_unique<PopupMenu>();
    if (!Guarded([&] { AddObjectItems(menu.get(), folder->wpQueryContent(), flags); })) return nullptr;
    if (flags & kNavigateSorted) SortItems(menu.get());
    return menu;
}

void MarkIfEmpty(PopupMenu* menu) {
    if (menu->items.empty())
        menu->AddItem(std::make_unique<MenuItem>(kItemInactive, 0, LoadText(kTextNoObjects)));
}

NavigateResult WinNavigate(const POINTL* at, WPObject* folder, uint32_t flags, void (*callback)(WPObject*)) {
    if (!at || !folder || !callback) return kNavigateNullArgument;
    return Guarded(kNavigateShown, [&] {
        if (!folder->somIsA("WPFolder")) return kNavigateNoFolder;
        if (folder->IsFreed() || !folder->wpRefresh()) return kNavigateNotRefreshed;
        std::unique_ptr<PopupMenu> menu = BuildFolderMenu(folder, flags);
        if (!menu) return kNavigateNoMenu;
        MarkIfEmpty(menu.get());
        menu->flags = flags & kNavigateDownward   ? kOpenDownward
                      : flags & kNavigateCentered ? kOpenCentered
                                                  : kOpenUpward;
        menu->MoveTo(*at);
        menu->chooseCallback = callback;
        menu.release()->Show();
        return kNavigateShown;
    });
}

void OpenNavigatedObject(WPObject* chosen) {
    if (chosen) Open(chosen, StatusBar::clickedWithCtrl);
}

void OpenFromBar(WPObject* object) {
    const bool isTheBar = object->Target() && object->Target()->somIsA("TrayDock");
    Open(object, isTheBar || StatusBar::clickedWithCtrl);
}

} // namespace traybar
