// Each operation changes the file first, and its extended attributes after that. So a file keeps its
// attributes if the operation fails.
#include "platform/attributes/file_operations.h"

#include "platform/attributes/attributes.h"
#include "platform/attributes/file_trees.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/write_place.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>

namespace platform {

namespace {

namespace fs = std::filesystem;

APIRET CodeOf(int hostError) {
    constexpr int kOfGoneDrive[] = {ENODEV,       ENOTCONN,  ECONNABORTED, EHOSTDOWN,
                                    EHOSTUNREACH, ETIMEDOUT, ESTALE};
    return std::ranges::count(kOfGoneDrive, hostError) ? APIRET(ERROR_NOT_READY) : ReturnCodeOf(hostError);
}

bool IsThere(const std::string& host) {
    struct stat status;
    return lstat(host.c_str(), &status) == 0;
}

bool IsTopOfDrive(const std::string& path) {
    const std::optional<Place> place = FindPlace(path);
    return place && place->name.empty();
}

bool LiesInside(const std::string& inner, const std::string& outer) {
    std::error_code error;
    return (fs::weakly_canonical(inner, error).string() + "/")
        .starts_with(fs::weakly_canonical(outer, error).string() + "/");
}

// Returns the error that prevents copying or moving `source` to `to`, or 0. If `takesRoom` is true, this
// includes a lack of room on a drive with a configured size, or on a network share.
APIRET CheckTarget(const std::string& source, const std::string& to, bool takesRoom) {
    if (int error = CheckMedium(to, true)) return CodeOf(error);
    const std::optional<RemotePath> remote = LoadedRedirector() ? AsRemotePath(to) : std::nullopt;
    if (!takesRoom || !(AnyDriveIsLimited() || remote)) return NO_ERROR;
    const uint64_t needed = StoredBytes(source), replaced = StoredBytes(HostPath(to).value_or(""));
    const uint64_t more = needed - std::min(needed, replaced);
    return HasRoom(to, more) && (!remote || LoadedRedirector()->HasRoom(*remote, more)) ? NO_ERROR
                                                                                        : ERROR_DISK_FULL;
}

// Deletes the file or folder at `path` by calling `remove` with its host path, and then deletes its
// attributes. `remove` returns 0 or an errno.
template <class Remove> APIRET RemoveBy(const std::string& path, Remove remove) {
    const std::optional<std::string> host = HostPath(path);
    if (!host) return ERROR_PATH_NOT_FOUND;
    if (int error = CheckMedium(path, true)) return CodeOf(error);
    if (IsTopOfDrive(path) || CheckPermission(path, ACCESS_DELETE)) return ERROR_ACCESS_DENIED;
    if (const int error = remove(*host)) return CodeOf(error);
    // If there is a file of this name again, another program has just created it, and the attributes may
    // belong to it.
    return IsThere(*host) ? NO_ERROR : DropAttributes(*host);
}

bool AreOnOneDrive(const std::string& a, const std::string& b) {
    struct stat first, second;
    return lstat(a.c_str(), &first) == 0 && lstat(b.c_str(), &second) == 0 && first.st_dev == second.st_dev;
}

// Returns the host path that a new file gets if it is created with the drive path `path`.
std::string NewPath(const std::string& path) {
    const Place place = *FindPlace(path);
    return JoinHostPath(place.folder, NewHostName(place.name).value_or(""));
}

// Whether there is a file with exactly the name in `path`. HostPath also finds a file whose name differs in
// case.
bool IsListed(const std::string& path) {
    const Place place = *FindPlace(path);
    return std::ranges::count(ListFolder(place.folder), place.name, DriveName);
}

// Lets this process use an alias at the end of `path` even if the file is missing. An alias replaces a name
// that the code page cannot express. Usually, the real name is found in the folder. But if the file is
// missing, only the attribute database may still have its name. NamesWithAttributes reads the names there and
// remembers their aliases, so its result is not needed.
void LearnMissingName(const std::string& path) {
    if (const std::optional<Place> place = FindPlace(path)) NamesWithAttributes(DrivePath(place->folder));
}

void RenameBack(const std::string& path, const std::string& oldPath) {
    if (RenameToFree(path, oldPath) == EEXIST) ChangeCase(path, oldPath);
}

// Waits until the names of all files in the folder that contains `hostPath` are on the disk.
void SyncNamesBeside(const std::string& hostPath) {
    const Descriptor folder(
        open(fs::path(hostPath).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder) fsync(*folder);
}

// Copies a file or folder to another file system, and then deletes the original. `source` is the host path of
// `from`.
APIRET MoveByCopy(const std::string& from, const std::string& source, const std::string& to,
                  FileProgress* progress) {
    const std::string target = NewPath(to);
    if (progress) progress->total = BytesIn(source);
    size_t state = 0;
    int error = CheckRemovable(source);
    if (!error) error = CopyTree(source, target, Links::Copy, Aim::Move, progress, &state);
    if (error) return CodeOf(error);
    const bool lacksAttributes = CopyAttributes(source, target) != NO_ERROR;
    KeepLinkTarget(target, source);
    // Whether the original can safely be deleted: no file has been saved in it since it was copied, and
    // nobody has deleted a file of the copy.
    bool isWhole = false;
    const auto mayRemove = [&](const std::string& original) {
        isWhole = StateOf(original) == state && HasAllOf(target, original);
        if (isWhole && progress && progress->onCopied) progress->onCopied();
        return isWhole;
    };
    // The attributes are stored in a database, and not in the file. So if they could not be copied, for
    // example because the disk is full, this can be tried again after the deletion of the original. There may
    // be more room then.
    const auto remove = [&](const std::string& host) {
        const int trouble = RemoveTree(host, nullptr, mayRemove);
        if (trouble && isWhole && lacksAttributes) CopyAttributes(host, target);
        return !trouble && lacksAttributes && !IsThere(host) && MoveAttributes(host, target) ? ENOSPC
                                                                                             : trouble;
    };
    APIRET code = RemoveBy(from, remove);
    if (isWhole && !IsThere(source)) code = NO_ERROR;
    if (progress) progress->isHalfDone = code != NO_ERROR;
    return code;
}

// Returns `name` with small letters instead of capitals, and capitals instead of small letters.
std::string InOtherCase(std::string name) {
    for (char& c : name)
        if (isalpha(uint8_t(c))) c = char(c ^ ('a' ^ 'A'));
    return name;
}

// Deletes the original of a move that was interrupted, but only if the files at `to` are probably its
// complete copy. The original must have the same files, with the same sizes and dates. Otherwise the files at
// `to` may be something else, such as an older backup by the user, and the original is kept.
//
// There is one exception: a folder that cannot be renamed (HasFixedName) may lack some of these files,
// because the interrupted move may have deleted them already. This exception applies only if `isCopied` is
// true, or if `from` and `to` are on one drive.
//
// A move gives every other folder a hidden name before it deletes files in it. So if such a folder still has
// its old name but lacks files, something else has probably deleted them, and the folder is kept.
//
// After a power failure, the original can be there again although its attributes have already been moved to
// the copy. Then the copy keeps them.
//
// Set `isCopied` if FileProgress::onCopied was called before the interruption. Returns whether the deletion
// has at least begun.
bool DeleteOriginal(const std::string& from, const std::string& to, bool isCopied) {
    const std::string source = HostPath(from).value_or(""), target = HostPath(to).value_or("");
    if (!HasAllOf(target, source, true)) return false;
    const bool isOnOneDrive = AreOnOneDrive(source, target);
    const bool hasFixedName = (isCopied || isOnOneDrive) && !SameFile(from, to) && HasFixedName(source);
    if (isOnOneDrive && !hasFixedName) return false;
    bool hasBegun = false;
    const auto mayRemove = [&](const std::string& original) {
        return hasBegun = HasAllOf(target, original, true) && (hasFixedName || HasAllOf(original, target)) &&
                          (!HasAttributes(source) || !CopyAttributes(source, target));
    };
    RemoveBy(from, [&](const std::string& host) { return RemoveTree(host, nullptr, mayRemove); });
    return hasBegun;
}

} // namespace

std::string ListedPath(const std::string& from, const std::string& to) {
    const std::optional<Place> place = FindPlace(to), before = FindPlace(from);
    if (!place || place->name.empty()) return to;
    // A drive can store a file under another name than the given one, for example in small letters. But a
    // file that keeps its name and its drive is stored under the same name as before. So the new folder need
    // not be read, which would take long if the user moves thousands of files.
    if (before && before->name == place->name && FullPath(from)[0] == FullPath(to)[0]) return to;
    // Reading the folder is necessary only if the drive seems to ignore case, which means that it also finds
    // the file under its name in the other case.
    if (!IsThere(JoinHostPath(place->folder, InOtherCase(ToUtf8(place->name)))) || IsListed(to)) return to;
    const std::string name = NameReadAs(place->folder, place->name);
    return name.empty() ? to : DrivePath(JoinHostPath(place->folder, name));
}

APIRET DeleteTree(const std::string& path, FileProgress* progress) {
    return RemoveBy(path, [&](const std::string& host) { return RemoveTree(host, progress); });
}

APIRET CopyFiles(const std::string& from, const std::string& to, uint32_t options, FileProgress* progress) {
    const std::optional<std::string> source = HostPath(from), target = HostPath(to);
    if (!source || !target) return ERROR_PATH_NOT_FOUND;
    if (int error = CheckMedium(from, false)) return CodeOf(error);
    if (!IsThere(*source)) return ERROR_FILE_NOT_FOUND;
    const bool replaces = IsThere(*target);
    if (CheckPermission(from, ACCESS_READ) || CheckPermission(to, replaces ? ACCESS_WRITE : ACCESS_CREATE))
        return ERROR_ACCESS_DENIED;
    const bool isFolder = KindOnHost(*source) == FileKind::Folder;
    std::error_code ignored;
    // If a file replaced a device such as /dev/null, all programs would lose the device.
    const bool isDevice = fs::is_other(fs::symlink_status(*target, ignored));
    if (replaces ? isFolder || isDevice || !(options & DCPY_EXISTING) || LiesInside(*target, *source)
                 : isFolder && LiesInside(*target, *source))
        return ERROR_ACCESS_DENIED;
    // If the source is a symbolic link to a file, the file is copied and not the link.
    const std::string copied = isFolder ? *source : fs::canonical(*source, ignored).string();
    if (APIRET code = CheckTarget(copied, to, true)) return code;
    if (progress) progress->total = BytesIn(copied);
    const Links links = isFolder ? Links::Copy : Links::FollowFirst;
    const Aim aim = replaces ? Aim::Replace : Aim::New;
    if (int error = CopyTree(*source, *target, links, aim, progress)) {
        if (progress) progress->troubles.clear(); // skipped files are not the reason for this failure
        return CodeOf(error);
    }
    KeepLinkTarget(*target, *source);
    // The attributes are stored on the boot drive. If this drive is full, no error is returned, because the
    // user may be copying files to another drive to make room.
    const APIRET code = CopyAttributes(*source, *target);
    return code == ERROR_DISK_FULL ? APIRET(NO_ERROR) : code;
}

APIRET MoveFiles(const std::string& from, const std::string& to, FileProgress* progress) {
    const std::optional<std::string> source = HostPath(from);
    if (!source || !HostPath(to)) return ERROR_PATH_NOT_FOUND;
    if (IsTopOfDrive(from)) return ERROR_ACCESS_DENIED;
    if (int error = CheckMedium(from, true)) return CodeOf(error);
    if (APIRET code = CheckTarget(*source, to, FullPath(from)[0] != FullPath(to)[0])) return code;
    int error = RenameFile(from, to);
    if (error == EEXIST) error = ChangeCase(*source, NewPath(to));
    if (error == EXDEV) return MoveByCopy(from, *source, to, progress);
    if (error) return error == EEXIST || error == EINVAL ? APIRET(ERROR_ACCESS_DENIED) : CodeOf(error);
    const std::string target = HostPath(ListedPath(from, to)).value_or("");
    if (progress && progress->HasLostTarget()) return RenameBack(target, *source), APIRET(ERROR_NOT_READY);
    if (target == *source) return NO_ERROR;
    const APIRET code = MoveAttributes(*source, target);
    // If the attributes could not be moved to the new name, for example because the disk is full, the file
    // gets its old name back. Otherwise it would lose its attributes.
    if (code && HasAttributes(*source)) return RenameBack(target, *source), code;
    // After this call, the caller stores data about the contents of the folder under the folder's new name.
    // So the new name must be on the disk first. Syncing can take seconds. It comes after the attributes were
    // moved, so that the folder has them if the user opens it meanwhile.
    if (KindOnHost(target) == FileKind::Folder) {
        SyncNamesBeside(target);
        // A drive without a journal, such as a USB stick, could otherwise still have the old name, too. When
        // such a drive is repaired, the new name may be the one that is removed.
        if (fs::path(target).parent_path() != fs::path(*source).parent_path()) SyncNamesBeside(*source);
    }
    KeepLinkTarget(target, *source);
    return NO_ERROR;
}

Outcome CompleteCopy(const std::string& from, const std::string& to) {
    const std::string source = HostPath(from).value_or(""), target = HostPath(to).value_or("");
    if (!IsThere(target))
        return IsThere(fs::path(target).parent_path()) ? Outcome::NotDone : Outcome::Unknown;
    return CopyAttributes(source, target) ? Outcome::Unknown : Outcome::Done;
}

// If there are files at both `from` and `to`, the process that moved the file was probably killed after it
// had copied the original, but before it had deleted all of it. DeleteOriginal then deletes the original if
// that is safe.
Outcome CompleteMove(const std::string& from, const std::string& to, bool isCopied) {
    GiveNameBack(from);
    LearnMissingName(from);
    std::string source = HostPath(from).value_or("");
    const std::string target = HostPath(to).value_or("");
    bool hasSource = IsThere(source), hasTarget = IsThere(target);
    const bool isInOneFolder = fs::path(source).parent_path() == fs::path(target).parent_path();
    if (hasSource && hasTarget && isInOneFolder && !(IsListed(from) && IsListed(to))) {
        // Both paths lead to the same file, because the move was to change only the case of its name.
        source = NewPath(from);
        hasTarget = IsListed(to);
        hasSource = !hasTarget;
    }
    if (!hasTarget) {
        if (!hasSource || !IsThere(fs::path(target).parent_path())) return Outcome::Unknown;
        // After a power failure, the file can have its old name again although its attributes have already
        // been moved to the new one.
        const bool lacksAttributes = !HasAttributes(source) && HasAttributes(target);
        return lacksAttributes && MoveAttributes(target, source) ? Outcome::Unknown : Outcome::NotDone;
    }
    if (hasSource) return DeleteOriginal(from, to, isCopied) || isCopied ? Outcome::Done : Outcome::NotDone;
    return HasAttributes(source) && MoveAttributes(source, target) ? Outcome::Unknown : Outcome::Done;
}

APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label) {
    const APIRET code = FormatVolume(letter, fileSystem, label);
    return code ? code : DropAttributes(FindDrive(letter)->folder);
}

bool CanReadFolder(const std::string& folder) {
    return access(HostPath(folder).value_or("").c_str(), R_OK | X_OK) == 0;
}

std::vector<FolderEntry> FolderEntries(const std::string& folder, bool asksRemoteDrives) {
    std::vector<FolderEntry> entries;
    const std::optional<std::string> host = HostPath(folder);
    if (!host) return entries;
    const std::string realFolder = asksRemoteDrives ? "" : RealFolder(*host);
    for (const std::string& name : ListFolder(*host)) {
        if (name[0] == '.') continue;
        if (!asksRemoteDrives && LeadsToRemoteDrive(JoinHostPath(realFolder, name))) {
            entries.push_back({DriveName(name), FileKind::Folder, true});
            continue;
        }
        const FileKind kind = KindOnHost(JoinHostPath(*host, name));
        if (kind != FileKind::None) entries.push_back({DriveName(name), kind});
    }
    return entries;
}

} // namespace platform

using namespace platform;

APIRET DosCopy(const char* from, const char* to, uint32_t options) {
    return CopyFiles(from, to, options, nullptr);
}
APIRET DosMove(const char* from, const char* to) { return MoveFiles(from, to, nullptr); }

APIRET DosDelete(const char* file) {
    return RemoveBy(file, [](const std::string& host) { return Result(unlink(host.c_str()) == 0); });
}
APIRET DosDeleteDir(const char* folder) {
    return RemoveBy(folder, [](const std::string& host) { return Result(rmdir(host.c_str()) == 0); });
}

APIRET DosCreateDir(const char* folder) {
    const std::optional<std::string> host = HostPath(folder);
    if (!host) return ERROR_PATH_NOT_FOUND;
    if (CheckPermission(folder, ACCESS_CREATE)) return ERROR_ACCESS_DENIED;
    if (int error = CheckMedium(folder, true)) return CodeOf(error);
    if (!IsThere(*host) && !HasRoom(folder, 1)) return ERROR_DISK_FULL;
    WritePlace place;
    if (int error = FindWritePlace(*host, &place)) return CodeOf(error);
    if (mkdirat(*place.folder, place.name.c_str(), 0777) != 0)
        return errno == EEXIST ? APIRET(ERROR_ACCESS_DENIED) : CodeOf(errno);
    return DropAttributes(*host); // those of an earlier folder of this name, which another program deleted
}
