// The menu bar, and the searches through all its menus.
#include "support/atom.h"
#include "support/error.h"
#include "viewer/base/calls.h"
#include "viewer/menus/menu_records.h"

using namespace viewer;

// Only the pointer is kept, so the server's record must exist for as long as it is registered.
static const UIMenubarServer* registeredServer;

void UIMenubarRegisterServer(const UIMenubarServer* server) { registeredServer = server; }

const UIMenubarServer& viewer::MenubarServer() {
    // Stands in before registration. Its procedures are null, which is why the callers test each
    // procedure before they call it.
    static constexpr UIMenubarServer none;
    return registeredServer ? *registeredServer : none;
}

UIMenubar* UIMenubarNew() {
    // If the server's procedure raises an error, the deleter destroys the new bar again. The
    // server's destroyMenubar is then called while serverData is still 0.
    std::unique_ptr<UIMenubar, decltype(&UIMenubarDestroy)> bar(new UIMenubar, UIMenubarDestroy);
    if (const auto create = MenubarServer().newMenubar) bar->serverData = create(bar.get());
    return bar.release();
}

void UIMenubarDestroy(UIMenubar* bar) {
    if (!bar) return;
    // Frees the record only at the end, after the server has been told, because destroyMenubar
    // still receives the bar.
    const std::unique_ptr<UIMenubar> owned(bar);
    // The list is emptied before the first release, so code that runs during a release can't
    // change the list in this loop. A menu can outlive the bar if others hold references, so its
    // link to the bar is cut first.
    for (UIMenu* menu : std::exchange(bar->menus, {})) {
        menu->parentBar = nullptr;
        UIMenuRelease(menu);
    }
    if (const auto destroy = MenubarServer().destroyMenubar) destroy(bar);
}

RTWord UIMenubarGetServerData(UIMenubar* bar) { return bar ? bar->serverData : 0; }

void UIMenubarShow(UIMenubar* bar) {
    if (!bar) return;
    if (const auto show = MenubarServer().showMenubar) show(bar);
    // Set after the server's call, so an error there leaves the recorded state as it was.
    bar->isVisible = true;
}

void UIMenubarHide(UIMenubar* bar) {
    if (!bar) return;
    if (const auto hide = MenubarServer().hideMenubar) hide(bar);
    bar->isVisible = false;
}

RTBool UIMenubarIsVisible(UIMenubar* bar) { return bar && bar->isVisible; }

// --- The menus of the menu bar ---------------------------------------------------

void UIMenubarAddMenu(UIMenubar* bar, UIMenu* menu, int32_t index) {
    // A menu belongs to one bar at most. One that is already in a bar must be removed before it
    // can be added again.
    if (!bar || !menu || menu->parentBar) return;
    // From here on `index` is the real place, which the server also receives: with three menus, 9
    // becomes 3.
    index = InsertAt(bar->menus, menu, index);
    // This reference belongs to the bar. UIMenuRemove and UIMenubarDestroy give it back.
    UIMenuAcquire(menu)->parentBar = bar;

    const auto added = MenubarServer().menuAdded;
    const RTErrorCode error = added ? RTTry([&] { added(bar, menu, index); }) : 0;
    if (!error) return;
    // The server refused the menu, so the list, the link and the reference are all restored before
    // the error goes on to the caller. Raise must come last, because it does not return.
    std::erase(bar->menus, menu);
    menu->parentBar = nullptr;
    UIMenuRelease(menu);
    Raise(error);
}

void UIMenuRemove(UIMenu* menu) {
    // A menu with a parent item is a submenu and is not removed here.
    if (!menu || !menu->parentBar || menu->parentItem) return;
    UIMenubar* bar = menu->parentBar;
    // The server needs the old place, which can't be found once the menu is out of the list.
    const int32_t index = IndexIn(bar->menus, menu);
    std::erase(bar->menus, menu);
    // Runs after the server's call, even if that raises an error. The server therefore still
    // receives an existing menu with its link to the bar, though the list no longer contains it.
    const AtExit release([menu] {
        menu->parentBar = nullptr;
        UIMenuRelease(menu);
    });
    if (const auto removed = MenubarServer().menuRemoved) removed(bar, menu, index);
}

int32_t UIMenubarGetNumMenus(UIMenubar* bar) { return bar ? int32_t(bar->menus.size()) : 0; }
int32_t UIMenubarGetMenuIndex(UIMenubar* bar, UIMenu* menu) { return bar ? IndexIn(bar->menus, menu) : -1; }

UIMenu* UIMenubarAcquireMenuByIndex(UIMenubar* bar, int32_t index) {
    return bar ? UIMenuAcquire(EntryAt(bar->menus, index)) : nullptr;
}

// --- Searches --------------------------------------------------------------------
//
// A predicate may change the menus, so the searches go through them by index, and hold a reference to the
// current menu or item.

template <class Test> static UIMenuPtr FindMenu(UIMenuPtr menu, const Test& matches) {
    // Depth first: a menu is tested before its submenus, and a null menu ends the branch. The
    // parameter owns a reference, which keeps the menu alive while the test runs.
    if (!menu || matches(menu.get())) return menu;
    // The number of items is read again on each pass, because a test may have added or removed
    // some.
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu.get()); i++) {
        UIMenuPtr submenu(UIMenuItemAcquireSubmenu(EntryAt(menu->items, i)));
        if (UIMenuPtr found = FindMenu(std::move(submenu), matches)) return found;
    }
    return nullptr;
}

template <class Test> static UIMenuItemPtr FindItem(UIMenuPtr menu, const Test& matches) {
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu.get()); i++) {
        UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu.get(), i));
        // An item comes before the items of its submenu, so the first match in the order of
        // display wins.
        if (matches(item.get())) return item;
        if (UIMenuItemPtr found = FindItem(UIMenuPtr(UIMenuAcquire(item->submenu)), matches)) return found;
    }
    return nullptr;
}

template <class Test> static UIMenuItemPtr FindItem(UIMenubar* bar, const Test& matches) {
    for (int32_t i = 0; i < UIMenubarGetNumMenus(bar); i++) {
        if (UIMenuItemPtr found = FindItem(UIMenuPtr(UIMenubarAcquireMenuByIndex(bar, i)), matches))
            return found;
    }
    return nullptr;
}

UIMenu* UIMenubarAcquireMenuByPredicate(UIMenubar* bar, UIMenuPredicate predicate, RTWord clientData) {
    auto matches = [&](UIMenu* menu) {
        bool isMatch = false;
        // An error in the predicate counts as no match, and the search goes on.
        RTIgnoreErrors([&] { isMatch = predicate(menu, clientData); });
        return isMatch;
    };
    for (int32_t i = 0; predicate && i < UIMenubarGetNumMenus(bar); i++) {
        UIMenuPtr found = FindMenu(UIMenuPtr(UIMenubarAcquireMenuByIndex(bar, i)), matches);
        // The reference passes to the caller, who must release it.
        if (found) return found.release();
    }
    return nullptr;
}

UIMenuItem* UIMenubarAcquireMenuItemByPredicate(UIMenubar* bar, UIMenuItemPredicate predicate,
                                                RTWord clientData) {
    if (!predicate) return nullptr;
    // Here an error in the predicate is not caught, unlike in the search for menus: it ends the
    // search and reaches the caller.
    return FindItem(bar, [&](UIMenuItem* item) { return predicate(item, clientData); }).release();
}

// Whether `name` is the atom of the C string `text`. An item or menu without a name never matches.
static bool IsNamed(RTAtom name, RTWord text) {
    RTAtom wanted;
    // The lookup does not create an atom. A text that is not yet an atom can't be the name of a
    // menu or item, so it matches nothing.
    return text && name != atom::Empty && RTAtomExistsForString(FromWord<const char*>(text), &wanted) &&
           name == wanted;
}

RTBool matchMenuName(UIMenu* menu, RTWord name) { return IsNamed(UIMenuGetName(menu), name); }
RTBool matchMenuItemName(UIMenuItem* item, RTWord name) { return IsNamed(UIMenuItemGetName(item), name); }

RTBool matchMenuItemShortcut(UIMenuItem* item, RTWord shortcut) {
    const auto* wanted = FromWord<const UIMenuShortcut*>(shortcut);
    // Key 0 means that the item has no shortcut, and never matches. The modifiers must be exactly
    // the same; an additional one prevents a match.
    return item && item->shortcut.key && item->shortcut.key == wanted->key &&
           item->shortcut.modifiers == wanted->modifiers;
}

UIMenu* UIMenubarAcquireMenuByName(UIMenubar* bar, const char* name) {
    return UIMenubarAcquireMenuByPredicate(bar, matchMenuName, ToWord(name));
}

UIMenuItem* UIMenubarAcquireMenuItemByName(UIMenubar* bar, const char* name) {
    return UIMenubarAcquireMenuItemByPredicate(bar, matchMenuItemName, ToWord(name));
}

UIMenuItem* UIMenubarAcquireMenuItemByShortcut(UIMenubar* bar, char key, int16_t modifiers) {
    // matchMenuItemShortcut compares keys exactly, so the key is converted here: 's' is searched
    // as 'S'.
    const UIMenuShortcut wanted = {UpperCaseKey(key), modifiers};
    // The address of a local variable is enough, because the search is over before this function
    // returns.
    return UIMenubarAcquireMenuItemByPredicate(bar, matchMenuItemShortcut, ToWord(&wanted));
}

UIMenuItem* UIMenubarAcquireMenuItemByServerData(UIMenubar* bar, RTWord serverData) {
    // Returns the first item with this value, so 0 finds an item to which the server has attached
    // nothing.
    return FindItem(bar, [=](UIMenuItem* item) { return item->serverData == serverData; }).release();
}

UIMenu* UIMenubarAcquireMenuByMenuItem(UIMenubar* bar, UIMenuItem* item) {
    // `item` is only compared and never read, so it need not exist any more. If it is not in this
    // bar, the result is null. `found` keeps the item alive until its parent menu has been
    // acquired.
    const UIMenuItemPtr found = FindItem(bar, [=](UIMenuItem* each) { return each == item; });
    return UIMenuAcquire(UIMenuItemGetParentMenu(found.get()));
}
