// The menu bar, its menus and their items. The shell mirrors them: see menubar_server.h.
//
//     UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Tools"));
//     UIMenuItemPtr item(UIMenuItemNew("&Count", "Count", nullptr, false, 0, 0, 0, gRTExtension));
//     UIMenuItemSetExecuteProc(item.get(), Count, 0);
//     UIMenuAddMenuItem(menu.get(), item.get(), kMenuAppend);
//
// Menus and items are reference-counted. The menu bar holds references to its menus, a menu to its items, and
// an item to its submenu. The caller must release what a New or an Acquire function returns. Null handles are
// allowed: queries then return null, 0, false, or -1 for names and indexes.
//
// An ampersand in a title marks the mnemonic, and the title "-" makes a separator.
#pragma once

#include "viewer/base/action_effect.h"
#include "viewer/menus/command_procs.h"

#include <memory>

struct RTExtension;

// The index with which an entry is added at the end of a menu or the menu bar. An index beyond the end does
// the same. Any other negative index adds the entry at the front.
inline constexpr int32_t kMenuAppend = -2;

// --- The menu bar ----------------------------------------------------------------

VELX_API UIMenubar* UIMenubarNew();
VELX_API void UIMenubarDestroy(UIMenubar* bar);
VELX_API RTWord UIMenubarGetServerData(UIMenubar* bar);

VELX_API void UIMenubarShow(UIMenubar* bar);
VELX_API void UIMenubarHide(UIMenubar* bar);
VELX_API RTBool UIMenubarIsVisible(UIMenubar* bar);

VELX_API void UIMenubarAddMenu(UIMenubar* bar, UIMenu* menu, int32_t index);
VELX_API int32_t UIMenubarGetNumMenus(UIMenubar* bar);
VELX_API int32_t UIMenubarGetMenuIndex(UIMenubar* bar, UIMenu* menu);
VELX_API UIMenu* UIMenubarAcquireMenuByIndex(UIMenubar* bar, int32_t index);

// The callbacks that decide whether a search has found its menu or item. A search goes through the menus in
// order, and through a submenu right after its item. An error in a UIMenuPredicate counts as no match. An
// error in a UIMenuItemPredicate is passed on.
using UIMenuPredicate = RTBool (*)(UIMenu* menu, RTWord clientData);
using UIMenuItemPredicate = RTBool (*)(UIMenuItem* item, RTWord clientData);
VELX_API UIMenu* UIMenubarAcquireMenuByPredicate(UIMenubar* bar, UIMenuPredicate predicate,
                                                 RTWord clientData);
VELX_API UIMenu* UIMenubarAcquireMenuByName(UIMenubar* bar, const char* name);
VELX_API UIMenu* UIMenubarAcquireMenuByMenuItem(UIMenubar* bar, UIMenuItem* item);
VELX_API UIMenuItem* UIMenubarAcquireMenuItemByPredicate(UIMenubar* bar, UIMenuItemPredicate predicate,
                                                         RTWord clientData);
VELX_API UIMenuItem* UIMenubarAcquireMenuItemByName(UIMenubar* bar, const char* name);
VELX_API UIMenuItem* UIMenubarAcquireMenuItemByShortcut(UIMenubar* bar, char key, int16_t modifiers);
VELX_API UIMenuItem* UIMenubarAcquireMenuItemByServerData(UIMenubar* bar, RTWord serverData);

// The shortcut of a menu item. The predicate matchMenuItemShortcut gets the address of such a record as
// client data. matchMenuName and matchMenuItemName get the address of a C string.
struct UIMenuShortcut {
    char key; // upper case; 0 for none
    int16_t modifiers;
};
VELX_API RTBool matchMenuName(UIMenu* menu, RTWord name);
VELX_API RTBool matchMenuItemName(UIMenuItem* item, RTWord name);
VELX_API RTBool matchMenuItemShortcut(UIMenuItem* item, RTWord shortcut);

// --- Menus -----------------------------------------------------------------------

// Creates a menu. `title` is shown to the user, and `name` identifies the menu in every language. Both may be
// null.
VELX_API UIMenu* UIMenuNew(const char* title, const char* name, RTExtension* owner);
VELX_API UIMenu* UIMenuAcquire(UIMenu* menu);
VELX_API void UIMenuRelease(UIMenu* menu);
// Removes `menu` from the menu bar, unless it is a submenu.
VELX_API void UIMenuRemove(UIMenu* menu);

VELX_API RTAtom UIMenuGetName(UIMenu* menu);
// Copies the title of `menu` to `buffer` and returns the length of the copy. If `buffer` is null, returns the
// length of the whole title.
VELX_API int32_t UIMenuGetTitle(UIMenu* menu, char* buffer, int32_t size);
VELX_API RTWord UIMenuGetServerData(UIMenu* menu);
VELX_API UIMenubar* UIMenuGetParentMenubar(UIMenu* menu);
VELX_API UIMenuItem* UIMenuGetParentMenuItem(UIMenu* menu);

// Adds `item` to `menu`, unless it is in a menu already.
VELX_API void UIMenuAddMenuItem(UIMenu* menu, UIMenuItem* item, int32_t index);
VELX_API int32_t UIMenuGetNumMenuItems(UIMenu* menu);
VELX_API int32_t UIMenuGetMenuItemIndex(UIMenu* menu, UIMenuItem* item);
VELX_API UIMenuItem* UIMenuAcquireMenuItemByIndex(UIMenu* menu, int32_t index);
// Returns the item of `menu` with this name, or null. Does not search the submenus.
VELX_API UIMenuItem* UIMenuAcquireMenuItemByName(UIMenu* menu, const char* name);
VELX_API int32_t UIMenuFindFirstMarkedItem(UIMenu* menu);

// These functions use an index that does not count the items that appear only in long menus.
VELX_API int32_t UIMenuGetMenuItemShortIndex(UIMenu* menu, UIMenuItem* item);
VELX_API UIMenuItem* UIMenuAcquireMenuItemByShortIndex(UIMenu* menu, int32_t index);

// Shows `menu` as a pop-up menu, and runs the item that the user chooses. Returns 0 if the user chooses none.
// `x` and `y` are measured from the top left corner of the screen.
VELX_API int32_t UIMenuDoPopUp(UIMenu* menu, int16_t x, int16_t y, RTBool rightButton, int32_t initialIndex);

// --- Items -----------------------------------------------------------------------

VELX_API UIMenuItem* UIMenuItemNew(const char* title, const char* name, UIMenu* submenu, RTBool longOnly,
                                   char shortcut, int16_t modifiers, UIIcon icon, RTExtension* owner);
VELX_API UIMenuItem* UIMenuItemAcquire(UIMenuItem* item);
VELX_API void UIMenuItemRelease(UIMenuItem* item);
VELX_API void UIMenuItemRemove(UIMenuItem* item); // removes the item from its menu

VELX_API RTAtom UIMenuItemGetName(UIMenuItem* item);
VELX_API int32_t UIMenuItemGetTitle(UIMenuItem* item, char* buffer, int32_t size); // see UIMenuGetTitle
VELX_API void UIMenuItemSetTitle(UIMenuItem* item, const char* title);
VELX_API const char* UIMenuItemGetHelpText(UIMenuItem* item); // null when there is none
VELX_API void UIMenuItemSetHelpText(UIMenuItem* item, const char* text);
VELX_API RTBool UIMenuItemGetShortcut(UIMenuItem* item, char* key, int16_t* modifiers);
// Changes the modifier keys of the item's shortcut. Only the menu server calls this function.
VELX_API void UIMenuItemSetShortcutModifiers(UIMenuItem* item, int16_t modifiers);
VELX_API RTBool UIMenuItemGetLongOnly(UIMenuItem* item);
VELX_API UIIcon UIMenuItemGetIcon(UIMenuItem* item);
VELX_API RTWord UIMenuItemGetServerData(UIMenuItem* item);
VELX_API RTBool UIMenuItemAllowedInFullScreen(UIMenuItem* item);
VELX_API void UIMenuItemSetAllowedInFullScreen(UIMenuItem* item, RTBool allowed);
// Whether the shortcut of `item` also works for a document in a browser's window.
VELX_API RTBool UIMenuItemWorksInBrowser(UIMenuItem* item);
// Returns what `item` does outside the document. This decides whether an action of a document may run the
// item (viewer/app/gate.h).
VELX_API UIActionEffect UIMenuItemGetEffect(UIMenuItem* item);

VELX_API UIMenu* UIMenuItemGetParentMenu(UIMenuItem* item);
VELX_API RTBool UIMenuItemHasSubmenu(UIMenuItem* item);
VELX_API UIMenu* UIMenuItemAcquireSubmenu(UIMenuItem* item);

VELX_API void UIMenuItemSetExecuteProc(UIMenuItem* item, UIExecuteProc procedure, RTWord clientData);
VELX_API void UIMenuItemSetComputeEnabledProc(UIMenuItem* item, UIComputeEnabledProc procedure,
                                              RTWord clientData);
VELX_API void UIMenuItemSetComputeMarkedProc(UIMenuItem* item, UIComputeMarkedProc procedure,
                                             RTWord clientData);
VELX_API UIExecuteProc UIMenuItemGetExecuteProc(UIMenuItem* item);

// These functions call the procedures of `item` to find out whether it is enabled, and whether it has a check
// mark. If a procedure raises an error, the result is false. While any open file waits for data, for example
// from a web server, the procedures are not called, and `item` counts as enabled and not marked.
VELX_API RTBool UIMenuItemIsEnabled(UIMenuItem* item);
VELX_API RTBool UIMenuItemIsMarked(UIMenuItem* item);
// Runs `item` if it is enabled, shows its error to the user, and refreshes the toolbar. While any open file
// waits for data, for example from a web server, beeps instead of running the item.
VELX_API void UIMenuItemExecute(UIMenuItem* item);
VELX_API void UIMenuItemExecuteByShortcut(UIMenuItem* item);

struct UIMenuReleaser {
    void operator()(UIMenu* menu) const { UIMenuRelease(menu); }
    void operator()(UIMenuItem* item) const { UIMenuItemRelease(item); }
};
using UIMenuPtr = std::unique_ptr<UIMenu, UIMenuReleaser>;
using UIMenuItemPtr = std::unique_ptr<UIMenuItem, UIMenuReleaser>;
