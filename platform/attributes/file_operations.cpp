// The file is changed first and its attributes after it, so a failure never costs a file its attributes.
#include "platform/attributes/file_operations.h"

#include "platform/attributes/attributes.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/volumes.h"

#include <fcntl.h>
#include <filesystem>

namespace platform {

namespace {

namespace fs = std::filesystem;

APIRET CodeOf(int hostError) { return hostError ? ReturnCodeOf(hostError) : APIRET(NO_ERROR); }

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

// Returns the error that prevents copying `source` to `to`, or 0.
APIRET CheckTarget(const std::string& source, const char* to, bool takesRoom) {
    if (int error = CheckMedium(to, true)) return CodeOf(error);
    const std::optional<RemotePath> remote = LoadedRedirector() ? AsRemotePath(to) : std::nullopt;
    if (!takesRoom || !(AnyDriveIsLimited() || remote)) return NO_ERROR;
    const uint64_t needed = StoredBytes(source), replaced = StoredBytes(HostPath(to).value_or(""));
    const uint64_t more = needed - std::min(needed, replaced);
    return HasRoom(to, more) && (!remote || LoadedRedirector()->HasRoom(*remote, more)) ? NO_ERROR
                                                                                        : ERROR_DISK_FULL;
}

// The copy gets its name only when it is whole.
int CopyTree(const std::string& source, const std::string& target, fs::copy_options options) {
    uint64_t unique = 0;
    if (getentropy(&unique, sizeof unique) != 0) return errno;
    const fs::path draft = fs::path(target).replace_filename(".copy" + std::to_string(unique));
    std::error_code error, ignored;
    fs::copy(source, draft, options, error);
    if (!error) fs::rename(draft, target, error);
    if (error) fs::remove_all(draft, ignored);
    return error.value();
}
constexpr fs::copy_options kWholeTree = fs::copy_options::recursive | fs::copy_options::copy_symlinks;

APIRET Remove(const std::string& path, int (*remove)(const char*)) {
    const std::optional<std::string> host = HostPath(path);
    if (!host) return ERROR_PATH_NOT_FOUND;
    if (int error = CheckMedium(path, true)) return CodeOf(error);
    if (IsTopOfDrive(path) || CheckPermission(path, ACCESS_DELETE)) return ERROR_ACCESS_DENIED;
    if (const int error = remove(host->c_str()) == 0 ? 0 : errno) return CodeOf(error);
    return DropAttributes(*host);
}

FileKind KindOnHost(const std::string& host) {
    struct stat status;
    if (stat(host.c_str(), &status) != 0) return FileKind::None;
    if (S_ISDIR(status.st_mode)) return FileKind::Folder;
    if (!S_ISREG(status.st_mode) || !(status.st_mode & S_IXUSR)) return FileKind::Data;
    char magic[4];
    const Descriptor file(open(host.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    const bool isCode =
        read(*file, magic, sizeof magic) == sizeof magic && std::string_view(magic, 4) == "\177ELF";
    return isCode ? FileKind::Program : FileKind::Data;
}

} // namespace

APIRET DeleteTree(const std::string& path) {
    return Remove(path, [](const char* host) {
        std::error_code error;
        const bool any = fs::remove_all(host, error) > 0;
        errno = error ? error.value() : ENOENT;
        return any && !error ? 0 : -1;
    });
}

APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label) {
    const APIRET code = FormatVolume(letter, fileSystem, label);
    return code ? code : DropAttributes(FindDrive(letter)->folder);
}

FileKind KindOfFile(const std::string& path) { return KindOnHost(HostPath(path).value_or("")); }

std::vector<FolderEntry> FolderEntries(const std::string& folder) {
    std::vector<FolderEntry> entries;
    const std::optional<std::string> host = HostPath(folder);
    if (!host) return entries;
    for (const std::string& name : ListFolder(*host)) {
        const FileKind kind = name[0] == '.' ? FileKind::None : KindOnHost(JoinHostPath(*host, name));
        if (kind != FileKind::None) entries.push_back({DriveName(name), kind});
    }
    return entries;
}

} // namespace platform

using namespace platform;

APIRET DosCopy(const char* from, const char* to, uint32_t options) {
    const std::optional<std::string> source = HostPath(from), target = HostPath(to);
    if (!source || !target) return ERROR_PATH_NOT_FOUND;
    if (int error = CheckMedium(from, false)) return CodeOf(error);
    if (!IsThere(*source)) return ERROR_FILE_NOT_FOUND;
    if (CheckPermission(from, ACCESS_READ) ||
        CheckPermission(to, IsThere(*target) ? ACCESS_WRITE : ACCESS_CREATE))
        return ERROR_ACCESS_DENIED;
    const bool isFolder = KindOnHost(*source) == FileKind::Folder;
    if (IsThere(*target) ? isFolder || !(options & DCPY_EXISTING) || LiesInside(*target, *source)
                         : isFolder && LiesInside(*target, *source))
        return ERROR_ACCESS_DENIED;
    std::error_code ignored; // Of a link to a file, it is the file that is copied.
    if (APIRET code = CheckTarget(isFolder ? *source : fs::canonical(*source, ignored).string(), to, true))
        return code;
    if (int error = CopyTree(*source, *target, isFolder ? kWholeTree : fs::copy_options::none))
        return CodeOf(error);
    return CopyAttributes(*source, *target);
}

APIRET DosMove(const char* from, const char* to) {
    const std::optional<std::string> source = HostPath(from);
    if (!source || !HostPath(to)) return ERROR_PATH_NOT_FOUND;
    if (IsTopOfDrive(from)) return ERROR_ACCESS_DENIED;
    if (int error = CheckMedium(from, true)) return CodeOf(error);
    if (APIRET code = CheckTarget(*source, to, FullPath(from)[0] != FullPath(to)[0])) return code;
    int error = RenameFile(from, to);
    if (error == EEXIST || error == EINVAL) return ERROR_ACCESS_DENIED;
    const bool byCopy = error == EXDEV;
    const std::string target = HostPath(to).value_or("");
    if (byCopy) error = CopyTree(*source, target, kWholeTree);
    if (error || target == *source) return CodeOf(error);
    if (APIRET code = CopyAttributes(*source, target)) return code;
    return byCopy ? DeleteTree(from) : DropAttributes(*source);
}

APIRET DosDelete(const char* file) { return Remove(file, unlink); }
APIRET DosDeleteDir(const char* folder) { return Remove(folder, rmdir); }

APIRET DosCreateDir(const char* folder) {
    const std::optional<std::string> host = HostPath(folder);
    if (!host) return ERROR_PATH_NOT_FOUND;
    if (CheckPermission(folder, ACCESS_CREATE)) return ERROR_ACCESS_DENIED;
    if (int error = CheckMedium(folder, true)) return CodeOf(error);
    if (!IsThere(*host) && !HasRoom(folder, 1)) return ERROR_DISK_FULL;
    if (mkdir(host->c_str(), 0777) != 0) return errno == EEXIST ? APIRET(ERROR_ACCESS_DENIED) : CodeOf(errno);
    return DropAttributes(*host); // of a folder that the host removed
}
