#include "platform/control/files/write_place.h"

#include <climits>
#include <cstdint>
#include <fcntl.h>
#include <linux/magic.h>
#include <linux/openat2.h>
#include <sys/syscall.h>
#include <sys/vfs.h>

namespace platform {

namespace {

constexpr int kMostLinks = 40; // the limit of the host

std::string TakeName(std::string* path) {
    path->erase(0, path->find_first_not_of('/'));
    const std::string name = path->substr(0, path->find('/'));
    path->erase(0, path->find_first_not_of('/', name.size()));
    return name;
}

bool IsInProc(int entry) {
    struct statfs system;
    return fstatfs(entry, &system) == 0 && system.f_type == PROC_SUPER_MAGIC;
}

// Whether another user may have created `entry` in a shared folder to mislead this user. Only folders with
// the sticky bit and write permission for everybody are checked, because network drives can show all files
// with a foreign owner.
bool IsOfAnotherUser(const struct stat& entry, const struct stat& folder) {
    constexpr mode_t kLikeTmp = S_ISVTX | S_IWOTH;
    return (folder.st_mode & kLikeTmp) == kLikeTmp && entry.st_uid != folder.st_uid &&
           !IsTrustedOwner(entry.st_uid);
}

// Opens a file only if its path contains no symbolic link. This works for most paths, and is faster than
// FindWritePlace.
Descriptor OpenWithoutLinks(const std::string& hostPath, int flags, mode_t mode) {
    open_how how = {};
    how.flags = uint64_t(flags | O_CLOEXEC);
    how.mode = mode;
    how.resolve = RESOLVE_NO_SYMLINKS;
    return Descriptor(int(syscall(SYS_openat2, AT_FDCWD, hostPath.c_str(), &how, sizeof how)));
}

} // namespace

bool IsTrustedOwner(uid_t owner) { return owner == geteuid() || owner == 0; }

std::string WritePlace::Path() const { return "/proc/self/fd/" + std::to_string(*folder) + '/' + name; }

int FindWritePlace(const std::string& hostPath, WritePlace* place) {
    std::string rest = hostPath;
    Descriptor folder(-1);
    struct stat status, around = {}; // of the current entry, and of its folder
    bool isOfAnotherUser = false;
    const auto enter = [&](int from, const char* name) {
        Descriptor next(openat(from, name, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
        if (!next || fstat(*next, &status) != 0) return false;
        isOfAnotherUser |= IsOfAnotherUser(status, around);
        around = status;
        return folder = std::move(next), true;
    };
    for (int links = 0; links <= kMostLinks;) {
        if (rest.starts_with('/')) around = {}, isOfAnotherUser = false;
        if ((rest.starts_with('/') || !folder) && !enter(AT_FDCWD, rest.starts_with('/') ? "/" : "."))
            return errno;
        const std::string name = TakeName(&rest);
        if (name.empty()) return EISDIR;
        if (!rest.empty() && enter(*folder, name.c_str())) continue;
        if (!rest.empty() && errno != ENOTDIR && errno != ELOOP) return errno;

        const Descriptor entry(openat(*folder, name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
        if (!entry && (errno != ENOENT || !rest.empty())) return errno;
        const bool isLink = entry && fstat(*entry, &status) == 0 && S_ISLNK(status.st_mode);
        if (!isLink && !rest.empty()) return ENOTDIR;
        if (!isLink) return *place = {std::move(folder), name}, 0;
        if (IsOfAnotherUser(status, around) || (isOfAnotherUser && !IsTrustedOwner(status.st_uid)))
            return EACCES;
        char target[PATH_MAX];
        const ssize_t length = readlinkat(*entry, "", target, sizeof target);
        if (length <= 0) return errno;
        if (target[0] != '/' && rest.empty() && IsInProc(*entry))
            return *place = {std::move(folder), name, true}, 0;
        rest = std::string(target, size_t(length)) + (rest.empty() ? "" : '/' + rest);
        links++;
    }
    return ELOOP;
}

int CheckReplaceable(const WritePlace& place) {
    struct stat file, folder;
    if (fstat(*place.folder, &folder) != 0) return errno;
    if (fstatat(*place.folder, place.name.c_str(), &file, AT_SYMLINK_NOFOLLOW) != 0) return 0;
    if (S_ISBLK(file.st_mode) || IsOfAnotherUser(file, folder)) return EACCES;
    return S_ISCHR(file.st_mode) || S_ISFIFO(file.st_mode) || S_ISSOCK(file.st_mode) ? ESPIPE : 0;
}

int OpenToWrite(const std::string& hostPath, int flags, mode_t mode, Descriptor* file) {
    Descriptor opened(-1);
    if (!(flags & O_EXCL)) opened = OpenWithoutLinks(hostPath, flags & ~O_CREAT, 0);
    struct stat status, folder;
    const bool isOwn = opened && fstat(*opened, &status) == 0 && IsTrustedOwner(status.st_uid);
    if (isOwn) return *file = std::move(opened), 0;
    // The owner of a file that this call has created is not checked, because a network drive may show another
    // owner.
    if (!opened && flags & O_CREAT && (*file = OpenWithoutLinks(hostPath, flags | O_EXCL, mode))) return 0;

    WritePlace place;
    if (const int error = FindWritePlace(hostPath, &place)) return error;
    const int ownFlags = O_CLOEXEC | (place.isOpenFile ? 0 : O_NOFOLLOW);
    if (!opened) opened = Descriptor(openat(*place.folder, place.name.c_str(), flags | ownFlags, mode));
    if (!opened || fstat(*opened, &status) != 0 || fstat(*place.folder, &folder) != 0) return errno;
    // With O_CREAT, the program expects to create the file. If another user has already created a file of
    // this name in a shared folder such as /tmp, the call fails. Otherwise that user could read what the
    // program writes.
    if ((flags & (O_CREAT | O_EXCL)) == O_CREAT && IsOfAnotherUser(status, folder)) return EACCES;
    return *file = std::move(opened), 0;
}

} // namespace platform
