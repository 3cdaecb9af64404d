// Opens, reads and writes files. A handle is the host's descriptor plus 1. The first handle with write access
// to a file holds the host's advisory lock, so that others cannot open the file for writing.
#include "platform/control/files/files.h"

#include "platform/control/clock.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/file_versions.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/volumes.h"

#include <atomic>
#include <fcntl.h>
#include <optional>
#include <sys/file.h>

namespace platform {

namespace {

int DescriptorOf(FileHandle file) { return file - 1; }

int CheckGrowth(FileHandle file, int64_t length) {
    if (int error = CheckRoom(DescriptorOf(file), length)) return error;
    return LoadedRedirector() ? LoadedRedirector()->Growing(DescriptorOf(file), length) : 0;
}

} // namespace

int OpenHeld(const std::function<int()>& open) {
    constexpr uint64_t kPatience = 1000, kPause = 10, kSilence = 10'000; // milliseconds
    static std::atomic<uint64_t> silentUntil = 0;
    int error = open();
    for (const uint64_t start = Milliseconds(); error == EWOULDBLOCK && Milliseconds() >= silentUntil;) {
        if (Milliseconds() >= start + kPatience) silentUntil = Milliseconds() + kSilence;
        Wait(kPause);
        error = open();
    }
    return error;
}

int OpenFile(std::string_view path, Access access, FileHandle* file) {
    *file = 0;
    const std::optional<std::string> host = HostPath(path);
    if (!host) return ENOENT;
    if (int error = CheckMedium(path, access != Access::Read)) return error;
    const int flags = access == Access::Read ? O_RDONLY : access == Access::Write ? O_RDWR : O_RDWR | O_CREAT;
    // Without O_NONBLOCK, opening a pipe would block until another program opens its other end.
    int opened = -1;
    const auto open = [&] { return OpenOnDrive(path, *host, flags | O_NONBLOCK, &opened); };
    if (int error = OpenHeld(open)) return error;
    int error = CheckPlain(opened);
    if (!error && access != Access::Read && flock(opened, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        error = EBUSY;
    if (error)
        CloseFile(opened + 1);
    else
        *file = opened + 1;
    return error;
}

int CloseFile(FileHandle file) {
    if (Redirector* redirector = LoadedRedirector()) redirector->Closing(DescriptorOf(file));
    return Result(close(DescriptorOf(file)) == 0);
}

static int ReadWith(auto read, FileHandle file, void* buffer, size_t count, size_t* done) {
    auto move = [&](size_t at, size_t left) { return read(static_cast<char*>(buffer) + at, left, at); };
    const int error = MoveAll(move, count, done);
    if (Redirector* redirector = LoadedRedirector()) redirector->Moved(DescriptorOf(file), *done, 0);
    return error;
}

int ReadFile(FileHandle file, void* buffer, size_t count, size_t* done) {
    auto next = [=](void* to, size_t left, size_t) { return read(DescriptorOf(file), to, left); };
    return ReadWith(next, file, buffer, count, done);
}

// Sets or clears a flag of an open file. Returns whether it has changed.
static bool SetFlag(FileHandle file, int flag, bool isSet) {
    const int flags = fcntl(DescriptorOf(file), F_GETFL), wanted = isSet ? flags | flag : flags & ~flag;
    return flags != wanted && fcntl(DescriptorOf(file), F_SETFL, wanted) == 0;
}

int ReadFileAt(FileHandle file, int64_t position, void* buffer, size_t count, size_t* done) {
    auto there = [=](void* to, size_t left, size_t at) {
        return pread(DescriptorOf(file), to, left, position + int64_t(at));
    };
    const int error = ReadWith(there, file, buffer, count, done);
    if (error != EINVAL || !SetFlag(file, O_DIRECT, false)) return error;
    // The drive cannot read this part with O_DIRECT, for example because `position` is not a multiple of its
    // block size. From now on, read through the host's cache.
    return ReadWith(there, file, buffer, count, done);
}

void ReadPastCache(FileHandle file) { SetFlag(file, O_DIRECT, true); }

std::string PathOfOpenFile(FileHandle file) {
    return DrivePath("/proc/self/fd/" + std::to_string(DescriptorOf(file)));
}

int WriteFile(FileHandle file, const void* buffer, size_t count, size_t* done) {
    *done = 0;
    if (AnyDriveIsLimited() || LoadedRedirector())
        if (int error = CheckGrowth(file, lseek(DescriptorOf(file), 0, SEEK_CUR) + int64_t(count)))
            return error;
    auto move = [&](size_t at, size_t left) {
        return write(DescriptorOf(file), static_cast<const char*>(buffer) + at, left);
    };
    const int error = MoveAll(move, count, done);
    if (Redirector* redirector = LoadedRedirector()) redirector->Moved(DescriptorOf(file), 0, *done);
    return error;
}

int SeekFile(FileHandle file, int64_t position) {
    return Result(lseek(DescriptorOf(file), position, SEEK_SET) >= 0);
}

int TellFile(FileHandle file, int64_t* position) {
    *position = lseek(DescriptorOf(file), 0, SEEK_CUR);
    return Result(*position >= 0);
}

int SetFileLength(FileHandle file, int64_t length) {
    if (int error = CheckGrowth(file, length)) return error;
    return Result(ftruncate(DescriptorOf(file), length) == 0);
}

int FileLength(FileHandle file, int64_t* length) {
    struct stat status = {};
    const bool success = fstat(DescriptorOf(file), &status) == 0;
    *length = status.st_size;
    return Result(success);
}

static FileVersion VersionIn(const struct stat& status) {
    return {status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

int GetFileVersion(FileHandle file, FileVersion* version) {
    // Without this call, the host may return the old size and date of a file on a network drive for some
    // seconds.
    struct statx present;
    statx(DescriptorOf(file), "", AT_EMPTY_PATH | AT_STATX_FORCE_SYNC, STATX_BASIC_STATS, &present);
    struct stat status = {};
    const bool success = fstat(DescriptorOf(file), &status) == 0;
    *version = VersionIn(status);
    return Result(success);
}

int GetFileVersion(std::string_view path, FileVersion* version) {
    struct stat status = {};
    const std::optional<std::string> host = HostPath(path);
    if (!host) return ENOENT;
    const bool success = stat(host->c_str(), &status) == 0;
    *version = VersionIn(status);
    return Result(success);
}

int FlushFile(FileHandle file) { return Result(fsync(DescriptorOf(file)) == 0); }

} // namespace platform
