#include "desktop/tools/backup/desksave/backup.h"

#include "desktop/tools/backup/desksave/survey.h"
#include "desktop/tools/backup/look_up.h"
#include "desktop/tools/backup/object_record.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/common/format.h"
#include "desktop/tools/common/object_ids.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/attributes/file_operations.h"
#include "platform/console/video.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>

using namespace deskkit;
using namespace platform::desktop;

namespace desktools {

namespace {

// The classes of the objects in a backup, except for folders, in the order in which they are written. Shadows
// and launch pads must come after the objects to which they refer.
constexpr const char* kClasses[] = {"WPProgram", "WPHost", "WPUrl", "WPLaunchpad", "TrayDock", "WPShadow"};

constexpr char kNoPath[] = "Unable to get pathname for folder %X\n";

struct Item : ObjectRecord {
    HOBJECT object;

    std::string ShownTitle() const { return SetupString::Entry{"", title}.Value('\n'); }

    // Reads the class, title and setup string of the object. Returns false if no stored data of the object is
    // found.
    bool ReadSettings() {
        const char* text = pszGetObjectSettings(object, &className, false);
        if (!text) return false;
        setup = text;
        const SetupString keys(setup);
        title = keys.Find("TITLE") ? keys.Find("TITLE")->written : "";
        return true;
    }

    void RemoveKey(std::string_view keyword) {
        for (const std::string& key : SplitKeys(std::exchange(setup, "")))
            if (!SetupString(key).Find(keyword)) setup += key;
    }
};

std::string AsField(std::string_view text) {
    std::string written;
    ConvertTitle(&written, text);
    return written;
}

// Whether the object is a file or folder that is missing now.
bool IsAway(HOBJECT object) {
    std::string path;
    return PathFromObject(HINI_SYSTEMPROFILE, object, &path) &&
           platform::KindOfFile(FilePath(path)) == platform::FileKind::None;
}

// Whether a shadow (a link) has a title of its own. Otherwise, the desktop shows the title of the shadow's
// target. That title must not be saved for the shadow, because the shadow would keep it even if the target
// gets another title.
bool HasOwnTitle(HOBJECT shadow) {
    constexpr uint16_t kOwnTitleTag = 105;
    SavedObjectData record;
    uint32_t flag = 0;
    return GetClassInfo(HINI_PROFILE, shadow, &record) &&
           GetGenObjectValue(record, "WPShadow", kOwnTitleTag, &flag, sizeof flag);
}

class Backup {
public:
    Backup(HOBJECT desktop, NewBackup* files, bool answersYes)
        : desktop_(desktop), files_(files), answersYes_(answersYes), positions_(desktop),
          entries_(BuildObjectArray()) {
        for (const ObjectEntry& entry : entries_) {
            if (std::ranges::any_of(kClasses, [&](auto name) { return SameWord(name, entry.className); }))
                NoteHolder(entry.folder);
            if (const HOBJECT target = GetShadowTarget(entry.object); IsFolderOnDesktop(target))
                NoteHolder(target);
        }
    }

    std::string Text() && {
        for (const char* className : kClasses) BackupClassObjects(className);
        BackupFolder(desktop_, true);
        return std::move(text_);
    }

private:
    // Whether the object is a folder on the desktop, at any depth. Such a folder is saved if there is a
    // shadow of it, even if it is empty.
    bool IsFolderOnDesktop(HOBJECT object) const {
        std::string path, desktopPath, className;
        if (!PathFromObject(HINI_SYSTEMPROFILE, object, &path) ||
            !PathFromObject(HINI_SYSTEMPROFILE, desktop_, &desktopPath) ||
            !path.starts_with(desktopPath + '\\'))
            return false;
        if (!IsAway(object)) return platform::KindOfFile(path) == platform::FileKind::Folder;
        return fGetObjectClass(object, &className) && SameWord(className, "WPFolder");
    }

    void NoteHolder(HOBJECT folder) {
        std::string path;
        uint16_t parent = 0;
        if (holders_.insert(folder).second && PathFromObject(HINI_SYSTEMPROFILE, folder, &path, &parent) &&
            parent)
            NoteHolder(MakeDiskHandle(parent));
    }

    void BackupClassObjects(const char* className) {
        for (const ObjectEntry& entry : entries_)
            if (SameWord(entry.className, className) && !buttons_.contains(entry.object)) BackupObject(entry);
    }

    void BackupObject(const ObjectEntry& entry) {
        Item item = {{}, entry.object};
        if (!item.ReadSettings()) return;
        const bool isShadow = SameWord(item.className, "WPShadow");
        const std::vector<HOBJECT> shadows = isShadow ? std::vector{item.object} : NewButtons();
        if (SetupString(item.setup).Value("TEMPLATE") == "YES") return;
        if (!entry.folder) return Print(kNoPath, entry.folder), Print("Skipping %s\n", item.title.c_str());
        BackupFolder(entry.folder);
        if (!shadows.empty()) BackupTargets(shadows), item.ReadSettings();

        item.location = AsField(folderTable_.at(entry.folder));
        if (isShadow && !HasOwnTitle(item.object)) item.RemoveKey("TITLE");
        if (entry.folder == desktop_) AddIconPosition(&item);
        CheckObjectID(&item);
        AddIcons(&item);
        Write(item);
    }

    // Finds the shadow objects that link the buttons of a launch pad or tray bar to the objects that they
    // open. Adds these shadow objects to `buttons_`, and returns those that were not there before. Call this
    // right after reading the settings of an object. If this object is no launch pad or tray bar, returns an
    // empty list.
    //
    // BackupClassObjects skips the objects in `buttons_`, because restoring the launch pad or tray bar
    // recreates them.
    std::vector<HOBJECT> NewButtons() {
        std::vector<HOBJECT> added;
        for (HOBJECT shadow : LaunchPadObjects())
            if (buttons_.insert(shadow).second) added.push_back(shadow);
        return added;
    }

    // Saves the folders to which the shadows lead, if they belong to the backup. A folder must be restored
    // before its shadows.
    void BackupTargets(const std::vector<HOBJECT>& shadows) {
        for (HOBJECT shadow : shadows)
            if (const HOBJECT target = GetShadowTarget(shadow); target && holders_.contains(target))
                BackupFolder(target);
    }

    // Saves the folders that contain `folder`, and then `folder` itself. Does nothing if `folder` has been
    // saved before. The desktop itself is saved only in the last call, in which `forced` is true.
    void BackupFolder(HOBJECT folder, bool forced = false) {
        if (!forced && folderTable_.contains(folder)) return;
        std::string path, location;
        uint16_t parent = 0;
        if (!PathFromObject(HINI_SYSTEMPROFILE, folder, &path, &parent))
            throw BackupFailure{Format(kNoPath, folder)};
        if (!parent) return void(folderTable_[folder] = FilePath(path));
        if (folder != desktop_) BackupFolder(MakeDiskHandle(parent));

        Item item = {{"WPFolder"}, folder};
        item.ReadSettings();
        if (item.title.empty()) {
            item.title = AsField(GetFileSystemTitle(folder));
            item.setup += "TITLE=" + item.title + ';';
        }
        folderTable_[folder] = CheckObjectID(&item);
        if (folder == desktop_ && !forced) return;
        if (folder == desktop_)
            GetObjectLocation(folder, &location);
        else
            location = folderTable_.at(MakeDiskHandle(parent));
        item.location = AsField(location);
        if (MakeDiskHandle(parent) == desktop_) AddIconPosition(&item);
        AddIcons(&item);
        Write(item);
    }

    // Makes sure that the object's record in the backup has a unique identifier, and returns that. The object
    // itself gets a new identifier only if the user agrees.
    std::string CheckObjectID(Item* item) {
        const std::string id = SetupString(item->setup).Value("OBJECTID").value_or("");
        const HOBJECT owner = id.empty() ? 0 : LookUp(id);
        if (owner == item->object || (!id.empty() && !owner && IsAway(item->object))) return id;
        if (!owner) return AssignObjectID(item, id.empty() ? AddNewID(item) : id);
        Print("PROBLEM: OBJECTID %s is also in use by object %X\n", id.c_str(), owner);
        return AssignAlternateObjectID(item);
    }

    std::string AddNewID(Item* item) {
        const std::string id = MakeObjectID(item->ShownTitle(), &newIds_);
        AppendKey(&item->setup, "OBJECTID", id);
        return id;
    }

    std::string AssignAlternateObjectID(Item* item) {
        item->RemoveKey("OBJECTID");
        const std::string id = AddNewID(item);
        Print("Assigning alternate OBJECTID %s to %s!\n", id.c_str(), item->title.c_str());
        return AssignObjectID(item, id);
    }

    std::string AssignObjectID(const Item* item, const std::string& id) {
        if (item->object == desktop_)
            throw BackupFailure{std::string(kIncompatible) +
                                "             (Program tried to set OBJECTID of DESKTOP!\n"};
        if (!answersYes_) {
            constexpr uint32_t kPitch = 1000, kDuration = 100;
            Print("Ok to assign objectID %s to %s? [YN]\n", id.c_str(), item->title.c_str());
            DosBeep(kPitch, kDuration);
            if (!AwaitYesOrNo()) return id;
        }
        if (MySetObjectData(item->object, SetupString::Key("OBJECTID", id).c_str()))
            Print("Assigning OBJECTID %s to %s!\n", id.c_str(), item->title.c_str());
        else
            Print("Unable to assign OBJECTID %s to %s!\n", id.c_str(), item->title.c_str());
        return id;
    }

    void AddIconPosition(Item* item) {
        if (const auto place = positions_.GetIconPos(item->className, item->object))
            item->setup += "ICONPOS=" + *place + ';';
        else
            Print("Unable to find ICONPOS for %s!\n", item->title.c_str());
    }

    // Saves the icons of an object in files. Does not use GetEAValue, for which an icon can be too large.
    void AddIcons(Item* item) {
        std::string path;
        const bool isFile = PathFromObject(HINI_SYSTEMPROFILE, item->object, &path);
        const std::string icon =
            isFile ? platform::KeptAttributeData(path, ".ICON")
                   : ProfileValue(HINI_USERPROFILE, kAbstractIcons, HexKey(NumberOf(item->object)));
        if (const auto file = IconFile(icon, "Icon for\n", *item)) AppendKey(&item->setup, "ICONFILE", *file);
        if (!isFile) return;
        if (const auto file =
                IconFile(platform::KeptAttributeData(path, ".ICON1"), "Animated icon for\n", *item))
            item->setup += SetupString::Key("ICONNFILE", *file).insert(sizeof "ICONNFILE", "1,");
    }

    std::optional<std::string> IconFile(const std::string& icon, const char* kind, const Item& item) {
        if (icon.empty()) return std::nullopt;
        const std::optional<std::string> file = files_->CreateIconFile(icon, kind + item.ShownTitle());
        if (!file) Print("Unable to create iconfile!\n");
        return file;
    }

    void Write(const Item& item) {
        Print("Writing %s\n", item.title.c_str());
        text_ += RecordText(item);
    }

    const HOBJECT desktop_;
    NewBackup* files_;
    const bool answersYes_;
    const IconPositions positions_;
    const std::vector<ObjectEntry> entries_;
    std::set<HOBJECT> holders_;                  // the folders that the backup must contain
    std::map<HOBJECT, std::string> folderTable_; // identifiers of folders, or paths of root folders
    std::set<HOBJECT> buttons_;
    // The identifiers that were created for this backup, so that none is created twice. The desktop does not
    // know all of them, because the user can refuse to assign an identifier to its object.
    NewObjectIDs newIds_;
    std::string text_;
};

} // namespace

std::string BackUpDesktop(HOBJECT desktop, NewBackup* files, bool answersYes) {
    return Backup(desktop, files, answersYes).Text();
}

} // namespace desktools
