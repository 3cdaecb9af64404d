// The procedures through which the shell is notified of changes to the viewer's menus, so that it can change
// its own menus in the same way.
#pragma once

#include "viewer/base/types.h"

// The procedures that the shell registers for menus. Any of them may be null. A "new" procedure returns the
// server data of the new object. If a "new" or "Added" procedure raises an error, the change is undone and
// the error is passed on. Errors in the "release" procedures are ignored.
struct UIMenubarServer {
    RTWord (*newMenubar)(UIMenubar* bar) = nullptr;
    void (*destroyMenubar)(UIMenubar* bar) = nullptr; // called after its menus were released
    void (*hideMenubar)(UIMenubar* bar) = nullptr;
    void (*showMenubar)(UIMenubar* bar) = nullptr;
    RTWord (*newMenu)(UIMenu* menu) = nullptr;
    // Called after the items of `menu` were released. menuItemRemoved is not called for them.
    void (*releaseMenu)(UIMenu* menu) = nullptr;
    void (*menuAdded)(UIMenubar* bar, UIMenu* menu, int32_t index) = nullptr;
    void (*menuRemoved)(UIMenubar* bar, UIMenu* menu, int32_t formerIndex) = nullptr;
    void (*reserved)() = nullptr;
    RTWord (*newMenuItem)(UIMenuItem* item) = nullptr;
    void (*menuItemAdded)(UIMenu* menu, int32_t index) = nullptr;
    // Called when an item is about to be removed, while it is still in the menu.
    void (*menuItemRemoved)(UIMenu* menu, int32_t index) = nullptr;
    void (*releaseMenuItem)(UIMenuItem* item) = nullptr;
    void (*menuItemTitleChanged)(UIMenuItem* item) = nullptr;
    int32_t (*popUp)(UIMenu* menu, int16_t x, int16_t y, RTBool rightButton, int32_t initialIndex) = nullptr;
};

VELX_API void UIMenubarRegisterServer(const UIMenubarServer* server); // only the pointer is kept
