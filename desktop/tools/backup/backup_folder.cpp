#include "desktop/tools/backup/backup_folder.h"

#include "desktop/tools/common/format.h"
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"

#include <cerrno>
#include <sys/stat.h>
#include <unistd.h>

using namespace platform;

namespace desktools {

namespace {

constexpr char kOldName[] = "DESKSAVE.OLD", kPartialName[] = "DESKSAVE.TMP", kWholeName[] = "DESKSAVE.NEW",
               kNewIcons[] = "DKSV*.NEW";

std::string FinalIconName(const std::string& newName) {
    return newName.substr(0, newName.rfind('.')) + ".ICO";
}

// Renames a file in one step, so that there is always a file `to` if there was one before. Succeeds even if
// the extended attributes cannot be moved, for example because the disk is full.
bool MoveOver(const std::string& from, const std::string& to) {
    const std::string source = HostPath(from).value_or(""), target = HostPath(to).value_or("");
    if (rename(source.c_str(), target.c_str()) != 0) return false;
    MoveAttributes(source, target);
    return true;
}

void RemoveIcons(const std::string& folder) {
    for (const std::string& icon : FindFiles(folder + kNewIcons)) DosDelete((folder + icon).c_str());
}

// Deletes the files of an interrupted backup. Does nothing if the text file of the backup is still open,
// because another process is then writing it.
void RemoveAbandoned(const std::string& folder) {
    FileHandle text = 0;
    if (OpenFile(folder + kPartialName, Access::Write, &text)) return;
    RemoveIcons(folder);
    RemoveFile(folder + kPartialName);
    CloseFile(text);
}

std::optional<uid_t> OwnerOf(const std::string& path) {
    struct stat status;
    return lstat(HostPath(path).value_or("").c_str(), &status) == 0 ? std::optional(status.st_uid)
                                                                    : std::nullopt;
}

// Whether the folder contains a complete new backup. In a folder such as /tmp, another user could add a file
// that looks like a backup. So if there is an earlier backup, the new one must belong to the same owner or to
// the current user.
bool HasWholeBackup(const std::string& folder) {
    const std::optional<uid_t> fresh = OwnerOf(folder + kWholeName), old = OwnerOf(folder + kBackupName);
    return fresh && (!old || fresh == old || fresh == geteuid());
}

// Gives the files of a complete backup their final names. Normally, the caller has opened the text file of
// the backup for writing. This locks the file, so that two processes do not rename the files at the same
// time. If the caller lacks the permission to open the file, the files are renamed without this lock.
bool RenameAll(const std::string& folder) {
    for (const std::string& icon : FindFiles(folder + kNewIcons))
        if (!MoveOver(folder + icon, folder + FinalIconName(icon))) return false;
    return (!FileExists(folder + kBackupName) || MoveOver(folder + kBackupName, folder + kOldName)) &&
           MoveOver(folder + kWholeName, folder + kBackupName);
}

} // namespace

bool FinishBackup(const std::string& folder) {
    if (!HasWholeBackup(folder)) return RemoveAbandoned(folder), true;
    FileHandle text = 0;
    // The text file of the backup cannot be opened if it belongs to another user and is write-protected. In
    // this case, the backup is completed without opening the file.
    const int error = OpenFile(folder + kWholeName, Access::Write, &text);
    if (error && error != EACCES) return error == ENOENT;
    // OpenFile first opens the text file, and then locks it. In between, another process may have given the
    // files their final names. Then kWholeName no longer exists, and nothing is left to do.
    const bool isDone = !FileExists(folder + kWholeName) || RenameAll(folder);
    if (text) CloseFile(text);
    return isDone;
}

NewBackup::NewBackup(std::string folder) : folder_(std::move(folder)) {
    if (FinishBackup(folder_) && OpenFile(folder_ + kPartialName, Access::Create, &file_) == 0)
        RemoveIcons(folder_);
}

NewBackup::~NewBackup() {
    if (!file_) return;
    if (!committed_) {
        RemoveIcons(folder_);
        RemoveFile(folder_ + kPartialName);
    }
    CloseFile(file_);
}

// Writes a file under its own name, without a temporary file. So if the process is killed, the next run finds
// the incomplete file and deletes it.
static int WriteNewFile(const std::string& path, std::string_view bytes) {
    FileHandle file = 0;
    size_t done = 0;
    if (const int error = OpenFile(path, Access::Create, &file)) return error;
    int error = SetFileLength(file, 0);
    if (!error) error = WriteFile(file, bytes.data(), bytes.size(), &done);
    if (!error) error = done < bytes.size() ? ENOSPC : FlushFile(file);
    CloseFile(file);
    return error;
}

std::optional<std::string> NewBackup::CreateIconFile(std::string_view icon, const std::string& longName) {
    const std::string path = Format("%sDKSV%4.4d.NEW", folder_.c_str(), icons_);
    if (WriteNewFile(path, icon)) {
        RemoveFile(path);
        lacksIcon_ = true;
        return std::nullopt;
    }
    icons_++;
    SetAttributeData(path, ".LONGNAME", EAT_ASCII, longName);
    return FinalIconName(path);
}

bool NewBackup::Commit(std::string_view text) {
    if (lacksIcon_ && FileExists(folder_ + kBackupName)) return false;
    size_t done = 0;
    // If there is a file kWholeName, another user has put it here, and FinishBackup has not trusted it. It
    // must be deleted, because RenameFile does not replace an existing file.
    RemoveFile(folder_ + kWholeName);
    committed_ = !SetFileLength(file_, 0) && !WriteFile(file_, text.data(), text.size(), &done) &&
                 !FlushFile(file_) && !RenameFile(folder_ + kPartialName, folder_ + kWholeName);
    return committed_ && RenameAll(folder_);
}

} // namespace desktools
