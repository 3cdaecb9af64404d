// An item of the bar's own menus: an icon, a text, and an arrow if it has a submenu.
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
    static constexpr int32_t kHeight = 20; // of every item

    MenuItem(uint8_t itemFlags, uintptr_t itemId, std::optional<std::string> itemText = {});
    virtual ~MenuItem();

    virtual std::unique_ptr<PopupMenu> CreateSubmenu(); // when it is first opened; may be null
    virtual void Choose() {}                            // after the menu's owner was told
    virtual HPOINTER QueryIcon() { return 0; }
    virtual int32_t IconSize() const { return 0; }    // 0 if there is no room for an icon
    virtual void MenuCommand(uint16_t /*command*/) {} // from a menu of the system that it has opened
    virtual void ContextRequest(POINTL /*at*/) {}

    bool IsSeparator() const { return flags & kItemSeparator; }
    bool HasSubmenu() const { return flags & kItemSubmenu; }
    bool IsInactive() const { return flags & kItemInactive; }
    bool IsChecked() const { return flags & kItemChecked; }
    bool IsCurrent() const;

    PopupMenu* Submenu();
    int32_t Width(HPS ps) const;
    void Paint(HPS ps, const RECTL& rect);

    PopupMenu* menu = nullptr; // set by AddItem
    uint8_t flags;
    uintptr_t id; // the owner's
    std::optional<std::string> text;

private:
    std::string DisplayText() const;

    std::unique_ptr<PopupMenu> submenu_;
};

} // namespace traybar
