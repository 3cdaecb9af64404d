// Stores the items of one menu, computes their positions and draws them.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/frames/menu.h"

#include <vector>

namespace platform {

class MenuItems : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

    struct Item {
        MENUITEM record;
        std::string text;
        RECTL place = {}; // y counts down from the top of the contents
    };
    bool Bar() const { return Style() & MS_ACTIONBAR; }
    // Arranges the items, and returns the size of the menu. A menu bar is `width` wide, and gets as many
    // lines as its items need.
    POINTL Arrange(int32_t width);
    int ItemAt(POINTL at) const; // -1 if none
    // Returns the next item that is not a separator, or -1. `step` is 1 or -1. The first item follows the
    // last one.
    int Next(int from, int step) const;
    int WithLetter(char32_t letter) const; // -1 if none
    bool CanChoose(int item) const;
    void Select(int item);
    void ScrollBy(int32_t pixels);
    RECTL PlaceOf(int item) const; // in coordinates of the window

    std::vector<Item> items;
    int selected = -1;
    int32_t scrolled = 0;

private:
    // Returns the menu that contains the item `id`, and stores the index of the item in `at`. Returns null if
    // there is no such item. If `inside` is true, submenus are searched, too.
    MenuItems* Find(uint16_t id, bool inside, size_t* at);
    MRESULT Take(MPARAM id, bool destroy);
    void Changed();
    void Paint();
    void PaintIcon(Painter& on);

    // The height of all items together, and the right edge of the column with the names of the shortcuts.
    int32_t contents_ = 0, shortcuts_ = 0;
};

} // namespace platform
