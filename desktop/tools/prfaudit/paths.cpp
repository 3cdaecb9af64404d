/*
 * Decides whether the files named in the profiles are missing, and recreates lost folders.
 * PathMissing is the central test: it sends network paths to NetworkPathMissing and asks
 * IsTestedDrive about the others, so that a drive outside the options is not reported. The drive
 * functions below supply the facts for that choice.
 */
#include "desktop/tools/prfaudit/paths.h"

#include "desktop/tools/prfaudit/report.h"
#include "desktop/tools/prfaudit/run.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/volumes.h"
#include "platform/desktop/handle_table.h"

#include <filesystem>
#include <map>

using platform::FileExists;

namespace prfaudit {
namespace {

// The cast is needed because toupper is undefined for negative values, which a char above 127 can
// have.
char Upper(char letter) { return char(toupper(uint8_t(letter))); }

// Returns the beginning of a network path: "\\SERVER\SHARE".
std::string ShareOf(const std::string& path) {
    // The search starts behind the two leading backslashes. For "\\SRV\DATA\a.txt", the next one
    // ends the server, and the one after it ends the share, which gives "\\SRV\DATA".
    const size_t afterServer = path.find('\\', 2);
    return afterServer == path.npos ? path : path.substr(0, path.find('\\', afterServer + 1));
}

bool NetworkPathMissing(const std::string& path) {
    if (settings.onlyExistingDrives) return FileExists(ShareOf(path)) && !FileExists(path);
    ShowStatus("Checking for " + path);
    const bool exists = FileExists(path);
    ShowStatus("");
    return !exists;
}

// The answer is kept for the rest of the run, so a drive is queried once for each spelling of its
// letter. A medium that is changed meanwhile is not noticed.
bool IsTestedDrive(char letter) {
    static std::map<char, bool> known;
    if (!known.contains(letter)) known[letter] = !settings.onlyExistingDrives || IsFixedDrive(letter);
    return known[letter];
}

} // namespace

bool IsLocalFileSystem(char letter) {
    const char name[] = {Upper(letter), ':', '\0'};
    FSQBUFFER attached;
    return DosQueryFSAttach(name, &attached) == NO_ERROR && attached.iType == FSAT_LOCALDRV;
}

bool IsLocalDrive(char letter) {
    const std::optional<platform::Volume> volume = platform::QueryVolume(Upper(letter));
    return volume && volume->ready && IsLocalFileSystem(letter);
}

bool IsRemovableDrive(char letter) {
    bool removable = false;
    // Drives are numbered from 1 for A, so C becomes 3. The test for a letter keeps other
    // characters from giving a meaningless number.
    return isalpha(uint8_t(letter)) &&
           DosQueryRemovable(uint32_t(Upper(letter) - 'A' + 1), &removable) == NO_ERROR && removable;
}

bool PathMissing(const std::string& path) {
    if (settings.alternateDirectory) return false;
    if (IsNetworkPath(path)) return NetworkPathMissing(path);
    // A path without a drive letter counts as missing, because its meaning depends on the current folder.
    return !HasDriveLetter(path) || (IsTestedDrive(path[0]) && !FileExists(FilePath(path)));
}

bool NoteIfMissing(std::string* path, const char* note) {
    if (!PathMissing(*path)) return false;
    *path += note;
    return true;
}

bool RecreateDirectory(const std::string& path) {
    // The shortest path that names a folder has four characters, such as "C:\a". The root "C:\"
    // has three and cannot be created.
    constexpr size_t kShortest = 4, kLongest = 4096;
    if (!HasDriveLetter(path) || path.size() < kShortest || path.size() > kLongest ||
        !IsLocalFileSystem(path[0]) ||
        !AskCorrection("Should PRFAUDIT try to recreate the missing directory?", kYes))
        return false;
    // DosCreateDir is not used here, because it would create a new folder without the class and the settings
    // that are still stored for the path.
    std::error_code error;
    std::filesystem::create_directories(platform::HostPath(path).value_or(""), error);
    const APIRET code = platform::ReturnCodeOf(error.value());
    const std::string outcome =
        code ? Format("PRFAUDIT was unable to recreate the directory (SYS%4.4u)!", code)
             : Format("Directory %s recreated !", path.c_str());
    LogMessage(kImportant, "%s\n", outcome.c_str());
    ShowBox(outcome);
    return code == NO_ERROR;
}

} // namespace prfaudit
