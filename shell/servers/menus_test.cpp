/*
 * Tests the menus by pressing keys and by reading the texts back from the menu windows. The
 * fixture appends its own menu to the menu bar, and each item that runs adds its number to a
 * shared string. So one comparison shows which items ran and in what order. Other tests cover
 * changes in several frames, pop-up menus, a shutdown while one is open, and the font of the bar.
 */
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "shell/preferences_file.h"
#include "shell/test_viewer.h"
#include "viewer/app/app.h"
#include "viewer/menus/menus.h"

namespace {

// Adds a menu to the menu bar. Choosing an item appends its number to `run`.
class Menus : public ViewerTest {
protected:
    void SetUp() override {
        Launch();
        menu.reset(UIMenuNew("E&xtra", "Extra", nullptr));
        UIMenubarAddMenu(UIAppGetMenubar(), menu.get(), kMenuAppend);
    }
    void TearDown() override { menu.reset(); }

    UIMenuItem* Add(RTWord number, const char* title, char key = 0, int16_t modifiers = 0,
                    int32_t index = kMenuAppend) {
        const UIMenuItemPtr item(UIMenuItemNew(title, nullptr, nullptr, false, key, modifiers, 0, nullptr));
        UIMenuItemSetExecuteProc(
            item.get(), [](RTWord own) { run += std::to_string(own); }, number);
        // The menu keeps the item alive, so the plain pointer that is returned stays valid after
        // `item` has gone.
        UIMenuAddMenuItem(menu.get(), item.get(), index);
        return item.get();
    }
    // Reads the label from the last menu of the bar, which is the one that SetUp appended.
    // Positions are identifiers there, so the last is the count minus 1. The result is empty if
    // the menu does not have the item.
    static std::string Label(HWND frame, UIMenuItem* item) {
        MENUITEM last;
        const HWND bar = WinWindowFromID(frame, FID_MENU);
        WinSendMsg(bar, MM_QUERYITEM, WinSendMsg(bar, MM_QUERYITEMCOUNT, 0, 0) - 1, WordOf(&last));
        char text[100] = "";
        WinSendMsg(last.hwndSubMenu, MM_QUERYITEMTEXT,
                   Words(int32_t(UIMenuItemGetServerData(item)), sizeof text), WordOf(text));
        return text;
    }

    UIMenuPtr menu;
    // Static, because the procedures of items are plain functions that cannot capture the fixture.
    inline static std::string run;
};

TEST_F(Menus, AreWalkedByKeyInTheirOrderAndAskWhatIsEnabled) {
    Add(2, "&Second");
    Add(0, "-");
    UIMenuItemSetComputeEnabledProc(
        Add(3, "&Third"), [](RTWord) -> RTBool { return run.size() == 2; }, 0);
    // Inserted at index 0, so the order is First, Second, separator, Third.
    Add(1, "&First", 0, 0, 0);
    // The first "t" does nothing, because Third is enabled only when two items have run. Enter
    // then runs First, Down and Enter run Second, and the last "t" runs Third.
    for (const char* key :
         {"Alt+x", "t", "Esc", "Esc", "Alt+x", "Enter", "Alt+x", "Down", "Enter", "Alt+x", "t"})
        Key(key);
    EXPECT_EQ(run, "123");
    UIAppBeginPrinting();
    for (const char* key : {"Alt+x", "f"}) Key(key);
    UIAppEndPrinting();
    EXPECT_EQ(run, "123");
}

TEST_F(Menus, ShortcutsAreShownAndWork) {
    EXPECT_EQ(Label(Frame(), Add(1, "A && &b", 'j', kModifierControl)), "A & ~b\tCtrl+J");
    EXPECT_EQ(Label(Frame(), Add(4, "&1 R&&D.pdf")), "~1 R&D.pdf");
    EXPECT_EQ(Label(Frame(), Add(2, "c", '9', kModifierOption | kModifierShift)), "c\tCtrl+Shift+9");
    UIMenuItem* function = Add(3, "d", 0x22);
    EXPECT_EQ(Label(Frame(), function), "d\tF3");
    EXPECT_EQ(Label(Frame(), Add(5, "e", '.', kModifierOption)), "e\tCtrl+Del");
    for (const char* key : {"Ctrl+j", "Ctrl+J", "j", "Ctrl+Shift+9", "Ctrl+Shift+(", "F3", "Ctrl+Delete"})
        Key(key);
    // Both spellings of Ctrl+J run item 1 and both of Ctrl+Shift+9 run item 2, then F3 runs 3 and
    // Ctrl+Delete runs 5. The plain "j" adds nothing.
    EXPECT_EQ(run, "112235");
    // The shortcuts of the viewer's own items must still work beside the new ones.
    Key("Ctrl+o");
    EXPECT_TRUE(Dialog());
}

TEST_F(Menus, EveryFrameFollowsChanges) {
    UIMenuItem* item = Add(1, "Old", 'j', kModifierOption);
    OpenPages({""});
    const HWND first = Frame();
    OpenPages({""});
    UIMenuItemSetTitle(item, "New");
    for (HWND frame : {first, Frame()}) EXPECT_EQ(Label(frame, item), "New\tCtrl+J");
    // Label still needs the command number of the item after its removal, so a reference is held.
    const UIMenuItemPtr kept(UIMenuItemAcquire(item));
    UIMenuItemRemove(item);
    for (HWND frame : {first, Frame()}) EXPECT_EQ(Label(frame, item), "");
    Key("Ctrl+j");
    EXPECT_EQ(run, "");
}

TEST_F(Menus, HelpStandsInTheTitleUnlessThatIsSwitchedOff) {
    UIMenuItemSetHelpText(Add(1, "One"), "Does one thing");
    // An empty setting leaves the help on, and "off" counts in any mix of cases. Closing the menu
    // brings the usual title back.
    for (auto [setting, title] : {std::pair{"", "Does one thing"}, {"oFf", "Vellixa"}}) {
        setenv("VELLIXA_STATUSBAR", setting, 1);
        Key("Alt+x");
        EXPECT_EQ(Title(), title);
        Key("Enter");
        EXPECT_EQ(Title(), "Vellixa");
    }
}

TEST_F(Menus, APopUpRunsWhatIsChosenOrNothing) {
    // This menu is not in the menu bar, so its items can only be reached through the pop-up.
    menu.reset(UIMenuNew("", nullptr, nullptr));
    Add(1, "One");
    Add(2, "Two");
    // Index 1 selects Two at the start. Esc runs nothing, and Enter adds "2".
    for (const char* key : {"Esc", "Enter"}) {
        Start([&] { UIMenuDoPopUp(menu.get(), 300, 200, false, 1); });
        Key(key);
    }
    Start([&] { UIMenuDoPopUp(menu.get(), 300, 200, true, 0); });
    // The point lies 30 to the right of the menu's corner and 15 below it, on the first item,
    // which adds "1".
    Click({330, 215});
    EXPECT_EQ(run, "21");
}

TEST_F(Menus, AShutdownThatClosesAPopUpReachesTheMessageLoop) {
    Add(1, "One");
    QMSG quit = {};
    Start([&] {
        UIMenuDoPopUp(menu.get(), 300, 200, false, 0);
        // Finds a WM_QUIT message only if the pop-up's own loop has put the one it received back
        // into the queue.
        WinPeekMsg(&quit, 0, WM_QUIT, WM_QUIT, PM_REMOVE);
    });
    WinShutdownSystem();
    Idle();
    EXPECT_EQ(quit.msg, WM_QUIT);
    EXPECT_TRUE(quit.mp1); // otherwise the viewer would end without asking about unsaved entries
}

TEST_F(Menus, TheFontOfTheBarGoesToTheNextOne) {
    OpenPages({""});
    OpenPages({""});
    WinSetPresParam(WinWindowFromID(Frame(), FID_MENU), PP_FONTNAMESIZE, "14.Courier", 11);
    // Closing the second frame destroys its bar, which stores the font. The first frame keeps the
    // program running, and the frame opened next reads the font.
    Key("Alt+F4");
    OpenPages({""});
    char font[32] = "";
    WinQueryPresParam(WinWindowFromID(Frame(), FID_MENU), PP_FONTNAMESIZE, font, sizeof font);
    EXPECT_STREQ(font, "14.Courier");
}

} // namespace
