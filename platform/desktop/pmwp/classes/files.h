// The objects that are files and folders. Their records are extended attributes. A file that is only shown or
// opened gets none. The root folder of a drive other than Z: has its record in a file instead.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

namespace platform::desktop {
struct SeenFile;
}

class VELX_TYPE WPFileSystem : public WPObject {
public:
    const std::string& wpQueryRealName() const { return path_; } // full; "C:" for a root folder
    virtual std::string wpQueryType();
    bool wpSetType(const std::string& type);

    bool wpSetup(const SetupString& setup) override;
    HOBJECT wpQueryHandle() override;
    WPFolder* wpQueryFolder() override;
    std::string wpQueryTitle() override { return title_; }
    bool wpSetTitle(const std::string& title) override; // renames the file
    WPObject* wpCopyObject(WPFolder* folder) override;
    bool wpMoveObject(WPFolder* folder) override;
    std::vector<DETAIL> wpQueryDetailsData() override;
    bool wpAddSettingsPages(HWND notebook) override;

protected:
    friend class platform::desktop::Workplace;
    bool Store(const std::string& record) override;
    bool Erase() override;
    std::string StoredIcon() override;
    bool StoreIcon(const std::string& png) override;
    HOBJECT KnownHandle() override;
    std::string Attribute(const char* name) const;
    bool SetAttribute(const char* name, uint16_t type, const std::string& data);
    bool SetIconAttribute(const char* name, const std::string& png);

private:
    bool Rename(const std::string& path);
    bool MayGetFiles() const;
    void SetSeen(const platform::desktop::SeenFile* seen);

    std::string path_, title_;
    bool hasAttributes_ = true;                         // false: no need to read any
    std::shared_ptr<platform::desktop::SeenFile> seen_; // only on a remote drive
    std::string remotePath_;                            // its path when it was last on a remote drive
};

// Whether a task, such as copying files, is taking longer than a moment.
VELX_TYPE bool IsWorkingOnFiles();

class VELX_TYPE WPDataFile : public WPFileSystem {
public:
    // Returns the program that is associated with the file's type, or else with its name, or else with
    // `defaultType`. Returns null if there is none.
    WPObject* wpQueryAssociatedProgram(const std::string& defaultType = "");

    bool wpSaveState() override;
    HPOINTER wpQueryIcon() override;
    HWND wpOpen(uint32_t view) override;
};

class VELX_TYPE WPFolder : public WPFileSystem {
public:
    // Returns the stored position of an icon, or nothing. The position is the lower left corner of the cell
    // with the icon and its title. If there is a bar at the top of the screen, the cell is shown lower, but
    // its stored position does not change.
    std::optional<POINTL> IconPosition(WPObject* object);
    bool SetIconPositions(const std::vector<std::pair<WPObject*, POINTL>>& places); // false if this fails
    // Moves an icon to a position from a setup string. Such a position is in whole percent of the screen, so
    // it is an area of several pixels. `corner` is its lower left corner. An icon that is already in the area
    // stays where it is. Any other icon is aligned with those in its row and column.
    void PlaceIcon(WPObject* object, POINTL corner);
    void RaiseIcons(int32_t by); // all that have a stored position
    void ForgetIconPositions();

    bool wpSetup(const SetupString& setup) override;
    bool wpSaveState() override;
    std::vector<WPObject*> wpQueryContent() override; // as it is now, or as a remote drive has last told
    HPOINTER wpQueryIcon() override;                  // its second icon while it is open
    HWND wpOpen(uint32_t view) override;
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpFilterPopupMenu(uint16_t command) override;
    bool wpMenuItemSelected(HWND frame, uint16_t command) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;

private:
    void ForgetIcon() override { openIcon_.reset(), WPFileSystem::ForgetIcon(); }
    std::map<std::string, POINTL>& Positions();
    bool StorePositions();
    std::optional<std::map<std::string, POINTL>> positions_;
    std::optional<HPOINTER> openIcon_;
};

// A folder whose objects are opened when the desktop starts.
class VELX_TYPE WPStartup : public WPFolder {
public:
    void EnterInList(); // adds it to the list of startup folders
    bool wpSetupOnce(const SetupString& setup) override;
};

// A folder that contains a WPDisk for each drive.
class VELX_TYPE WPDrives : public WPFolder {
public:
    std::vector<WPObject*> wpQueryContent() override;
};

class VELX_TYPE WPDesktop : public WPFolder {
public:
    bool wpSetup(const SetupString& setup) override;
    bool wpFilterPopupMenu(uint16_t command) override;
    bool wpMenuItemSelected(HWND frame, uint16_t command) override;
};

namespace platform::desktop {
VELX_TYPE WPFolder* AsFolder(WPObject* object); // `object` or the folder to which it leads; or null
} // namespace platform::desktop
