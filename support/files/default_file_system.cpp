#include "support/files/default_file_system.h"

#include "support/files/host_files.h"
#include "support/files/portable_path.h"
#include "support/own_atoms.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"

#include <sys/resource.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <string>

namespace {

const char* Text(RTPathName path) { return reinterpret_cast<const char*>(path); }

RTPathName NewPath(std::string_view text) {
    auto* path = static_cast<char*>(RTSureMalloc(int32_t(text.size()) + 1));
    memcpy(path, text.data(), text.size());
    path[text.size()] = 0;
    return reinterpret_cast<RTPathName>(path);
}

RTErrorCode HostError(int error) { return error ? kErrorHost | RTErrorCode(error) : 0; }

RTErrorCode Failed(int error) { return error ? kErrorFileOperation : 0; }

platform::FileHandle Handle(RTMDFile file) { return platform::FileHandle(file); }

// A colon in front of the first separator.
bool HasDrive(std::string_view path) { return path.find(':') < path.find('\\'); }

// The folder part, with its separator. The second bytes of characters can look like one.
std::string_view Folder(std::string_view path) {
    size_t end = 0;
    for (size_t i = 0; i < path.size(); i += size_t(platform::CharLength(path.substr(i)))) {
        if (path[i] == '\\') end = i + 1;
    }
    return path.substr(0, end);
}

// --- Files -------------------------------------------------------------------

RTErrorCode Open(RTPathName path, int16_t mode, RTMDFile* file) {
    *file = 0;
    if (!path) return kErrorFileOperation;
    platform::Access access = platform::Access::Read;
    if (mode & kFileCreate) {
        access = platform::Access::Create;
    } else if (mode & kFileWrite) {
        access = platform::Access::Write;
    } else if (mode != kFileRead) {
        return kErrorFileOperation;
    }
    platform::FileHandle handle = 0;
    if (int error = platform::OpenFile(Text(path), access, &handle)) return HostError(error);
    int64_t length = 0;
    int error = platform::FileLength(handle, &length);
    if (!error && length > INT32_MAX) error = EFBIG;
    if (error) {
        platform::CloseFile(handle);
        return HostError(error);
    }
    *file = handle;
    return 0;
}

RTErrorCode Close(RTMDFile file) { return Failed(platform::CloseFile(Handle(file))); }

RTErrorCode Flush(RTMDFile file) { return Failed(platform::FlushFile(Handle(file))); }

RTErrorCode SetPos(RTMDFile file, int32_t position) {
    return Failed(platform::SeekFile(Handle(file), position));
}

RTErrorCode SetEOF(RTMDFile file, int32_t length) {
    return Failed(platform::SetFileLength(Handle(file), length));
}

// Positions and lengths behind 2 GB are refused: another program may have made the file
// grow since it was opened.
template <auto Ask> RTErrorCode Get(RTMDFile file, int32_t* value) {
    int64_t wide = 0;
    if (Ask(Handle(file), &wide) != 0 || wide > INT32_MAX) return kErrorFileOperation;
    *value = int32_t(wide);
    return 0;
}

int32_t Read(void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file, RTErrorCode* error) {
    size_t done = 0;
    *error = platform::ReadFile(Handle(file), buffer, size_t(itemSize) * size_t(itemCount), &done)
                 ? kErrorFileData
                 : 0;
    return int32_t(done);
}

int32_t Write(const void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file, RTErrorCode* error) {
    size_t done = 0;
    *error = platform::WriteFile(Handle(file), buffer, size_t(itemSize) * size_t(itemCount), &done)
                 ? kErrorFileData
                 : 0;
    return int32_t(done);
}

RTErrorCode Remove(RTPathName path) {
    return path ? HostError(platform::RemoveFile(Text(path))) : kErrorFileOperation;
}

// A renamed file stays open for reading only.
RTErrorCode Rename(RTMDFile* file, RTPathName from, RTPathName to) {
    if (RTErrorCode error = Close(*file)) return error;
    RTErrorCode error = HostError(platform::RenameFile(Text(from), Text(to)));
    RTErrorCode opened = Open(error ? from : to, kFileRead, file);
    return error ? error : opened;
}

RTBool IsSame(RTMDFile, RTPathName pathOfFile, RTPathName other) {
    return pathOfFile && other && platform::SameFile(Text(pathOfFile), Text(other));
}

// --- Paths -------------------------------------------------------------------

RTErrorCode GetName(RTPathName path, char* buffer, int32_t size) {
    if (!path) return kErrorFileOperation;
    if (size <= 0) return 0;
    const char* name = Text(path) + Folder(Text(path)).size();
    size_t length = std::min(strlen(name), size_t(size) - 1);
    memcpy(buffer, name, length);
    buffer[length] = 0;
    return 0;
}

RTPathName GetTempPath(RTPathName sibling) {
    std::string path;
    int error = sibling ? platform::MakeTemporaryFile(Folder(Text(sibling)), "vx", &path)
                        : platform::MakeTemporaryFile("", "Velx", &path);
    return error ? nullptr : NewPath(path);
}

RTPathName CopyPath(RTPathName path) { return path ? NewPath(Text(path)) : nullptr; }

void ReleasePath(RTPathName path) { RTfree(path); }

char* DIPathFromPath(RTPathName path, RTPathName relativeTo) {
    std::string text = DIPathOf(Text(path));
    if (relativeTo) {
        std::string_view first = Text(path), second = Text(relativeTo);
        size_t drive = first.find(':') + 1;
        if (HasDrive(first) && HasDrive(second) && first.substr(0, drive) == second.substr(0, drive)) {
            return MakeRelativePathString(text.c_str(), DIPathOf(second).c_str());
        }
    }
    return reinterpret_cast<char*>(NewPath(text));
}

// Resolves a path without a drive against the folder of another file.
std::string Resolve(std::string_view path, std::string_view file) {
    if (path.starts_with('\\'))
        return std::string(file.substr(0, HasDrive(file) ? file.find(':') + 1 : 0)).append(path);
    std::string_view folder = Folder(file);
    while (path.starts_with("..\\")) {
        path.remove_prefix(3);
        std::string_view above = Folder(folder.substr(0, folder.empty() ? 0 : folder.size() - 1));
        if (!above.empty()) folder = above;
    }
    return std::string(folder).append(path);
}

// Programs of the host write its full paths into documents, such as "/home/me/a.pdf". A text is one if its
// first component leads to no file as a drive or a share.
RTPathName PathFromDIPath(const char* text, RTPathName relativeTo) {
    std::string path = DrivePathOf(text);
    if (relativeTo && !HasDrive(path)) path = Resolve(path, Text(relativeTo));
    path = platform::PathMeant(path);
    if (platform::FileExists(path)) return NewPath(path);
    if (*text != '/' || text[1] == '/') return nullptr;
    path = platform::PathMeant("Z:" + DrivePathOf("/" + std::string(text)));
    return platform::FileExists(path) ? NewPath(path) : nullptr;
}

RTAtom GetFileSysName() { return atom::DOS; }

int32_t GetFreeSpace(RTPathName path) {
    uint64_t bytes = 0;
    if (!path || platform::FreeSpace(Text(path), &bytes) != 0) return -1;
    return int32_t(std::min<uint64_t>(bytes, INT32_MAX));
}

RTPathName CreatePath(RTAtom type, const void* specification, RTWord) {
    if (type != atom::Cstring) Raise(kErrorBadParameter);
    return RTPathFromPlatformPath(static_cast<const char*>(specification));
}

constexpr RTFileSys kDefaultFileSys = {
    .open = Open,
    .close = Close,
    .flush = Flush,
    .setPos = SetPos,
    .getPos = Get<platform::TellFile>,
    .setEOF = SetEOF,
    .getEOF = Get<platform::FileLength>,
    .read = Read,
    .write = Write,
    .remove = Remove,
    .rename = Rename,
    .isSame = IsSame,
    .getName = GetName,
    .getTempPath = GetTempPath,
    .copyPath = CopyPath,
    .diPathFromPath = DIPathFromPath,
    .pathFromDIPath = PathFromDIPath,
    .releasePath = ReleasePath,
    .getFileSysName = GetFileSysName,
    .getFreeSpace = GetFreeSpace,
    .createPath = CreatePath,
};

} // namespace

const RTFileSys* RTGetDefaultFileSys() { return &kDefaultFileSys; }

RTPathName RTPathFromPlatformPath(const char* platformPath) {
    std::string path = platformPath ? platformPath : "";
    return NewPath(path.empty() || HasDrive(path) ? path : platform::FullPath(path));
}

std::string RTShownPath(const char* platformPath) { return platform::ShownPath(platformPath); }

RTErrorCode RTReplaceDefaultFile(RTPathName finished, RTPathName target) {
    return HostError(platform::ReplaceFile(Text(finished), Text(target)));
}

static std::optional<platform::FileVersion> VersionOf(auto fileOrPath) {
    platform::FileVersion version;
    return platform::GetFileVersion(fileOrPath, &version) ? std::nullopt : std::optional(version);
}

std::optional<platform::FileVersion> RTDefaultFileVersion(RTMDFile file) { return VersionOf(Handle(file)); }
std::optional<platform::FileVersion> RTDefaultFileVersion(RTPathName path) { return VersionOf(Text(path)); }

bool RTWatchDefaultFile(platform::FileWatch* watch, RTPathName path) { return watch->AddFile(Text(path)); }

int RTDefaultFileSysInitialize() {
    constexpr rlim_t kFewest = 64;
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return errno;
    if (limit.rlim_cur >= kFewest) return 0;
    limit.rlim_cur = std::min(kFewest, limit.rlim_max);
    return setrlimit(RLIMIT_NOFILE, &limit) == 0 ? 0 : errno;
}
