// Menus of the tray bar. A menu is a window with items in one or more columns.
//
//     auto menu = std::make_unique<PopupMenu>();
//     menu->AddItem(std::make_unique<MenuItem>(0, kStart, "Start"));
//     menu->MoveTo(corner);
//     menu->owner = this;
//     menu.release()->Show();
//
// When a menu that is not a submenu closes after Show, it calls MenuClosed of its owner, and is deleted with
// its items and submenus after the current message. If the owner is destroyed earlier, it must call Close.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/menu/menu_item.h"

#include <vector>

class WPObject;

namespace traybar {

class MenuOwner {
public:
    virtual void MenuClosed() = 0;
    virtual void ItemChosen(MenuItem* item) = 0; // also called for the items of submenus

protected:
    ~MenuOwner() = default;
};

class PopupMenu {
public:
    explicit PopupMenu(POINTL at = {});
    ~PopupMenu();
    PopupMenu(const PopupMenu&) = delete;
    PopupMenu& operator=(const PopupMenu&) = delete;

    HWND Window() const { return hwnd_; }

    MenuItem* AddItem(std::unique_ptr<MenuItem> item);
    void Clear();
    void MoveTo(POINTL at); // sets the point on the screen at which the menu opens
    void Show();            // shows the menu, which gets the focus and captures the mouse
    // Closes this menu and its submenus, or if `all` is true, all open menus.
    void Close(bool all);
    bool IsClosed() const { return closed_; }

    MenuItem* Current() const { return current_; }
    void Select(MenuItem* item); // can also be called before Show
    void OpenSubmenu(MenuItem* item);

    std::vector<std::unique_ptr<MenuItem>> items; // their order may be changed before Show
    uint8_t flags = kOpenUpward;                  // the kOpen and kReveal flags of offscreen.h
    // Submenus inherit `owner` and `chooseCallback`. Items that stand for desktop objects call the callback,
    // if any, instead of opening their objects.
    MenuOwner* owner = nullptr;
    void (*chooseCallback)(WPObject* chosen) = nullptr;

private:
    enum class Button { First, Second, Context };

    // popup_menu.cpp
    void SetParentMenu(PopupMenu* parent);
    PopupMenu* Top();
    void TakeInput();
    void Hide();
    void DestroyWindow();
    void Choose(MenuItem* item);

    // menu_layout.cpp
    void RemoveDoubledSeparators();
    POINTL Layout(); // returns the size of the area with the items
    void LeaveOutFrom(size_t index);
    RECTL PlaceOnScreen(POINTL size) const;
    RECTL ItemRect(size_t index) const;
    MenuItem* ItemAt(POINTL at) const;
    size_t IndexOf(const MenuItem* item) const; // returns visibleCount_ if the item is not shown
    void OnPaint();
    void Paint(HPS ps, const RECTL& update);

    // menu_input.cpp
    void CreateWindow();
    static MRESULT PopupMenuWndProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    // Handles a message of the menu's window. Returns false if the default procedure must handle it.
    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2);
    void Dismiss();
    void OnTimer();
    PopupMenu* MenuAt(POINTL* at);
    void MouseMove(POINTL at);
    // `held` has a bit (KC_) for each modifier key that was held.
    void Click(POINTL at, Button button, uint16_t held);
    void ClickItem(MenuItem* item, POINTL at, Button button);
    void Activate(MenuItem* item, bool mayOpen);
    void Key(uint16_t key, uint16_t held);
    void Step(size_t from, bool down);

    struct Column {
        int32_t left, width;
    };
    HWND hwnd_ = 0;
    POINTL point_;
    PopupMenu *parent_ = nullptr, *openSubmenu_ = nullptr;
    MenuItem *current_ = nullptr, *openItem_ = nullptr;
    // The time at which the user last selected an item or pressed a key. Half a second later, the submenu of
    // the selected item opens. Empty if no submenu shall open.
    std::optional<uint32_t> lastActivity_;
    std::vector<Column> columns_;
    size_t rowsPerColumn_ = 1, visibleCount_ = 0;
    RECTL rect_ = {}; // the area of the window, in its own coordinates
    bool confirming_ = false, animate_ = true, shown_ = false, closed_ = false;
    bool secondPressed_ = false;
    const bool followPointer_;
};

} // namespace traybar

// For developers of the tray bar: shows a menu of 120 items.
VELX_API void TestMenu();
VELX_API void DumpAllocs(); // does nothing, because the library keeps no list of its memory
