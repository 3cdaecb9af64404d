// The desktop object of the tray bar. Opening it shows the bar, which stores the settings. The first setup
// string or the first call of a method with the prefix `wc` creates the bar, still hidden.
//
// The object carries out these keywords in setup strings, in this order:
//
//     SAVENOW=YES                 writes the bar's files at once
//     ADDOBJECT=handle            adds the object to the current tray
//     SETTRAY=name,object,...     replaces all objects of the tray with this name, which may be new
//     ADDTRAY=name,object,...     adds a tray and makes it the current one; may occur several times
//     ADDTOTRAY=tray,object,...   adds objects to the tray with this number, from 0; makes it the current one
//
// A shell without windows can have no bar. The object then stores the keywords until there is one.
#pragma once

#include "desktop/traybar/api/bar_api.h"
#include "platform/desktop/pmwp/classes/launch_pad.h"

namespace traybar {

class TrayDock : public WPLaunchPad {
public:
    virtual bool QueryEnabledState() { return Called().enabledState_; }
    virtual void SetEnabledState(bool enabled);

    // Each of these methods calls a function of bar_api.h. If the bar cannot be created, for example in a
    // shell without windows, the method does nothing and returns 0. The methods are virtual, so that other
    // class libraries need not link to this one.
    virtual BarPosition wcPosition() { return Called().Forward(Position); }
    virtual void wcSetPosition(BarPosition position) { Called().Forward(SetPosition, position); }
    virtual bool wcIsEnabled() { return Called().Forward(IsEnabled); }
    virtual void wcEnable(bool on) { Called().Forward(Enable, on); }
    virtual bool wcAlwaysOnTop() { return Called().Forward(AlwaysOnTop); }
    virtual void wcSetAlwaysOnTop(bool on) { Called().Forward(SetAlwaysOnTop, on); }
    virtual void wcDisplayAlways(bool on) { Called().Forward(DisplayAlways, on); }
    virtual bool wcIsDisplayAlways() { return Called().Forward(IsDisplayAlways); }
    virtual bool wcLargeIcons() { return Called().Forward(LargeIcons); }
    virtual void wcEnableLargeIcons(bool on) { Called().Forward(EnableLargeIcons, on); }
    virtual bool wcBubbleHelpEnabled() { return Called().Forward(BubbleHelpEnabled); }
    virtual void wcEnableBubbleHelp(bool on) { Called().Forward(EnableBubbleHelp, on); }
    virtual bool wcConfirmLockupShutdown() { return Called().Forward(ConfirmLockupShutdown); }
    virtual void wcSetLockupShutdown(bool confirm) { Called().Forward(SetLockupShutdown, confirm); }
    virtual void wcSetTrayText(int tray, const char* name) { Called().Forward(SetTrayText, tray, name); }
    virtual void wcQueryTrayText(int tray, char name[33]) { Called().Forward(QueryTrayText, tray, name); }
    virtual void wcEnableTray(int tray, bool inUse) { Called().Forward(EnableTray, tray, inUse); }
    virtual bool wcIsTrayEnabled(int tray) { return Called().Forward(IsTrayEnabled, tray); }
    virtual int wcCurrentTray() { return Called().Forward(CurrentTray); }
    virtual void wcSetCurrentTray(int tray) { Called().Forward(SetCurrentTray, tray); }
    virtual uint32_t wcQueryResourceMask() { return Called().Forward(QueryResourceMask); }
    virtual void wcSetResourceMask(uint32_t mask) { Called().Forward(SetResourceMask, mask); }
    virtual int wcAddTray() { return Called().Forward(AddTray, nullptr); } // asks the user for the name
    virtual void wcDeleteTray(int tray) { Called().Forward(DeleteTray, tray); }
    virtual int wcQueryTrayObjects(int tray, std::span<HOBJECT> shadows) {
        return Called().Forward(QueryTrayObjects, tray, shadows);
    }
    virtual void wcSetTrayObjects(int tray, std::span<const HOBJECT> objects) {
        Called().Forward(SetTrayObjects, tray, objects);
    }
    virtual void wcAddObjectsToCurrentTray(std::span<const HOBJECT> objects) {
        Called().Forward(AddObjectsToCurrentTray, objects);
    }
    virtual int wcGetTrayObjectCount(int tray) { return Called().Forward(GetTrayObjectCount, tray); }

    bool wpSetupOnce(const SetupString& setup) override;
    bool wpSetup(const SetupString& setup) override;
    bool wpSaveState() override;
    bool wpRestoreState() override;
    uint32_t wpQueryStyle() override;
    HWND wpOpen(uint32_t view) override;
    bool wpClose() override;
    bool wpModifyPopupMenu(HWND menu, int position) override;
    bool wpMenuItemSelected(HWND frame, uint16_t command) override;
    bool wpAddSettingsPages(HWND notebook) override;

    // The tray bar is derived from WPLaunchPad, but is no launch pad. These methods remove the pages and
    // options of a launch pad, and refuse objects dropped on the icon.
    int wpAddLaunchPadPage1(HWND) override { return Called(), SETTINGS_PAGE_REMOVED; }
    int wpAddLaunchPadPage2(HWND) override { return Called(), SETTINGS_PAGE_REMOVED; }
    bool wpQueryFloatOnTop() override { return Called(), false; }
    bool wpQueryDisplaySmallIcons() override { return Called(), false; }
    bool wpQueryDisplayTextInDrawers() override { return Called(), false; }
    bool wpQueryDisplayText() override { return Called(), false; }
    bool wpQueryDisplayVertical() override { return Called(), false; }
    bool wpQueryCloseDrawer() override { return Called(), false; }
    bool wpQueryHideLaunchPadFrameCtls() override { return Called(), true; }
    bool wpSetFloatOnTop(bool) override { return Called(), true; }
    bool wpSetDisplaySmallIcons(bool) override { return Called(), true; }
    bool wpSetDisplayTextInDrawers(bool) override { return Called(), true; }
    bool wpSetDisplayText(bool) override { return Called(), true; }
    bool wpSetDisplayVertical(bool) override { return Called(), true; }
    bool wpSetCloseDrawer(bool) override { return Called(), true; }
    bool wpSetHideLaunchPadFrameCtls(bool) override { return Called(), true; }
    bool wpDragOver(WPObject*, uint16_t) override { return Called(), false; }

private:
    // Writes the call of a method to the trace of the desktop classes, and returns this object.
    TrayDock& Called(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE());
    bool EnsureBar(); // creates the bar if it is missing; returns false if there can be none
    void CatchUp();
    void TakeOverBar();

    template <class Result, class... Parameters, class... Arguments>
    Result Forward(Result (*function)(StatusBar*, Parameters...), Arguments... arguments) {
        return EnsureBar() ? function(Bar(), arguments...) : Result();
    }
    static StatusBar* Bar();

    bool enabledState_ = false;
    std::string waitingSetup_; // keywords that are carried out as soon as there is a bar
    bool wantsDefaults_ = false;
};

} // namespace traybar
