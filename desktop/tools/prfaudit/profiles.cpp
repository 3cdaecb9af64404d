/*
 * Chooses which pair of user and system profiles is examined and does the work on these files:
 * opening, testing for damage, backing up and writing corrections. OpenProfiles must come first
 * when an alternate directory is set, because it fills run.user and run.system, which
 * CheckProfileFiles, ReadEntry and the checks then use until CloseProfiles. A correction of one
 * key is turned into a PrfChange by Entry, and WriteProfileEntries logs and writes it. Failures
 * that make further work pointless end in Fatal, while the backup functions return false and leave
 * the decision to the caller.
 */
#include "desktop/tools/prfaudit/profiles.h"

#include "desktop/tools/common/numbered_pair.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/report.h"
#include "desktop/tools/prfaudit/run.h"
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/last_error.h"
#include "platform/desktop/reset.h"

#include <cerrno>
#include <filesystem>

namespace fs = std::filesystem;

namespace prfaudit {
namespace {

constexpr uint32_t kTimeToReadMs = 100;

PRFPROFILE CheckedFiles() {
    PRFPROFILE pair;
    if (!settings.alternateDirectory) return PrfQueryProfile(&pair) ? pair : PRFPROFILE();
    std::string directory = *settings.alternateDirectory;
    if (!directory.ends_with('\\')) directory += '\\';
    return {directory + "OS2.INI", directory + "OS2SYS.INI"};
}

// A path that cannot be mapped to the host becomes an empty path. The callers pass an error_code
// to the filesystem functions, so this leads to an error value and not to an exception.
fs::path OnHost(const std::string& path) { return platform::HostPath(path).value_or(""); }

HINI OpenAlternate(const std::string& path) {
    if (!platform::FileExists(path)) Fatal("%s does not exist!", path.c_str());
    // PrfOpenProfile would turn an empty file into a profile.
    std::error_code error;
    // If the size cannot be determined, file_size returns the largest possible value, not 0. Such
    // a file is not taken for an empty one, and PrfOpenProfile decides whether it can be opened.
    const bool isEmpty = fs::file_size(OnHost(path), error) == 0;
    // PrfOpenProfile is not called for an empty file, so the error has to be set here. Otherwise,
    // GetPMErrorText would describe some earlier error in the message below.
    if (isEmpty) platform::SetLastError(PRFERR_CANNOT_READ);
    const HINI profile = isEmpty ? 0 : PrfOpenProfile(path.c_str());
    if (!profile) Fatal("Unable to open %s:/%s", path.c_str(), GetPMErrorText().c_str());
    return profile;
}

void CheckProfileFile(HINI profile, const std::string& path) {
    // An empty list of changes does not change the file. But the call fails like any other write if the file
    // is damaged.
    if (!platform::FileExists(path) || PrfWriteProfileChanges(profile, {})) return;
    // The error must be fetched right after the failed write, before another call can replace it.
    // Only the two codes below count as damage. A write that fails for another reason says nothing
    // about the structure of the file and is ignored here.
    const uint32_t error = platform::TakeLastError();
    if (error != PRFERR_DAMAGED && error != PRFERR_CANNOT_READ) return;
    const std::string text = Format("ERROR: %s is damaged and cannot be read completely!", path.c_str());
    if (settings.correct) Fatal("%s Restore it from a backup.", text.c_str());
    LogMessage(kImportant, "%s\n", text.c_str());
}

// DCPY_EXISTING lets the copy replace a file of the same name. So KeepEarlierBackup has to run
// before this function if the old backup is still needed.
bool Backup(const char* name, const std::string& path, const std::string& backup) {
    LogMessage(kImportant, "Making a backup of %s to %s\n", name, backup.c_str());
    APIRET code = DosCopy(path.c_str(), backup.c_str(), DCPY_EXISTING);
    // Wait until the backup is on the disk. Otherwise, a power failure soon after the repair could leave the
    // repaired profile and an empty backup.
    if (platform::FileHandle file = 0; !code && !platform::OpenFile(backup, platform::Access::Read, &file)) {
        // A failed flush is stored in the same variable as a failed copy, so both are reported
        // below and make the backup fail.
        code = platform::ReturnCodeOf(platform::FlushFile(file));
        platform::CloseFile(file);
    }
    // The format pads the code with zeros to four digits, so code 5 appears as SYS0005.
    if (code) return LogMessage(kImportant, "COPY of %s failed! SYS%4.4u\n", name, code), false;
    std::error_code error;
    // The copy may have inherited a read-only state from the profile, so write permission is
    // added. This and the time stamp are extras: their errors are ignored, because the contents
    // have already been copied.
    fs::permissions(OnHost(backup), fs::perms::owner_write, fs::perm_options::add, error);
    fs::last_write_time(OnHost(backup), fs::last_write_time(OnHost(path), error), error);
    return true;
}

using Backups = std::array<std::string, 3>; // both profiles and the extended attributes

// A file that cannot be read counts as different, even if both are missing. This errs towards
// keeping the earlier backup under another name.
bool HaveSameBytes(const std::string& path, const std::string& other) {
    constexpr size_t kLargest = 1'000'000'000;
    std::string bytes, otherBytes;
    return !platform::ReadWholeFile(path, kLargest, &bytes) &&
           !platform::ReadWholeFile(other, kLargest, &otherBytes) && bytes == otherBytes;
}

// Renames an earlier backup, which may have been made before the profiles were damaged, so that the new one
// does not overwrite it. Returns false if that fails.
bool KeepEarlierBackup(const Backups& backup) {
    if (std::ranges::none_of(backup, platform::FileExists)) return true;
    const std::optional<Backups> names = desktools::FreeNumberedNames(backup);
    // ENOENT is accepted because the three files need not all exist, for example if there was no
    // EASV.DAT. If no free names were found, EEXIST makes the first pass fail before anything is
    // renamed.
    for (size_t i = 0; i < backup.size(); i++)
        if (const int error = names ? platform::RenameFile(backup[i], (*names)[i]) : EEXIST;
            error && error != ENOENT)
            return LogMessage(kImportant, "The earlier backup %s cannot be renamed!\n", backup[i].c_str()),
                   false;
    return true;
}

} // namespace

std::string OwnFile(const char* name) { return Format("%c:\\OS2\\%s", platform::BootDrive(), name); }

void OpenProfiles() {
    if (!settings.alternateDirectory) return;
    run.user = OpenAlternate(CheckedFiles().userName);
    run.system = OpenAlternate(CheckedFiles().systemName);
    LogMessage(kImportant, "INI Files used in: %s\n", settings.alternateDirectory->c_str());
}

// Tests the same setting as OpenProfiles, so that only handles opened there are closed. The
// variables keep the old handles, which must not be used afterwards.
void CloseProfiles() {
    if (!settings.alternateDirectory) return;
    PrfCloseProfile(run.user);
    PrfCloseProfile(run.system);
}

bool IsCheckedProfile(const std::string& path) {
    const PRFPROFILE pair = CheckedFiles();
    return platform::SameFile(path, pair.userName) || platform::SameFile(path, pair.systemName);
}

void CheckProfileFiles() {
    CheckProfileFile(run.user, CheckedFiles().userName);
    CheckProfileFile(run.system, CheckedFiles().systemName);
}

// Works on the profiles that PrfQueryProfile reports as current, not on those in the alternate
// directory. The steps are joined with &&, so the first failure stops the rest and the function
// returns false.
bool BackupIniFiles() {
    PRFPROFILE pair;
    if (!PrfQueryProfile(&pair)) Fatal("Error while retrieving current profile info!\n");
    for (HINI profile : {HINI_USERPROFILE, HINI_SYSTEMPROFILE}) PrfSyncProfile(profile);
    const Backups backup = {OwnFile("OS2SV.INI"), OwnFile("OS2SYSSV.INI"), OwnFile("EASV.DAT")};
    const std::string attributes = OwnFile("EASV.NEW");
    // The attributes go to a temporary name first. This keeps the previous EASV.DAT intact, so
    // that it can be compared and, if necessary, renamed. ERROR_FILE_NOT_FOUND does not stop the
    // backup: the code stays nonzero, and the later steps for the attributes are skipped.
    const APIRET code = platform::BackUpAttributes(attributes);
    if (code && code != ERROR_FILE_NOT_FOUND)
        return LogMessage(kImportant, "COPY of EA.DB failed! SYS%4.4u\n", code), false;
    // If the existing backup already equals the current state, it is not renamed. Repeated runs
    // without changes therefore do not pile up numbered copies. The files are still copied again
    // below.
    const bool isSaved = HaveSameBytes(pair.userName, backup[0]) &&
                         HaveSameBytes(pair.systemName, backup[1]) &&
                         (code || HaveSameBytes(attributes, backup[2]));
    return (isSaved || KeepEarlierBackup(backup)) && Backup("OS2.INI", pair.userName, backup[0]) &&
           Backup("OS2SYS.INI", pair.systemName, backup[1]) &&
           (code || platform::ReplaceFile(attributes, backup[2]) == 0);
}

void ShRestrt() {
    PRFPROFILE pair;
    // The calls are made while the message is chosen. PrfReset runs only if the query has
    // succeeded and filled the pair.
    LogMessage(kImportant, !PrfQueryProfile(&pair) ? "ShRestrt: PrfQueryProfile failed\n"
                           : !PrfReset(&pair)      ? "ShRestrt: PrfReset failed\n"
                                                   : "The Workplace shell has been reset!\n");
}

std::string ReadEntry(const char* application, const std::string& key) {
    std::string value;
    if (!GetProfileData(application, key.c_str(), run.user, &value))
        Fatal("Error while reading %s:%s\n", application, key.c_str());
    return value;
}

PrfChange Entry(const std::string& application, const std::string& key, const std::string& data) {
    // As empty data stands for deletion, an entry with an empty value cannot be written this way.
    return {application, {key, data.empty() ? std::nullopt : std::optional(data)}};
}

void WriteProfileEntry(const std::string& application, const std::string& key, HINI profile,
                       const std::string& data) {
    WriteProfileEntries(profile, {Entry(application, key, data)});
}

void WriteProfileEntries(HINI profile, const std::vector<PrfChange>& changes) {
    // The code below relies on at least one change, because the error message uses changes[0].
    if (changes.empty()) return;
    // The changes are logged before the write, so the log also shows what was attempted if the
    // write fails.
    for (const auto& [application, entry] : changes) {
        LogMessage(kImportant, entry.value ? "  CORRECTING %s:%s\n" : "  DELETING %s:%s from the profile\n",
                   application.c_str(), entry.key.c_str());
        MarkLastLine();
    }
    if (!PrfWriteProfileChanges(profile, changes)) {
        LogMessage(kImportant, "PrfWriteProfile Failed %s\n", GetPMErrorText().c_str());
        // Names only the first change, although the failed write covers the whole list.
        Fatal("Error when writing %s:%s into the profile!", changes[0].application.c_str(),
              changes[0].entry.key.c_str());
    }
    // Gives the user time to read the log lines. The pause is made once per call: three changes in
    // one list wait 100 ms, but three calls of WriteProfileEntry wait 300 ms.
    if (!settings.AnswersItself()) platform::Wait(kTimeToReadMs);
}

} // namespace prfaudit
