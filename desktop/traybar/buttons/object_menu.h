// Menus of the objects in a folder, with submenus for its folders and drives.
#pragma once

#include "desktop/traybar/menu/popup_menu.h"

namespace traybar {

inline constexpr char kDesktopId[] = "<WP_DESKTOP>", kNowhereId[] = "<WP_NOWHERE>";

enum : uint32_t {
    kNavigateUpward = 0x01,
    kNavigateDownward = 0x02, // has priority over the other two directions
    kNavigateCentered = 0x04,
    kNavigateFoldersOnly = 0x08,
    kNavigateSorted = 0x10, // folders, a separator, and the other objects, each group sorted by title
};

enum NavigateResult : uint32_t {
    kNavigateShown = 0,
    kNavigateNoFolder = 0x80007000,
    kNavigateNullArgument = 0x80007001,
    kNavigateNotRefreshed = 0x80007002,
    kNavigateNoMenu = 0x80007003,
};

// Shows a menu of the objects in `folder` at the point `at` of the screen, and returns at once. `callback` is
// called with the object that the user chooses.
VELX_API NavigateResult WinNavigate(const POINTL* at, WPObject* folder, uint32_t flags,
                                    void (*callback)(WPObject* chosen));

// Creates a menu of the objects in `folder`, or returns null if that is not a folder. A chosen item opens its
// object, unless the menu has a callback.
std::unique_ptr<PopupMenu> BuildFolderMenu(WPObject* folder, uint32_t flags);
void MarkIfEmpty(PopupMenu* menu); // adds an inactive item "no objects" to an empty menu

// Opens the default view of `chosen`, or its settings if the user held Ctrl (StatusBar::clickedWithCtrl).
// Does nothing if `chosen` is null.
void OpenNavigatedObject(WPObject* chosen);
// Opens an object like OpenNavigatedObject, for a button of the bar or for the desktop's menu. But if the
// object is the tray bar or a shadow of it, always opens its settings.
void OpenFromBar(WPObject* object);

} // namespace traybar
