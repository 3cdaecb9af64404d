// Tests the built-in commands, as the menus of a window show and run them.
#include "viewer/commands/commands.h"

#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "support/error.h"
#include "viewer/commands/test_commands.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/full_screen.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"

namespace {

class CommandsTest : public DocumentTest {
protected:
    struct Row {
        MENUITEM item;
        std::string text;
    };

    static std::vector<Row> RowsOf(HWND menu) {
        std::vector<Row> rows(size_t(WinSendMsg(menu, MM_QUERYITEMCOUNT, 0, 0)));
        for (size_t i = 0; i < rows.size(); i++) {
            const auto id = int(WinSendMsg(menu, MM_ITEMIDFROMPOSITION, MPARAM(i), 0));
            char text[200] = "";
            WinSendMsg(menu, MM_QUERYITEM, Words(id, false), WordOf(&rows[i].item));
            WinSendMsg(menu, MM_QUERYITEMTEXT, Words(id, sizeof text), WordOf(text));
            rows[i].text = text;
            std::erase(rows[i].text, '~');
        }
        return rows;
    }

    // Returns the rows of a menu that the user has opened.
    std::vector<Row> Pulled(const std::string& title) {
        const HWND bar = WinWindowFromID(Frame(), FID_MENU);
        for (const Row& row : RowsOf(bar)) {
            if (row.text != title) continue;
            Key(std::string("Alt+") + char(std::tolower(title[0])));
            const std::vector<Row> rows = RowsOf(row.item.hwndSubMenu);
            Start([bar] { WinSendMsg(bar, MM_ENDMENUMODE, 0, 0); });
            return rows;
        }
        return {};
    }

    // Returns the titles in a menu as one text. "|" is a separator, "(...)" is gray, and "*" is a check mark.
    std::string Dump(const std::string& title, bool withShortcuts = false) {
        std::string dump;
        for (auto [item, text] : Pulled(title)) {
            if (!withShortcuts) text = text.substr(0, text.find('\t'));
            if (item.afAttribute & MIA_CHECKED) text = "*" + text;
            if (item.afAttribute & MIA_DISABLED) text = "(" + text + ")";
            dump += item.afStyle & MIS_SEPARATOR ? "| " : text + ", ";
        }
        return dump;
    }

    void ChooseById(const std::string& menu, const std::string& text) {
        for (const Row& row : Pulled(menu)) {
            if (row.text.starts_with(text)) WinPostMsg(Frame(), WM_COMMAND, row.item.id, 0);
        }
        Idle();
    }
};

#define EXPECT_HAS(text, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, text)

TEST_F(CommandsTest, WithoutADocumentOnlyWhatNeedsNoneIsEnabled) {
    EXPECT_EQ(Dump("File"), "Open..., (Close), | (Document Info), | (Print...), (Printer Setup...), | "
                            "Preferences, | (Recent Files), | Quit, ");
    EXPECT_EQ(Dump("Edit", true),
              "(Undo\tCtrl+Z), | (Cut\tCtrl+X), (Copy\tCtrl+C), (Paste\tCtrl+V), (Delete), "
              "(Select All\tCtrl+A), | (Properties...\tCtrl+I), ");
    for (const char* menu : {"View", "Tools"}) {
        for (const Row& row : Pulled(menu))
            EXPECT_TRUE(row.item.afStyle & MIS_SEPARATOR || row.item.afAttribute == MIA_DISABLED) << row.text;
    }
    EXPECT_EQ(Dump("Window"), "Hide Toolbar, Show or Hide Menu Bar, Show Clipboard, | (Cascade), "
                              "(Tile Horizontally), (Tile Vertically), Close All, ");
    EXPECT_EQ(Dump("Help"), "Guide, | Keyboard Shortcuts, | About Vellixa..., ");
}

TEST_F(CommandsTest, GrayItemsAndCheckMarksFollowTheDocument) {
    OpenPages(ColoredPages(3));
    Menu("FitPage");
    EXPECT_HAS(Dump("View"), "Actual Size, *Fit Page, Fit Width, Fit Visible, Zoom To..., | Full Screen, | "
                             "(First Page), (Previous Page), Next Page, Last Page, Go to Page..., | ");
    EXPECT_HAS(Dump("View"), "(Forward), | *Single Page, Continuous, Facing Pages, | (Articles...), | "
                             "*Page Only, Bookmarks and Page, Thumbnails and Page, ");
    EXPECT_EQ(Dump("Tools"),
              "*Hand, Zoom In, Zoom Out, Select Text, Select Graphics, | Find..., (Find Again), | "
              "Find Next Note, ");

    for (const char* item : {"LastPage", "ShowThumbs", "ActualSize", "ZoomOut"}) Menu(item);
    EXPECT_HAS(Dump("View"), "Actual Size, Fit Page, ");
    EXPECT_HAS(Dump("View"), "First Page, Previous Page, (Next Page), (Last Page), Go to Page..., | Back, ");
    EXPECT_HAS(Dump("View"), "Page Only, Bookmarks and Page, *Thumbnails");
    EXPECT_HAS(Dump("Tools"), "Hand, Zoom In, *Zoom Out");
    Menu("TwoColumns");
    EXPECT_HAS(Dump("View"), "(Fit Visible)");
    EXPECT_HAS(Dump("View"), "| Single Page, Continuous, *Facing Pages");

    OpenPages(ColoredPages(1), "/ViewerPreferences <</HideWindowUI true>>");
    EXPECT_HAS(Dump("View"), "(Last Page), (Go to Page...)");
    EXPECT_HAS(Dump("View"),
               "(Continuous), (Facing Pages), | (Articles...), | (Page Only), (Bookmarks and Page)");
}

TEST_F(CommandsTest, CommandIdentifiersChangeWhatIsShown) {
    OpenPages(ColoredPages(3));
    ChooseById("View", "Actual Size");
    EXPECT_NEAR(Count(ViewBounds(), kRed), 200 * 200, 800);
    for (auto [item, color] : {std::pair("Next Page", kGreen),
                               {"Last Page", kBlue},
                               {"Back", kGreen},
                               {"Forward", kBlue},
                               {"Previous Page", kGreen},
                               {"First Page", kRed}}) {
        ChooseById("View", item);
        EXPECT_NEAR(Count(ViewBounds(), color), 200 * 200, 800) << item;
    }
    ChooseById("View", "Continuous");
    EXPECT_NEAR(Count(ViewBounds(), kGreen), 200 * 200, 800);
    ChooseById("View", "Facing Pages");
    EXPECT_GT(At(2, 0, 0).x, At(1, 0, 0).x);
    EXPECT_EQ(Pixel(At(2, 100, 100)), kBlue);

    ChooseById("View", "Single Page");
    ChooseById("View", "Fit Width");
    const UIRect32 wide = ViewBounds();
    EXPECT_EQ(Pixel({wide.right - 15, wide.top + 50}), kRed);
    ChooseById("View", "Thumbnails");
    EXPECT_GT(ViewBounds().left, wide.left + 50);
    ChooseById("View", "Page Only");
    EXPECT_EQ(ViewBounds(), wide);
}

TEST_F(CommandsTest, TheBarsComeAndGoByTheirShortcuts) {
    OpenPages(ColoredPages(1));
    const int top = ViewBounds().top;
    Key("Ctrl+Shift+b");
    EXPECT_EQ(ViewBounds().top, top - kToolBarThickness);
    EXPECT_HAS(Dump("Window", true), "Show Toolbar\tCtrl+Shift+B");
    Key("Ctrl+Shift+m");
    EXPECT_LT(ViewBounds().top, top - kToolBarThickness);
    Key("Ctrl+Shift+m");
    Key("Ctrl+Shift+b");
    EXPECT_EQ(ViewBounds().top, top);
    EXPECT_HAS(Dump("Window"), "Hide Toolbar");
}

TEST_F(CommandsTest, EachToolHasItsShortcut) {
    OpenPages(ColoredPages(1));
    int digit = 5;
    for (const char* tool : {"Select Graphics", "Select Text", "Zoom Out", "Zoom In", "Hand"}) {
        Key(std::string("Ctrl+Shift+") + " !@#$%"[digit--]);
        EXPECT_HAS(Dump("Tools"), "*" + std::string(tool));
    }
}

TEST_F(CommandsTest, TheRightButtonOffersThePageMenuOrOnSelectedTextTheEditMenu) {
    OpenPages({"", "BT /F 24 Tf 20 100 Td (word) Tj ET"});
    Menu("NextPage");
    Click(At(1, 40, 106), 2);
    Key("a"); // Select All
    ASSERT_TRUE(UIPageViewGetTextSelection(View()));
    Click(At(1, 40, 106), 2);
    Key("b"); // the Edit menu has no Back
    Key("Esc");
    EXPECT_EQ(PageNum(), 1);
    Click(At(1, 150, 30), 2);
    Key("b");
    EXPECT_EQ(PageNum(), 0);
}

TEST_F(CommandsTest, APageNumberThatThereIsNotChangesNothing) {
    OpenPages(ColoredPages(3));
    for (const char* typed : {"0", "4", "99999999999", "-1"}) {
        Menu("GoToPage");
        Type(typed);
        Key("Enter");
        while (Dialog()) Key("Esc");
        EXPECT_EQ(PageNum(), 0) << typed;
    }
    Menu("GoToPage");
    Type("3");
    Key("Enter");
    EXPECT_EQ(Pixel(At(2, 100, 100)), kBlue);
}

TEST_F(CommandsTest, AnOpenActionCannotCloseItsOwnDocument) {
    RegisterClosingAction();
    OpenPages(ColoredPages(1), "/OpenAction <</S /Closer>>");
    while (Dialog()) Key("Enter");
    EXPECT_EQ(TakeAlerts().size(), 1u);
    ASSERT_EQ(UIAppGetNumDocs(), 1);
    Menu("Close");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(CommandsTest, TheUserCanOverruleWhatADocumentWishesForItsWindow) {
    OpenPages(ColoredPages(1), "/ViewerPreferences <</HideToolbar true /HideMenubar true /FitWindow true>>");
    for (bool followed : {true, false, true}) {
        EXPECT_EQ(KioskMarkedProc(0), followed);
        EXPECT_NE(UIToolBarIsVisible(UIAppGetToolBar()), followed);
        EXPECT_NE(UIMenubarIsVisible(UIAppGetMenubar()), followed);
        if (followed) {
            EXPECT_NEAR(ViewBounds().bottom - ViewBounds().top, 2 * Percent(), 20);
        }
        Start([] { KioskExeProc(0); });
    }
}

} // namespace
