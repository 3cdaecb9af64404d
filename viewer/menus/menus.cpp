// Menus and their items.
#include "support/atom.h"
#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/base/strings.h"
#include "viewer/menus/menu_records.h"
#include "viewer/menus/toolbar.h"

using namespace viewer;

// The title goes into a std::string, which must not be built from a null pointer, so a null title
// becomes an empty one.
static const char* OrEmpty(const char* text) { return text ? text : ""; }
static RTAtom NameAtom(const char* name) { return name ? RTAtomFromString(name) : kNoAtom; }

// Without a buffer the whole length is returned and `size` is ignored, so a caller can ask for the
// length first. With a buffer the result is the length of what was copied, which may be less.
static int32_t CopyTitle(std::string_view title, char* buffer, int32_t size) {
    return buffer ? viewer::CopyText(title, buffer, size) : int32_t(title.size());
}

// `menu` owns the record until the last line. If newMenu raises an error, the record is therefore
// released on the way out, and the caller gets the error instead of a menu.
UIMenu* UIMenuNew(const char* title, const char* name, RTExtension* owner) {
    UIMenuPtr menu(new UIMenu{.title = OrEmpty(title), .name = NameAtom(name), .owner = owner});
    if (const auto create = MenubarServer().newMenu) menu->serverData = create(menu.get());
    return menu.release();
}

UIMenu* UIMenuAcquire(UIMenu* menu) {
    if (menu) menu->references++;
    return menu;
}

// Drops one reference, and destroys the menu with the last one. The items go first, then the
// server is told, and then the record is deleted.
void UIMenuRelease(UIMenu* menu) {
    if (!menu || --menu->references > 0) return;
    // Keep a reference while the menu is being destroyed. Otherwise, if the shell acquired and released the
    // menu meanwhile, it would be destroyed twice.
    menu->references = 1;
    // The list is emptied before any item is released, so a server procedure that looks at the
    // menu meanwhile finds no items that are already gone. An item that someone else still holds
    // lives on. Its parent must be cleared, or it would point to a deleted menu and
    // UIMenuAddMenuItem would refuse to add it elsewhere.
    for (UIMenuItem* item : std::exchange(menu->items, {})) {
        item->parent = nullptr;
        UIMenuItemRelease(item);
    }
    // An error of the server must not get past this line, or the record would never be deleted.
    if (const auto release = MenubarServer().releaseMenu) RTTryInCleanUp([&] { release(menu); });
    delete menu;
}

RTAtom UIMenuGetName(UIMenu* menu) { return menu ? menu->name : kNoAtom; }
RTWord UIMenuGetServerData(UIMenu* menu) { return menu ? menu->serverData : 0; }
UIMenubar* UIMenuGetParentMenubar(UIMenu* menu) { return menu ? menu->parentBar : nullptr; }
UIMenuItem* UIMenuGetParentMenuItem(UIMenu* menu) { return menu ? menu->parentItem : nullptr; }

int32_t UIMenuGetTitle(UIMenu* menu, char* buffer, int32_t size) {
    return CopyTitle(menu ? menu->title.c_str() : "", buffer, size);
}

// Undoes what UIMenuAddMenuItem did to the list, the parent and the reference count. The release
// comes last because it may destroy `item`, when the menu held the only reference.
static void TakeOut(UIMenu* menu, UIMenuItem* item) {
    std::erase(menu->items, item);
    item->parent = nullptr;
    UIMenuItemRelease(item);
}

void UIMenuAddMenuItem(UIMenu* menu, UIMenuItem* item, int32_t index) {
    if (!menu || !item || item->parent) return;
    // From here on `index` is the position that InsertAt returned, not the caller's value, which
    // may be kMenuAppend. The server is told this position.
    index = InsertAt(menu->items, item, index);
    UIMenuItemAcquire(item)->parent = menu;

    const auto added = MenubarServer().menuItemAdded;
    // The item is already in the menu when the server is called, so the server can look it up by
    // its index. The error is caught only to take the item out again, and is then raised anew. The
    // caller's own reference keeps the item alive through this.
    const RTErrorCode error = added ? RTTry([&] { added(menu, index); }) : 0;
    if (!error) return;
    TakeOut(menu, item);
    Raise(error);
}

// The server is called first, while the index is still valid. An error that it raises is passed on
// and leaves the item in the menu. After TakeOut, `item` may no longer exist, so a caller that
// still needs it must hold a reference.
void UIMenuItemRemove(UIMenuItem* item) {
    UIMenu* menu = UIMenuItemGetParentMenu(item);
    if (!menu) return;
    if (const auto removed = MenubarServer().menuItemRemoved) removed(menu, IndexIn(menu->items, item));
    TakeOut(menu, item);
}

int32_t UIMenuGetNumMenuItems(UIMenu* menu) { return menu ? int32_t(menu->items.size()) : 0; }
int32_t UIMenuGetMenuItemIndex(UIMenu* menu, UIMenuItem* item) {
    return menu ? IndexIn(menu->items, item) : -1;
}

UIMenuItem* UIMenuAcquireMenuItemByIndex(UIMenu* menu, int32_t index) {
    return menu ? UIMenuItemAcquire(EntryAt(menu->items, index)) : nullptr;
}

UIMenuItem* UIMenuAcquireMenuItemByName(UIMenu* menu, const char* name) {
    // A null name must stop here. Looked up as kNoAtom, it would match an item that was created
    // without a name.
    if (!menu || !name) return nullptr;
    const auto found = std::ranges::find(menu->items, RTAtomFromString(name), &UIMenuItem::name);
    return found == menu->items.end() ? nullptr : UIMenuItemAcquire(*found);
}

int32_t UIMenuFindFirstMarkedItem(UIMenu* menu) {
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu); i++) {
        if (UIMenuItemIsMarked(EntryAt(menu->items, i))) return i;
    }
    return -1;
}

// Works on a copy, so the menu itself keeps its long-only items. With the items a, b and c, of
// which b is long-only, the list is a, c: item c has index 2 in the menu but short index 1.
static std::vector<UIMenuItem*> ShortItems(const UIMenu* menu) {
    std::vector<UIMenuItem*> items;
    if (menu) items = menu->items;
    std::erase_if(items, UIMenuItemGetLongOnly);
    return items;
}

int32_t UIMenuGetMenuItemShortIndex(UIMenu* menu, UIMenuItem* item) {
    return IndexIn(ShortItems(menu), item);
}

UIMenuItem* UIMenuAcquireMenuItemByShortIndex(UIMenu* menu, int32_t index) {
    return UIMenuItemAcquire(EntryAt(ShortItems(menu), index));
}

int32_t UIMenuDoPopUp(UIMenu* menu, int16_t x, int16_t y, RTBool rightButton, int32_t initialIndex) {
    const auto popUp = MenubarServer().popUp;
    // A null menu or a server without popUp gives 0, the same result as when the user chooses
    // nothing.
    return menu && popUp ? popUp(menu, x, y, rightButton, initialIndex) : 0;
}

UIMenuItem* UIMenuItemNew(const char* title, const char* name, UIMenu* submenu, RTBool longOnly,
                          char shortcut, int16_t modifiers, UIIcon icon, RTExtension* owner) {
    UIMenuItemPtr item(new UIMenuItem{.title = OrEmpty(title),
                                      .name = NameAtom(name),
                                      .owner = owner,
                                      .shortcut = {UpperCaseKey(shortcut), modifiers},
                                      .icon = icon,
                                      .isLongOnly = longOnly != 0});
    // The item takes a reference of its own, so the caller still has to release `submenu`. The
    // pointer back to the item is not counted, since two counted pointers would keep each other
    // alive. If a submenu is given to two items, the later one becomes its parent.
    item->submenu = UIMenuAcquire(submenu);
    if (submenu) submenu->parentItem = item.get();
    // The submenu is linked by now, so the server can see it. If the server raises an error,
    // `item` is released, which also unlinks the submenu.
    if (const auto create = MenubarServer().newMenuItem) item->serverData = create(item.get());
    return item.release();
}

UIMenuItem* UIMenuItemAcquire(UIMenuItem* item) {
    if (item) item->references++;
    return item;
}

void UIMenuItemRelease(UIMenuItem* item) {
    if (!item || --item->references > 0) return;
    // Keep a reference while the item is being destroyed. Otherwise, if the shell acquired and released the
    // item meanwhile, it would be destroyed twice.
    item->references = 1;
    // The submenu may have been given to a later item, and then its parent is that item and must
    // stay. Otherwise the pointer must be cleared, because the submenu can outlive this item.
    if (item->submenu && item->submenu->parentItem == item) item->submenu->parentItem = nullptr;
    UIMenuRelease(std::exchange(item->submenu, nullptr));
    if (const auto release = MenubarServer().releaseMenuItem) RTTryInCleanUp([&] { release(item); });
    delete item;
}

RTAtom UIMenuItemGetName(UIMenuItem* item) { return item ? item->name : kNoAtom; }
RTBool UIMenuItemGetLongOnly(UIMenuItem* item) { return item && item->isLongOnly; }
UIIcon UIMenuItemGetIcon(UIMenuItem* item) { return item ? item->icon : 0; }
RTWord UIMenuItemGetServerData(UIMenuItem* item) { return item ? item->serverData : 0; }
UIMenu* UIMenuItemGetParentMenu(UIMenuItem* item) { return item ? item->parent : nullptr; }
RTBool UIMenuItemHasSubmenu(UIMenuItem* item) { return item && item->submenu; }
UIMenu* UIMenuItemAcquireSubmenu(UIMenuItem* item) { return item ? UIMenuAcquire(item->submenu) : nullptr; }
RTBool UIMenuItemWorksInBrowser(UIMenuItem* item) { return item && item->worksInBrowser; }
RTBool UIMenuItemAllowedInFullScreen(UIMenuItem* item) { return item && item->isAllowedInFullScreen; }

void UIMenuItemSetAllowedInFullScreen(UIMenuItem* item, RTBool allowed) {
    if (item) item->isAllowedInFullScreen = allowed;
}

UIActionEffect UIMenuItemGetEffect(UIMenuItem* item) { return item ? item->effect : kEffectInside; }

int32_t UIMenuItemGetTitle(UIMenuItem* item, char* buffer, int32_t size) {
    return CopyTitle(item ? item->title.c_str() : "", buffer, size);
}

// The server is called after the change, so it reads the new title from the item. If it raises an
// error, the new title stays.
void UIMenuItemSetTitle(UIMenuItem* item, const char* title) {
    if (!item) return;
    item->title = OrEmpty(title);
    if (const auto changed = MenubarServer().menuItemTitleChanged) changed(item);
}

// The text belongs to the item: the pointer is good until the help text is set again or the item
// is destroyed. An empty text is returned as "", and only a missing one as null.
const char* UIMenuItemGetHelpText(UIMenuItem* item) {
    return item && item->helpText ? item->helpText->c_str() : nullptr;
}

void UIMenuItemSetHelpText(UIMenuItem* item, const char* text) {
    if (item) item->helpText = text ? std::optional<std::string>(text) : std::nullopt;
}

// Both results are written even when there is no shortcut, and are then 0. Modifiers that were set
// for an item without a key are not reported. Either pointer may be null.
RTBool UIMenuItemGetShortcut(UIMenuItem* item, char* key, int16_t* modifiers) {
    const UIMenuShortcut shortcut = item && item->shortcut.key ? item->shortcut : UIMenuShortcut{};
    if (key) *key = shortcut.key;
    if (modifiers) *modifiers = shortcut.modifiers;
    return shortcut.key != 0;
}

void UIMenuItemSetShortcutModifiers(UIMenuItem* item, int16_t modifiers) {
    if (item) item->shortcut.modifiers = modifiers;
}

void UIMenuItemSetExecuteProc(UIMenuItem* item, UIExecuteProc procedure, RTWord clientData) {
    if (item) item->command.execute = {procedure, clientData};
}

void UIMenuItemSetComputeEnabledProc(UIMenuItem* item, UIComputeEnabledProc procedure, RTWord clientData) {
    if (item) item->command.enabled = {procedure, clientData};
}

void UIMenuItemSetComputeMarkedProc(UIMenuItem* item, UIComputeMarkedProc procedure, RTWord clientData) {
    if (item) item->command.marked = {procedure, clientData};
}

UIExecuteProc UIMenuItemGetExecuteProc(UIMenuItem* item) {
    return item ? item->command.execute.procedure : nullptr;
}

RTBool UIMenuItemIsEnabled(UIMenuItem* item) { return item && IsEnabled(item->command); }
RTBool UIMenuItemIsMarked(UIMenuItem* item) { return item && IsMarked(item->command); }

// The command may remove and destroy its own item, so `item` must not be used after Run. The
// toolbar is refreshed even for a null item.
void UIMenuItemExecute(UIMenuItem* item) {
    if (item) Run(item->command);
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
}

void UIMenuItemExecuteByShortcut(UIMenuItem* item) { UIMenuItemExecute(item); }
