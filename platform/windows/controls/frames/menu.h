// Menus: the menu bar of a frame, its pull-down menus, and pop-up menus.
//
// In a text, "~" marks the letter that chooses the item, and a tab comes before the name of the shortcut. The
// window of a closed menu, except a menu bar, is a child of HWND_OBJECT. The owner of the outermost menu gets
// the commands and notifications.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/controls/classes.h"

#include <string_view>

enum : uint32_t { MS_ACTIONBAR = 0x1 };

enum : uint16_t {
    MIS_TEXT = 0x1,
    MIS_SEPARATOR = 0x4,
    MIS_SUBMENU = 0x10,
    MIS_SYSCOMMAND = 0x40, // posts WM_SYSCOMMAND instead of WM_COMMAND
    MIS_HELP = 0x80,
};
enum : uint16_t { MIA_CHECKED = 0x2000, MIA_DISABLED = 0x4000, MIA_HILITED = 0x8000 };

struct MENUITEM {
    int16_t iPosition; // MIT_END for the last position
    uint16_t afStyle, afAttribute;
    uint16_t id;
    HWND hwndSubMenu; // owned by the menu after the insertion
    uintptr_t hItem;  // free for use by the program
};
enum : int16_t { MIT_END = -1, MIT_NONE = -1 };

// The messages of menus. Where mp1 is "id", its lower word is the identifier of an item. Its upper word is 1
// to search for the item in submenus, too, and 0 to search only in this menu.
enum : uint32_t {
    MM_INSERTITEM = 0x180, // mp1: MENUITEM*; mp2: text. Returns the position
    MM_DELETEITEM = 0x181, // mp1: id. Destroys its submenu. Returns how many items remain
    MM_REMOVEITEM = 0x182, // mp1: id. Keeps its submenu. Returns how many items remain
    MM_QUERYITEM = 0x183,  // mp1: id; mp2: MENUITEM*
    MM_QUERYITEMCOUNT = 0x184,
    MM_QUERYITEMTEXT = 0x185, // mp1: Words(identifier, size); mp2: buffer. Returns the length
    MM_SETITEMTEXT = 0x186,   // mp1: id; mp2: text
    MM_SETITEMATTR = 0x187,   // mp1: id; mp2: which MIA_ bits, and their values
    MM_QUERYITEMATTR = 0x188, // mp1: id; mp2: which MIA_ bits to return
    MM_ITEMPOSITIONFROMID = 0x189,
    MM_ITEMIDFROMPOSITION = 0x18A,
    MM_STARTMENUMODE = 0x18B, // mp1: the letter of the item to choose at once, or 0
    MM_ENDMENUMODE = 0x18C,
};

// Notifications to the owner. mp2 is the menu's window.
enum : uint32_t {
    WM_INITMENU = 0x33,   // mp1: id; the menu is about to open
    WM_MENUSELECT = 0x34, // mp1: id of the selected item, and whether it was chosen
    WM_MENUEND = 0x35,    // mp1: id of the outermost menu, which has closed
};

// The options of WinPopupMenu. Only PU_SELECTITEM has an effect. Each menu accepts both buttons and the
// keyboard, and is moved to fit on the screen.
enum : uint32_t {
    PU_HCONSTRAIN = 0x2,
    PU_VCONSTRAIN = 0x4,
    PU_MOUSEBUTTON1DOWN = 0x8,
    PU_MOUSEBUTTON2DOWN = 0x10,
    PU_SELECTITEM = 0x20, // the item `id` is selected initially
    PU_MOUSEBUTTON1 = 0x40,
    PU_MOUSEBUTTON2 = 0x80,
    PU_KEYBOARD = 0x200,
};

// Opens a menu with its upper left corner at a position in `parent`, and returns at once. While the menu is
// open, its window is visible and gets all keys and pointer messages.
VELX_API bool WinPopupMenu(HWND parent, HWND owner, HWND menu, int32_t x, int32_t y, uint32_t id,
                           uint32_t options);

// These functions create a closed menu from a text, which can be a resource of a module. The items of a
// submenu are indented:
//
//   item 101 "~Open...\tCtrl+O"
//   submenu 150 "~Recent"
//     item 151 "One" disabled
//     item 152 "Two" checked
//   separator
//   item 109 "~Quit" syscommand
inline constexpr int kMenuResource = 4;
VELX_API HWND WinLoadMenu(HWND owner, platform::Module* module, int id);
VELX_API HWND WinCreateMenu(HWND owner, const char* text);

namespace platform {
void AddMenuItem(HWND menu, uint32_t id, const char* text, uint16_t style = MIS_TEXT, uint16_t attributes = 0,
                 HWND submenu = 0);
int32_t MenuBarHeight(HWND bar, int32_t width);
} // namespace platform
