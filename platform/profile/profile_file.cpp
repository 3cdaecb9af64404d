#include "platform/profile/profile_file.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/volumes.h"
#include "platform/profile/change_count.h"
#include "platform/profile/profile.h"

#include <ctime>
#include <fcntl.h>
#include <sys/file.h>

namespace platform {

namespace {

constexpr int kLockTries = 10'000; // a millisecond apart

bool SameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

bool SameVersion(const struct stat& a, const struct stat& b) {
    return SameFile(a, b) && a.st_size == b.st_size && a.st_mtim.tv_sec == b.st_mtim.tv_sec &&
           a.st_mtim.tv_nsec == b.st_mtim.tv_nsec;
}

// Locks the file that has the name now, made when there is none.
Descriptor LockForWriting(const std::string& host) {
    for (int tries = 0; tries < kLockTries; tries++) {
        Descriptor file(open(host.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0666));
        if (!file || CheckPlain(*file) != 0) break;
        if (flock(*file, LOCK_EX | LOCK_NB) == 0) {
            struct stat locked, named;
            if (fstat(*file, &locked) == 0 && stat(host.c_str(), &named) == 0 && SameFile(locked, named))
                return file;
        } else if (errno == EWOULDBLOCK) {
            Wait(1);
        } else {
            break;
        }
    }
    return Descriptor(-1);
}

std::string FolderPart(const std::string& host) { return host.substr(0, host.rfind('/') + 1); }
std::string SparePath(const std::string& host) {
    return FolderPart(host) + '.' + host.substr(FolderPart(host).size()) + ".synced";
}

bool KeepSpare(const std::string& host) {
    return linkat(AT_FDCWD, host.c_str(), AT_FDCWD, SparePath(host).c_str(), AT_SYMLINK_FOLLOW) == 0 ||
           errno == EEXIST;
}

bool IsFromBeforeBoot(const struct stat& file) {
    timespec running;
    return clock_gettime(CLOCK_BOOTTIME, &running) == 0 && file.st_mtime < time(nullptr) - running.tv_sec;
}

std::optional<std::string> ReadAll(int file) {
    struct stat status;
    if (CheckPlain(file) != 0 || fstat(file, &status) != 0) return std::nullopt;
    std::string bytes(size_t(status.st_size), '\0');
    size_t done = 0;
    auto move = [&](size_t at, size_t left) { return read(file, bytes.data() + at, left); };
    if (MoveAll(move, bytes.size(), &done) != 0) return std::nullopt;
    bytes.resize(done);
    return bytes;
}

} // namespace

uint32_t ProfileFile::Open() {
    const std::optional<std::string> host = HostPath(path_);
    if (!host) return PRFERR_CANNOT_READ;
    struct stat status;
    if (stat(host->c_str(), &status) == 0 && status.st_size > 0)
        return Read([](const IniFile&) { return 0; });
    return Write([](const IniFile& contents) { return contents.Applications().empty(); });
}

uint32_t ProfileFile::Read(const std::function<uint32_t(const IniFile&)>& use) {
    std::lock_guard lock(mutex_);
    const uint32_t error = Load();
    return error ? error : use(contents_);
}

uint32_t ProfileFile::Write(const std::function<bool(IniFile&)>& change, PrfSync sync) {
    std::lock_guard lock(mutex_);
    const std::optional<std::string> host = HostPath(path_);
    const Descriptor turn = host ? LockForWriting(*host) : Descriptor(-1);
    if (!turn) return PRFERR_CANNOT_WRITE;
    asked_ = 0;
    if (uint32_t error = Load()) return error;
    if (contents_.Damaged()) return PRFERR_DAMAGED;
    return change(contents_) ? Save(sync) : 0;
}

uint32_t ProfileFile::Sync() {
    const std::string host = HostPath(path_).value_or(""), spare = SparePath(host);
    if (access(spare.c_str(), F_OK) != 0) return 0;
    const Descriptor turn = LockForWriting(host),
                     folder(open(FolderPart(host).c_str(), O_RDONLY | O_CLOEXEC));
    if (!turn || fsync(*turn) != 0 || fsync(*folder) != 0) return PRFERR_CANNOT_WRITE;
    unlink(spare.c_str());
    return 0;
}

// Whether the contents are still those on the disk. This is checked for every value that is
// read. Changes by programs of this system are counted; changes by others are detected by
// querying the host, at most every few milliseconds.
bool ProfileFile::Current() {
    if (!version_) return false;
    const bool counted = count_ && *count_ == seen_;
    if (counted && Milliseconds() - asked_ < 5) return true;
    asked_ = Milliseconds();
    struct stat now;
    return (counted || !count_) && stat(host_.c_str(), &now) == 0 && SameVersion(now, status_);
}

uint32_t ProfileFile::Load() {
    if (Current()) return 0;

    contents_ = {};
    version_ = Descriptor(-1);
    const std::optional<std::string> host = HostPath(path_);
    if (!host) return PRFERR_CANNOT_READ;
    host_ = *host;
    count_ = ChangeCount(host_);
    if (count_) seen_ = *count_;
    Descriptor file(open(host_.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    if (!file) return errno == ENOENT ? PRFERR_NONE : PRFERR_CANNOT_READ;
    const std::optional<std::string> bytes = fstat(*file, &status_) == 0 ? ReadAll(*file) : std::nullopt;
    if (!bytes) return PRFERR_CANNOT_READ;
    bool isProfile = contents_.Decode(*bytes);
    if ((!isProfile || contents_.Damaged()) && IsFromBeforeBoot(status_))
        if (const auto spare =
                ReadAll(*Descriptor(open(SparePath(host_).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK))))
            isProfile = contents_.Decode(*spare) || spare->empty();
    // A file that was just made has no header yet.
    if (!isProfile && !bytes->empty()) return PRFERR_CANNOT_READ;
    version_ = std::move(file);
    return 0;
}

// Called with the lock held, so the new file can have a fixed name: a leftover from a process
// that died is overwritten.
uint32_t ProfileFile::Save(PrfSync sync) {
    version_ = Descriptor(-1); // unless all goes well, the contents are read again next time
    const std::string path = path_ + "$";
    const std::optional<std::string> host = HostPath(path);
    if (!host) return PRFERR_CANNOT_WRITE;
    unlink(host->c_str());
    Descriptor file(open(host->c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (!file) return PRFERR_CANNOT_WRITE;

    const std::string bytes = contents_.Encode();
    size_t done = 0;
    auto move = [&](size_t at, size_t left) { return write(*file, bytes.data() + at, left); };
    const bool syncs = sync == PRF_SYNC_NOW || !KeepSpare(host_);
    if (CheckRoom(*file, int64_t(bytes.size())) != 0 || MoveAll(move, bytes.size(), &done) != 0 ||
        (syncs ? ReplaceFile : ReplaceFileUnsynced)(path, path_) != 0 || fstat(*file, &status_) != 0) {
        unlink(host->c_str());
        return PRFERR_CANNOT_WRITE;
    }
    if (syncs) unlink(SparePath(host_).c_str());
    if (count_) seen_ = ++*count_;
    version_ = std::move(file);
    return 0;
}

} // namespace platform
