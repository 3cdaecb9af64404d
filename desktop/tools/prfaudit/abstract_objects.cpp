// Checks the abstract objects, which have no files. The user profile contains a record for each of them, and
// for each folder a list of the objects in it.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "desktop/traybar/docks/dock_file.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/desktop/objects.h"

#include <algorithm>
#include <cerrno>
#include <set>
#include <utility>

using namespace deskkit;

namespace prfaudit {
namespace {

constexpr char kTrayShadowClass[] = "TDShadow", kHiddenFolder[] = "<WP_NOWHERE>";
constexpr std::string_view kShadowClasses[] = {"WPNetLink", "WPShadow", "MMShadow", kTrayShadowClass};
constexpr char kObjectErrors[] = "Errors found in object definitions !";

struct ObjectEntry {
    HOBJECT folder, object; // The folder is 0 if none lists the object.
    auto operator<=>(const ObjectEntry&) const = default;
};

// Each button of the tray bar has a shadow object, which links it to the object that it opens. Returns the
// shadow objects of all buttons. Returns nullopt if the files of the tray bar are missing or cannot be read,
// so that it is unknown which shadow objects are in use.
std::optional<std::set<HOBJECT>> ReadDockHandles() {
    constexpr unsigned kTrays = 16;
    constexpr size_t kLargestFile = 1 << 20;
    std::optional<std::set<HOBJECT>> handles;
    for (unsigned tray = 0; tray < kTrays; tray++) {
        std::string bytes;
        const int error =
            platform::PeekStoredFile(Format("%c:\\OS2\\DLL\\DOCK%u.CFG", platform::BootDrive(), tray),
                                     kLargestFile, traybar::IsWholeDockFile, &bytes);
        if (error == ENOENT) continue;
        traybar::DockWidgetConfig dock;
        if (error || !traybar::DecodeDockFile(bytes, &dock)) return std::nullopt;
        if (!handles) handles.emplace();
        if (dock.IsInUse()) handles->insert(dock.shadows.begin(), dock.shadows.end());
    }
    return handles;
}

// The shadow objects of the buttons in trays and launch pads. They must be in the hidden folder <WP_NOWHERE>.
class Buttons {
public:
    Buttons() : inTrays_(ReadDockHandles()) {
        constexpr uint16_t kDrawers = 50;
        for (const std::string& key : ProfileKeys(run.user, kAbstractObjects)) {
            const SavedObjectData record(ProfileValue(run.user, kAbstractObjects, key));
            for (const SavedClassBlock& block : record.blocks)
                for (uint16_t drawer = 0; block.name == "WPLaunchPad" && drawer < kDrawers; drawer++)
                    if (const SavedClassTag* list = block.Find(2 * drawer + 1))
                        for (HOBJECT shadow : Numbers(list->value)) onPads_.insert(shadow);
        }
    }

    bool IsUnusedInTrays(HOBJECT object) const { return inTrays_ && !inTrays_->contains(object); }
    bool Has(HOBJECT object, const SavedObjectData& record) const {
        return onPads_.contains(object) || (record.className == kTrayShadowClass && !IsUnusedInTrays(object));
    }

private:
    const std::optional<std::set<HOBJECT>> inTrays_;
    std::set<HOBJECT> onPads_;
};

std::vector<ObjectEntry> JoinObjectsAndFolders() {
    constexpr size_t kMostAdded = 100;
    const std::vector<std::string> objectKeys = ProfileKeys(run.user, kAbstractObjects);
    const std::vector<std::string> folderKeys = ProfileKeys(run.user, kFolderContents);
    // If both lists are empty, the user has deleted all objects. If only one is empty, data has been lost.
    if (objectKeys.empty() != folderKeys.empty())
        Fatal("Cannot find %s in userprofile", objectKeys.empty() ? kAbstractObjects : kFolderContents);

    std::map<HOBJECT, std::vector<HOBJECT>> foldersOf;
    for (const std::string& key : objectKeys) {
        if (key == HexKey(NumberOfKey(key))) foldersOf[MakeAbstractHandle(NumberOfKey(key))] = {0};
    }
    size_t added = 0;
    for (const std::string& key : folderKeys) {
        const HOBJECT folder = MakeDiskHandle(NumberOfKey(key));
        for (uint32_t number : Numbers(ProfileValue(run.user, kFolderContents, key))) {
            const HOBJECT object = MakeAbstractHandle(NumberOf(number));
            std::vector<HOBJECT>& folders = foldersOf[object];
            if (!folders.empty() && folders[0] == 0) {
                folders[0] = folder;
                continue;
            }
            for (size_t i = 0; i < folders.size(); i++)
                LogMessage(kImportant, "Object %X is in two locations\n", object);
            if (added++ < kMostAdded) folders.push_back(folder);
        }
    }
    std::vector<ObjectEntry> entries;
    for (const auto& [object, folders] : foldersOf) {
        for (HOBJECT folder : folders) entries.push_back({folder, object});
    }
    std::ranges::sort(entries);
    return entries;
}

HOBJECT MakeFolderForMovedObjects() {
    static int counter = 0;
    const std::string title = Format("PrfAudit\nMoveObjects%d", counter++);
    const HOBJECT folder =
        WinCreateObject(kFolderClass, title.c_str(), nullptr, kDesktopId, CO_UPDATEIFEXISTS);
    if (!folder) Fatal("Unable to create folder!");
    ResetBlockBuffer();
    return folder;
}

// A folder that contains abstract objects. If it no longer exists, `fate_` tells what happens to the objects.
class Folder {
public:
    explicit Folder(HOBJECT handle);

    HOBJECT Handle() const { return handle_; }
    bool IsHidden() const { return isHidden_; } // whether it is the hidden folder <WP_NOWHERE>
    enum class Fate { Stay, Move, Delete };
    Fate FateOfObjects() const { return fate_; }

    void ShowHeader(); // writes the name of the folder to the log, but only once
    void MoveOut(HOBJECT object, bool isButton);

private:
    Target Examine();
    void ExamineRecord();

    HOBJECT handle_, newFolder_ = 0;
    std::string path_;
    bool headerShown_ = true, isHidden_ = false;
    Fate fate_ = Fate::Stay;
};

Folder::Folder(HOBJECT handle) : handle_(handle) {
    const Target folder = Examine();
    if (folder == Target::There) return;
    const bool isGone = folder == Target::Gone;
    ShowFinding("Objects found in non-existing folder!");
    if (OfferCorrection("Move objects in this non-existing folder to a new folder?/"
                        "NOTE: The objects will appear after reboot!",
                        isGone))
        fate_ = Fate::Move;
    else if (OfferCorrection("Delete all objects in this non-existing folder?", isGone))
        fate_ = Fate::Delete;
}

Target Folder::Examine() {
    const OptionalText path = DescribeHandle(handle_);
    path_ = path.value_or(Format("CANNOT TRANSLATE OBJECTHANDLE %X TO A FOLDERNAME!", handle_));
    if (path && !PathMissing(path_)) return ExamineRecord(), Target::There;
    LogMessage(kImportant, "\nFolder : %X  - %s%s\n", handle_, path_.c_str(), path ? kUnableToAccess : "");
    if (!path) return Target::Gone;
    return !settings.correct || RecreateDirectory(path_) ? Target::There : Target::Away;
}

void Folder::ExamineRecord() {
    const std::optional<SavedObjectData> record = RecordOfFolder(path_);
    const std::string className = record ? record->className : kFolderClass;
    const std::string identifier = record ? IdentifierOf(*record) : "";
    isHidden_ = identifier == kHiddenFolder;
    headerShown_ = LogMessage(kListing, "\nFolder : %X Class %s %s - %s\n", handle_, className.c_str(),
                              identifier.c_str(), path_.c_str());
    if (!IsRegisteredClass(className))
        LogMessage(kImportant, "FOLDER %s: CLASS %s IS NOT A REGISTERED CLASS!\n", path_.c_str(),
                   className.c_str());
    if (IsStartupClass(className)) CheckStartupEntry(handle_, path_, kYes);
    if (!identifier.empty()) CheckLocation(identifier, handle_, path_);
}

void Folder::ShowHeader() {
    if (!std::exchange(headerShown_, true)) LogMessage(kImportant, "\nFolder : %s\n", path_.c_str());
}

void Folder::MoveOut(HOBJECT object, bool isButton) {
    HOBJECT folder = isButton ? WinQueryObject(kHiddenFolder) : 0;
    if (!folder) folder = newFolder_ = newFolder_ ? newFolder_ : MakeFolderForMovedObjects();
    LogMessage(kImportant, "  NEXT OBJECT MOVED!\n");
    if (!run.MoveObjectEntry || !run.MoveObjectEntry(object, folder)) {
        // The object is added to its new folder first, so that it is in a folder even if the program is
        // interrupted.
        AddToFolderContent(folder, object);
        run.needsReset = true;
    }
    RemoveFromFolderContent(handle_, object);
}

class ObjectCheck {
public:
    ObjectCheck(Folder* folder, HOBJECT object, const Buttons& buttons)
        : folder_(*folder), object_(object), buttons_(buttons) {}

    void Run();

private:
    void OnMissingRecord();
    void ReadRecord(std::string bytes);
    void CheckProgram();
    void CheckShadow();
    std::string FollowLink(HOBJECT link);
    void ReportObject(bool important, const std::string& details = "");
    void Fault(bool severe = false) {
        folder_.ShowHeader();
        error_ = true;
        severe_ |= severe;
    }

    Folder& folder_;
    const HOBJECT object_;
    const Buttons& buttons_;
    SavedObjectData record_;
    std::string identifier_, title_;
    bool error_ = false, severe_ = false; // Removal is the default answer only after a severe fault.
};

void ObjectCheck::Run() {
    using enum Folder::Fate;
    const std::string bytes = ProfileValue(run.user, kAbstractObjects, HexKey(NumberOf(object_)));
    if (bytes.empty()) return OnMissingRecord();
    const Folder::Fate fate = folder_.FateOfObjects();
    // If the folder is missing, its objects are moved or deleted if the user agrees. But if another folder
    // also lists this object, the object stays in that other folder. It is only removed from the list of the
    // missing folder.
    if (fate != Stay && IsListedElsewhere(folder_.Handle(), object_))
        return void(RemoveFromFolderContent(folder_.Handle(), object_));
    if (fate == Move) folder_.MoveOut(object_, buttons_.Has(object_, SavedObjectData(bytes)));
    if (fate == Delete) Fault();

    ReadRecord(bytes);
    if (record_.className == "WPProgram")
        CheckProgram();
    else if (std::ranges::count(kShadowClasses, record_.className))
        CheckShadow();
    else
        ReportObject(error_ || fate == Move);
    if (fate != Delete && !identifier_.empty()) CheckLocation(identifier_, object_, title_);

    if (!error_) return;
    ShowFinding(kObjectErrors);
    if (fate == Delete || OfferCorrection("Remove this object which contains errors?", severe_))
        DeleteAbstractObject(folder_.Handle(), object_);
}

void ObjectCheck::OnMissingRecord() {
    folder_.ShowHeader();
    LogMessage(kImportant, "  Object %X, Class UNKNOWN: OBJECT DOES NOT EXIST!\n", object_);
    ShowFinding(kObjectErrors);
    if (OfferCorrection(Format("Remove this non-existing reference from %s?", kFolderContents), kYes))
        RemoveFromFolderContent(folder_.Handle(), object_);
}

void ObjectCheck::ReadRecord(std::string bytes) {
    if (ByteReader(bytes).Number(4) == 0) {
        if (!settings.silent) ShowBox(Format("OBJECT %X - ObjectData damaged !", object_), kLowerRow);
        Fault();
        LogMessage(kImportant, "  NEXT OBJECT DATA DAMAGED!\n");
        // The record begins with its length, which is 0 by mistake. SavedObjectData would therefore read no
        // settings. But if the length is greater than the number of bytes, SavedObjectData ignores it, and
        // reads the settings up to the end of the record.
        bytes.replace(0, 4, Bytes(UINT32_MAX, 4));
    }
    record_ = SavedObjectData(bytes);
    identifier_ = IdentifierOf(record_);
    const OptionalText title = TitleOf(record_);
    title_ = title.value_or("UNKNOWN TITLE");
    if (!title) Fault();
    if (IsRegisteredClass(record_.className)) return;
    Fault(); // not severe, because the class may be registered again
    LogMessage(kImportant, "NEXT OBJECT %s : CLASS %s IS NOT A REGISTERED CLASS!\n", title_.c_str(),
               record_.className.c_str());
}

void ObjectCheck::CheckProgram() {
    Description program = GetProgramExe(record_);
    if (!program.usable) Fault();
    if (!program.usable && program.text.empty()) program.text = "PROGRAM NOT FOUND!";
    ReportObject(error_, "   Exename: " + program.text + " Curdir: " + GetProgramCurDir(record_).text + '\n');
}

void ObjectCheck::CheckShadow() {
    const std::optional<HOBJECT> link = NumberIn(record_, kShadowBlock, kLinkTag);
    std::string text;
    if (link) {
        text = FollowLink(*link);
    } else if (!IsTemplate(record_)) {
        text = "NO LINKED OBJECT DEFINED!";
        Fault(true);
    }
    ReportObject(error_, Format("   Linked to %5.5X: %s\n", link.value_or(0), text.c_str()));
    // The shadow object of a tray button is useless if no tray contains the button. But if the user has
    // dragged the shadow from the hidden folder into another one, it works like any other shadow.
    if (record_.className != kTrayShadowClass || !folder_.IsHidden() || settings.alternateDirectory ||
        !buttons_.IsUnusedInTrays(object_))
        return;
    Fault(true);
    ReportObject(kImportant, " IS NOT USED BY DOCKLINE\n");
}

std::string ObjectCheck::FollowLink(HOBJECT link) {
    if (const OptionalText title = GetAbstractTitle(link)) return *title;
    OptionalText path = DescribeHandle(link);
    if (!path) return Fault(true), Format("LINKED OBJECT %X NOT FOUND!", link);
    if (NoteIfMissing(&*path, "<-UNABLE TO ACCESS!")) Fault();
    return *path;
}

void ObjectCheck::ReportObject(bool important, const std::string& details) {
    LogMessage(important, "  Object %X %s, Class %s : %s\n%s", object_, identifier_.c_str(),
               record_.className.c_str(), title_.c_str(), details.c_str());
}

} // namespace

void CheckAbstractObjects() {
    ReportHeader("PM_Abstract:Objects & PM_Abstract:FldrContents");
    if (!OfferCheck("The following routine checks all abstract objects on your desktop./"
                    "It also checks the folder these objects are located in./"
                    "When an object has a link to a another object (e.g. program-/"
                    "and shadow objects) these link are also checked."))
        return;
    const Buttons buttons;
    std::optional<Folder> folder;
    for (const ObjectEntry& entry : JoinObjectsAndFolders()) {
        if (!folder || folder->Handle() != entry.folder) folder.emplace(entry.folder);
        ObjectCheck(&*folder, entry.object, buttons).Run();
    }
}

} // namespace prfaudit
