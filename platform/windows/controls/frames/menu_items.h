// The items of one menu window: what they are, and where they are drawn.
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
    // Lays the items out, and returns the total size. A bar gets as many lines as it needs.
    POINTL Arrange(int32_t width);
    int ItemAt(POINTL at) const;           // -1 if none
    int Next(int from, int step) const;    // the next one that can be selected, going round
    int WithLetter(char32_t letter) const; // -1 if none
    bool CanChoose(int item) const;
    void Select(int item);
    void ScrollBy(int32_t pixels);
    RECTL PlaceOf(int item) const; // in the window

    std::vector<Item> items;
    int selected = -1;
    int32_t scrolled = 0;

private:
    // The menu that holds an item, and the item's place there; null if there is none.
    MenuItems* Find(uint16_t id, bool inside, size_t* at);
    MRESULT Take(MPARAM id, bool destroy);
    void Changed();
    void Paint();
    void PaintIcon(Painter& on);

    int32_t contents_ = 0, shortcuts_ = 0; // height; where the shortcuts end
};

} // namespace platform
