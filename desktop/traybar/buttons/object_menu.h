// Menus of what a folder holds, with its folders and drives as submenus, and opening what is chosen there.
#pragma once

#include "desktop/traybar/menu/popup_menu.h"

namespace traybar {

inline constexpr char kDesktopId[] = "<WP_DESKTOP>", kNowhereId[] = "<WP_NOWHERE>";

enum : uint32_t {
    kNavigateUpward = 0x01,
    kNavigateDownward = 0x02, // wins over the other two
    kNavigateCentered = 0x04,
    kNavigateFoldersOnly = 0x08,
    kNavigateSorted = 0x10, // folders, a separator, the other objects; each by title
};

enum NavigateResult : uint32_t {
    kNavigateShown = 0,
    kNavigateNoFolder = 0x80007000,
    kNavigateNullArgument = 0x80007001,
    kNavigateNotRefreshed = 0x80007002,
    kNavigateNoMenu = 0x80007003,
};

// Shows the menu of a folder at a point of the screen, and returns at once.
VELX_API NavigateResult WinNavigate(const POINTL* at, WPObject* folder, uint32_t flags,
                                    void (*callback)(WPObject* chosen));

// Null if the object is not a folder. Without a callback, a chosen item opens its object.
std::unique_ptr<PopupMenu> BuildFolderMenu(WPObject* folder, uint32_t flags);
void MarkIfEmpty(PopupMenu* menu); // with an item that cannot be chosen

// Opens its settings while Ctrl is held, else its default view. Null is ignored.
void OpenNavigatedObject(WPObject* chosen);
// The same for a button or the desktop's menu, where the bar's own object always shows its settings.
void OpenFromBar(WPObject* object, bool withCtrl);

} // namespace traybar
