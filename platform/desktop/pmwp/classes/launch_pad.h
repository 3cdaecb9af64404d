// The launch pad: a row of buttons for objects. Each button has a drawer with further objects.
//
// The launch pad contains shadows, which are stored in the hidden folder <WP_NOWHERE>. Drawer 0 is the row of
// buttons itself, and drawer n belongs to the nth button. Functions that change a launch pad also store the
// change and update its windows.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

inline constexpr int SETTINGS_PAGE_REMOVED = -1;
enum : uint32_t { ACTION_BUTTONS_TEXT, ACTION_BUTTONS_OFF, ACTION_BUTTONS_MINI, ACTION_BUTTONS_NORMAL };

// A button for a command of the desktop's own menu.
struct ACTIONBUTTON {
    std::string title;
    uint16_t command;
    HPOINTER icon;
};

class VELX_TYPE WPLaunchPad : public WPAbstract {
public:
    static constexpr uint32_t kDrawers = 50;

    // Whether a drawer closes when the user opens an object in it.
    virtual bool wpQueryCloseDrawer() { return Option(kCloseDrawer); }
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

    virtual std::vector<ACTIONBUTTON> wpQueryActionButtons();
    virtual std::vector<HOBJECT> wpQueryObjectList(uint32_t drawer); // handles of shadows
    static WPObject* HeldObject(HOBJECT shadow);                     // null if it was deleted or dragged away
    // These functions add objects to a drawer. They skip unknown handles and names.
    virtual bool wpSetObjectListFromObjects(uint32_t drawer, const std::vector<WPObject*>& objects);
    virtual bool wpSetObjectListFromHObjects(uint32_t drawer, const std::vector<HOBJECT>& handles);
    virtual bool wpSetObjectListFromStrings(uint32_t drawer, const std::vector<std::string>& names);

    virtual HWND wpQueryDrawerHWND(uint32_t drawer); // 0 if it is closed
    virtual void wpSetDrawerHWND(uint32_t drawer, HWND window);
    virtual void wpRefreshDrawer(uint32_t drawer);

    // These functions add a page to the settings notebook. They return 0 if that fails, or
    // SETTINGS_PAGE_REMOVED if the page is left out.
    virtual int wpAddLaunchPadPage1(HWND notebook); // for the pad
    virtual int wpAddLaunchPadPage2(HWND notebook); // for its drawers

    bool wpSetup(const SetupString& setup) override;
    bool wpFree() override;
    WPObject* wpCopyObject(WPFolder* folder) override;
    std::vector<WPObject*> wpQueryContent() override; // the shadows in all drawers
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
