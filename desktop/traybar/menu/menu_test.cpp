/*
 * Tests the menus from outside: they open real windows, send keys, clicks and timer ticks, and
 * look at the chosen number, the visible windows and the pixels. Open builds a menu from a list of
 * item kinds and shows it, with the fixture as its owner. A closing menu deletes itself, so
 * MenuClosed resets the fixture's pointer, and a null `menu` is how the tests recognize a closed
 * one. Items are identified by numbers, whose digits tell the path through the submenus.
 */
#include "desktop/traybar/menu/popup_menu.h"

#include "desktop/traybar/bar/test_bar.h"
#include "desktop/traybar/base/test_fault.h"
#include "platform/windows/controls/button.h"

using namespace traybar;

namespace {

constexpr uintptr_t kFaulty = 666;

// An item whose submenu has three more such items. The number of each is the number of this item with one
// more digit.
struct Item : MenuItem {
    Item(uint8_t kind, uintptr_t number) : MenuItem(kind, number, "Item number") {}
    // Only the first item inherits the flags, so a cascade can be followed to any depth through
    // it: item 5 has 51, 52 and 53, and 51 has 511, 512 and 513.
    std::unique_ptr<PopupMenu> CreateSubmenu() override {
        auto submenu = std::make_unique<PopupMenu>();
        for (uintptr_t digit : {1, 2, 3})
            submenu->AddItem(std::make_unique<Item>(digit == 1 ? flags : 0, id * 10 + digit));
        return submenu;
    }
    void Choose() override {
        if (id == kFaulty) TouchForbiddenMemory();
    }
};

class Menus : public BarTest, public MenuOwner {
protected:
    // Opens a menu with one item for each element of `kinds`, numbered from 1.
    void Open(const std::vector<uint8_t>& kinds, POINTL at = {100, 100}, uint8_t flags = kOpenUpward) {
        // Not owned by the fixture, because the menu deletes itself after closing.
        menu = new PopupMenu(at);
        // Numbers are given before Show removes doubled separators, so they can differ from the
        // final positions.
        for (uint8_t kind : kinds) menu->AddItem(std::make_unique<Item>(kind, menu->items.size() + 1));
        menu->owner = this;
        menu->flags = flags;
        menu->Show();
        Pump();
    }
    void MenuClosed() override { menu = nullptr; }
    void ItemChosen(MenuItem* item) override { chosen = item->id; }

    // An open menu takes the focus, so the focus window is the menu opened last. Without an open
    // menu the result is of no use.
    static RECTL Innermost() { return PlaceOf(WinQueryFocus()); }
    // The 12 pixels are the border of 2 and half a row of 20, so the point is at middle height of
    // the row.
    static POINTL Row(const RECTL& place, int row) { return {place.xLeft + 3, place.yTop - 12 - 20 * row}; }
    static size_t Shown() {
        // One window stays visible without any menu, so 0 means that no menu is shown.
        return size_t(std::ranges::count_if(platform::ChildWindows(HWND_DESKTOP), WinIsWindowVisible)) - 1;
    }
    static void Keys(const std::string& keys) {
        std::istringstream words(keys);
        for (std::string key; words >> key;) Play("key " + key);
    }

    PopupMenu* menu = nullptr;
    uintptr_t chosen = 0;
};

TEST_F(Menus, LongOnesHaveColumnsAsFarAsTheScreenGoes) {
    Open({0});
    // All items have the same text, so one item is enough to measure a column.
    const int32_t column = Innermost().xRight - Innermost().xLeft;
    Keys("Esc");

    Open(std::vector<uint8_t>(100), {790, 22});
    const RECTL place = Innermost();
    // 100 items in columns of 28 need four columns, with three gaps of 4 between them. Moved back
    // onto the screen, the menu ends at 799.
    EXPECT_EQ(place, (RECTL{799 - 4 * column - 12, 22, 799, 22 + 28 * 20 + 4}));
    // Three full columns hold 84 items, so row 15 of the fourth, counted from 0, is item 100.
    Click({place.xRight - 10, Row(place, 15).y});
    EXPECT_EQ(chosen, 100u);

    Open(std::vector<uint8_t>(5000), {0, 578}, kOpenDownward);
    const size_t shown = menu->items.size();
    EXPECT_EQ(menu->items.back()->text, "Only the first " + std::to_string(shown - 1) + " are shown.");
    // A menu that opens downward starts with its last item selected, here the note, so Up leads to
    // the last real item.
    Keys("Up Enter");
    EXPECT_EQ(chosen, shown - 1);
    // n columns need n * column + (n - 1) * 4 pixels. The wide note may cost one column, hence the
    // tolerance of 28.
    EXPECT_NEAR(double(shown), 28 * ((kWidth + 4) / (column + 4)), 28);
}

TEST_F(Menus, KeysWalkOpenAndChoose) {
    const std::pair<const char*, uintptr_t> cases[] = {
        {"Home Enter", 2},
        {"Home Up Enter", 6},
        {"End Down Left Enter", 2},
        {"Home Down Enter Esc", 0}, // the item is inactive
        {"End Up Right Enter", 53}, // the last item of a submenu is selected first
        {"End Up Enter Home Right Up Enter", 512},
        {"End Up Right Home Right Left Esc Down Enter", 6},
    };
    for (const auto& [keys, item] : cases) {
        Open({kItemSeparator, 0, kItemSeparator, kItemInactive, kItemSubmenu, 0, kItemSeparator,
              kItemSeparator});
        EXPECT_EQ(menu->items.size(), 7u);
        Keys(keys);
        // Resets `chosen`, so that a case that chooses nothing cannot pass or fail because of the
        // case before it.
        EXPECT_EQ(std::exchange(chosen, 0), item) << keys;
        EXPECT_FALSE(menu || Shown() || WinQueryCapture()) << keys;
    }
    // Show selects the first item whatever its kind, so a lone separator is selected here, and
    // Enter must not choose it.
    for (const std::vector<uint8_t>& kinds : {std::vector<uint8_t>{}, {kItemSeparator}}) {
        Open(kinds);
        Keys("Up Down Home End Right Enter Esc");
        EXPECT_FALSE(menu || chosen);
    }
}

TEST_F(Menus, ClicksReachEveryMenuOfTheCascade) {
    Open({0, kItemSubmenu, 0});
    const RECTL top = Innermost();
    Click(Row(top, 1));
    EXPECT_TRUE(Shows(Row(top, 1), kAccentColor));
    EXPECT_TRUE(Shows(Row(top, 0), kMenuColor));
    const RECTL submenu = Innermost();
    // The item ends 2 pixels before the menu's edge and the submenu overlaps it by 20, which makes
    // 22. The submenu is centered on the item, so its middle row is level with it.
    EXPECT_EQ(std::pair(submenu.xLeft, Row(submenu, 1).y), std::pair(top.xRight - 22, Row(top, 1).y));
    Click(Row(submenu, 0));
    EXPECT_EQ(Shown(), 3u);
    Click(Row(top, 1));
    EXPECT_EQ(Shown(), 2u);
    Click(Row(top, 2));
    EXPECT_EQ(std::pair(chosen, Shown()), std::pair(uintptr_t(3), size_t(0)));

    Open({0, kItemSubmenu, 0});
    // With Ctrl held, a click chooses an item that has a submenu instead of opening it.
    Play("hold Ctrl");
    Click(Row(top, 1));
    Play("release Ctrl");
    EXPECT_EQ(chosen, 2u);
}

TEST_F(Menus, CloseWhenTheUserTurnsAwayAndPassTheClickOn) {
    const HWND box = WinCreateWindow(HWND_DESKTOP, WC_BUTTON, "", WS_VISIBLE | BS_AUTOCHECKBOX, 500, 300, 50,
                                     50, 0, HWND_TOP, 0);
    Open({kItemSubmenu});
    Keys("Right");
    Click({510, 325});
    EXPECT_FALSE(menu);
    EXPECT_EQ(WinSendMsg(box, BM_QUERYCHECK, 0, 0), 1);

    Open({kItemSubmenu});
    Keys("Right");
    WinSetFocus(box);
    Pump();
    EXPECT_FALSE(menu || WinQueryCapture());
    EXPECT_EQ(WinQueryFocus(), box);

    Open({kItemSubmenu});
    Keys("Right");
    Play("leave");
    EXPECT_FALSE(menu);

    Open({kItemSubmenu});
    Keys("Right");
    Stop();
    EXPECT_FALSE(menu || WinQueryCapture());
}

TEST_F(Menus, ASelectionThatRestsOpensItsSubmenu) {
    for (bool follows : {false, true}) {
        // Must be set before Open, because a menu reads the switch only in its constructor.
        if (follows) setenv("MENUSFOLLOWPOINTER", "", 1);
        Open({kItemSubmenu, kItemSubmenu, 0});
        const RECTL top = Innermost();
        // The selection made by Show does not count as activity, so waiting alone opens nothing.
        Ticks(3);
        MoveTo(Row(top, 1));
        Ticks(1);
        EXPECT_EQ(Shown(), 1u);
        Ticks(1);
        EXPECT_EQ(Shown(), follows ? 2u : 1u);
        MoveTo(Row(top, 2));
        EXPECT_EQ(Shown(), 1u);
        Keys("Esc");
    }
    unsetenv("MENUSFOLLOWPOINTER");
}

TEST_F(Menus, HoldAHidingBarAndCloseAfterAnItemThatFaults) {
    bar->SetDisplayAlways(false);
    Open({0});
    // Replaced after Open, which numbers the items from 1. The fault then happens in Choose, and
    // the menu must still close and let the bar hide.
    menu->items[0]->id = kFaulty;
    Ticks(2);
    EXPECT_TRUE(WinIsWindowVisible(bar->Window()));
    Keys("Enter");
    Ticks(1);
    EXPECT_FALSE(menu || WinIsWindowVisible(bar->Window()));
}

TEST_F(Menus, LookTheSameHoweverTheyAppear) {
    const auto picture = [&](uint8_t flags) {
        Open({0, kItemSeparator, kItemInactive, kItemSubmenu}, {100, 100}, flags);
        const std::vector<uint32_t> pixels = platform::ScreenPixels({0, 300, 300, kHeight});
        Keys("Esc");
        return pixels;
    };
    for (uint8_t place : {kOpenUpward, kOpenDownward, kOpenCentered}) {
        const std::vector<uint32_t> plain = picture(place);
        // OnPaint ignores the reveal flags without this switch, and the comparisons would prove
        // nothing.
        setenv("SCROLLUP", "", 1);
        EXPECT_TRUE(picture(place | kRevealScrolling) == plain);
        EXPECT_TRUE(picture(place | kRevealDissolving) == plain);
        unsetenv("SCROLLUP");
    }
}

} // namespace
