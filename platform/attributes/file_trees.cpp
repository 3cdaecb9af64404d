#include "platform/attributes/file_trees.h"

#include "platform/control/files/file_rights.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/write_place.h"
#include "platform/control/processes/machine.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <climits>
#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <linux/magic.h>
#include <memory>
#include <sys/file.h>
#include <sys/random.h>
#include <sys/vfs.h>
#include <unordered_map>

namespace platform {

namespace {

namespace fs = std::filesystem;

constexpr char kDraftPrefix[] = ".copy";
constexpr size_t kStep = 8 << 20; // the number of bytes copied between two checks for cancellation

std::string DraftList() { return RunFolder() + "/drafts"; }

int Advance(FileProgress* progress, uint64_t amount) {
    if (!progress) return 0;
    progress->done += amount;
    return progress->isCanceled ? ECANCELED : 0;
}

int StatusOf(const std::string& path, struct stat* status) {
    return Result(lstat(path.c_str(), status) == 0);
}

// Reads the present status of a file. If the file is on a network drive, the host may have cached an old
// status, and would never read beyond the old size. This function makes the host ask the server. But on
// sshfs, only opening a file does so, so the caller must open the file first.
int PresentStatus(int folder, const std::string& path, int flags, struct stat* status) {
    struct statx ignored;
    statx(folder, path.c_str(), flags | AT_STATX_FORCE_SYNC, STATX_BASIC_STATS, &ignored);
    return Result(fstatat(folder, path.c_str(), status, flags) == 0);
}

// Calls `work` with the path of each entry of a folder, until `work` returns an error.
int ForEachIn(const std::string& folder, const std::function<int(const std::string&)>& work) {
    if (!Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC))) return errno;
    int trouble = 0;
    for (const std::string& name : ListFolder(folder, &trouble))
        if (const int error = work(JoinHostPath(folder, name))) return error;
    return trouble;
}

// Returns a hash of a file's type, size and date. For a folder, `inside` has the names and hashes of its
// contents instead of the size and date.
size_t StateOf(const struct stat& status, const std::string& inside) {
    std::string state = std::to_string(status.st_mode & S_IFMT) + inside;
    if (!S_ISDIR(status.st_mode))
        for (const int64_t value : {status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec})
            state += ' ' + std::to_string(value);
    return std::hash<std::string>()(state);
}

using States = std::unordered_map<std::string, size_t>; // the StateOf values of files, by their paths

void NoteStates(const std::string& path, States* states) {
    struct stat status;
    if (PresentStatus(AT_FDCWD, path, AT_SYMLINK_NOFOLLOW, &status)) return;
    if (!S_ISDIR(status.st_mode))
        states->emplace(path, StateOf(status, ""));
    else
        ForEachIn(path, [&](const std::string& inner) { return NoteStates(inner, states), 0; });
}

// Deletes a file, or a folder with its contents. If `known` is not null, stops with EACCES at the first file
// whose present state is not in `known`.
int RemoveEach(const std::string& path, FileProgress* progress, const States* known) {
    struct stat status;
    const int trouble =
        known ? PresentStatus(AT_FDCWD, path, AT_SYMLINK_NOFOLLOW, &status) : StatusOf(path, &status);
    if (trouble) return trouble;
    if (!S_ISDIR(status.st_mode)) {
        if (known && (!known->contains(path) || known->at(path) != StateOf(status, ""))) return EACCES;
        if (unlink(path.c_str()) != 0) return errno;
    } else {
        const auto remove = [&](const std::string& inner) { return RemoveEach(inner, progress, known); };
        if (const int error = ForEachIn(path, remove)) return error;
        if (rmdir(path.c_str()) != 0) return errno;
    }
    return Advance(progress, 1);
}

// Deletes the file or folder `path`. A folder may have permissions that forbid deleting files in it, so each
// folder is made writable first.
void Discard(const std::string& path) {
    struct stat status;
    if (StatusOf(path, &status)) return;
    if (S_ISDIR(status.st_mode)) {
        chmod(path.c_str(), 0700);
        ForEachIn(path, [](const std::string& inner) { return Discard(inner), 0; });
    }
    S_ISDIR(status.st_mode) ? rmdir(path.c_str()) : unlink(path.c_str());
}

// Deletes the file or folder `path`, and returns whether it is really gone. If the drive was pulled out, the
// host may report success nevertheless, but fsync fails.
bool IsGoneAfterDiscard(const std::string& path) {
    struct stat status;
    if (const int error = StatusOf(path, &status)) return error == ENOENT;
    Discard(path);
    const Descriptor folder(open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return folder && fsync(*folder) == 0 && StatusOf(path, &status) == ENOENT;
}

// Converts an errno that was reported while a copy was written. The result is EINVAL if the drive cannot
// store this file because of its name, size or kind. It is ENOMEDIUM if the drive was pulled out. Many file
// systems report EIO in both cases. So after EIO or ENXIO, this function tests whether the drive still works.
// Other errors are returned unchanged.
int WriteError(int error, const std::string& target) {
    constexpr int kOfFile[] = {EINVAL, EILSEQ, ENAMETOOLONG, EFBIG, ENOSYS, ENOTSUP};
    // These errors mean that the drive cannot store a file of this name. But every drive accepts the
    // temporary names that begin with kDraftPrefix. For such a name, the errors mean that the target folder
    // cannot be changed.
    constexpr int kOfFileInDraft[] = {EPERM, EACCES, ENOENT};
    const bool isDraft = fs::path(target).filename().string().starts_with(kDraftPrefix);
    if (std::ranges::count(kOfFile, error) || (!isDraft && std::ranges::count(kOfFileInDraft, error)))
        return EINVAL;
    if (error != EIO && error != ENXIO) return error;
    const Descriptor folder(open(fs::path(target).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return folder && syncfs(*folder) == 0 ? EINVAL : ENOMEDIUM;
}

// Renames the hidden file or folder `draft` back to `name`, its old name. If another program has taken this
// name, adds a number, so that no other file is replaced.
//
// RenameToFree can report EEXIST although the name is free, if a network drive has cached outdated data. So a
// folder is then renamed with `rename`, which can replace at most an empty folder. A file is not renamed in
// this way, because `rename` could replace another file.
int Restore(const std::string& draft, const std::string& name) {
    const std::string restored = fs::path(draft).replace_filename(name);
    int trouble = RenameToFree(draft, restored);
    struct stat status;
    const bool isFolder = StatusOf(draft, &status) == 0 && S_ISDIR(status.st_mode);
    if (trouble == EEXIST && isFolder && rename(draft.c_str(), restored.c_str()) == 0) return 0;
    const std::string ending = isFolder ? "" : fs::path(name).extension().string();
    const std::string beginning = restored.substr(0, restored.size() - ending.size()) + ' ';
    for (int number = 2; trouble == EEXIST; number++)
        trouble = RenameToFree(draft, beginning + std::to_string(number) + ending);
    return trouble;
}

// Deletes the hidden file or folder `draft`. But if `original` is not empty, renames the draft back to this
// name instead. Returns false if this must be tried again later.
bool SettleDraft(const std::string& draft, const std::string& original) {
    if (original.empty()) return IsGoneAfterDiscard(draft);
    const int error = Restore(draft, original);
    return !error || error == ENOENT;
}

// Locks `entry`, an open file from the list of drafts. `path` is the path of this file. Returns false if this
// fails, or if another process has deleted or replaced the file before it was locked. The file must be open
// for writing, because a network drive requires that for an exclusive lock.
bool LockEntry(int entry, const std::string& path, int operation) {
    struct stat locked, listed;
    return flock(entry, operation) == 0 && fstat(entry, &locked) == 0 && StatusOf(path, &listed) == 0 &&
           locked.st_ino == listed.st_ino;
}

struct ListedDraft {
    fs::path path;
    std::string original; // the name that the draft must get back, or empty
};

ListedDraft ReadEntry(int entry) {
    std::string text(PATH_MAX + NAME_MAX, '\0');
    size_t size = 0;
    MoveAll([&](size_t at, size_t left) { return pread(entry, text.data() + at, left, off_t(at)); },
            text.size(), &size);
    text.resize(size);
    const size_t end = std::min(text.find('\0'), size);
    return {HostPathOfMovable(text.substr(0, end)), end < size ? text.substr(end + 1) : ""};
}

int CopyBytes(int from, int to, const std::string& target, FileProgress* progress) {
    for (ssize_t moved; (moved = copy_file_range(from, nullptr, to, nullptr, kStep, 0)) > 0;)
        if (const int error = Advance(progress, uint64_t(moved))) return error;
    // copy_file_range does not work between all file systems. If it has failed, read and write copy the rest.
    constexpr size_t kSize = 1 << 20;
    const auto buffer = std::make_unique_for_overwrite<char[]>(kSize);
    for (;;) {
        size_t got = 0, put = 0;
        if (const int error =
                MoveAll([&](size_t at, size_t left) { return read(from, &buffer[at], left); }, kSize, &got))
            return error;
        if (got == 0) return 0;
        if (const int error =
                MoveAll([&](size_t at, size_t left) { return write(to, &buffer[at], left); }, got, &put))
            return WriteError(error, target);
        if (put < got) return ENOSPC;
        if (const int error = Advance(progress, got)) return error;
    }
}

// Whether a file is longer than the part that was read. sshfs reports the end of the file too early if, for
// example, the connection breaks. But the end may also be real, because some file systems state a size that
// is only an upper limit. So the file is opened again, which makes sshfs ask the server.
bool IsCutOff(int from, off_t size) {
    const off_t end = lseek(from, 0, SEEK_CUR);
    struct statfs system;
    if (end >= size || (fstatfs(from, &system) == 0 && system.f_type != FUSE_SUPER_MAGIC)) return false;
    const Descriptor again(open(("/proc/self/fd/" + std::to_string(from)).c_str(), O_RDONLY | O_CLOEXEC));
    struct stat status;
    char next;
    return !again || PresentStatus(*again, "", AT_EMPTY_PATH, &status) || status.st_size != size ||
           pread(*again, &next, 1, end) != 0;
}

// Copies the dates, permissions and owner of the original `from` to the copy `to`. Call this after the
// contents were copied, because writing them changes the dates. If the target folder has the set-group-ID
// bit, a new copy gets the group of that folder.
void Finish(int from, int to, struct stat status, const std::string& target, Aim aim) {
    struct stat folder;
    const bool hasGroupOfFolder = aim == Aim::New &&
                                  stat(fs::path(target).parent_path().c_str(), &folder) == 0 &&
                                  folder.st_mode & S_ISGID;
    if (hasGroupOfFolder) status.st_gid = folder.st_gid;
    TakeOverRights(to, "/proc/self/fd/" + std::to_string(from), status);
    if (struct stat copy; hasGroupOfFolder && S_ISDIR(status.st_mode) && fstat(to, &copy) == 0)
        fchmod(to, (copy.st_mode & 0777) | S_ISGID);
    const timespec times[] = {status.st_atim, status.st_mtim};
    futimens(to, times); // not checked, because some drives cannot store dates
}

// Whether an error concerns only a single file, so that the others can still be copied. EEXIST comes from a
// drive that ignores case, if two files have names that differ only in case.
bool IsOfOneFile(int error) {
    constexpr int kErrors[] = {EACCES, EPERM,   ENOENT, ENXIO,  ENOTSUP, ELOOP,
                               EIO,    ETXTBSY, EBUSY,  EINVAL, EEXIST};
    return std::ranges::count(kErrors, error);
}

std::string Entry(const std::string& path, size_t state) {
    return '/' + fs::path(path).filename().string() + ' ' + std::to_string(state);
}

// Copies a file, or a folder with its contents, to `target`. If this fails, an incomplete copy can remain
// there. `state` receives the StateOf value of the source.
int CopyEach(const std::string& source, const std::string& target, Links links, Aim aim,
             FileProgress* progress, size_t* state) {
    struct stat status;
    if (const int error = StatusOf(source, &status)) return error;
    *state = StateOf(status, "");
    if (S_ISLNK(status.st_mode) && links == Links::Copy) {
        std::error_code error;
        fs::copy_symlink(source, target, error);
        const timespec times[] = {status.st_atim, status.st_mtim};
        utimensat(AT_FDCWD, target.c_str(), times, AT_SYMLINK_NOFOLLOW);
        return error ? WriteError(error.value(), target) : 0;
    }
    // Do not open the lock file, in which each running process locks a byte. Closing the file would release
    // this process's lock.
    if (HoldsNumbers(status)) return 0;
    const int flags = O_CLOEXEC | O_NONBLOCK | (links == Links::Copy ? O_NOFOLLOW : 0);
    Descriptor from(-1);
    const auto openSource = [&] {
        from = Descriptor(open(source.c_str(), O_RDONLY | flags));
        return from ? 0 : errno;
    };
    if (const int error = OpenHeld(openSource)) return error == EWOULDBLOCK ? EBUSY : error;
    if (const int error = PresentStatus(*from, "", AT_EMPTY_PATH, &status)) return error;
    *state = StateOf(status, "");
    if (S_ISDIR(status.st_mode)) {
        if (mkdir(target.c_str(), 0700) != 0) return WriteError(errno, target);
        std::string inside;
        const auto copy = [&](const std::string& inner) {
            const std::string copied = JoinHostPath(target, fs::path(inner).filename());
            const size_t known = progress ? progress->troubles.size() : 0;
            size_t innerState = 0;
            const int error = CopyEach(inner, copied, Links::Copy, aim, progress, &innerState);
            inside += Entry(inner, innerState);
            if (!error || !progress || !IsOfOneFile(error)) return error;
            if (known == progress->troubles.size()) progress->troubles.push_back({inner, error});
            if (aim == Aim::Move) return error;
            if (error != EEXIST) Discard(copied); // after EEXIST, `copied` is the copy of another file
            return 0;
        };
        if (const int error = ForEachIn(source, copy)) return error;
        *state = StateOf(status, inside);
        const Descriptor to(open(target.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        if (!to) return errno;
        return Finish(*from, *to, status, target, aim), 0;
    }
    if (!S_ISREG(status.st_mode)) return ENOTSUP; // reading from a pipe or a device may never end
    Descriptor to(open(target.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (!to) return WriteError(errno, target);
    if (const int error = CopyBytes(*from, *to, target, progress)) return error;
    if (IsCutOff(*from, status.st_size)) return EIO;
    Finish(*from, *to, status, target, aim);
    // IsCutOff looks for read errors only up to the size that the original had at the beginning. If the
    // original has grown since then, an error in the new part is reported only when the original is closed.
    if (close(from.Release()) != 0 && errno != EINTR) return errno;
    // Some network drives only notice here that they are full.
    return close(to.Release()) == 0 ? 0 : WriteError(errno, target);
}

// Whether a copy has the date of its original, rounded down to the precision of its drive. FAT, for example,
// stores only even seconds.
bool IsDateOfCopy(const timespec& copy, const timespec& original) {
    constexpr int64_t kSecond = 1'000'000'000, kMillisecond = 1'000'000; // in nanoseconds
    constexpr int64_t kSteps[] = {1, 100, 1000, kMillisecond, 10 * kMillisecond, kSecond, 2 * kSecond};
    const auto inNanoseconds = [](const timespec& date) { return date.tv_sec * kSecond + date.tv_nsec; };
    const int64_t exact = inNanoseconds(original), stored = inNanoseconds(copy);
    return std::ranges::any_of(kSteps, [&](int64_t step) { return stored == exact - exact % step; });
}

} // namespace

uint64_t BytesIn(const std::string& path) {
    struct stat status;
    if (StatusOf(path, &status)) return 0;
    if (!S_ISDIR(status.st_mode)) return S_ISREG(status.st_mode) ? uint64_t(status.st_size) : 0;
    uint64_t bytes = 0;
    ForEachIn(path, [&](const std::string& inner) { return bytes += BytesIn(inner), 0; });
    return bytes;
}

size_t StateOf(const std::string& path) {
    struct stat status;
    if (PresentStatus(AT_FDCWD, path, AT_SYMLINK_NOFOLLOW, &status)) return 0;
    std::string inside;
    if (S_ISDIR(status.st_mode))
        ForEachIn(path, [&](const std::string& inner) { return inside += Entry(inner, StateOf(inner)), 0; });
    return StateOf(status, inside);
}

Draft::Draft(const std::string& target, const std::string& original)
    : folder_(open(fs::path(target).parent_path().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)),
      original_(original) {
    uint64_t number = 0;
    if (getrandom(&number, sizeof number, 0) != sizeof number) number = uint64_t(getpid());
    const std::string name = kDraftPrefix + std::to_string(number);
    path_ = folder_ ? "/proc/self/fd/" + std::to_string(*folder_) + '/' + name
                    : fs::path(target).replace_filename(name).string();
    std::error_code error;
    std::string text = MovablePath(fs::weakly_canonical(path_, error));
    pathSize_ = off_t(text.size());
    if (!original.empty()) text += '\0' + original;
    if (RunFolder().empty()) return;
    entry_ = JoinHostPath(DraftList(), std::to_string(number));
    // Try again if another process has just removed the folder for the list of drafts, because it was empty,
    // or has removed the new entry before it was locked.
    bool isLocked = false;
    for (int tries = 0; tries < 10 && !isLocked; tries++) {
        mkdir(DraftList().c_str(), 0700);
        lock_ = Descriptor(open(entry_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
        isLocked = lock_ && LockEntry(*lock_, entry_, LOCK_EX);
    }
    if (!isLocked) return;
    size_t done = 0;
    const auto add = [&](size_t at, size_t left) { return write(*lock_, text.data() + at, left); };
    isListed_ = !MoveAll(add, text.size(), &done) && done == text.size();
}

int Draft::GiveUpOriginal() {
    if (lock_ && ftruncate(*lock_, pathSize_) != 0) return errno;
    original_.clear();
    return 0;
}

int Draft::GiveBack(const std::string& name) {
    original_ = name;
    const std::string text = '\0' + name;
    // If `name` cannot be written to the draft's entry in the list of drafts, the entry is removed. If the
    // entry remained without a name, DeleteAbandonedDrafts would delete the draft.
    if (lock_ && pwrite(*lock_, text.data(), text.size(), pathSize_) != ssize_t(text.size()))
        unlink(entry_.c_str());
    return Restore(path_, name);
}

// Deletes the draft, which is a hidden file or folder, if it still exists. But if `original_` is not empty,
// the draft is a file or folder that must be kept. It then gets its old name `original_` back instead.
//
// If this fails, for example because the drive was pulled out, the draft stays in the list of drafts.
// DeleteAbandonedDrafts then tries again later.
Draft::~Draft() {
    if (SettleDraft(path_, original_) && lock_) unlink(entry_.c_str());
    rmdir(DraftList().c_str()); // if it is empty
}

// A draft (a hidden file or folder) stays in the list of drafts while its drive is not connected. The mount
// point of such a drive is often an empty folder, so an empty parent folder counts as a missing drive.
void DeleteAbandonedDrafts() {
    if (RunFolder().empty()) return;
    for (const std::string& number : ListFolder(DraftList())) {
        const std::string entry = JoinHostPath(DraftList(), number);
        const Descriptor lock(open(entry.c_str(), O_RDWR | O_CLOEXEC));
        if (!lock || !LockEntry(*lock, entry, LOCK_EX | LOCK_NB)) continue;
        const auto [draft, original] = ReadEntry(*lock);
        const bool isDraft = draft.filename() == kDraftPrefix + number;
        struct stat status;
        std::error_code error;
        const bool isAway =
            isDraft && StatusOf(draft, &status) && (fs::is_empty(draft.parent_path(), error) || error);
        if (!isAway && (!isDraft || SettleDraft(draft, original))) unlink(entry.c_str());
    }
    rmdir(DraftList().c_str()); // if it is empty
}

void GiveNameBack(const std::string& path) {
    const std::optional<Place> place = FindPlace(path);
    std::error_code error;
    const fs::path folder = fs::canonical(place ? place->folder : "", error);
    if (error || RunFolder().empty()) return;
    for (const std::string& number : ListFolder(DraftList())) {
        // As in LockEntry, the lock requires write access.
        const Descriptor lock(open(JoinHostPath(DraftList(), number).c_str(), O_RDWR | O_CLOEXEC));
        const auto isMeant = [&] {
            const auto [draft, original] = ReadEntry(*lock);
            return draft == folder / (kDraftPrefix + number) && !original.empty() &&
                   DriveName(original) == place->name;
        };
        // Read the entry again after waiting for its lock. Another process may have given the folder its old
        // name back meanwhile.
        if (lock && isMeant() && flock(*lock, LOCK_EX) == 0 && isMeant())
            Restore(folder / (kDraftPrefix + number), ReadEntry(*lock).original);
    }
}

int CopyTree(const std::string& source, const std::string& target, Links links, Aim aim,
             FileProgress* progress, size_t* state) {
    WritePlace place;
    if (const int error = FindWritePlace(target, &place)) return error;
    DeleteAbandonedDrafts();
    const Draft draft(target);
    size_t ignored;
    if (const int error = CopyEach(source, draft.Path(), links, aim, progress, state ? state : &ignored))
        return error;
    const Descriptor folder(open(fs::path(target).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    const bool isSafe = aim != Aim::New && folder;
    const auto syncError = [] { return errno == EIO ? ENOMEDIUM : errno; };
    if (isSafe && syncfs(*folder) != 0) return syncError();
    if (progress && progress->HasLostTarget()) return ENODEV;
    if (const int error = aim == Aim::Replace ? Result(rename(draft.Path().c_str(), target.c_str()) == 0)
                                              : RenameToFree(draft.Path(), target))
        return error;
    // The new name must be on the drive, too. If the drive were pulled out while the copy still had its
    // hidden name there, DeleteAbandonedDrafts could delete the copy later. Only the folder is synced,
    // because another syncfs would wait for all that other programs are writing to the drive. Some network
    // drives cannot sync folders, and return EINVAL.
    return isSafe && fsync(*folder) != 0 && errno != EINVAL ? syncError() : 0;
}

void KeepLinkTarget(const std::string& path, const std::string& oldPath) {
    std::error_code error;
    const fs::path link = fs::read_symlink(path, error), folder = fs::path(path).parent_path(),
                   oldFolder = fs::path(oldPath).parent_path();
    if (error || link.is_absolute() || folder == oldFolder) return;
    const fs::path file = fs::canonical(oldFolder / link, error);
    if (error) return; // the link was broken before
    const fs::path fromHere = fs::relative(file, folder, error);
    if (error) return;
    const Draft draft(path);
    fs::create_symlink(fromHere, draft.Path(), error);
    if (!error) fs::rename(draft.Path(), path, error);
}

int ChangeCase(const std::string& path, const std::string& newPath) {
    const fs::path old = path, target = newPath;
    const auto inCapitals = [](const fs::path& file) { return Upper(FromUtf8(file.filename().string())); };
    if (old.parent_path() != target.parent_path() || inCapitals(old) != inCapitals(target) ||
        std::ranges::count(ListFolder(target.parent_path()), target.filename().string()))
        return EEXIST;
    const Draft draft(path, old.filename()); // gives the file its old name back if the new one is refused
    if (!draft.IsListed()) return ENOSPC;
    if (rename(path.c_str(), draft.Path().c_str()) != 0) return errno;
    return RenameToFree(draft.Path(), newPath);
}

bool HasAllOf(const std::string& copy, const std::string& original, bool withDates) {
    struct stat a, b;
    if (StatusOf(copy, &a) || StatusOf(original, &b) || (a.st_mode & S_IFMT) != (b.st_mode & S_IFMT))
        return false;
    if (!S_ISDIR(b.st_mode) && withDates) return a.st_size == b.st_size && IsDateOfCopy(a.st_mtim, b.st_mtim);
    if (!S_ISDIR(b.st_mode)) return !S_ISREG(b.st_mode) || a.st_size == b.st_size;
    return !ForEachIn(original, [&](const std::string& inner) {
        return HasAllOf(JoinHostPath(copy, fs::path(inner).filename()), inner, withDates) ? 0 : ENOENT;
    });
}

bool HasFixedName(const std::string& folder) {
    const Draft draft(folder, fs::path(folder).filename()); // gives the folder its name back after the test
    return rename(folder.c_str(), draft.Path().c_str()) != 0 && errno == EXDEV;
}

int RemoveTree(const std::string& path, FileProgress* progress,
               const std::function<bool(const std::string&)>& mayRemove) {
    struct stat status;
    if (const int error = StatusOf(path, &status)) return error;
    if (!S_ISDIR(status.st_mode)) {
        // Opening the file makes a network drive report its current size and date, which `mayRemove`
        // compares.
        if (mayRemove) Descriptor(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
        return !mayRemove || mayRemove(path) ? Result(unlink(path.c_str()) == 0) : EACCES;
    }
    if (const int error = CheckRemovable(path)) return error;
    const std::string name = fs::path(path).filename();
    Draft draft(path, mayRemove ? name : "");
    // The folders in the image of a live system or container cannot be renamed.
    const bool keepsName = rename(path.c_str(), draft.Path().c_str()) != 0;
    if (keepsName && errno != EXDEV) return errno;
    const std::string& present = keepsName ? path : draft.Path();
    // Other programs can still save files in the folder: those whose current folder is inside it, and all
    // others if it could not be renamed. Files that change from now on are not deleted.
    States known;
    if (mayRemove) NoteStates(present, &known);
    int error = mayRemove && !mayRemove(present) ? EACCES : draft.GiveUpOriginal();
    if (!error) error = RemoveEach(present, progress, mayRemove ? &known : nullptr);
    if (!error) return 0;
    if (progress) progress->isHalfDone = progress->done > 0;
    const int trouble = keepsName ? 0 : draft.GiveBack(name);
    return trouble ? trouble : error;
}

int CheckRemovable(const std::string& path) {
    struct stat status;
    if (const int error = StatusOf(path, &status)) return error;
    if (!S_ISDIR(status.st_mode)) return 0;
    const uid_t user = geteuid();
    const bool isShared = status.st_mode & S_ISVTX && user != 0 && status.st_uid != user;
    bool isEmpty = true;
    const int error = ForEachIn(path, [&](const std::string& inner) {
        isEmpty = false;
        struct stat file;
        if (isShared && !StatusOf(inner, &file) && file.st_uid != user) return EACCES;
        return CheckRemovable(inner);
    });
    struct statx details;
    const bool isMounted = statx(AT_FDCWD, path.c_str(), AT_SYMLINK_NOFOLLOW, STATX_TYPE, &details) == 0 &&
                           details.stx_attributes & STATX_ATTR_MOUNT_ROOT;
    if (isMounted) return EBUSY;
    if (error || isEmpty) return error;
    return Result(faccessat(AT_FDCWD, path.c_str(), W_OK | X_OK, AT_EACCESS) == 0);
}

} // namespace platform
