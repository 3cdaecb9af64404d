#include "support/files/default_file_system.h"

#include "support/files/host_files.h"
#include "support/files/portable_path.h"
#include "support/files/read_mode.h"
#include "support/files/remote_file.h"
#include "support/own_atoms.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"

#include <sys/resource.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <utility>

using namespace support;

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

// Whether a path begins with a drive: there is a colon before the first backslash.
bool HasDrive(std::string_view path) { return path.find(':') < path.find('\\'); }

// Returns the folder in a path, including the last backslash. In some code pages, the second byte of a
// character can have the same value as a backslash, so this function looks at whole characters.
std::string_view Folder(std::string_view path) {
    size_t end = 0;
    for (size_t i = 0; i < path.size(); i += size_t(platform::CharLength(path.substr(i)))) {
        if (path[i] == '\\') end = i + 1;
    }
    return path.substr(0, end);
}

std::optional<platform::FileVersion> VersionOf(auto fileOrPath) {
    platform::FileVersion version;
    return platform::GetFileVersion(fileOrPath, &version) ? std::nullopt : std::optional(version);
}

// --- Files of other machines ---------------------------------------------------

// A file that is on the drive of another machine, and open only for reading. Its handle is negative.
struct Remote {
    Remote(platform::FileHandle handle, const std::string& path, const platform::FileVersion& opened)
        : file(handle, int32_t(opened.length), [=] { return OpenAgain(path, opened); }), version(opened) {}

    // Opens the file again. Returns 0 if that fails, or if the length or the date differs from that in
    // `opened`. The file number may change when a drive is connected again, so it is not compared.
    static platform::FileHandle OpenAgain(const std::string& path, const platform::FileVersion& opened) {
        platform::FileHandle handle = 0;
        platform::FileVersion now;
        if (platform::OpenFile(path, platform::Access::Read, &handle)) return 0;
        const bool isSame = !platform::GetFileVersion(handle, &now) && now.length == opened.length &&
                            now.seconds == opened.seconds && now.nanoseconds == opened.nanoseconds;
        if (!isSame) platform::CloseFile(std::exchange(handle, 0));
        return handle;
    }

    RemoteFile file;
    platform::FileVersion version;
};
std::map<RTMDFile, Remote>& Remotes() {
    static auto& remotes = *new std::map<RTMDFile, Remote>;
    return remotes;
}

RemoteFile* FindRemote(RTMDFile file) {
    if (file >= 0) return nullptr;
    const auto found = Remotes().find(file);
    return found != Remotes().end() ? &found->second.file : nullptr;
}

int32_t GetFlags(RTMDFile file) {
    const RemoteFile* remote = FindRemote(file);
    if (!remote || remote->Length() == 0) return 0;
    return kFileIsRemote | (remote->IsLate() ? kFileIsSlow | kFileIsArriving : 0);
}

RTErrorCode RequestRanges(RTMDFile file, RTFile* rtFile, const RTByteRange* ranges, int32_t count) {
    RemoteFile* remote = FindRemote(file);
    return remote ? remote->Request(rtFile, ranges, count) : kErrorBadFile;
}

void Yield(RTMDFile file) {
    if (RemoteFile* remote = FindRemote(file)) remote->Yield();
}

void CancelRanges(RTMDFile file) {
    if (RemoteFile* remote = FindRemote(file)) remote->Cancel();
}

// --- Files -------------------------------------------------------------------

// The result of opening a file. The file is closed again if the caller has stopped waiting for it.
struct OpenedFile {
    ~OpenedFile() {
        if (handle) platform::CloseFile(handle);
    }
    platform::FileHandle handle = 0;
    int error = 0;
    platform::FileVersion version;
};

void OpenOnDrive(const std::string& path, platform::Access access, OpenedFile* file) {
    file->error = platform::OpenFile(path, access, &file->handle);
    if (!file->error) file->error = platform::GetFileVersion(file->handle, &file->version);
    if (!file->error && file->version.length > INT32_MAX) file->error = EFBIG;
}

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
    const auto opened = std::make_shared<OpenedFile>();
    if (!AwaitDrive(Text(path),
                    [=, name = std::string(Text(path))] { OpenOnDrive(name, access, opened.get()); }))
        return kErrorTransferAborted;
    if (opened->error) return HostError(opened->error);
    const platform::FileHandle handle = std::exchange(opened->handle, 0);
    *file = handle;
    if (mode != kFileRead || platform::RemoteDriveOf(Text(path)).empty()) return 0;
    static RTMDFile last = 0;
    *file = --last;
    Remotes().try_emplace(last, handle, Text(path), opened->version);
    return 0;
}

RTErrorCode Close(RTMDFile file) {
    return Remotes().extract(file) ? 0 : Failed(platform::CloseFile(Handle(file)));
}

RTErrorCode Flush(RTMDFile file) { return FindRemote(file) ? 0 : Failed(platform::FlushFile(Handle(file))); }

RTErrorCode SetPos(RTMDFile file, int32_t position) {
    if (RemoteFile* remote = FindRemote(file)) return remote->position = position, 0;
    return Failed(platform::SeekFile(Handle(file), position));
}

RTErrorCode SetEOF(RTMDFile file, int32_t length) {
    return Failed(platform::SetFileLength(Handle(file), length));
}

// Gets the position or the length of a file. Fails if the value does not fit into an int32_t, which can
// happen if another program has made the file longer.
template <auto Ask> RTErrorCode Get(RTMDFile file, int32_t* value) {
    int64_t wide = 0;
    if (Ask(Handle(file), &wide) != 0 || wide > INT32_MAX) return kErrorFileOperation;
    *value = int32_t(wide);
    return 0;
}

RTErrorCode GetPos(RTMDFile file, int32_t* position) {
    if (const RemoteFile* remote = FindRemote(file)) return *position = remote->position, 0;
    return Get<platform::TellFile>(file, position);
}

RTErrorCode GetEOF(RTMDFile file, int32_t* length) {
    if (const RemoteFile* remote = FindRemote(file)) return *length = remote->Length(), 0;
    return Get<platform::FileLength>(file, length);
}

int32_t Read(void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file, RTErrorCode* error) {
    if (RemoteFile* remote = FindRemote(file)) return remote->Read(buffer, itemSize * itemCount, error);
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

// Renames an open file. The file is closed for that, and opened again only for reading.
RTErrorCode Rename(RTMDFile* file, RTPathName from, RTPathName to) {
    if (RTErrorCode error = Close(*file)) return error;
    RTErrorCode error = HostError(platform::RenameFile(Text(from), Text(to)));
    RTErrorCode opened = Open(error ? from : to, kFileRead, file);
    return error ? error : opened;
}

// Returns the version of a file. If the drive of another machine does not answer within a moment, returns the
// version that it has reported last, if any.
std::optional<platform::FileVersion> LastVersion(const std::string& path) {
    static auto& known = *new platform::LastKnown<std::optional<platform::FileVersion>>;
    return known.Get(path, [=] { return VersionOf(std::string_view(path)); }).value_or(std::nullopt);
}

// Whether two paths lead to the same file. Returns false if one of them is on the drive of another machine
// and the other one is elsewhere. In this case, no drive is accessed, because it may not answer.
RTBool IsSame(RTMDFile, RTPathName pathOfFile, RTPathName other) {
    if (!pathOfFile || !other) return false;
    const std::string drive = platform::RemoteDriveOf(Text(pathOfFile));
    if (drive != platform::RemoteDriveOf(Text(other))) return false;
    if (drive.empty()) return platform::SameFile(Text(pathOfFile), Text(other));
    if (strcmp(Text(pathOfFile), Text(other)) == 0) return true;
    const std::optional first = RTDefaultFileVersion(pathOfFile), second = RTDefaultFileVersion(other);
    return first && second && first->device == second->device && first->number == second->number;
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

// Completes a path without a drive. If `path` begins with a backslash, it is on the drive of `file`.
// Otherwise, it is relative to the folder of `file`.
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

// Returns the path of the file that `path` means, or an empty path if there is none. The names in `path` may
// differ from the real ones in case or in how accents are encoded. Raises an error if the user stops waiting
// for the drive, because it is then unknown whether the file exists.
std::string FileMeant(const std::string& path) {
    const auto found = std::make_shared<std::string>();
    const auto find = [=] {
        const std::string meant = platform::PathMeant(path);
        if (platform::FileExists(meant)) *found = meant;
    };
    if (!AwaitDrive(path, find)) Raise(kErrorTransferAborted);
    return *found;
}

// Converts a path in a document to a path name. Some programs write paths of the host into documents, such as
// "/home/me/a.pdf". So if there is no file at the path, the text is tried as a path of the host.
RTPathName PathFromDIPath(const char* text, RTPathName relativeTo) {
    std::string path = DrivePathOf(text);
    if (relativeTo && !HasDrive(path)) path = Resolve(path, Text(relativeTo));
    path = FileMeant(path);
    if (path.empty() && *text == '/' && text[1] != '/')
        path = FileMeant("Z:" + DrivePathOf("/" + std::string(text)));
    return path.empty() ? nullptr : NewPath(path);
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
    .getPos = GetPos,
    .setEOF = SetEOF,
    .getEOF = GetEOF,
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
    .getFlags = GetFlags,
    .yield = Yield,
    .requestRanges = RequestRanges,
    .getStatus = [](RTMDFile) -> int32_t { return 0; },
    .createPath = CreatePath,
    .cancelRanges = CancelRanges,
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

std::optional<platform::FileVersion> RTDefaultFileVersion(RTMDFile file) {
    const auto remote = Remotes().find(file);
    return remote != Remotes().end() ? remote->second.version : VersionOf(Handle(file));
}

std::optional<platform::FileVersion> RTDefaultFileVersion(RTPathName path) {
    const std::string name = Text(path);
    if (RTWaitLimit::IsReached()) return LastVersion(name);
    const auto version = std::make_shared<std::optional<platform::FileVersion>>();
    const bool isKnown = AwaitDrive(name, [=] { *version = VersionOf(std::string_view(name)); });
    return isKnown ? *version : std::nullopt;
}

void RTContinueDefaultFile(RTMDFile* file, platform::FileHandle present) {
    if (RemoteFile* remote = FindRemote(*file)) return remote->ContinueWith(present);
    platform::CloseFile(Handle(std::exchange(*file, present)));
}

bool RTWatchDefaultFile(platform::FileWatch* watch, RTPathName path) {
    return platform::RemoteDriveOf(Text(path)).empty() && watch->AddFile(Text(path));
}

int RTDefaultFileSysInitialize() {
    constexpr rlim_t kFewest = 64;
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return errno;
    if (limit.rlim_cur >= kFewest) return 0;
    limit.rlim_cur = std::min(kFewest, limit.rlim_max);
    return setrlimit(RLIMIT_NOFILE, &limit) == 0 ? 0 : errno;
}
