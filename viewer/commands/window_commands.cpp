// The commands that change the windows and their bars: the Window menu, full screen, and the viewer
// preferences of a document.
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/commands/built_in_commands.h"
#include "viewer/commands/command_target.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/full_screen.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/view/window.h"

using namespace viewer;

namespace {

// A menu item whose title says whether it will show or hide something. The menu table has the title for the
// initial value of `wasShown`.
struct ShowHideItem {
    const char* name;
    TextId titleWhileShown, titleWhileHidden;
    // What the title says at the moment, not the state of the bar itself. Follow compares the two.
    bool wasShown;

    // Brings the title in line with what is shown. For the toolbar item, which starts as true,
    // Follow(false) sets the "show" title, and further calls with false return at once without
    // looking up the item.
    void Follow(bool isShown) {
        if (isShown == wasShown) return;
        const UIMenuItemPtr item(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name));
        // Returns before wasShown changes, so that a later call tries again once the item exists.
        if (!item) return;
        wasShown = isShown;
        UIMenuItemSetTitle(item.get(), Text(isShown ? titleWhileShown : titleWhileHidden).c_str());
    }
};

ShowHideItem toolBarItem = {"ShowHideToolBar", kTitleHideToolBar, kTitleShowToolBar, true};
ShowHideItem clipboardItem = {"ShowHideClipboard", kTitleHideClipboard, kTitleShowClipboard, false};

} // namespace

void ShowHideToolBarExecuteProc(RTWord) {
    // Negates what is visible now, not the stored preference, so the command has an effect even
    // where the two differ.
    UIAppSetPreference(kPrefShowToolbar, !UIToolBarIsVisible(UIAppGetToolBar()));
}

RTBool ShowHideToolBarEnabledProc(RTWord) {
    // The enabled procedure doubles as the moment to update the title. The command itself is
    // always available.
    toolBarItem.Follow(UIToolBarIsVisible(UIAppGetToolBar()));
    return true;
}

void ShowHideMenuBarExecuteProc(RTWord) {
    UIMenubar* bar = UIAppGetMenubar();
    // Does nothing without a menu bar or in full screen mode.
    if (bar && !UIAppDoingFullScreen()) UIAppSetPreference(kPrefShowMenubar, !UIMenubarIsVisible(bar));
}

void ShowHideClipboardExecuteProc(RTWord) { UIAppShowHideClipboard(); }

RTBool ShowHideClipboardEnabledProc(RTWord) {
    clipboardItem.Follow(UIAppIsClipboardVisible());
    return true;
}

void CascadeExecuteProc(RTWord) { UIAppCascadeWindows(); }
void TileHorizontalExecuteProc(RTWord) { UIAppTileWindows(true); }
void TileVerticalExecuteProc(RTWord) { UIAppTileWindows(false); }
// Only internal documents count, so with nothing but external ones open there is nothing to
// arrange.
RTBool CascadeEnabledProc(RTWord) { return !UIAppDoingFullScreen() && UIAppGetNumInternalDocs() > 0; }
RTBool TileHorizontalEnabledProc(RTWord doc) { return CascadeEnabledProc(doc); }
RTBool TileVerticalEnabledProc(RTWord doc) { return CascadeEnabledProc(doc); }

void CloseAllExecuteProc(RTWord doc) {
    // The refusal has to come before the first document is closed.
    RefuseBusyDoc(doc);
    UIAppCloseAllInternalDocs(false);
}
RTBool CloseAllEnabledProc(RTWord) { return UIAppGetNumInternalDocs() > 0; }

void FullScreenExecuteProc(RTWord doc) {
    RefuseExternalDoc(doc);
    if (UIAppDoingFullScreen())
        UIAppEndFullScreen();
    else
        UIAppBeginFullScreen(PrefColor(kPrefFullScreenColor));
}
RTBool FullScreenEnabledProc(RTWord doc) { return UIDocExistsEnabledProc(doc); }

// Applies the preferences as they are now, so it serves for switching them on as well as off.
static void ApplyViewerPrefs(UIDoc* doc) {
    const UIDocViewerPrefs wishes = ViewerPrefs(doc);
    ShowBarsAsWished(doc);
    if (wishes.hideWindowUI)
        UIDocSetViewMode(doc, kViewNoWindowUI);
    else if (UIDocGetViewMode(doc) == kViewNoWindowUI)
        UIDocSetViewMode(doc, kViewPagesOnly);

    UIWindow* window = UIDocGetUIWindow(doc);
    if (!window) return;
    // Fitting needs a page to take the size from.
    if (wishes.fitWindow && UIPageViewGetPage(doc->pageView)) {
        UIWindowMaximize(window, true);
        FitWindowToPage(doc);
    }
    // Centering comes last because fitting changes the size of the window.
    if (wishes.centerWindow) UIWindowCenter(window);
}

void KioskExeProc(RTWord clientData) {
    UIDoc* doc = UsableDoc(clientData);
    if (!doc) return;
    // The switch is flipped for external documents too, but their windows are left alone by the
    // return below.
    doc->viewerPrefsOff = !doc->viewerPrefsOff;
    if (UIDocIsExternal(doc)) return;
    // Perform the open action of the page again, as if the page were shown for the first time.
    if (!doc->viewerPrefsOff) {
        // Pages count from 0, so -1 matches none of them and the next drawing treats the page as
        // new. The invalidation brings that drawing about.
        doc->pageView->drawing.openActionPage = -1;
        UIPageViewInvalidateAll(doc->pageView);
    }
    ApplyViewerPrefs(doc);
}

RTBool KioskMarkedProc(RTWord clientData) {
    // The field says that the preferences are off, so the mark is its opposite.
    return AskDoc(clientData, [](UIDoc* doc) { return !doc->viewerPrefsOff; });
}

static constexpr BuiltInCommand kWindowCommands[] = {
    {"FullScreen", 229, 121, FullScreenExecuteProc, FullScreenEnabledProc, nullptr, kInFullScreen},
    {"ShowHideToolBar", 249, 42, ShowHideToolBarExecuteProc, ShowHideToolBarEnabledProc},
    {"ShowHideMenuBar", 375, 0, ShowHideMenuBarExecuteProc},
    {"ShowHideClipboard", 250, 43, ShowHideClipboardExecuteProc, ShowHideClipboardEnabledProc},
    {"Cascade", 252, 44, CascadeExecuteProc, CascadeEnabledProc},
    {"TileHorizontal", 253, 45, TileHorizontalExecuteProc, TileHorizontalEnabledProc},
    {"TileVertical", 254, 46, TileVerticalExecuteProc, TileVerticalEnabledProc},
    {"CloseAll", 255, 119, CloseAllExecuteProc, CloseAllEnabledProc},
};

std::span<const BuiltInCommand> viewer::WindowCommands() { return kWindowCommands; }
