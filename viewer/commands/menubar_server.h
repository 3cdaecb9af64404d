// Notifies the shell of every change to the menus, so that it can mirror them.
#pragma once

#include "viewer/base/types.h"

// Any slot may be null. What a "new" slot returns is the server data of that object. An error in a "new" or
// an "added" slot undoes the change and is passed on; errors in the "release" slots are dropped.
struct UIMenubarServer {
    RTWord (*newMenubar)(UIMenubar* bar) = nullptr;
    void (*destroyMenubar)(UIMenubar* bar) = nullptr; // after its menus were released
    void (*hideMenubar)(UIMenubar* bar) = nullptr;
    void (*showMenubar)(UIMenubar* bar) = nullptr;
    RTWord (*newMenu)(UIMenu* menu) = nullptr;
    void (*releaseMenu)(UIMenu* menu) = nullptr; // its items are released already, without menuItemRemoved
    void (*menuAdded)(UIMenubar* bar, UIMenu* menu, int32_t index) = nullptr;
    void (*menuRemoved)(UIMenubar* bar, UIMenu* menu, int32_t formerIndex) = nullptr;
    void (*reserved)() = nullptr;
    RTWord (*newMenuItem)(UIMenuItem* item) = nullptr;
    void (*menuItemAdded)(UIMenu* menu, int32_t index) = nullptr;
    void (*menuItemRemoved)(UIMenu* menu, int32_t index) = nullptr; // the item is still there
    void (*releaseMenuItem)(UIMenuItem* item) = nullptr;
    void (*menuItemTitleChanged)(UIMenuItem* item) = nullptr;
    int32_t (*popUp)(UIMenu* menu, int16_t x, int16_t y, RTBool rightButton, int32_t initialIndex) = nullptr;
};

VELX_API void UIMenubarRegisterServer(const UIMenubarServer* server); // kept by pointer
