// The launch pad: a row of buttons for objects, each with a drawer of further ones.
//
// It holds shadows, which lie in the hidden folder. Drawer 0 is the pad itself, and drawer n belongs to its
// nth button. Every setter also stores the change and updates the open windows.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

inline constexpr int SETTINGS_PAGE_REMOVED = -1;
enum : uint32_t { ACTION_BUTTONS_TEXT, ACTION_BUTTONS_OFF, ACTION_BUTTONS_MINI, ACTION_BUTTONS_NORMAL };

// A button for a command of the desktop's own menu.
struct ACTIONS {
    std::string title;
    uint16_t command;
    HPOINTER icon;
};

class VELX_TYPE WPLaunchPad : public WPAbstract {
public:
    static constexpr uint32_t kDrawers = 50;

    virtual bool wpQueryCloseDrawer() { return Option(kCloseDrawer); } // when an object in it is opened
    virtual bool wpQueryDisplayVertical() { return Option(kVertical); }
    virtual bool wpQueryDisplayText() { return Option(kText); }
    virtual bool wpQueryDisplaySmallIcons() { return Option(kSmallIcons); }
    virtual bool wpQueryHideLaunchPadFrameCtls() { return Option(kHideControls); }
    virtual bool wpQueryFloatOnTop() { return Option(kFloat); }
    virtual bool wpQueryDisplayTextInDrawers() { return Option(kDrawerText); }
    virtual uint32_t wpQueryActionButtonStyle() { return Option(kActionStyle); }

    virtual bool wpSetCloseDrawer(bool on) { return SetOption(kCloseDrawer, on); }
    virtual bool wpSetDisplayVertical(bool on) { return SetOption(kVertical, on); }
    virtual bool wpSetDisplayText(bool on) { return SetOption(kText, on); }
    virtual bool wpSetDisplaySmallIcons(bool on) { return SetOption(kSmallIcons, on); }
    virtual bool wpSetHideLaunchPadFrameCtls(bool on) { return SetOption(kHideControls, on); }
    virtual bool wpSetFloatOnTop(bool on) { return SetOption(kFloat, on); }
    virtual bool wpSetDisplayTextInDrawers(bool on) { return SetOption(kDrawerText, on); }
    virtual bool wpSetActionButtonStyle(uint32_t style) { return SetOption(kActionStyle, style); }

    virtual std::vector<ACTIONS> wpQueryActionButtons();
    virtual std::vector<HOBJECT> wpQueryObjectList(uint32_t drawer); // of the shadows
    static WPObject* HeldObject(HOBJECT shadow); // null when it was deleted or dragged away
    // These add to a drawer. Handles and names that mean nothing are skipped.
    virtual bool wpSetObjectListFromObjects(uint32_t drawer, const std::vector<WPObject*>& objects);
    virtual bool wpSetObjectListFromHObjects(uint32_t drawer, const std::vector<HOBJECT>& handles);
    virtual bool wpSetObjectListFromStrings(uint32_t drawer, const std::vector<std::string>& names);

    virtual HWND wpQueryDrawerHWND(uint32_t drawer); // 0 if it is closed
    virtual void wpSetDrawerHWND(uint32_t drawer, HWND window);
    virtual void wpRefreshDrawer(uint32_t drawer);

    // 0 when it fails, or SETTINGS_PAGE_REMOVED.
    virtual int wpAddLaunchPadPage1(HWND notebook); // the pad
    virtual int wpAddLaunchPadPage2(HWND notebook); // its drawers

    bool wpSetup(const SetupString& setup) override;
    bool wpFree() override;
    WPObject* wpCopyObject(WPFolder* folder) override;
    std::vector<WPObject*> wpQueryContent() override; // of all drawers
    HWND wpOpen(uint32_t view) override;
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;

private:
    enum Tag : uint16_t {
        kCloseDrawer = 501,
        kVertical,
        kText,
        kSmallIcons,
        kHideControls,
        kFloat,
        kDrawerText,
        kActionStyle
    };
    uint32_t Option(Tag tag) const;
    bool SetOption(Tag tag, uint32_t value);
    void StoreList(uint32_t drawer, const std::vector<HOBJECT>& shadows);

    std::map<uint32_t, HWND> windows_;
};
