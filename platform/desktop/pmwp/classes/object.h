// WPObject, the root of the desktop's classes, and WPAbstract and WPTransient under it.
//
// A class stores the settings of its objects in their saved records, so they survive if the library of the
// class is missing. The shell writes changes in the profiles after each request or message, and attributes of
// files at once.
#pragma once

#include "platform/desktop/pmwp/classes/metaclass.h"
#include "platform/desktop/saved_data.h"
#include "platform/windows/message.h"

enum : uint16_t { // commands of an object's menu; those of other classes begin at WPMENUID_USER
    WPMENUID_OPEN = 1,
    WPMENUID_PROPERTIES = 112,
    WPMENUID_CREATESHADOW = 316,
    WPMENUID_DELETE = 109,
    WPMENUID_PRINT = 110,
    WPMENUID_DUPLICATE = 108,
    WPMENUID_NEWFOLDER = 101,
    WPMENUID_NEWPROGRAM = 102,
    WPMENUID_HELP = 2,
    WPMENUID_FIND = 8,
    WPMENUID_ARRANGE = 123,
    WPMENUID_SHUTDOWN = 704,
    WPMENUID_LOCKUP = 705,
    WPMENUID_WINDOWLIST = 706,
    WPMENUID_BLANK = 707, // replaces Lockup if the user has no password
    WPMENUID_USER = 0x6500,
};

struct VIEWITEM {
    uint32_t view;
    HWND handle;
    friend bool operator==(const VIEWITEM&, const VIEWITEM&) = default;
};

// A page of a settings notebook: a dialog among a module's resources.
struct PAGEINFO {
    platform::Module* module;
    int dialog;
    MRESULT (*procedure)(HWND, uint32_t, MPARAM, MPARAM);
    void* data; // passed with WM_INITDLG
    std::string tab;
    bool last = false; // false: before the existing pages
};

// Sent to each page when the user cancels the notebook. A page whose changes take effect at once undoes them.
inline constexpr uint32_t WM_PAGECANCELED = WM_USER + 0x5E8;

struct DRAGITEM;

namespace platform::desktop {
class Workplace;
}

// Whether this shell has windows. Otherwise it only serves requests, and its objects cannot open views.
VELX_TYPE bool ShellHasWindows();

class VELX_TYPE WPObject {
public:
    virtual ~WPObject() = default;

    M_WPObject* somGetClass() const { return class_; }
    bool somIsA(std::string_view className) const { return class_->somDescendedFrom(className); }

    // --- Life ---
    virtual void wpInitData() {} // called first, for new and for stored objects
    virtual void wpUnInitData() {}
    virtual bool wpSetupOnce(const SetupString& setup) { return wpSetup(setup); } // false: nothing is created
    virtual bool wpSetup(const SetupString& setup);
    // Deletes the object, even if it has the style OBJSTYLE_NODELETE.
    virtual bool wpFree();
    virtual bool wpConfirmDelete(HWND owner);
    bool IsFreed() const { return freed_; }

    // --- Saved state ---
    virtual bool wpSaveState();
    virtual bool wpRestoreState() { return true; }
    bool wpSaveDeferred(); // calls wpSaveState and stores the record
    void wpSaveLong(std::string_view className, uint16_t key, uint32_t value);
    void wpSaveString(std::string_view className, uint16_t key, std::string_view value);
    void wpSaveData(std::string_view className, uint16_t key, std::string value);
    std::optional<uint32_t> wpRestoreLong(std::string_view className, uint16_t key) const;
    std::optional<std::string> wpRestoreString(std::string_view className, uint16_t key) const;
    std::optional<std::string> wpRestoreData(std::string_view className, uint16_t key) const;
    platform::desktop::SavedData& Record() { return record_; }

    // --- What it is ---
    virtual HOBJECT wpQueryHandle() = 0;
    virtual WPFolder* wpQueryFolder() = 0;
    virtual std::string wpQueryTitle() = 0;
    virtual bool wpSetTitle(const std::string& title) = 0;
    std::string wpQueryObjectID();
    bool wpSetObjectID(const std::string& identifier); // takes it from any other object
    virtual uint32_t wpQueryStyle();
    virtual ICONINFO wpQueryIconData() { return {}; } // none: the icon of the class
    virtual HPOINTER wpQueryIcon();
    bool wpSetIconData(const std::string& png);
    virtual std::vector<WPObject*> wpQueryContent() { return {}; } // the objects that OPEN_CONTENTS shows
    virtual std::vector<DETAIL> wpQueryDetailsData();              // for the columns of its class
    virtual bool wpRefresh();                                      // makes all views read their objects again
    // Returns the object to which a shadow leads, or null if that object no longer exists. For any other
    // object, returns the object itself.
    virtual WPObject* Target() { return this; }

    // --- Copying and moving. These functions return null or false if they fail ---
    virtual WPObject* wpCopyObject(WPFolder* folder) = 0;
    virtual bool wpMoveObject(WPFolder* folder) = 0;
    virtual WPObject* wpCreateShadowObject(WPFolder* folder) {
        return CreateShadow("WPShadow", wpQueryTitle(), folder);
    }
    // Creates a shadow of this object in `folder`. `className` is the class of the shadow. The shadow shows
    // the title of this object. `name` is stored, but not shown while this object exists.
    //
    // If this object is a shadow itself, the new shadow leads to the same target, and has the same title and
    // icon.
    WPObject* CreateShadow(std::string_view className, const std::string& name, WPFolder* folder);

    // --- Views. If a view has no window in this shell, such as a program, its window is HWND_DESKTOP ---
    virtual uint32_t wpQueryDefaultView();
    virtual HWND wpOpen(uint32_t view);
    virtual bool wpClose();                   // closes all views of the object
    virtual bool wpSwitchTo(uint32_t view);   // false if the view is not open
    virtual HWND wpViewObject(uint32_t view); // switches to the view, or opens it
    void wpAddToObjUseList(VIEWITEM item);
    void wpDeleteFromObjUseList(VIEWITEM item);
    const std::vector<VIEWITEM>& Views() const { return views_; }
    void wpRegisterView(HWND frame, const std::string& title); // sets the title, also in the window list
    virtual bool wpIsPrintable() { return false; }             // whether its menu offers printing
    virtual bool wpPrintObject(const std::string& /*queue*/) { return false; }

    // --- The menu. `owner` gets its commands and must pass them to wpMenuItemSelected ---
    virtual HWND wpDisplayMenu(HWND owner, POINTL at); // the caller must destroy the menu
    virtual bool wpFilterPopupMenu(uint16_t command);  // whether a standard item is offered
    virtual bool wpModifyPopupMenu(HWND /*menu*/, int /*position*/) { return true; }
    bool wpInsertPopupMenuItems(HWND menu, int position, platform::Module* module, int id);
    virtual bool wpMenuItemSelected(HWND frame, uint16_t command);

    // --- Help ---
    virtual HELPINFO wpQueryDefaultHelp() { return class_->wpclsQueryDefaultHelp(); }
    virtual bool wpMenuItemHelpSelected(uint16_t /*command*/) { return wpDisplayHelp(wpQueryDefaultHelp()); }
    bool wpDisplayHelp(const HELPINFO& help);

    // --- Settings ---
    virtual bool wpAddSettingsPages(HWND notebook);
    bool wpInsertSettingsPage(HWND notebook, const PAGEINFO& page);

    // --- Dragging. `operation` is DO_COPY, DO_MOVE, DO_LINK or DO_DEFAULT ---
    virtual bool wpFormatDragItem(DRAGITEM* item); // the caller sets hwndItem
    virtual bool wpDragOver(WPObject* /*dragged*/, uint16_t /*operation*/) { return false; }
    virtual bool wpDrop(WPObject* /*dragged*/, uint16_t /*operation*/) { return false; }
    virtual bool wpDroppedOnObject(WPObject* /*target*/) { return false; } // true: nothing more to do

protected:
    friend class platform::desktop::Workplace;
    virtual bool Store(const std::string& record) = 0;
    virtual bool Erase() = 0;
    virtual std::string StoredIcon() = 0;
    virtual bool StoreIcon(const std::string& png) = 0;
    virtual HOBJECT KnownHandle() { return wpQueryHandle(); } // 0 if it has never needed one

    HPOINTER OwnIcon();                          // 0 if the object has none
    virtual void ForgetIcon() { icon_.reset(); } // called if SeenFile has other icons
    void Changed();                              // redraws all views

private:
    M_WPObject* class_ = nullptr;
    platform::desktop::SavedData record_;
    std::vector<VIEWITEM> views_;
    std::optional<HPOINTER> icon_;
    bool freed_ = false;
};

// An object that is stored in the user profile.
class VELX_TYPE WPAbstract : public WPObject {
public:
    HOBJECT wpQueryHandle() override { return handle_; }
    WPFolder* wpQueryFolder() override;
    std::string wpQueryTitle() override;
    bool wpSetTitle(const std::string& title) override;
    WPObject* wpCopyObject(WPFolder* folder) override;
    bool wpMoveObject(WPFolder* folder) override;

protected:
    friend class platform::desktop::Workplace;
    bool Store(const std::string& record) override;
    bool Erase() override;
    std::string StoredIcon() override;
    bool StoreIcon(const std::string& png) override;

    HOBJECT handle_ = 0;
    uint16_t folder_ = 0; // number of its folder; 0 until it is needed
};

// An object that exists only as long as the shell runs.
class VELX_TYPE WPTransient : public WPAbstract {
protected:
    bool Store(const std::string&) override { return true; }
    bool StoreIcon(const std::string& png) override { return png_ = png, true; }
    std::string StoredIcon() override { return png_; }

private:
    std::string png_;
};
