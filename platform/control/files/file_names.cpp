// Deletes, renames, replaces and copies files, and creates temporary ones.
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/file_rights.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/write_place.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <optional>
#include <random>
#include <sys/statvfs.h>

namespace platform {

namespace {

std::string FolderOf(const std::string& hostPath) { return std::filesystem::path(hostPath).parent_path(); }

std::string OpenPath(int descriptor) { return "/proc/self/fd/" + std::to_string(descriptor); }

// Creates a file that only this user can read, after appending six random characters to `hostPath`.
Descriptor MakePrivateFile(std::string* hostPath) {
    *hostPath += "XXXXXX";
    return Descriptor(mkostemp(hostPath->data(), O_CLOEXEC));
}

int CopyContents(int from, int to) {
    char buffer[1 << 16];
    for (off_t position = 0;;) {
        size_t got = 0, put = 0;
        auto read = [&](size_t at, size_t count) {
            return pread(from, buffer + at, count, position + off_t(at));
        };
        auto write = [&](size_t at, size_t count) { return ::write(to, buffer + at, count); };
        if (int error = MoveAll(read, sizeof buffer, &got)) return error;
        if (int error = MoveAll(write, got, &put)) return error;
        if (got == 0) return 0;
        position += off_t(got);
    }
}

// Returns the permissions that the host gives to a new file in `folder`, or 0 if none can be created there.
mode_t ModeOfNewFile(const std::string& folder) {
    constexpr mode_t kAll = 0666;
    Descriptor sample(open(folder.c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, kAll));
    // Many network drives do not support O_TMPFILE, which creates a file without a name.
    if (!sample) {
        const std::string path = JoinHostPath(folder, ".vx" + std::to_string(gettid()));
        sample = Descriptor(open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, kAll));
        if (sample) unlink(path.c_str());
    }
    struct stat status;
    return sample && fstat(*sample, &status) == 0 ? status.st_mode & 0777 : 0;
}

// Gives a new file the owner and permissions of the file at `target`, which it will replace, or the usual
// permissions if there is none.
void SettleRights(int file, const WritePlace& target) {
    const Descriptor old(openat(*target.folder, target.name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    struct stat status;
    if (old && fstat(*old, &status) == 0)
        TakeOverRights(file, OpenPath(*old), status);
    else if (const mode_t mode = ModeOfNewFile(OpenPath(*target.folder)))
        fchmod(file, mode);
}

// Finds out where the file `target` is or will be created, and checks that it may be replaced. `folder`
// receives a descriptor of the folder around the file, for fsync.
int FindReplaced(std::string_view target, WritePlace* place, Descriptor* folder) {
    const std::optional<std::string> host = HostPath(target);
    if (!host) return ENOENT;
    if (const int error = FindWritePlace(*host, place)) return error;
    if (const int error = CheckReplaceable(*place)) return error;
    *folder = Descriptor(openat(*place->folder, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return Result(bool(*folder));
}

// Returns the folders to try for temporary files, in this order. The first one is the folder in TMPDIR, if it
// exists. It can be unusable, for example because TMPDIR is left from another user's login.
std::vector<std::string> TemporaryFolders() {
    std::vector<std::string> folders = {"/tmp", "/var/tmp"};
    std::error_code error;
    const std::string chosen = std::filesystem::temp_directory_path(error);
    if (!error) folders.insert(folders.begin(), chosen);
    return folders;
}

} // namespace

int CopyHostFile(const std::string& from, const std::string& to) {
    const int flags = O_NONBLOCK | O_CLOEXEC; // opening a pipe would block otherwise
    const Descriptor source(open(from.c_str(), O_RDONLY | flags));
    if (!source) return errno;
    if (const int error = CheckPlain(*source)) return error;
    Descriptor target(-1);
    if (const int error = OpenToWrite(to, O_WRONLY | O_CREAT | flags, S_IRUSR | S_IWUSR, &target))
        return error;
    if (const int error = CheckPlain(*target)) return error;
    struct stat status;
    if (fstat(*source, &status) != 0 || ftruncate(*target, 0) != 0) return errno;
    fchmod(*target, status.st_mode); // not checked, because some drives have no permissions
    if (const int error = CopyContents(*source, *target)) return error;
    if (fsync(*target) != 0) return errno;
    return Result(close(target.Release()) == 0); // some drives only notice here that they are full
}

int RemoveFile(std::string_view path) {
    if (int error = CheckPermission(path, ACCESS_DELETE)) return error;
    const std::optional<std::string> host = HostPath(path);
    return host ? Result(unlink(host->c_str()) == 0) : ENOENT;
}

int RenameFile(std::string_view from, std::string_view to) {
    if (int error = CheckPermission(from, ACCESS_DELETE)) return error;
    if (int error = CheckPermission(to, ACCESS_CREATE)) return error;
    const std::optional<std::string> source = HostPath(from), found = HostPath(to);
    const std::optional<Place> place = FindPlace(to);
    const std::optional<std::string> name = place ? NewHostName(place->name) : std::nullopt;
    if (!source || !found || !name) return ENOENT;
    // If there is already a file with the new name, return EEXIST. But `to` can also lead to the renamed file
    // itself, if only the case of its name is to change.
    struct stat status;
    if (*found != *source && lstat(found->c_str(), &status) == 0) return EEXIST;
    const std::string target = JoinHostPath(place->folder, *name);
    if (target == *source) return Result(lstat(source->c_str(), &status) == 0);
    WritePlace free;
    if (const int error = FindWritePlace(target, &free)) return error;
    return RenameToFree(*source, free.Path());
}

int RenameToFree(const std::string& hostPath, const std::string& newPath) {
    if (renameat2(AT_FDCWD, hostPath.c_str(), AT_FDCWD, newPath.c_str(), RENAME_NOREPLACE) == 0) return 0;
    if (errno != EINVAL) return errno;
    // Some file systems, such as NFS, do not support renaming without overwriting.
    struct stat status;
    if (lstat(newPath.c_str(), &status) == 0) return EEXIST;
    return Result(rename(hostPath.c_str(), newPath.c_str()) == 0);
}

int ReplaceByUnnamedFile(std::string_view target, std::string_view bytes, bool syncs) {
    if (const int error = CheckMedium(target, true)) return error;
    // While the new file is being written, it has no name. A limit for the size of a drive or a network share
    // would not apply to it, because only files with names are counted. So if there may be limits, the caller
    // has to write a file with a name instead.
    if (AnyDriveIsLimited() || LoadedRedirector()) return EOPNOTSUPP;
    WritePlace place;
    Descriptor folder(-1);
    if (const int error = FindReplaced(target, &place, &folder)) return error;
    const Descriptor file(openat(*folder, ".", O_TMPFILE | O_WRONLY | O_CLOEXEC, 0600));
    if (!file) return EOPNOTSUPP;
    size_t done = 0;
    const auto write = [&](size_t at, size_t left) { return ::write(*file, bytes.data() + at, left); };
    if (const int error = MoveAll(write, bytes.size(), &done)) return error;
    if (done < bytes.size()) return ENOSPC;
    SettleRights(*file, place);
    if (syncs && fsync(*file) != 0) return errno;

    std::random_device random;
    std::string name;
    do name = "new" + std::to_string(random());
    while (linkat(AT_FDCWD, OpenPath(*file).c_str(), *folder, name.c_str(), AT_SYMLINK_FOLLOW) != 0 &&
           errno == EEXIST);
    if (renameat(*folder, name.c_str(), *folder, place.name.c_str()) != 0) {
        const int error = errno == ENOENT ? EOPNOTSUPP : errno; // linkat has failed
        unlinkat(*folder, name.c_str(), 0);
        return error;
    }
    // Some network drives cannot sync folders, and return EINVAL.
    return Result(!syncs || fsync(*folder) == 0 || errno == EINVAL);
}

static int Replace(std::string_view finished, std::string_view target, bool syncs) {
    if (int error = CheckPermission(finished, ACCESS_DELETE)) return error;
    if (int error = CheckPermission(target, FileExists(target) ? ACCESS_WRITE : ACCESS_CREATE)) return error;
    const std::optional<std::string> source = HostPath(finished);
    if (!source) return ENOENT;
    const Descriptor file(open(source->c_str(), O_RDONLY | O_CLOEXEC));
    if (!file) return errno;
    if (int error = CheckPlain(*file)) return error;
    WritePlace place;
    Descriptor folder(-1);
    if (const int error = FindReplaced(target, &place, &folder)) return error;

    SettleRights(*file, place);
    if (syncs && fsync(*file) != 0) return errno;
    if (renameat(AT_FDCWD, source->c_str(), *folder, place.name.c_str()) != 0) {
        if (errno != EXDEV) return errno;
        // `finished` is on another file system and cannot be renamed to the target. So it is copied to a
        // temporary file in the target's folder, and this copy is renamed.
        std::string copyPath = JoinHostPath(OpenPath(*folder), "vx");
        const Descriptor copy = MakePrivateFile(&copyPath);
        if (!copy) return errno;
        int error = CopyContents(*file, *copy);
        SettleRights(*copy, place);
        if (!error)
            error = Result(fsync(*copy) == 0 &&
                           renameat(AT_FDCWD, copyPath.c_str(), *folder, place.name.c_str()) == 0);
        if (error) {
            unlink(copyPath.c_str());
            return error;
        }
        unlink(source->c_str());
    }
    return Result(!syncs || fsync(*folder) == 0 || errno == EINVAL);
}

int ReplaceFile(std::string_view finished, std::string_view target) {
    return Replace(finished, target, true);
}
int ReplaceFileUnsynced(std::string_view finished, std::string_view target) {
    return Replace(finished, target, false);
}

bool FileExists(std::string_view path) {
    const std::optional<std::string> host = HostPath(path);
    return host && access(host->c_str(), F_OK) == 0;
}

bool SameFile(std::string_view a, std::string_view b) {
    const std::optional<std::string> hostA = HostPath(a), hostB = HostPath(b);
    if (!hostA || !hostB) return false;
    struct stat statusA, statusB;
    if (stat(hostA->c_str(), &statusA) != 0 || stat(hostB->c_str(), &statusB) != 0) return *hostA == *hostB;
    return statusA.st_dev == statusB.st_dev && statusA.st_ino == statusB.st_ino;
}

int MakeTemporaryFile(std::string_view folder, std::string_view prefix, std::string* path) {
    path->clear();
    const std::optional<std::string> name = NewHostName(prefix), host = HostPath(folder);
    if (!name || (!folder.empty() && !host)) return ENOENT;
    if (int refusal = folder.empty() ? 0 : CheckPermission(folder, ACCESS_CREATE)) return refusal;
    int error = 0;
    for (const std::string& hostFolder : folder.empty() ? TemporaryFolders() : std::vector{*host}) {
        std::string hostPath = JoinHostPath(hostFolder, *name);
        if (MakePrivateFile(&hostPath)) return *path = DrivePath(hostPath), 0;
        error = errno;
    }
    return error;
}

int FreeSpace(std::string_view path, uint64_t* bytes) {
    *bytes = 0;
    std::optional<std::string> host = HostPath(path);
    if (!host) return ENOENT;
    struct statvfs status;
    while (statvfs(host->c_str(), &status) != 0) {
        if (errno != ENOENT || host->size() <= 1) return errno;
        host = FolderOf(*host);
    }
    *bytes = uint64_t(status.f_bavail) * status.f_frsize;
    return 0;
}

} // namespace platform
