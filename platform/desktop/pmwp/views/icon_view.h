// A window that shows the content of an object as icons: a folder's in sorted rows that scroll, the
// desktop's where the user has put them. icon_view.cpp lays them out and draws them; icon_input.cpp
// has the pointer, the keys, and drag and drop.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/views/views.h"

struct DRAGINFO;

namespace platform::desktop {

class IconView {
public:
    static constexpr char kFolderClass[] = "Icons", kDesktopClass[] = "Desktop";
    static void Register();
    static void Attach(HWND window, WPObject* object); // the view goes with the window
    static void TellAll(bool moved);

    IconView(HWND window, WPObject* object);

private:
    // Pixels count from the top left corner of the content.
    struct Item {
        WPObject* object;
        std::string title;
        POINTL corner = {};
        bool selected = false;
    };
    static constexpr int32_t kCellWidth = 104, kCellHeight = 84, kMargin = 8, kIconSize = 32;

    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2);

    void Refresh();
    void RefreshSoon();
    void LayOut();
    void PlaceOnDesktop();
    void ScrollTo(int32_t top);
    void Scroll(uint16_t command);
    void Paint();
    void PaintItem(HPS ps, const Item& item, int32_t ground, bool hasFocus);
    void Redraw();
    POINTL Size() const;
    RECTL CellOf(const Item& item) const;
    Item* ItemAt(POINTL at);
    Item* Current();
    void Close();

    void Select(Item* item, uint16_t keys);
    std::vector<WPObject*> Selection() const;
    void Press(POINTL at, uint16_t keys);
    bool Key(uint16_t flags, uint16_t key, char character);
    void Step(int32_t dx, int32_t dy, uint16_t keys);
    void FindByLetter(char letter);
    void OpenSelection(uint32_t view);
    void ShowMenu(Item* item, POINTL at);
    void Command(uint16_t command);
    void Drag();
    WPObject* DropTarget(DRAGINFO* info, const std::vector<WPObject*>& dragged);
    MRESULT DragOver(DRAGINFO* info);
    void Drop(DRAGINFO* info);
    void Highlight(WPObject* target);
    POINTL DropPoint(DRAGINFO* info) const;

    const HWND window_, frame_;
    WPObject* const object_;
    const bool isDesktop_;
    HWND bar_ = 0, menu_ = 0;
    std::vector<Item> items_;
    WPObject *current_ = nullptr, *menuObject_ = nullptr, *dropTarget_ = nullptr;
    int32_t top_ = 0, height_ = 0;
    std::optional<POINTL> pressed_; // where a drag would begin
    bool refreshWaits_ = false;
};

} // namespace platform::desktop
