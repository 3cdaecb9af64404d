#include "platform/profile/profile_file.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/files/write_place.h"
#include "platform/profile/change_count.h"
#include "platform/profile/profile.h"

#include <fcntl.h>
#include <sys/file.h>

namespace platform {

namespace {

constexpr int kLockTries = 10'000; // the pause between them is a millisecond
constexpr int kReadTries = 100;
// The number of milliseconds for which a check of the profile's file remains valid. Changes by programs of
// this system are noticed earlier, because these programs count them in shared memory (change_count.h).
constexpr uint32_t kTimeToTrust = 5;
constexpr size_t kLeastLog = 1 << 20; // a log may always grow to this size, even if the profile is smaller
constexpr size_t kLargestProfile = 1'000'000'000;

std::atomic<uint64_t> lastForeignChange = 0; // the number of the last change by others, to any profile

bool SameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

bool SameVersion(const struct stat& a, const struct stat& b) {
    return SameFile(a, b) && a.st_size == b.st_size && a.st_mtim.tv_sec == b.st_mtim.tv_sec &&
           a.st_mtim.tv_nsec == b.st_mtim.tv_nsec;
}

// Opens and locks the file at the path `host`, and creates it if necessary. If another process replaces the
// file meanwhile, the new file is locked instead.
Descriptor LockForWriting(const std::string& host) {
    for (int tries = 0; tries < kLockTries; tries++) {
        Descriptor file(-1);
        if (OpenToWrite(host, O_RDWR | O_CREAT | O_NONBLOCK, 0600, &file) || CheckPlain(*file) != 0) break;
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

std::string BesideFile(std::string path, const char* extension) {
    return path.insert(path.find_last_of("/\\") + 1, ".") + extension;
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
    if (const uint32_t error = Load()) return error; // restores a missing file if there is a copy
    const Descriptor turn = Lock();
    if (!turn) return PRFERR_CANNOT_WRITE;
    if (contents_.Damaged()) return PRFERR_DAMAGED;
    contents_.TakeChanges();
    if (!change(contents_)) return 0;
    const std::string changes = contents_.TakeChanges();
    const size_t most = std::max(kLeastLog, size_t(status_.st_size));
    if (sync == PRF_SYNC_NOW || log_.Size() + changes.size() > most ||
        !log_.Append(changes, status_.st_mode & 0777))
        return Save();
    if (count_) seen_ = ++*count_;
    return 0;
}

uint32_t ProfileFile::Sync() {
    std::lock_guard lock(mutex_);
    if (const uint32_t error = Load(); error || !source_ || contents_.Damaged()) return error;
    const auto isCopied = [&] {
        return !HasCopy() || ReadGoodCopy(path_, kLargestProfile) == ReadWholeFile(path_, kLargestProfile);
    };
    if (log_.Size() == 0 && isCopied()) return 0;
    const Descriptor turn = Lock();
    if (!turn) return PRFERR_CANNOT_WRITE;
    if (log_.Size() > 0) return Save();
    // The log is empty. But the backup copy of the file may be out of date, for example because another
    // program has written the file directly.
    if (!isCopied()) WriteGoodCopy(path_, ReadWholeFile(path_, kLargestProfile));
    return 0;
}

uint64_t ProfileFile::ForeignChanges() {
    std::lock_guard lock(mutex_);
    Load();
    return foreignChanges_;
}

Descriptor ProfileFile::Lock() {
    const std::string host = HostPath(path_).value_or("");
    for (int tries = 0; tries < kReadTries; tries++) {
        Descriptor turn = LockForWriting(host);
        asked_ = 0;
        struct stat locked;
        if (!turn || Load() != 0) break;
        // Load may have restored the file from its backup copy, so the locked file may no longer be the one
        // in use.
        if (fstat(*turn, &locked) == 0 && SameFile(locked, status_)) return turn;
    }
    return Descriptor(-1);
}

bool ProfileFile::HasCopy() const {
    const std::string folder = HostPath(BootDrive() + std::string(":\\OS2")).value_or("");
    return !folder.empty() && host_.starts_with(folder + '/');
}

bool ProfileFile::IsUnchanged() const {
    struct stat now;
    return source_ && stat(host_.c_str(), &now) == 0 && SameVersion(now, status_);
}

// Reads the file and its log again if they have changed. This must be fast, because it is called for every
// value that is read.
uint32_t ProfileFile::Load() {
    if (source_ && count_ && *count_ == seen_ && Milliseconds() - asked_ < kTimeToTrust) return 0;
    asked_ = Milliseconds();
    // Another process may move the logged changes to the file meanwhile. Then the file and the log are read
    // again.
    for (int tries = 0; tries < kReadTries; tries++) {
        if (count_) seen_ = *count_;
        if (!IsUnchanged())
            if (const uint32_t error = ReadFile(); error || !source_) return error;
        log_.Read([this](std::string_view changes) {
            foreignChanges_ = ++lastForeignChange;
            return contents_.Redo(changes);
        });
        if (IsUnchanged()) return 0;
    }
    return PRFERR_CANNOT_READ;
}

// Reads the file. A damaged or missing file is restored from its backup copy first. If there is neither a
// file nor a backup copy, the contents are empty afterwards, and `source_` holds no file.
uint32_t ProfileFile::ReadFile() {
    contents_ = {};
    foreignChanges_ = ++lastForeignChange;
    source_ = Descriptor(-1);
    const std::optional<std::string> host = HostPath(path_);
    if (!host) return PRFERR_CANNOT_READ;
    host_ = *host;
    count_ = ChangeCount(host_);
    if (count_) seen_ = *count_;
    for (bool recovered = false;; recovered = true) {
        Descriptor file(open(host_.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
        const int error = file ? 0 : errno;
        const std::optional<std::string> bytes =
            file && fstat(*file, &status_) == 0 ? ReadAll(*file) : std::nullopt;
        bool isProfile = bytes && contents_.Decode(*bytes);
        // A file that was not written by IniFile has no check value. Only a comparison with the backup copy
        // can then show whether a part of the file is missing.
        const bool isSound = isProfile && !contents_.Damaged() && contents_.Check();
        if (!isSound && !recovered && HasCopy() && Recover()) continue;
        // On a write-protected drive, the damaged file could not be replaced, so the contents are read from
        // the backup copy.
        if (recovered && (!isProfile || contents_.Damaged()))
            if (const auto copy = ReadGoodCopy(path_, kLargestProfile)) isProfile = contents_.Decode(*copy);
        if (error == ENOENT) return 0;
        // An empty file is not an error, because another process may have just created it.
        if (!isProfile && (!bytes || !bytes->empty())) return PRFERR_CANNOT_READ;
        source_ = std::move(file);
        log_.Begin(BesideFile(host_, ".log"), contents_.Check());
        return 0;
    }
}

// Restores a damaged or missing file from its backup copy. If there is no backup copy, keeps only the intact
// part of the file. Returns whether the file can be read now.
bool ProfileFile::Recover() {
    const auto isWhole = [&](std::string_view bytes) {
        IniFile contents;
        return bytes.empty() ? !ReadGoodCopy(path_, kLargestProfile)
                             : contents.Decode(bytes) && !contents.Damaged();
    };
    // Earlier versions of this program gave the backup copy another name.
    std::string bytes = ReadWholeFile(BesideFile(path_, ".synced"), kLargestProfile);
    if (!bytes.empty() && isWhole(bytes) && !ReadGoodCopy(path_, kLargestProfile))
        WriteGoodCopy(path_, bytes);
    if (ReadStoredFile(path_, kLargestProfile, isWhole, &bytes) != 0) return false;
    if (isWhole(bytes)) return true;
    IniFile intact;
    intact.Decode(bytes);
    return ReplaceWholeFile(path_, intact.Encode()) == 0;
}

// Replaces the file by a new one with the current contents. The caller has locked the old file, so no other
// process is writing a new one. That is why the new file can have a fixed temporary name, and a file that a
// killed process has left there is deleted.
uint32_t ProfileFile::Save() {
    // If anything fails below, the contents are read again next time.
    source_ = Descriptor(-1);
    const std::string path = path_ + "$";
    const std::optional<std::string> host = HostPath(path);
    if (!host) return PRFERR_CANNOT_WRITE;
    unlink(host->c_str());
    Descriptor file(open(host->c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    // Lock the new file, too, because the caller has locked only the old one. Otherwise, as soon as the new
    // file has replaced the old one, another process could lock it and add a change to the log, which is
    // deleted below.
    if (!file || flock(*file, LOCK_EX | LOCK_NB) != 0) return PRFERR_CANNOT_WRITE;

    const std::string bytes = contents_.Encode();
    size_t done = 0;
    auto move = [&](size_t at, size_t left) { return write(*file, bytes.data() + at, left); };
    if (CheckRoom(*file, int64_t(bytes.size())) != 0 || MoveAll(move, bytes.size(), &done) != 0 ||
        ReplaceFile(path, path_) != 0 || fstat(*file, &status_) != 0) {
        unlink(host->c_str());
        return PRFERR_CANNOT_WRITE;
    }
    log_.Remove();
    log_.Begin(BesideFile(host_, ".log"), contents_.Check());
    if (HasCopy()) WriteGoodCopy(path_, bytes);
    if (count_) seen_ = ++*count_;
    flock(*file, LOCK_UN);
    source_ = std::move(file);
    return 0;
}

} // namespace platform
