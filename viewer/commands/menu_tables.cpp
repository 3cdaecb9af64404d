// The viewer's own menus: the menu bar and the four pop-ups.
//
// Shortcuts are part of the titles in the language library.
#include "viewer/commands/menu_tables.h"

#include "viewer/commands/commands.h"

using namespace viewer;

namespace {

// Spells out the menu bar and four pop-up menus as constant arrays of records, which a menu loader
// reads from front to back. The small functions build single records at compile time, so the
// tables need no code at startup. Nesting exists only in the order of the records: what follows a
// Menu or Submenu belongs to it until the matching kMenuEnd, and the indentation is just for the
// reader. Each item here names a procedure of its own, so the loader takes it as it stands. The
// menu bar's table holds several menus and ends with kMenuTableEnd; a pop-up ends with its
// kMenuEnd.
constexpr UIMenuTableRecord Menu(const char* name, TextId title) { return {kMenuBegin, name, title}; }
// The loader gives a separator the title "-" and the name from this record. In the menu bar the
// name marks the end of a group, so that a place in the menu can be found by it; the separators in
// the pop-ups do without.
constexpr UIMenuTableRecord Separator(const char* name = "") { return {kMenuSeparator, name}; }

// Needs a kMenuEnd of its own, even when it has no items, as with "UsingExtensions". Without it,
// the next items of the parent menu would land in the submenu, and the parent's kMenuEnd would
// close the submenu instead of the parent. `enabled` belongs to the item that opens the submenu:
// "DocInfo" has such a procedure, "Prefs" has none.
constexpr UIMenuTableRecord Submenu(const char* name, TextId title, UIComputeEnabledProc enabled = nullptr) {
    return {.kind = kMenuSubmenu, .name = name, .title = title, .enabled = enabled};
}

// Since `execute` or `enabled` is given, the loader does not look for a built-in command with this
// name, and nothing is filled in later. What is not passed here keeps the default of the record:
// no full-screen mode, kEffectCommand, and no work in the browser.
constexpr UIMenuTableRecord Item(const char* name, TextId title, TextId help, UIExecuteProc execute,
                                 UIComputeEnabledProc enabled = nullptr,
                                 UIComputeMarkedProc marked = nullptr) {
    // The values are matched to the fields by position, so a new field in UIMenuTableRecord must
    // not be put between these.
    return {kMenuItem, name, title, help, execute, enabled, marked};
}

// An item that is also allowed in full-screen mode.
constexpr UIMenuTableRecord Anywhere(const char* name, TextId title, TextId help, UIExecuteProc execute,
                                     UIComputeEnabledProc enabled, UIComputeMarkedProc marked = nullptr) {
    // The last value lands in `allowedInFullScreen`, the eighth field of the record. The three
    // words of client data behind it stay 0.
    return {kMenuItem, name, title, help, execute, enabled, marked, true};
}

// An item that a document may run by itself, because it only shows another part of it or shows it otherwise.
constexpr UIMenuTableRecord Inside(UIMenuTableRecord record) {
    // `record` is a copy, so the functions can be nested: Inside(Anywhere(...)) keeps the
    // full-screen flag and changes just the effect. Inside(Item(...)), as for "SinglePage", leaves
    // the item out of full-screen mode.
    record.effect = kEffectInside;
    return record;
}

// Marks an item as one that touches the clipboard. A record has a single effect, so this cannot be
// combined with Inside: the outer of the two would win. Only Cut, Copy and Paste in the menu bar
// are marked; the same commands in the pop-ups keep kEffectCommand.
constexpr UIMenuTableRecord OnClipboard(UIMenuTableRecord record) {
    record.effect = kEffectClipboard;
    return record;
}

constexpr UIMenuTableRecord HelpDocument(const char* name, TextId title, RTWord document) {
    // All help items share this pair of procedures; they differ in name, title and document. They
    // have no help text of their own.
    UIMenuTableRecord record = Item(name, title, kNoText, UsingViewerExecuteProc, UsingViewerEnabledProc);
    // Tells UsingViewerExecuteProc which document to open. It gets there because the menu bar is
    // loaded with client data 0; any other client data would replace it. The enabled procedure
    // gets no document: its data stays 0, so its answer cannot depend on which help item asks.
    record.executeData = document;
    return record;
}

// Keeps an item disabled whatever its client data. For "RecentFile1", which has no execute
// procedure, it has a second use: with both procedures null, the loader would take the record for
// a built-in command and search for one with that name.
RTBool Never(RTWord) { return false; }

} // namespace

// clang-format off
constinit const UIMenuTableRecord viewer::kMenubarTable[] = {
    Menu("File", kTitleFile),
        Item("Open", kTitleOpen, kHelpOpen, OpenExecuteProc, OpenEnabledProc),
        Item("Close", kTitleClose, kHelpClose, CloseExecuteProc, CloseEnabledProc),
        Separator("endFileAccessGroup"),
        Submenu("DocInfo", kTitleDocInfo, UIDocExistsEnabledProc),
            Item("GeneralInfo", kTitleGeneralInfo, kHelpGeneralInfo, GeneralInfoExecuteProc, GeneralInfoEnabledProc),
            Separator("endGeneralInfoGroup"),
            Item("FontsInfo", kTitleFontsInfo, kHelpFontsInfo, FontsInfoExecuteProc, FontsInfoEnabledProc),
            Item("SecurityInfo", kTitleSecurityInfo, kHelpSecurityInfo, SecurityInfoExecuteProc, SecurityInfoEnabledProc),
        {kMenuEnd},
        Separator("endDocInfoGroup"),
        Item("Print", kTitlePrint, kHelpPrint, PrintExecuteProc, PrintEnabledProc),
        Item("PageSetup", kTitlePageSetup, kHelpPageSetup, PageSetupExecuteProc, PageSetupEnabledProc),
        Separator("endPrintGroup"),
        Submenu("Prefs", kTitlePrefs),
            Item("GeneralPrefs", kTitleGeneralPrefs, kHelpGeneralPrefs, GeneralPrefsExecuteProc, GeneralPrefsEnabledProc),
            Separator("endGeneralPrefsGroup"),
            Item("NotePrefs", kTitleNotePrefs, kHelpNotePrefs, NotePrefsExecuteProc, NotePrefsEnabledProc),
            Item("FullScreenPrefs", kTitleFullScreenPrefs, kHelpFullScreenPrefs, FullScreenPrefsExecuteProc, FullScreenPrefsEnabledProc),
        {kMenuEnd},
        Separator("endPreferencesGroup"),
        Item("RecentFile1", kTitleRecentFiles, kNoText, nullptr, Never), // keeps the place of the recent files
        Separator("endRecentFileGroup"),
        Item("Quit", kTitleQuit, kHelpQuit, QuitExecuteProc, QuitEnabledProc),
    {kMenuEnd},

    Menu("Edit", kTitleEdit),
        Item("Undo", kTitleUndo, kHelpUndo, UndoExecuteProc, UndoEnabledProc),
        Separator("endUndoGroup"),
        OnClipboard(Anywhere("Cut", kTitleCut, kHelpCut, CutExecuteProc, CutEnabledProc)),
        OnClipboard(Anywhere("Copy", kTitleCopy, kHelpCopy, CopyExecuteProc, CopyEnabledProc)),
        OnClipboard(Anywhere("Paste", kTitlePaste, kHelpPaste, PasteExecuteProc, PasteEnabledProc)),
        Item("Clear", kTitleClear, kHelpClear, ClearExecuteProc, ClearEnabledProc),
        Item("SelectAll", kTitleSelectAll, kHelpSelectAll, SelectAllExecuteProc, SelectAllEnabledProc),
        Separator("endEditGroup"),
        Item("Properties", kTitleProperties, kHelpProperties, PropertiesExecuteProc, PropertiesEnabledProc),
    {kMenuEnd},

    Menu("View", kTitleView),
        Inside(Anywhere("ActualSize", kTitleActualSize, kHelpActualSize, ActualSizeExecuteProc, ActualSizeEnabledProc, ActualSizeMarkedProc)),
        Inside(Anywhere("FitPage", kTitleFitPage, kHelpFitPage, FitPageExecuteProc, FitPageEnabledProc, FitPageMarkedProc)),
        Inside(Anywhere("FitWidth", kTitleFitWidth, kHelpFitWidth, FitWidthExecuteProc, FitWidthEnabledProc, FitWidthMarkedProc)),
        Inside(Anywhere("FitVisible", kTitleFitVisible, kHelpFitVisible, FitVisibleExecuteProc, FitVisibleEnabledProc, FitVisibleMarkedProc)),
        Anywhere("ZoomTo", kTitleZoomTo, kHelpZoomTo, ZoomToExecuteProc, ZoomToEnabledProc),
        Separator("endZoomTypeGroup"),
        Anywhere("FullScreen", kTitleFullScreen, kHelpFullScreen, FullScreenExecuteProc, FullScreenEnabledProc),
        Separator("endFullScreenGroup"),
        Inside(Anywhere("FirstPage", kTitleFirstPage, kHelpFirstPage, FirstPageExecuteProc, FirstPageEnabledProc)),
        Inside(Anywhere("PrevPage", kTitlePrevPage, kHelpPrevPage, PrevPageExecuteProc, PrevPageEnabledProc)),
        Inside(Anywhere("NextPage", kTitleNextPage, kHelpNextPage, NextPageExecuteProc, NextPageEnabledProc)),
        Inside(Anywhere("LastPage", kTitleLastPage, kHelpLastPage, LastPageExecuteProc, LastPageEnabledProc)),
        Anywhere("GoToPage", kTitleGoToPage, kHelpGoToPage, GoToPageExecuteProc, GoToPageEnabledProc),
        Separator("endPageNavGroup"),
        Anywhere("GoBack", kTitleGoBack, kHelpGoBack, GoBackExecuteProc, GoBackEnabledProc),
        Anywhere("GoForward", kTitleGoForward, kHelpGoForward, GoForwardExecuteProc, GoForwardEnabledProc),
        Separator("endGoBackGroup"),
        Inside(Item("SinglePage", kTitleSinglePage, kHelpSinglePage, NormalExeProc, UIPageViewExistsEnabledProc, NormalMarkedProc)),
        Inside(Item("OneColumn", kTitleOneColumn, kHelpOneColumn, ToiletExeProc, UIDocHasMultiplePagesProc, ToiletMarkedProc)),
        Inside(Item("TwoColumns", kTitleTwoColumns, kHelpTwoColumns, TwoupExeProc, UIDocHasMultiplePagesProc, TwoupMarkedProc)),
        Separator("endPageLayoutGroup"),
        Item("ArticleThreads", kTitleArticleThreads, kHelpArticleThreads, ArticleThreadsExecuteProc, ArticleThreadsEnabledProc),
        Separator("endArticlesGroup"),
        Inside(Item("PageOnly", kTitlePageOnly, kHelpPageOnly, PageOnlyExecuteProc, PageOnlyEnabledProc, PageOnlyMarkedProc)),
        Inside(Item("ShowBookmarks", kTitleShowBookmarks, kHelpShowBookmarks, ShowBookmarksExecuteProc, ShowBookmarksEnabledProc, ShowBookmarksMarkedProc)),
        Inside(Item("ShowThumbs", kTitleShowThumbs, kHelpShowThumbs, ShowThumbsExecuteProc, ShowThumbsEnabledProc, ShowThumbsMarkedProc)),
    {kMenuEnd},

    Menu("Tools", kTitleTools),
        Separator("endToolsGroup"),
        Item("Find", kTitleFind, kHelpFind, FindExecuteProc, FindEnabledProc),
        Item("FindAgain", kTitleFindAgain, kHelpFindAgain, FindAgainExecuteProc, FindAgainEnabledProc),
        Separator("endFindGroup"),
        Item("FindNextNote", kTitleFindNextNote, kHelpFindNextNote, FindNextNoteExecuteProc, FindNextNoteEnabledProc),
    {kMenuEnd},

    Menu("Extensions", kTitleExtensions),
    {kMenuEnd},

    Menu("Window", kTitleWindow),
        Item("ShowHideToolBar", kTitleShowHideToolBar, kHelpShowHideToolBar, ShowHideToolBarExecuteProc, ShowHideToolBarEnabledProc),
        Item("ShowHideMenuBar", kTitleShowHideMenuBar, kNoText, ShowHideMenuBarExecuteProc),
        Item("ShowHideClipboard", kTitleShowHideClipboard, kHelpShowHideClipboard, ShowHideClipboardExecuteProc, ShowHideClipboardEnabledProc),
        Separator("endShowHideGroup"),
        Item("Cascade", kTitleCascade, kHelpCascade, CascadeExecuteProc, CascadeEnabledProc),
        Item("TileHorizontal", kTitleTileHorizontal, kHelpTileHorizontal, TileHorizontalExecuteProc, TileHorizontalEnabledProc),
        Item("TileVertical", kTitleTileVertical, kHelpTileVertical, TileVerticalExecuteProc, TileVerticalEnabledProc),
        Item("CloseAll", kTitleCloseAll, kHelpCloseAll, CloseAllExecuteProc, CloseAllEnabledProc),
    {kMenuEnd},

    Menu("Help", kTitleHelp),
        HelpDocument("HelpPerusa", kTitleGuide, kHelpFileGuide),
        Separator("endViewerGroup"),
        HelpDocument("BuyVelx", kTitleKeys, kHelpFileKeys),
        Submenu("UsingExtensions", kTitleUsingExtensions),
        {kMenuEnd},
        Separator("endUsingGroup"),
        Item("About", kTitleAbout, kHelpAbout, AboutExecuteProc, AboutEnabledProc),
        Submenu("AboutExtensions", kTitleAboutExtensions),
        {kMenuEnd},
    {kMenuEnd},
    {kMenuTableEnd},
};

// The titles are the same texts as in the menu bar and may carry shortcuts. UIMenuNewFromTable
// cuts these off the title and sets no key, so a shortcut is not assigned a second time. Here
// Paste is the one item that is allowed in full-screen mode. A change to a command in the menu
// bar's table does not reach this one; both must be edited.
constinit const UIMenuTableRecord UIEditPopUpTable[] = {
    Menu("", kTitleEdit),
        Item("", kTitleUndo, kHelpUndo, UndoExecuteProc, UndoEnabledProc),
        Separator(),
        Item("", kTitleCut, kHelpCut, CutExecuteProc, CutEnabledProc),
        Item("", kTitleCopy, kHelpCopy, CopyExecuteProc, CopyEnabledProc),
        Anywhere("", kTitlePaste, kHelpPaste, PasteExecuteProc, PasteEnabledProc),
        Item("", kTitleClear, kHelpClear, ClearExecuteProc, ClearEnabledProc),
        Item("", kTitleSelectAll, kHelpSelectAll, SelectAllExecuteProc, SelectAllEnabledProc),
        Separator(),
        Item("", kTitleProperties, kHelpProperties, PropertiesExecuteProc, PropertiesEnabledProc),
    {kMenuEnd},
};

// Each fixed zoom has its own pair of procedures. The factor could not travel as client data in
// the table, because a client data passed to UIMenuNewFromTable, such as the document, replaces
// the data for execute, enabled and marked alike. The nine fixed zooms share one help text and
// have no enabled procedure, while the Fit items and ZoomTo bring theirs.
constinit const UIMenuTableRecord UIZoomPopUpTable[] = {
    Menu("", kTextNone),
        Item("", kTitleZoom25, kHelpZoom, Zoom25, nullptr, Zoom25Marked),
        Item("", kTitleZoom50, kHelpZoom, Zoom50, nullptr, Zoom50Marked),
        Item("", kTitleZoom75, kHelpZoom, Zoom75, nullptr, Zoom75Marked),
        Item("", kTitleZoom100, kHelpZoom, Zoom100, nullptr, Zoom100Marked),
        Item("", kTitleZoom125, kHelpZoom, Zoom125, nullptr, Zoom125Marked),
        Item("", kTitleZoom150, kHelpZoom, Zoom150, nullptr, Zoom150Marked),
        Item("", kTitleZoom200, kHelpZoom, Zoom200, nullptr, Zoom200Marked),
        Item("", kTitleZoom400, kHelpZoom, Zoom400, nullptr, Zoom400Marked),
        Item("", kTitleZoom800, kHelpZoom, Zoom800, nullptr, Zoom800Marked),
        Separator(),
        Item("FitPage", kTitleFitPage, kHelpFitPage, FitPageExecuteProc, FitPageEnabledProc, FitPageMarkedProc),
        Item("FitWidth", kTitleFitWidth, kHelpFitWidth, FitWidthExecuteProc, FitWidthEnabledProc, FitWidthMarkedProc),
        Item("FitVisible", kTitleFitVisible, kHelpFitVisible, FitVisibleExecuteProc, FitVisibleEnabledProc, FitVisibleMarkedProc),
        Separator(),
        Item("", kTitleZoomTo, kHelpZoomTo, ZoomToExecuteProc, ZoomToEnabledProc),
    {kMenuEnd},
};

// Uses the kText titles where the menu bar has the kTitle ones, but the same execute and marked
// procedures, so the mark agrees in both places. The single page has no enabled procedure here;
// the other two layouts need a document with several pages.
constinit const UIMenuTableRecord UILayoutPopUpTable[] = {
    Menu("", kTextNone),
        Item("", kTextSinglePage, kHelpSinglePage, NormalExeProc, nullptr, NormalMarkedProc),
        Item("", kTextOneColumn, kHelpOneColumn, ToiletExeProc, UIDocHasMultiplePagesProc, ToiletMarkedProc),
        Item("", kTextTwoColumns, kHelpTwoColumns, TwoupExeProc, UIDocHasMultiplePagesProc, TwoupMarkedProc),
    {kMenuEnd},
};

// Clear and SelectAll are built with Item and are therefore not allowed in full-screen mode,
// unlike the five commands above them. The client data given at loading reaches the procedures of
// every item, so one call binds the whole menu to one document.
constinit const UIMenuTableRecord UIPagePopUpTable[] = {
    Menu("", kTitleEdit),
        Anywhere("GoBack", kTitleGoBack, kHelpGoBack, GoBackExecuteProc, GoBackEnabledProc),
        Anywhere("GoForward", kTitleGoForward, kHelpGoForward, GoForwardExecuteProc, GoForwardEnabledProc),
        Separator(),
        Anywhere("Cut", kTitleCut, kHelpCut, CutExecuteProc, CutEnabledProc),
        Anywhere("Copy", kTitleCopy, kHelpCopy, CopyExecuteProc, CopyEnabledProc),
        Anywhere("Paste", kTitlePaste, kHelpPaste, PasteExecuteProc, PasteEnabledProc),
        Item("Clear", kTitleClear, kHelpClear, ClearExecuteProc, ClearEnabledProc),
        Item("SelectAll", kTitleSelectAll, kHelpSelectAll, SelectAllExecuteProc, SelectAllEnabledProc),
    {kMenuEnd},
};
// clang-format on
