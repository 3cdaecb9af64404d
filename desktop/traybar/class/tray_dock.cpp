#include "desktop/traybar/class/tray_dock.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/class/settings_pages.h"
#include "desktop/traybar/class/tray_commands.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/desktop/pmwp/classes/som.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "platform/windows/window_list.h"

namespace traybar {

namespace {

constexpr char kClassKey[] = "TD01";
constexpr uint16_t kEnabledKey = 100, kWaitingSetupKey = 101, kWantsDefaultsKey = 102;

enum : uint16_t { kCommandAddTray = 26356, kCommandRenameTray, kCommandDeleteTray, kCommandClose };

uint32_t FixedStyle() {
    return OBJSTYLE_NOPRINT | OBJSTYLE_NOCOPY | (HasSwitch("TDCANBENUKED") ? 0u : OBJSTYLE_NODELETE);
}

// When the bar is enabled, registers it as an open view of its desktop object and in the window list. When
// the bar is disabled, removes it from both.
void BarNotify(uint32_t enabled) {
    static WPObject* viewed = nullptr;
    static VIEWITEM view = {};
    if (viewed) {
        WinRemoveSwitchEntry(WinQuerySwitchHandle(view.handle));
        std::exchange(viewed, nullptr)->wpDeleteFromObjUseList(view);
    }
    if (!enabled || !TheBar || !TheBar->ownerObject) return;
    viewed = TheBar->ownerObject;
    view = {OPEN_RUNNING, TheBar->Window()};
    viewed->wpAddToObjUseList(view);
    viewed->wpRegisterView(view.handle, LoadText(kTextTitle));
}

void DeleteCurrentTray() {
    const int tray = CurrentTray(TheBar);
    if (!DeleteTrayForUser(tray)) return;
    int lowest = 0;
    while (lowest < kTrayCount - 1 && !IsTrayEnabled(TheBar, lowest)) lowest++;
    SetCurrentTray(TheBar, lowest);
}

struct M_TrayDock : Metaclass<TrayDock> {
    M_TrayDock() : Metaclass("TrayDock", "WPLaunchPad") {}
    std::string wpclsQueryTitle() override { return LoadText(kTextTitle); }
    ICONINFO wpclsQueryIconData() override { return {BarModule(), kIconBar}; }
    uint32_t wpclsQueryStyle() override { return FixedStyle() | CLSSTYLE_NEVERTEMPLATE; }
    HELPINFO wpclsQueryDefaultHelp() override { return {kHelpBar, ""}; }
};

} // namespace

TrayDock& TrayDock::Called(const char* method, int line) {
    somTraceMethod("tray_dock", "TrayDock", "", method, line);
    return *this;
}

StatusBar* TrayDock::Bar() { return TheBar; }

bool TrayDock::EnsureBar() {
    if (!TheBar) {
        StatusBar* bar = ShellHasWindows() ? NewStatusBar(HWND_DESKTOP) : nullptr;
        if (!bar) return false;
        RegisterNotify(BarNotify);
        TakeOverBar();
        Enable(bar, false);
        WinShowWindow(StatusWindow(bar), true);
        SetEnabledState(false);
    }
    CatchUp();
    return TheBar;
}

void TrayDock::TakeOverBar() {
    SetBarOwner(TheBar, this);
    StatusBar::listedWindow = StatusWindow(TheBar);
}

// Carries out requests that are still waiting for the bar: to add the standard objects, and to apply setup
// strings. For example, the shell can run without a user interface, and then cannot create the bar. It saves
// the requests with this object until it runs with a user interface again.
void TrayDock::CatchUp() {
    if (waitingSetup_.empty() && !wantsDefaults_) return;
    if (std::exchange(wantsDefaults_, false)) DefaultTrayObjects(TheBar);
    ApplyTrayKeywords(TheBar, SetupString(std::exchange(waitingSetup_, "")));
    SaveNow(TheBar);
    wpSaveDeferred();
}

void TrayDock::SetEnabledState(bool enabled) {
    Called();
    if (std::exchange(enabledState_, enabled) != enabled) wpSaveDeferred();
}

bool TrayDock::wpSetup(const SetupString& setup) {
    Called();
    if (EnsureBar())
        ApplyTrayKeywords(TheBar, setup);
    else
        waitingSetup_ += TrayKeywordsOf(setup);
    return WPLaunchPad::wpSetup(setup);
}

// Sets the object up when it is created. Because of `wantsDefaults_`, the standard objects are added to the
// trays before the setup string is carried out. The setup string may make another tray the current one, so
// the first tray is selected again afterwards.
bool TrayDock::wpSetupOnce(const SetupString& setup) {
    Called();
    wantsDefaults_ = true;
    if (!WPLaunchPad::wpSetupOnce(setup)) return false;
    SetCurrentTray(TheBar, 0);
    SaveNow(TheBar);
    return true;
}

bool TrayDock::wpSaveState() {
    Called();
    wpSaveLong(kClassKey, kEnabledKey, enabledState_);
    if (wantsDefaults_ || !waitingSetup_.empty() || wpRestoreLong(kClassKey, kWantsDefaultsKey)) {
        wpSaveString(kClassKey, kWaitingSetupKey, waitingSetup_);
        wpSaveLong(kClassKey, kWantsDefaultsKey, wantsDefaults_);
    }
    Save(TheBar);
    return WPLaunchPad::wpSaveState();
}

bool TrayDock::wpRestoreState() {
    Called();
    enabledState_ = wpRestoreLong(kClassKey, kEnabledKey).value_or(0);
    waitingSetup_ = wpRestoreString(kClassKey, kWaitingSetupKey).value_or("");
    wantsDefaults_ = wpRestoreLong(kClassKey, kWantsDefaultsKey).value_or(0);
    return WPLaunchPad::wpRestoreState();
}

uint32_t TrayDock::wpQueryStyle() {
    Called();
    return FixedStyle();
}

HWND TrayDock::wpOpen(uint32_t view) {
    Called();
    return Guarded(HWND(0), [&]() -> HWND {
        if (!EnsureBar()) return 0;
        TakeOverBar();
        if (view == OPEN_SETTINGS) return WPLaunchPad::wpOpen(view);
        Enable(TheBar, true);
        SetEnabledState(true);
        WinSetWindowPos(StatusWindow(TheBar), HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW);
        return StatusWindow(TheBar);
    });
}

bool TrayDock::wpClose() {
    Called();
    if (TheBar) {
        DeleteStatusBar(TheBar);
        SetEnabledState(false);
    }
    return WPLaunchPad::wpClose();
}

bool TrayDock::wpModifyPopupMenu(HWND menu, int position) {
    Called();
    if (TheBar) wpInsertPopupMenuItems(menu, position, BarModule(), kMenuTrays);
    return WPLaunchPad::wpModifyPopupMenu(menu, position);
}

// Handles the commands for trays, and the command Close. Close disables the bar, whether the user has opened
// the menu at the bar or at the object's icon.
bool TrayDock::wpMenuItemSelected(HWND frame, uint16_t command) {
    Called();
    switch (command) {
    case kCommandAddTray: return AddTrayForUser(HWND_DESKTOP), true;
    case kCommandRenameTray: return RenameCurrentTray(TheBar), true;
    case kCommandDeleteTray: return DeleteCurrentTray(), true;
    case kCommandClose: return WinPostMsg(StatusWindow(TheBar), WM_CLOSE, 0, StatusWindow(TheBar)), true;
    default: return WPLaunchPad::wpMenuItemSelected(frame, command);
    }
}

bool TrayDock::wpAddSettingsPages(HWND notebook) {
    Called();
    if (!WPLaunchPad::wpAddSettingsPages(notebook)) return false;
    wpInsertSettingsPage(notebook, {BarModule(), kPageTrays, TraysDlgProc, nullptr, LoadText(kTextTabTrays)});
    wpInsertSettingsPage(notebook,
                         {BarModule(), kPageMonitors, MonitorsDlgProc, nullptr, LoadText(kTextTabMonitors)});
    wpInsertSettingsPage(notebook,
                         {BarModule(), kPageDisplay, SettingsDlgProc, nullptr, LoadText(kTextTabDisplay)});
    return true;
}

SOM_CLASS(TrayDock, M_TrayDock)

} // namespace traybar
