// Checks that the list of startup folders contains the folders of startup classes, and no others. A scan of
// the disks looks for such folders everywhere, and for folders whose class is not registered.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"

#include <algorithm>
#include <filesystem>

using namespace deskkit;

namespace prfaudit {
namespace {

constexpr char kHostDrive = 'Z';

std::string ArchiveBase; // the folder with archived desktops, in upper case, or empty

bool IsArchived(const std::string& path) {
    return !ArchiveBase.empty() && platform::Upper(path).find(ArchiveBase) != std::string::npos;
}

std::string ClassOfFolder(const std::string& path) {
    const std::optional<SavedObjectData> record = RecordOfFolder(path);
    return record ? record->className : kFolderClass;
}

bool UserAcceptsClass(const std::string& path, const std::string& className) {
    return !settings.silent &&
           Ask("In the list of startup folders/" + path +
                   "/was found which is not of a known startup class, but of class " + className +
                   "./It might be a valid startup folder, but it could also be an error./"
                   "If you think this is a valid startup folder select YES,/otherwise select NO!",
               kYes) &&
           !AddStartupClass(className, true);
}

bool HasStartupClass(const std::string& key, const std::string& path) {
    const std::string className = ClassOfFolder(path);
    if (IsStartupClass(className)) return true;
    LogMessage(kImportant, "%s:%s\nIS NOT A STARTUP CLASS, but of class %s\n", kStartupFolders, key.c_str(),
               className.c_str());
    return UserAcceptsClass(path, className) ||
           (OfferCorrection("Try to change to folder to WPStartup class?", kYes) &&
            ChangeFolderClass(path, kStartupClass));
}

Target TargetOfEntry(const std::string& key) {
    const HOBJECT folder = MakeDiskHandle(NumberOfKey(key));
    OptionalText path = DescribeHandle(folder);
    if (!path) {
        LogMessage(kImportant, "%s:%s\n  POINTS TO %X - NON-EXISTING OBJECT\n", kStartupFolders, key.c_str(),
                   folder);
        return Target::Gone;
    }
    const bool missing = NoteIfMissing(&*path, kUnableToAccess);
    LogMessage(missing, "%s:%s\n  points to %X - %s\n", kStartupFolders, key.c_str(), folder, path->c_str());
    if (missing) return Target::Away;
    if (settings.alternateDirectory) return Target::There;
    const bool isArchived = IsArchived(*path);
    if (isArchived) LogMessage(kImportant, "%s is an ARCHIVED folder\n", path->c_str());
    const bool belongs = !isArchived && (settings.AnswersItself() || !platform::FileExists(*path) ||
                                         HasStartupClass(key, *path));
    return belongs ? Target::There : Target::Gone;
}

// Returns the subfolders of a folder, except for links and folders with a drive letter of their own.
std::vector<std::string> Subfolders(const std::string& folder) {
    namespace fs = std::filesystem;
    std::vector<std::string> paths;
    std::error_code error, ignored;
    for (fs::directory_iterator at(platform::HostPath(folder).value_or(""), error), end; !error && at != end;
         at.increment(error)) {
        if (!fs::is_directory(at->symlink_status(ignored))) continue;
        const std::string path = platform::DrivePath(at->path().string());
        if (path.size() > folder.size() && path[0] == folder[0]) paths.push_back(path);
    }
    std::ranges::sort(paths);
    return paths;
}

void OnUnregisteredClass(const std::string& path, const std::string& className) {
    LogMessage(kImportant, "FOLDER %s: CLASS %s IS NOT A REGISTERED CLASS!\n", path.c_str(),
               className.c_str());
    if (!OfferCorrection("Reset this folder to WPFolder?", kNo) ||
        !SetEAValue(path.c_str(), kRecordAttribute, EAT_BINARY, ""))
        return;
    run.needsReset = true;
    LogMessage(kImportant, "FOLDER %s reset to WPFolder\n", path.c_str());
}

void ScanFolderClasses(const std::string& folder) {
    for (const std::string& path : Subfolders(folder)) {
        const std::string className = ClassOfFolder(path);
        if (!IsRegisteredClass(className)) {
            OnUnregisteredClass(path, className);
        } else if (IsStartupClass(className) && !IsArchived(path)) {
            const uint16_t number = HandleTable(Profile(run.system)).Find(path);
            CheckStartupEntry(number ? MakeDiskHandle(number) : 0, path, kNo);
        }
        LogMessage(kListing, "Directory %s is of class %s\n", path.c_str(), className.c_str());
        ScanFolderClasses(path);
    }
}

// Returns the folder in which the scan of a drive begins. On drive Z:, which is the whole file system of the
// host, only the user's home folder is scanned.
std::string TopOfScan(char letter) {
    if (letter != kHostDrive) return {letter, ':', '\\'};
    const char* home = getenv("HOME");
    const std::string path = home && *home ? platform::DrivePath(home) : "";
    return path.starts_with(kHostDrive) ? path : "";
}

} // namespace

void ReadArchiveBase() {
    constexpr size_t kOffset = 6, kLength = 259, kLargestFile = 1 << 20;
    const std::string bytes =
        platform::ReadWholeFile(Format("%c:\\OS2\\BOOT\\ARCHBASE.$$$", platform::BootDrive()), kLargestFile);
    if (bytes.size() < kOffset + kLength) return;
    ArchiveBase = platform::Upper(bytes.substr(kOffset, kLength).c_str());
}

void CheckStartupFolders() {
    if (!BeginCheck(kStartupFolders, "The workplace shell keeps a list of all startup folders in the ini/"
                                     "files. This routine checks the existence of the locations these/"
                                     "references point to."))
        return;
    const std::vector<std::string> keys = ProfileKeys(run.user, kStartupFolders);
    if (keys.empty()) LogMessage(kListing, "No %s records found !\n", kStartupFolders);
    bool found = false, corrected = false;
    for (const std::string& key : keys) {
        const Target target = TargetOfEntry(key);
        if (target == Target::There) continue;
        found = true;
        if (!OfferCorrection("Remove stored reference to non-existing or faulty startup folder ?/"
                             "NOTE: Objects in this folder will no longer be autostarted!",
                             target == Target::Gone))
            continue;
        WriteProfileEntry(kStartupFolders, key, run.user, "");
        corrected = true;
    }
    if (found) ShowFinding("References found to faulty startup folder(s)!");
    if (corrected && !settings.AnswersItself()) ShowBox("Error(s) found and corrected!");
}

void CheckStartupEntry(HOBJECT folder, const std::string& path, bool usualAnswer) {
    // A folder of an archived desktop gets no entry, because CheckStartupFolders would remove it again.
    if (IsArchived(path)) return;
    if (folder && std::ranges::count(ProfileKeys(run.user, kStartupFolders), NumberOf(folder), NumberOfKey))
        return;
    LogMessage(kImportant, "STARTUP FOLDER %s NOT FOUND AT %s\n", path.c_str(), kStartupFolders);
    if (!OfferCorrection(Format("Recreate entry for this startup folder in %s?", kStartupFolders),
                         usualAnswer))
        return;
    if (!folder) folder = WinQueryObject(path.c_str());
    if (folder) WriteProfileEntry(kStartupFolders, HexKey(NumberOf(folder)), run.user, Terminated("Y"));
}

void ScanLocalDisks() {
    ReportHeader("Scanning local disks ");
    if (!OfferCheck("This routine scans all local disks for possible lost startup/or for folders of improper "
                    "classes.//"
                    "NOTE: This test should be used with CARE if you have multiple/"
                    "of OS/2 on your computer since older versions of OS/2 do not/recoqnize classes of newer "
                    "versions!"))
        return;
    for (char letter = 'A'; letter <= 'Z'; letter++) {
        const std::string top = IsFixedDrive(letter) ? TopOfScan(letter) : "";
        if (top.empty()) continue;
        LogMessage(kImportant, "Scanning drive %s...\n", top.c_str());
        ScanFolderClasses(top);
    }
}

} // namespace prfaudit
