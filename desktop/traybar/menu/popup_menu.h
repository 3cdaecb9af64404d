// The bar's own menus: windows with items in one or more columns, and submenus that cascade from them.
//
//     auto menu = std::make_unique<PopupMenu>();
//     menu->AddItem(std::make_unique<MenuItem>(0, kStart, "Start"));
//     menu->MoveTo(corner);
//     menu->owner = this;
//     menu.release()->Show();
//
// A top menu that is shown owns itself. When it closes it tells its owner and is deleted, with its items
// and their submenus, after the current message. An owner that is destroyed first must call Close.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/menu/menu_item.h"

#include <vector>

class WPObject;

namespace traybar {

class MenuOwner {
public:
    virtual void MenuClosed() = 0;
    virtual void ItemChosen(MenuItem* item) = 0; // of any menu in the cascade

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
    void MoveTo(POINTL at); // the point on the screen from which it opens
    void Show();            // takes the focus and the pointer
    void Close(bool all);   // this menu with its submenus, or the whole cascade
    bool IsClosed() const { return closed_; }

    MenuItem* Current() const { return current_; }
    void Select(MenuItem* item); // also before Show
    void OpenSubmenu(MenuItem* item);

    std::vector<std::unique_ptr<MenuItem>> items; // may be sorted before Show
    uint8_t flags = kOpenUpward;                  // kOpen... and kReveal...
    // Submenus inherit these two. Items that represent objects call the second one instead of opening them.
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
    POINTL Layout(); // returns the size that the items take
    void LeaveOutFrom(size_t index);
    RECTL PlaceOnScreen(POINTL size) const;
    RECTL ItemRect(size_t index) const;
    MenuItem* ItemAt(POINTL at) const;
    size_t IndexOf(const MenuItem* item) const; // visibleCount_ if it is not shown
    void OnPaint();
    void Paint(HPS ps, const RECTL& update);

    // menu_input.cpp
    void CreateWindow();
    static MRESULT PopupMenuWndProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2); // false if it is left to the system
    void Dismiss();
    void OnTimer();
    PopupMenu* MenuAt(POINTL* at);
    void MouseMove(POINTL at);
    void Click(POINTL at, Button button);
    void ClickItem(MenuItem* item, POINTL at, Button button);
    void Activate(MenuItem* item, bool mayOpen);
    void Key(uint16_t key);
    void Step(size_t from, bool down);

    struct Column {
        int32_t left, width;
    };
    HWND hwnd_ = 0;
    POINTL point_;
    PopupMenu *parent_ = nullptr, *openSubmenu_ = nullptr;
    MenuItem *current_ = nullptr, *openItem_ = nullptr;
    std::optional<uint32_t> lastActivity_; // of a selection that the user made
    std::vector<Column> columns_;
    size_t rowsPerColumn_ = 1, visibleCount_ = 0;
    RECTL rect_ = {}; // of the window
    bool confirming_ = false, animate_ = true, shown_ = false, closed_ = false;
    bool secondPressed_ = false; // the second button went down on an item
    const bool followPointer_;
};

} // namespace traybar

// For those who work on the library: a menu of 120 items of all kinds.
VELX_API void TestMenu();
VELX_API void DumpAllocs(); // does nothing, because the library keeps no list of its memory
