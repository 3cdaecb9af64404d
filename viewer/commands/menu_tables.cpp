// The viewer's own menus: the menu bar and the four pop-ups.
//
// The numbers are those of the title and of the help text in the language library. Shortcuts are part of
// the titles there.
#include "viewer/commands/menu_tables.h"

#include "viewer/commands/commands.h"

namespace {

// Help documents, as the application server numbers them.
constexpr RTWord kHelpSecondDocument = 0;
constexpr RTWord kHelpGuide = 4;

constexpr UIMenuTableRecord Menu(const char* name, int32_t title) { return {kMenuBegin, name, title}; }
constexpr UIMenuTableRecord Separator(const char* name = "") { return {kMenuSeparator, name}; }

constexpr UIMenuTableRecord Submenu(const char* name, int32_t title, UIComputeEnabledProc enabled = nullptr) {
    return {.kind = kMenuSubmenu, .name = name, .title = title, .enabled = enabled};
}

constexpr UIMenuTableRecord Item(const char* name, int32_t title, int32_t help, UIExecuteProc execute,
                                 UIComputeEnabledProc enabled = nullptr,
                                 UIComputeMarkedProc marked = nullptr) {
    return {kMenuItem, name, title, help, execute, enabled, marked};
}

// An item that is also allowed in full-screen mode.
constexpr UIMenuTableRecord Anywhere(const char* name, int32_t title, int32_t help, UIExecuteProc execute,
                                     UIComputeEnabledProc enabled, UIComputeMarkedProc marked = nullptr) {
    return {kMenuItem, name, title, help, execute, enabled, marked, true};
}

// An item that a document may run by itself, because it only shows another part of it or shows it otherwise.
constexpr UIMenuTableRecord Inside(UIMenuTableRecord record) {
    record.effect = kEffectInside;
    return record;
}

constexpr UIMenuTableRecord OnClipboard(UIMenuTableRecord record) {
    record.effect = kEffectClipboard;
    return record;
}

constexpr UIMenuTableRecord HelpDocument(const char* name, int32_t title, RTWord document) {
    UIMenuTableRecord record = Item(name, title, 0, UsingViewerExecuteProc, UsingViewerEnabledProc);
    record.executeData = document;
    return record;
}

RTBool Never(RTWord) { return false; }

} // namespace

// clang-format off
constinit const UIMenuTableRecord viewer::kMenubarTable[] = {
    Menu("File", 201),
        Item("Open", 202, 92, OpenExecuteProc, OpenEnabledProc),
        Item("Close", 203, 117, CloseExecuteProc, CloseEnabledProc),
        Separator("endFileAccessGroup"),
        Submenu("DocInfo", 204, UIDocExistsEnabledProc),
            Item("GeneralInfo", 205, 8, GeneralInfoExecuteProc, GeneralInfoEnabledProc),
            Separator("endGeneralInfoGroup"),
            Item("FontsInfo", 206, 9, FontsInfoExecuteProc, FontsInfoEnabledProc),
            Item("SecurityInfo", 208, 12, SecurityInfoExecuteProc, SecurityInfoEnabledProc),
        {kMenuEnd},
        Separator("endDocInfoGroup"),
        Item("Print", 209, 93, PrintExecuteProc, PrintEnabledProc),
        Item("PageSetup", 210, 13, PageSetupExecuteProc, PageSetupEnabledProc),
        Separator("endPrintGroup"),
        Submenu("Prefs", 220),
            Item("GeneralPrefs", 221, 33, GeneralPrefsExecuteProc, GeneralPrefsEnabledProc),
            Separator("endGeneralPrefsGroup"),
            Item("NotePrefs", 222, 34, NotePrefsExecuteProc, NotePrefsEnabledProc),
            Item("FullScreenPrefs", 223, 35, FullScreenPrefsExecuteProc, FullScreenPrefsEnabledProc),
        {kMenuEnd},
        Separator("endPreferencesGroup"),
        Item("RecentFile1", 273, 0, nullptr, Never), // keeps the place of the recent files
        Separator("endRecentFileGroup"),
        Item("Quit", 211, 118, QuitExecuteProc, QuitEnabledProc),
    {kMenuEnd},

    Menu("Edit", 212),
        Item("Undo", 213, 14, UndoExecuteProc, UndoEnabledProc),
        Separator("endUndoGroup"),
        OnClipboard(Anywhere("Cut", 214, 15, CutExecuteProc, CutEnabledProc)),
        OnClipboard(Anywhere("Copy", 215, 16, CopyExecuteProc, CopyEnabledProc)),
        OnClipboard(Anywhere("Paste", 216, 17, PasteExecuteProc, PasteEnabledProc)),
        Item("Clear", 217, 18, ClearExecuteProc, ClearEnabledProc),
        Item("SelectAll", 218, 19, SelectAllExecuteProc, SelectAllEnabledProc),
        Separator("endEditGroup"),
        Item("Properties", 219, 32, PropertiesExecuteProc, PropertiesEnabledProc),
    {kMenuEnd},

    Menu("View", 224),
        Inside(Anywhere("ActualSize", 225, 103, ActualSizeExecuteProc, ActualSizeEnabledProc, ActualSizeMarkedProc)),
        Inside(Anywhere("FitPage", 226, 104, FitPageExecuteProc, FitPageEnabledProc, FitPageMarkedProc)),
        Inside(Anywhere("FitWidth", 227, 36, FitWidthExecuteProc, FitWidthEnabledProc, FitWidthMarkedProc)),
        Inside(Anywhere("FitVisible", 228, 105, FitVisibleExecuteProc, FitVisibleEnabledProc, FitVisibleMarkedProc)),
        Anywhere("ZoomTo", 230, 37, ZoomToExecuteProc, ZoomToEnabledProc),
        Separator("endZoomTypeGroup"),
        Anywhere("FullScreen", 229, 121, FullScreenExecuteProc, FullScreenEnabledProc),
        Separator("endFullScreenGroup"),
        Inside(Anywhere("FirstPage", 231, 97, FirstPageExecuteProc, FirstPageEnabledProc)),
        Inside(Anywhere("PrevPage", 232, 98, PrevPageExecuteProc, PrevPageEnabledProc)),
        Inside(Anywhere("NextPage", 233, 99, NextPageExecuteProc, NextPageEnabledProc)),
        Inside(Anywhere("LastPage", 234, 100, LastPageExecuteProc, LastPageEnabledProc)),
        Anywhere("GoToPage", 235, 38, GoToPageExecuteProc, GoToPageEnabledProc),
        Separator("endPageNavGroup"),
        Anywhere("GoBack", 237, 101, GoBackExecuteProc, GoBackEnabledProc),
        Anywhere("GoForward", 238, 102, GoForwardExecuteProc, GoForwardEnabledProc),
        Separator("endGoBackGroup"),
        Inside(Item("SinglePage", 389, 1, NormalExeProc, UIPageViewExistsEnabledProc, NormalMarkedProc)),
        Inside(Item("OneColumn", 390, 2, ToiletExeProc, UIDocHasMultiplePagesProc, ToiletMarkedProc)),
        Inside(Item("TwoColumns", 391, 3, TwoupExeProc, UIDocHasMultiplePagesProc, TwoupMarkedProc)),
        Separator("endPageLayoutGroup"),
        Item("ArticleThreads", 236, 120, ArticleThreadsExecuteProc, ArticleThreadsEnabledProc),
        Separator("endArticlesGroup"),
        Inside(Item("PageOnly", 239, 94, PageOnlyExecuteProc, PageOnlyEnabledProc, PageOnlyMarkedProc)),
        Inside(Item("ShowBookmarks", 240, 95, ShowBookmarksExecuteProc, ShowBookmarksEnabledProc, ShowBookmarksMarkedProc)),
        Inside(Item("ShowThumbs", 241, 96, ShowThumbsExecuteProc, ShowThumbsEnabledProc, ShowThumbsMarkedProc)),
    {kMenuEnd},

    Menu("Tools", 243),
        Separator("endToolsGroup"),
        Item("Find", 244, 106, FindExecuteProc, FindEnabledProc),
        Item("FindAgain", 245, 39, FindAgainExecuteProc, FindAgainEnabledProc),
        Separator("endFindGroup"),
        Item("FindNextNote", 246, 40, FindNextNoteExecuteProc, FindNextNoteEnabledProc),
    {kMenuEnd},

    Menu("Extensions", 247),
    {kMenuEnd},

    Menu("Window", 248),
        Item("ShowHideToolBar", 249, 42, ShowHideToolBarExecuteProc, ShowHideToolBarEnabledProc),
        Item("ShowHideMenuBar", 375, 0, ShowHideMenuBarExecuteProc),
        Item("ShowHideClipboard", 250, 43, ShowHideClipboardExecuteProc, ShowHideClipboardEnabledProc),
        Separator("endShowHideGroup"),
        Item("Cascade", 252, 44, CascadeExecuteProc, CascadeEnabledProc),
        Item("TileHorizontal", 253, 45, TileHorizontalExecuteProc, TileHorizontalEnabledProc),
        Item("TileVertical", 254, 46, TileVerticalExecuteProc, TileVerticalEnabledProc),
        Item("CloseAll", 255, 119, CloseAllExecuteProc, CloseAllEnabledProc),
    {kMenuEnd},

    Menu("Help", 256),
        HelpDocument("HelpPerusa", 380, kHelpGuide),
        Separator("endViewerGroup"),
        HelpDocument("BuyVelx", 387, kHelpSecondDocument),
        Submenu("UsingExtensions", 258),
        {kMenuEnd},
        Separator("endUsingGroup"),
        Item("About", 259, 48, AboutExecuteProc, AboutEnabledProc),
        Submenu("AboutExtensions", 260),
        {kMenuEnd},
    {kMenuEnd},
    {kMenuTableEnd},
};

constinit const UIMenuTableRecord UIEditPopUpTable[] = {
    Menu("", 212),
        Item("", 213, 14, UndoExecuteProc, UndoEnabledProc),
        Separator(),
        Item("", 214, 15, CutExecuteProc, CutEnabledProc),
        Item("", 215, 16, CopyExecuteProc, CopyEnabledProc),
        Anywhere("", 216, 17, PasteExecuteProc, PasteEnabledProc),
        Item("", 217, 18, ClearExecuteProc, ClearEnabledProc),
        Item("", 218, 19, SelectAllExecuteProc, SelectAllEnabledProc),
        Separator(),
        Item("", 219, 32, PropertiesExecuteProc, PropertiesEnabledProc),
    {kMenuEnd},
};

constinit const UIMenuTableRecord UIZoomPopUpTable[] = {
    Menu("", 290),
        Item("", 155, 6, Zoom25, nullptr, Zoom25Marked),
        Item("", 156, 6, Zoom50, nullptr, Zoom50Marked),
        Item("", 157, 6, Zoom75, nullptr, Zoom75Marked),
        Item("", 158, 6, Zoom100, nullptr, Zoom100Marked),
        Item("", 159, 6, Zoom125, nullptr, Zoom125Marked),
        Item("", 160, 6, Zoom150, nullptr, Zoom150Marked),
        Item("", 161, 6, Zoom200, nullptr, Zoom200Marked),
        Item("", 162, 6, Zoom400, nullptr, Zoom400Marked),
        Item("", 163, 6, Zoom800, nullptr, Zoom800Marked),
        Separator(),
        Item("FitPage", 226, 104, FitPageExecuteProc, FitPageEnabledProc, FitPageMarkedProc),
        Item("FitWidth", 227, 36, FitWidthExecuteProc, FitWidthEnabledProc, FitWidthMarkedProc),
        Item("FitVisible", 228, 105, FitVisibleExecuteProc, FitVisibleEnabledProc, FitVisibleMarkedProc),
        Separator(),
        Item("", 230, 37, ZoomToExecuteProc, ZoomToEnabledProc),
    {kMenuEnd},
};

constinit const UIMenuTableRecord UILayoutPopUpTable[] = {
    Menu("", 290),
        Item("", 284, 1, NormalExeProc, nullptr, NormalMarkedProc),
        Item("", 285, 2, ToiletExeProc, UIDocHasMultiplePagesProc, ToiletMarkedProc),
        Item("", 286, 3, TwoupExeProc, UIDocHasMultiplePagesProc, TwoupMarkedProc),
    {kMenuEnd},
};

constinit const UIMenuTableRecord UIPagePopUpTable[] = {
    Menu("", 212),
        Anywhere("GoBack", 237, 101, GoBackExecuteProc, GoBackEnabledProc),
        Anywhere("GoForward", 238, 102, GoForwardExecuteProc, GoForwardEnabledProc),
        Separator(),
        Anywhere("Cut", 214, 15, CutExecuteProc, CutEnabledProc),
        Anywhere("Copy", 215, 16, CopyExecuteProc, CopyEnabledProc),
        Anywhere("Paste", 216, 17, PasteExecuteProc, PasteEnabledProc),
        Item("Clear", 217, 18, ClearExecuteProc, ClearEnabledProc),
        Item("SelectAll", 218, 19, SelectAllExecuteProc, SelectAllEnabledProc),
    {kMenuEnd},
};
// clang-format on
