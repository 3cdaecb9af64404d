// Where the viewer's own commands are: in the menu bar, in the four pop-up menus and in the toolbar.
//
// The items and buttons of tools are not in these tables. Each tool adds its own in front of the separator
// "endToolsGroup".
#include "viewer/commands/places.h"

#include "viewer/base/texts.h"
#include "viewer/commands/commands.h"

using namespace viewer;

namespace {

// Lists where commands appear, and leaves what they do to the built-in commands. A menu item is
// mostly just a name: when the menu is loaded, that name finds the command, which supplies title,
// help, procedures and effect. Placeholder and HelpDocument are the exceptions and bring their own
// procedures. The menus are flat arrays in which each Menu or Submenu lasts until its kMenuEnd,
// and the menu bar's table ends with kMenuTableEnd. The toolbar has a separate list, whose entries
// pair a button with a place and, where there is one, a command.
constexpr UIMenuTableRecord Menu(const char* name, TextId title) { return {kMenuBegin, name, title}; }
// Other code finds its place in a menu by such a name, as the tools do with "endToolsGroup", so
// renaming a separator moves or loses what is inserted there.
constexpr UIMenuTableRecord Separator(const char* name = "") { return {kMenuSeparator, name}; }

// Must be closed by its own kMenuEnd even if it is empty, or it would swallow the items that
// follow.
constexpr UIMenuTableRecord Submenu(const char* name, TextId title, UIComputeEnabledProc enabled = nullptr) {
    return {.kind = kMenuSubmenu, .name = name, .title = title, .enabled = enabled};
}

// Returns the record of a built-in command. `title` replaces the title of the command in this menu.
constexpr UIMenuTableRecord Item(const char* command, TextId title = kNoText) {
    // Both procedures stay null, and this is what makes the loader look up the command. The name
    // is thus a key as well as the name of the item, and must match that of the command exactly.
    return {kMenuItem, command, title};
}

constexpr UIMenuTableRecord Placeholder(const char* name, TextId title) {
    // The procedure does two things: it keeps the item disabled, and it stops the loader from
    // searching for a built-in command with this name.
    return {
        .kind = kMenuItem, .name = name, .title = title, .enabled = [](RTWord) -> RTBool { return false; }};
}

constexpr UIMenuTableRecord HelpDocument(const char* name, TextId title, RTWord document) {
    // `document` reaches the execute procedure as long as the menu is loaded with client data 0,
    // as the menu bar is. The enabled procedure gets 0 instead.
    return {.kind = kMenuItem,
            .name = name,
            .title = title,
            .execute = UsingViewerExecuteProc,
            .enabled = UsingViewerEnabledProc,
            .executeData = document};
}

// Short names for the column of locations below. A group of buttons and the entry that ends it
// should agree: "Copy" and "endCopyGroup" are both kExternal, so that neither appears without the
// other.
constexpr int16_t kBoth = kToolButtonEverywhere, kExternal = kToolButtonExternal;

} // namespace

// clang-format off
constinit const UIMenuTableRecord viewer::kMenubarTable[] = {
    Menu("File", kTitleFile),
        Item("Open"),
        Item("Close"),
        Separator("endFileAccessGroup"),
        Submenu("DocInfo", kTitleDocInfo, UIDocExistsEnabledProc),
            Item("GeneralInfo"),
            Separator("endGeneralInfoGroup"),
            Item("FontsInfo"),
            Item("SecurityInfo"),
        {kMenuEnd},
        Separator("endDocInfoGroup"),
        Item("Print"),
        Item("PageSetup"),
        Separator("endPrintGroup"),
        Submenu("Prefs", kTitlePrefs),
            Item("GeneralPrefs"),
            Separator("endGeneralPrefsGroup"),
            Item("NotePrefs"),
            Item("FullScreenPrefs"),
        {kMenuEnd},
        Separator("endPreferencesGroup"),
        Placeholder("RecentFile1", kTitleRecentFiles),  // the recent files appear here
        Separator("endRecentFileGroup"),
        Item("Quit"),
    {kMenuEnd},

    Menu("Edit", kTitleEdit),
        Item("Undo"),
        Separator("endUndoGroup"),
        Item("Cut"),
        Item("Copy"),
        Item("Paste"),
        Item("Clear"),
        Item("SelectAll"),
        Separator("endEditGroup"),
        Item("Properties"),
    {kMenuEnd},

    Menu("View", kTitleView),
        Item("ActualSize"),
        Item("FitPage"),
        Item("FitWidth"),
        Item("FitVisible"),
        Item("ZoomTo"),
        Separator("endZoomTypeGroup"),
        Item("FullScreen"),
        Separator("endFullScreenGroup"),
        Item("FirstPage"),
        Item("PrevPage"),
        Item("NextPage"),
        Item("LastPage"),
        Item("GoToPage"),
        Separator("endPageNavGroup"),
        Item("GoBack"),
        Item("GoForward"),
        Separator("endGoBackGroup"),
        Item("SinglePage"),
        Item("OneColumn"),
        Item("TwoColumns"),
        Separator("endPageLayoutGroup"),
        Item("ArticleThreads"),
        Separator("endArticlesGroup"),
        Item("PageOnly"),
        Item("ShowBookmarks"),
        Item("ShowThumbs"),
    {kMenuEnd},

    Menu("Tools", kTitleTools),
        Separator("endToolsGroup"),
        Item("Find"),
        Item("FindAgain"),
        Separator("endFindGroup"),
        Item("FindNextNote"),
    {kMenuEnd},

    Menu("Extensions", kTitleExtensions),
    {kMenuEnd},

    Menu("Window", kTitleWindow),
        Item("ShowHideToolBar"),
        Item("ShowHideMenuBar"),
        Item("ShowHideClipboard"),
        Separator("endShowHideGroup"),
        Item("Cascade"),
        Item("TileHorizontal"),
        Item("TileVertical"),
        Item("CloseAll"),
    {kMenuEnd},

    Menu("Help", kTitleHelp),
        HelpDocument("HelpPerusa", kTitleGuide, kHelpFileGuide),
        Separator("endViewerGroup"),
        HelpDocument("BuyVelx", kTitleKeys, kHelpFileKeys),
        Submenu("UsingExtensions", kTitleUsingExtensions),
        {kMenuEnd},
        Separator("endUsingGroup"),
        Item("About"),
        Submenu("AboutExtensions", kTitleAboutExtensions),
        {kMenuEnd},
    {kMenuEnd},
    {kMenuTableEnd},
};

// Has the same commands as the Edit menu. Since both find them by name, a change to a command
// reaches both menus.
constinit const UIMenuTableRecord UIEditPopUpTable[] = {
    Menu("", kTitleEdit),
        Item("Undo"),
        Separator(),
        Item("Cut"),
        Item("Copy"),
        Item("Paste"),
        Item("Clear"),
        Item("SelectAll"),
        Separator(),
        Item("Properties"),
    {kMenuEnd},
};

// The fixed zooms are commands of their own, one for each factor. "Zoom100" here is the command of
// that name, whereas the toolbar button "Zoom100" runs "ActualSize".
constinit const UIMenuTableRecord UIZoomPopUpTable[] = {
    Menu("", kTextNone),
        Item("Zoom25"),
        Item("Zoom50"),
        Item("Zoom75"),
        Item("Zoom100"),
        Item("Zoom125"),
        Item("Zoom150"),
        Item("Zoom200"),
        Item("Zoom400"),
        Item("Zoom800"),
        Separator(),
        Item("FitPage"),
        Item("FitWidth"),
        Item("FitVisible"),
        Separator(),
        Item("ZoomTo"),
    {kMenuEnd},
};

// The titles given here win over those of the commands; help and procedures still come from the
// commands.
constinit const UIMenuTableRecord UILayoutPopUpTable[] = {
    Menu("", kTextNone),
        Item("SinglePage", kTextSinglePage),
        Item("OneColumn", kTextOneColumn),
        Item("TwoColumns", kTextTwoColumns),
    {kMenuEnd},
};

constinit const UIMenuTableRecord UIPagePopUpTable[] = {
    Menu("", kTitleEdit),
        Item("GoBack"),
        Item("GoForward"),
        Separator(),
        Item("Cut"),
        Item("Copy"),
        Item("Paste"),
        Item("Clear"),
        Item("SelectAll"),
    {kMenuEnd},
};
// clang-format on

static constexpr ButtonPlace kButtons[] = {
    {"Print", kExternal, "ExternalPrint"},
    {"endFileGroup", kExternal},
    {"UseNone", kBoth, "PageOnly"},
    {"UseBookmarks", kBoth, "ShowBookmarks"},
    {"UseThumbs", kBoth, "ShowThumbs"},
    {"endPageModeGroup", kBoth},
    {"Copy", kExternal, "Copy"},
    {"endCopyGroup", kExternal},
    {"endToolsGroup", kBoth},
    {"FirstPage", kBoth, "FirstPage"},
    {"PreviousPage", kBoth, "PrevPage"},
    {"NextPage", kBoth, "NextPage"},
    {"LastPage", kBoth, "LastPage"},
    {"endPageNavGroup", kBoth},
    {"GoBack", kBoth, "GoBack"},
    {"GoForward", kBoth, "GoForward"},
    {"endPageStackGroup", kBoth},
    {"Zoom100", kBoth, "ActualSize"},
    {"FitPage", kBoth, "FitPageOrNot"},
    {"FitVisible", kBoth, "FitWidthOrVisible"},
    {"endZoomGroup", kBoth},
    {"FindDialog", kBoth, "Find"},
    {"FindAgainDialog", kExternal, "FindAgain"},
    {"endDialogGroup", kBoth},
};

// The span carries the number of entries, so the toolbar's list needs no end record, unlike the
// menus. The first string of an entry names the button and the last the command, and they may
// differ: "FitPage" runs "FitPageOrNot".
constinit const std::span<const ButtonPlace> viewer::kToolbarTable = kButtons;
