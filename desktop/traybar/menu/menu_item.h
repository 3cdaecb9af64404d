// An item in a menu of the tray bar, with an optional icon, text, and arrow for a submenu.
#pragma once

#include "platform/windows/types.h"

#include <memory>
#include <optional>
#include <string>

namespace traybar {

class PopupMenu;

enum : uint8_t { kItemSeparator = 1, kItemSubmenu = 2, kItemInactive = 4, kItemChecked = 8 };

class MenuItem {
public:
    static constexpr int32_t kHeight = 20;

    MenuItem(uint8_t itemFlags, uintptr_t itemId, std::optional<std::string> itemText = {});
    virtual ~MenuItem();

    // Creates the submenu. Called when the submenu is opened for the first time. May return null.
    virtual std::unique_ptr<PopupMenu> CreateSubmenu();
    virtual void Choose() {} // called when the user has chosen the item, after MenuOwner::ItemChosen
    virtual HPOINTER QueryIcon() { return 0; }
    virtual int32_t IconSize() const { return 0; } // 0 if there is no room for an icon
    // Called if this item has opened a menu of the desktop, such as an object's context menu, and the user
    // has chosen a command there.
    virtual void MenuCommand(uint16_t /*command*/) {}
    virtual void ContextRequest(POINTL /*at*/) {}

    bool IsSeparator() const { return flags & kItemSeparator; }
    bool HasSubmenu() const { return flags & kItemSubmenu; }
    bool IsInactive() const { return flags & kItemInactive; }
    bool IsChecked() const { return flags & kItemChecked; }
    bool IsCurrent() const;

    PopupMenu* Submenu();
    int32_t Width(HPS ps) const;
    void Paint(HPS ps, const RECTL& rect);

    PopupMenu* menu = nullptr; // the menu that contains the item; set by AddItem
    uint8_t flags;
    uintptr_t id; // the menu's owner gives it a meaning
    std::optional<std::string> text;

private:
    std::string DisplayText() const;

    std::unique_ptr<PopupMenu> submenu_;
};

} // namespace traybar
