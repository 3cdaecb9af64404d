// The objects that are files and folders. Their records are extended attributes, written only when
// something is set; the top of a drive keeps its own in a file.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

namespace platform::desktop {
struct SeenFile;
}

class VELX_TYPE WPFileSystem : public WPObject {
public:
    const std::string& wpQueryRealName() const { return path_; } // full; the top of a drive is "C:"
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
    bool hasAttributes_ = true;                         // false spares the questions
    std::shared_ptr<platform::desktop::SeenFile> seen_; // if it is on a remote drive
    std::string remotePath_;                            // where it was when it was last seen on one
};

VELX_TYPE bool IsWorkingOnFiles(); // copying some, for example, which takes longer than a moment

class VELX_TYPE WPDataFile : public WPFileSystem {
public:
    // By its type, else by its name, else by `defaultType`. Null: none.
    WPObject* wpQueryAssociatedProgram(const std::string& defaultType = "");

    bool wpSaveState() override;
    HPOINTER wpQueryIcon() override;
    HWND wpOpen(uint32_t view) override;
};

class VELX_TYPE WPFolder : public WPFileSystem {
public:
    // Where the user has put an icon: its lower left corner, on a screen without a bar at its top. Nothing:
    // it has no place.
    std::optional<POINTL> IconPosition(WPObject* object);
    bool SetIconPositions(const std::vector<std::pair<WPObject*, POINTL>>& places); // false if not stored
    void PlaceIcon(WPObject* object, POINTL edge); // within the percent that starts there
    void RaiseIcons(int32_t by);                   // all that have a place
    void ForgetIconPositions();

    bool wpSetup(const SetupString& setup) override;
    bool wpSaveState() override;
    std::vector<WPObject*> wpQueryContent() override; // as it is on the disk now
    HPOINTER wpQueryIcon() override;                  // while it is open, its second one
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

// What is in it is opened when the desktop starts.
class VELX_TYPE WPStartup : public WPFolder {
public:
    void EnterInList(); // of the folders whose objects are opened at each start
    bool wpSetupOnce(const SetupString& setup) override;
};

// Holds a WPDisk for each drive.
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
VELX_TYPE WPFolder* AsFolder(WPObject* object); // that the object is, or leads to; null if none
} // namespace platform::desktop
