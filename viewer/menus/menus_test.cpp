// Tests the reference counts of menus, the searches, errors of a server or a command, and menus from tables.
#include "viewer/menus/menus.h"

#include "support/atom.h"
#include "support/error.h"
#include "support/files/file.h"
#include "viewer/commands/commands.h"
#include "viewer/commands/menu_loader.h"
#include "viewer/commands/test_commands.h"
#include "viewer/menus/menubar_server.h"
#include "viewer/menus/toolbar.h"

namespace {

using MenusTest = DocumentTest;

// The result holds the caller's reference. Used as a temporary, it lets go at the end of the
// statement, and then a menu that the item was added to holds the only one.
UIMenuItemPtr NewItem(const char* title, bool longOnly = false, UIMenu* submenu = nullptr) {
    return UIMenuItemPtr(UIMenuItemNew(title, nullptr, submenu, longOnly, 0, 0, 0, nullptr));
}

// The search acquires the item, so the result must be released, which the pointer does. It is null
// when no item has the name.
UIMenuItemPtr Named(const char* name) {
    return UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name));
}

std::string TitleOf(UIMenuItem* item) {
    char title[100];
    UIMenuItemGetTitle(item, title, sizeof title);
    return title;
}

std::string Titles(UIMenu* menu) {
    std::string titles;
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu); i++)
        titles += TitleOf(UIMenuItemPtr(UIMenuAcquireMenuItemByIndex(menu, i)).get());
    return titles;
}

TEST_F(MenusTest, ItemsGoWhereTheIndexSaysAndCanOutliveTheirMenu) {
    UIMenuPtr menu(UIMenuNew("Document", nullptr, nullptr));
    // The list grows as a, ab, cab, cDab: append, an index beyond the end, a negative index other
    // than kMenuAppend, and a position in the middle. Only D is long-only.
    for (auto [title, index] : {std::pair("a", kMenuAppend), {"b", 99}, {"c", -1}, {"D", 1}})
        UIMenuAddMenuItem(menu.get(), NewItem(title, *title == 'D').get(), index);
    // Without D the short list is c, a, b, so short index 1 is a, whose index in the menu is 2.
    const UIMenuItemPtr a(UIMenuAcquireMenuItemByShortIndex(menu.get(), 1));
    // The item is in a menu already, so this call must change nothing. Otherwise a would move to
    // the front or appear twice.
    UIMenuAddMenuItem(menu.get(), a.get(), 0);
    EXPECT_EQ(Titles(menu.get()), "cDab");
    EXPECT_EQ(UIMenuGetMenuItemIndex(menu.get(), a.get()), 2);
    EXPECT_EQ(UIMenuGetMenuItemShortIndex(menu.get(), a.get()), 1);

    // Room for four characters and the terminating zero. The result counts the four copied
    // characters, while the call without a buffer counts all eight of "Document".
    char cut[5];
    EXPECT_EQ(UIMenuGetTitle(menu.get(), cut, sizeof cut), 4);
    EXPECT_STREQ(cut, "Docu");
    EXPECT_EQ(UIMenuGetTitle(menu.get(), nullptr, 0), 8);

    // This was the only reference to the menu, so it is destroyed together with c, D and b. The
    // test still holds a, which must survive without a parent.
    menu.reset();
    EXPECT_EQ(UIMenuItemGetParentMenu(a.get()), nullptr);
    EXPECT_EQ(TitleOf(a.get()), "a");
}

TEST_F(MenusTest, SearchesGoIntoSubmenus) {
    UIMenubar* bar = UIAppGetMenubar();
    const UIMenuItemPtr info = Named("GeneralInfo");
    const UIMenuPtr submenu(UIMenubarAcquireMenuByMenuItem(bar, info.get()));
    // Each search returns a reference, so even a result that is only compared is wrapped in a
    // pointer that releases it.
    EXPECT_EQ(submenu, UIMenuPtr(UIMenubarAcquireMenuByName(bar, "DocInfo")));
    EXPECT_EQ(UIMenuGetParentMenuItem(submenu.get()), Named("DocInfo").get());
    // Must do nothing, because this is a submenu. The searches below would no longer find the item
    // if it were taken out.
    UIMenuRemove(submenu.get());
    // The key is given in lower case, but items store it in upper case. The modifiers must match
    // exactly: with Shift added, the next search finds nothing.
    EXPECT_EQ(info, UIMenuItemPtr(UIMenubarAcquireMenuItemByShortcut(bar, 'd', kModifierOption)));
    EXPECT_EQ(UIMenubarAcquireMenuItemByShortcut(bar, 'd', kModifierOption | kModifierShift), nullptr);
    EXPECT_EQ(info,
              UIMenuItemPtr(UIMenubarAcquireMenuItemByServerData(bar, UIMenuItemGetServerData(info.get()))));

    RTAtom unused;
    EXPECT_EQ(Named("NeverHeardOf"), nullptr);
    // A search for an unknown name must not leave a new atom behind.
    EXPECT_FALSE(RTAtomExistsForString("NeverHeardOf", &unused));
    const UIMenuPredicate raises = [](UIMenu*, RTWord) -> RTBool { Raise(kErrorBadParameter); };
    EXPECT_EQ(UIMenubarAcquireMenuByPredicate(bar, raises, 0), nullptr);
}

// Atoms are 16-bit numbers. The later half of them is negative.
TEST_F(MenusTest, ItemsAreFoundByNamesWithLateAtoms) {
    // Takes the numbers "0" to "32767" as names, which are 32768 atoms, so that "Late" gets one of
    // the negative ones. The counter is an int because an int16_t can never exceed INT16_MAX, and
    // the loop would not end.
    for (int i = 0; i <= INT16_MAX; i++) RTAtomFromString(std::to_string(i).c_str());
    const UIMenuItemPtr late(UIMenuItemNew("Late", "Late", nullptr, false, 0, 0, 0, nullptr));
    const UIMenuPtr tools(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Tools"));
    UIMenuAddMenuItem(tools.get(), late.get(), kMenuAppend);
    EXPECT_EQ(Named("Late"), late);
}

TEST_F(UnstartedViewerTest, WhatTheMenubarServerRefusesIsUndone) {
    // Static because UIMenubarRegisterServer keeps only the pointer. The procedures left out are
    // null and are skipped.
    static constexpr UIMenubarServer refusing = {
        .menuAdded = [](UIMenubar*, UIMenu*, int32_t) { Raise(kErrorOutOfMemory); },
        .menuItemAdded = [](UIMenu*, int32_t) { Raise(kErrorOutOfMemory); },
        .releaseMenuItem = [](UIMenuItem*) { Raise(kErrorBadParameter); }};
    UIMenubarRegisterServer(&refusing);
    UIMenubar* bar = UIMenubarNew();
    const UIMenuPtr menu(UIMenuNew("Menu", nullptr, nullptr));
    const UIMenuItemPtr item = NewItem("Item");

    EXPECT_EQ(RTTry([&] { UIMenubarAddMenu(bar, menu.get(), 0); }), kErrorOutOfMemory);
    EXPECT_EQ(RTTry([&] { UIMenuAddMenuItem(menu.get(), item.get(), 0); }), kErrorOutOfMemory);
    // Neither count can be negative, so a sum of 0 means that both lists are empty again.
    EXPECT_EQ(UIMenubarGetNumMenus(bar) + UIMenuGetNumMenuItems(menu.get()), 0);
    EXPECT_FALSE(UIMenuGetParentMenubar(menu.get()) || UIMenuItemGetParentMenu(item.get()));
    // The menu and the item are released after this, at the end of the test. Only then does
    // releaseMenuItem raise its error, which must be swallowed, since the failed call above left
    // the test's reference in place.
    UIMenubarDestroy(bar);
}

TEST_F(MenusTest, ACommandMayRemoveItsOwnItemAndOneThatCannotBeAskedIsDisabled) {
    // Only a plain pointer is kept, and the reference is given back at once. The menu then holds
    // the item, so removing it destroys it while its own command is running.
    UIMenuItem* about = Named("About").get();
    const UIExecuteProc remove = [](RTWord item) { UIMenuItemRemove(reinterpret_cast<UIMenuItem*>(item)); };
    UIMenuItemSetExecuteProc(about, remove, reinterpret_cast<RTWord>(about));
    UIMenuItemSetComputeEnabledProc(
        about, [](RTWord) -> RTBool { Raise(kErrorBadParameter); }, 0);
    // The procedure that should tell whether the item is enabled raises an error, so the item
    // counts as disabled and the command must not remove it.
    UIMenuItemExecute(about);
    ASSERT_TRUE(Named("About"));

    UIMenuItemSetComputeEnabledProc(about, nullptr, 0);
    UIMenuItemExecute(about);
    // `about` may not be used any more from here on. The item is looked up by name instead.
    EXPECT_FALSE(Named("About"));
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(MenusTest, NothingRunsWhileAFileWaitsForData) {
    OpenPages(ColoredPages(2));
    // Static because the procedures below are plain function pointers, whose lambdas cannot
    // capture local variables.
    static RTFile* file;
    static std::function<void()> meanwhile;
    // A file of one byte that is still arriving. While the read waits, yield first runs
    // `meanwhile` and then delivers the byte, without which the read could not finish.
    static constexpr RTFileSys slow = {
        .open = [](RTPathName, int16_t, RTMDFile* handle) -> RTErrorCode { return *handle = 1, 0; },
        .close = [](RTMDFile) -> RTErrorCode { return 0; },
        .setPos = [](RTMDFile, int32_t) -> RTErrorCode { return 0; },
        .getEOF = [](RTMDFile, int32_t* length) -> RTErrorCode { return *length = 1, 0; },
        .copyPath = [](RTPathName path) { return path; },
        .releasePath = [](RTPathName) {},
        .getFileSysName = [] { return RTAtomFromString("Slow"); },
        .getFlags = [](RTMDFile) { return kFileIsArriving; },
        .yield = [](RTMDFile) { meanwhile(), RTFilePushData(file, "%", 0, 1); },
        .requestRanges = [](RTMDFile, RTFile*, const RTByteRange*, int32_t) -> RTErrorCode { return 0; },
        .getStatus = [](RTMDFile) { return 0; }};
    std::string states;
    meanwhile = [&] {
        UIMenuItemExecute(Named("NextPage").get());
        UIToolButtonExecute(UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString("NextPage")));
        states = std::to_string(UIMenuItemIsEnabled(Named("PrevPage").get())) +
                 std::to_string(UIMenuItemIsMarked(Named("PageOnly").get()));
    };
    // `file` has to be set before the read, because yield pushes the data into it.
    const RTFilePtr opened(file = RTFileOpen(&slow, nullptr, kFileRead));
    char byte;
    ASSERT_EQ(RTFileRead(file, &byte, 1), 1);
    Idle();
    EXPECT_EQ(PageNum(), 0);
    EXPECT_EQ(states, "10") << "the procedures, which say the opposite, are not asked";

    // The byte has arrived, so the same command that was held back above now turns the page.
    Menu("NextPage");
    EXPECT_EQ(PageNum(), 1);
}

TEST_F(MenusTest, TitlesCarryTheShortcutsOfTheMenuBarOnly) {
    const struct {
        const char* name;
        char key;
        int16_t modifiers;
    } cases[] = {{"Open", 'O', kModifierOption},
                 {"FitPage", '0', kModifierOption}, // by its code
                 {"CloseAll", 'W', kModifierOption | kModifierShift},
                 {"Cascade", 0, 0}};
    for (const auto& each : cases) {
        // Left uninitialized, since UIMenuItemGetShortcut writes both fields, even for "Cascade",
        // which has no shortcut.
        UIMenuShortcut shortcut;
        UIMenuItemGetShortcut(Named(each.name).get(), &shortcut.key, &shortcut.modifiers);
        EXPECT_EQ(std::pair(shortcut.key, shortcut.modifiers), std::pair(each.key, each.modifiers))
            << each.name;
    }
    // The same command has a shortcut in the menu bar, but in a pop-up neither its title nor its
    // item may carry one.
    const UIMenuPtr popUp(UIMenuNewFromTable(UIZoomPopUpTable, 0));
    const UIMenuItemPtr fitPage(UIMenuAcquireMenuItemByName(popUp.get(), "FitPage"));
    EXPECT_EQ(TitleOf(fitPage.get()), "&Fit Page");
    EXPECT_FALSE(UIMenuItemGetShortcut(fitPage.get(), nullptr, nullptr));
}

TEST_F(MenusTest, APopUpActsOnItsOwnDocumentAsLongAsThatIsOpen) {
    UIDoc* behind = OpenPages(ColoredPages(2));
    OpenPages(ColoredPages(3));
    const int inFront = Percent();
    // The pop-up is tied to the document behind, through the client data, and not to the one in
    // front.
    const UIMenuPtr popUp(UIMenuNewFromTable(UIZoomPopUpTable, reinterpret_cast<RTWord>(behind)));
    constexpr int percents[] = {25, 50, 75, 100, 125, 150, 200, 400, 800};
    for (int32_t i = 0; i < std::ssize(percents); i++) {
        const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(popUp.get(), i));
        UIMenuItemExecute(item.get());
        EXPECT_EQ(TitleOf(item.get()), std::to_string(percents[i]) + "%");
        // The zoom is a fixed-point factor: at 25% it is 0.25, and a hundred times that is the
        // fixed-point number 25. The percentages are all multiples of 25, so the factors are exact
        // in binary and can be compared without a tolerance.
        EXPECT_EQ(UIPageViewGetZoom(UIDocGetPageView(behind)) * 100, IntToFixed(percents[i]));
        // The mark is computed anew on each call. It must have moved to the item just run, with no
        // earlier item still marked.
        EXPECT_EQ(UIMenuFindFirstMarkedItem(popUp.get()), i);
    }
    // The items still carry the address of the closed document. Running one must neither use it
    // nor fall back on the document in front, whose zoom has to stay as it was.
    UIDocClose(behind, false);
    UIMenuItemExecute(UIMenuItemPtr(UIMenuAcquireMenuItemByIndex(popUp.get(), 0)).get());
    EXPECT_EQ(Percent(), inFront);
}

} // namespace
