// Notices when another program changes or replaces an open file. Its date alone says little, so the contents
// that were read are compared with the present ones.
//
// For each open file that is not large, the first call of RTFileHasChanged inside RTNoWaiting begins a copy,
// and later reads use it. So this program continues to read the same contents, whatever happens to the file
// or to its drive. If the file is on the drive of another machine, a newer version may be copied, too, and
// can then be opened without waiting for the drive.
#include "support/files/host_files.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/remote_drives.h"
#include "support/files/default_file_system.h"
#include "support/files/open_file.h"
#include "support/files/read_mode.h"
#include "support/files/remote_file.h"

#include <sys/resource.h>

#include <functional>
#include <mutex>
#include <thread>
#include <utility>

using namespace support;

namespace {

using Clock = std::chrono::steady_clock;

constexpr int64_t kQuick = 16 << 20;           // bytes of the largest file that is copied
constexpr uint64_t kRoomForOthers = 256 << 20; // bytes that copies leave free for other programs
// The time limit for copying a local file, or a newer version that has another length than the open file.
// Other copies have no limit.
constexpr std::chrono::seconds kLongestCopy(5);

uint64_t DateOf(const platform::FileVersion& version) {
    return uint64_t(version.seconds) * 1'000'000'000 + uint64_t(version.nanoseconds);
}

// Creates a temporary file without a name, and returns its handle. Returns 0 after an error, or if a file of
// `length` bytes would leave too little room for other programs, or is longer than this process may write.
platform::FileHandle CreateUnnamed(uint64_t length) {
    std::string path;
    platform::FileHandle file = 0;
    uint64_t room = 0;
    rlimit most;
    // On many hosts, /tmp is in memory, and only /var/tmp is on the disk.
    if (platform::MakeTemporaryFile(platform::DrivePath("/var/tmp"), "Velx", &path) &&
        platform::MakeTemporaryFile("", "Velx", &path))
        return 0;
    if (!platform::FreeSpace(path, &room) && room >= length + kRoomForOthers &&
        getrlimit(RLIMIT_FSIZE, &most) == 0 && length <= most.rlim_cur)
        platform::OpenFile(path, platform::Access::Write, &file);
    platform::RemoveFile(path); // a crash then leaves no file
    return file;
}

// Copies `length` bytes of `file` to the empty file `copy`, and returns `copy`. Returns 0 if `copy` is 0.
// Closes `copy` and returns 0 after an error, or if the copying would take longer than `longest`. A file that
// ends too early is an error, because some drives report a broken connection as the end of the file.
// Unless `isAwaited` is true, pauses while other files are read for the user.
platform::FileHandle CopyTo(platform::FileHandle copy, platform::FileHandle file, int64_t length,
                            bool isAwaited, Clock::duration longest) {
    constexpr size_t kPiece = 1 << 18;
    std::string piece(kPiece, '\0');
    int error = copy ? 0 : EIO;
    const Clock::time_point start = Clock::now();
    for (int64_t position = 0; !error && position < length;) {
        size_t done = 0;
        if (!isAwaited) LetRemoteFilesRead();
        error = platform::ReadFileAt(file, position, piece.data(), kPiece, &done);
        if (!error) error = done ? platform::WriteFile(copy, piece.data(), done, &done) : EIO;
        position += int64_t(done);
        if (!error && position < length && (Clock::now() - start) / position > longest / length)
            error = ETIMEDOUT;
    }
    if (error && copy) platform::CloseFile(std::exchange(copy, 0));
    return copy;
}

// Whether the file at a path still has the version `version`. The file is opened for this check, because
// the drive of another machine may otherwise return cached information.
bool IsStill(const std::string& path, const platform::FileVersion& version) {
    platform::FileHandle file = 0;
    platform::FileVersion now;
    if (platform::OpenFile(path, platform::Access::Read, &file)) return false;
    const AtExit close([&] { platform::CloseFile(file); });
    return !platform::GetFileVersion(file, &now) && now == version;
}

// Compares `parts`, which is what was read of an open file, with the file that is at `path` now. If `copies`
// is true and that file is not too large, it is copied to this machine first.
Comparison::State Compare(const std::string& path, const ReadParts& parts, int64_t length, bool copies,
                          bool isAwaited, Comparison* comparison) {
    platform::FileHandle& file = comparison->file;
    const platform::FileVersion& version = comparison->version;
    if (platform::OpenFile(path, platform::Access::Read, &file) ||
        platform::GetFileVersion(file, &comparison->version))
        return Comparison::kFailed;
    if (!platform::RemoteDriveOf(path).empty()) platform::ReadPastCache(file);
    const bool isLater = version.length != length;
    const Clock::duration longest = isLater ? kLongestCopy : Clock::duration::max();
    const platform::FileHandle target =
        copies && version.length <= kQuick ? CreateUnnamed(uint64_t(version.length)) : 0;
    if (const platform::FileHandle copy = CopyTo(target, file, version.length, isAwaited, longest)) {
        platform::CloseFile(std::exchange(file, copy));
        comparison->isCopy = true;
        if (!IsStill(path, version)) return Comparison::kFailed;
    }
    return !isLater && parts.AreIn(file) ? Comparison::kSame : Comparison::kOther;
}

bool MayBeCopied(RTFile* file) {
    return !file->readsCopy && RTFileGetFlags(file) & kFileIsRemote && file->readParts.AreComplete() &&
           file->version->length <= kQuick;
}

// Begins to compare an open file with the file that is at its path now, which has the version `present`. If
// `copies` is true, the file at the path may be copied to this machine for the comparison (see Compare). If
// the user waits for the result, this function returns when the comparison is complete or the wait is
// canceled.
std::shared_ptr<Comparison> BeginComparison(RTFile* file, const platform::FileVersion& present, bool copies) {
    const std::shared_ptr comparison = file->comparison = std::make_shared<Comparison>();
    comparison->with = present;
    const std::string path = reinterpret_cast<const char*>(file->path);
    const bool isOnlyCopied = present == file->version, isAwaited = !RTWaitLimit::IsReached();
    const auto compare = [=, parts = file->readParts, length = file->version->length] {
        Comparison::State state = Compare(path, parts, length, copies, isAwaited, comparison.get());
        if (isOnlyCopied && !comparison->isCopy) state = Comparison::kFailed;
        if (state != Comparison::kSame && !comparison->isCopy && comparison->file)
            platform::CloseFile(std::exchange(comparison->file, 0));
        comparison->state = state;
    };
    if (isAwaited)
        AwaitDrive(path, compare);
    else // waits only a moment, and the work continues in the background
        platform::AwaitDrive(path, compare, [] { return true; });
    return comparison;
}

// Compares the open file `file` with the file that is now at its path, which may be a new one. Returns true
// if their contents are different. Returns false if they are equal, or are still being compared. If a
// comparison shows that they are equal, later reads of `file` use the file at the path, or its copy.
//
// `present` is the version of the file at the path. If `copies` is true, that file may be copied to this
// machine for the comparison (see Compare).
bool HasOtherContents(RTFile* file, const std::optional<platform::FileVersion>& present, bool copies) {
    if (!present || (present == file->version && !(copies && MayBeCopied(file)))) return false;
    std::shared_ptr comparison = file->comparison;
    // A regular check may have begun a comparison already. This comparison pauses while other data is read
    // for the user, so it can take long. If the user waits for the result now, begin a new one, which does
    // not pause.
    if (!comparison || comparison->with != *present ||
        (comparison->state == Comparison::kBegun && !RTWaitLimit::IsReached()))
        comparison = BeginComparison(file, *present, copies);
    const Comparison::State state = comparison->state;
    if (state == Comparison::kOther) return true;
    // While BeginComparison waited for a drive, another thread may have used the result or begun another
    // comparison.
    if (state == Comparison::kBegun || file->comparison != comparison) return false;
    file->comparison.reset();
    if (state == Comparison::kFailed) {
        if (!comparison->isCopy && !file->readsCopy) file->readsCopy = false;
        // A failed comparison counts as a change. But on the drive of another machine, it does not, because
        // the drive may just not have answered.
        return !(RTFileGetFlags(file) & kFileIsRemote);
    }
    file->version = comparison->version;
    file->readsCopy = comparison->isCopy;
    file->copy.reset(); // discards the background copy of the version that was read before
    RTContinueDefaultFile(&file->handle, std::exchange(comparison->file, 0));
    file->fileSys->setPos(file->handle, file->position);
    return false;
}

// Called when a file that RTWatchOpenFiles watches may have changed, or a copy is complete.
std::atomic<void (*)()> changeProc;

// Begins to copy an open file of this machine in the background, unless it is large or this was done before.
// When the copy is complete, UseCopy switches to it.
//
// A file that was opened through a share is not copied, because it must remain in the list of the files that
// are open on the share.
void BeginCopy(RTFile* file) {
    platform::FileHandle original = 0;
    if (file->copy || file->version->length > kQuick ||
        platform::AsRemotePath(reinterpret_cast<const char*>(file->path)) ||
        // The thread gets a handle of its own, because `file` may be closed meanwhile.
        platform::OpenFile(platform::PathOfOpenFile(platform::FileHandle(file->handle)),
                           platform::Access::Read, &original))
        return;
    file->copy = std::make_shared<Copy>();
    // The temporary file is created here, and not on the thread. Otherwise, the program could end after the
    // thread has created the file, but before it has removed its name, and the file would be left behind.
    const platform::FileHandle target = CreateUnnamed(uint64_t(file->version->length));
    std::thread([=, copy = file->copy, version = *file->version] {
        static std::mutex oneByOne; // a drive reads several files at once more slowly
        const std::lock_guard lock(oneByOne);
        copy->file = CopyTo(target, original, version.length, true, kLongestCopy);
        platform::FileVersion now;
        if (copy->file && (platform::GetFileVersion(original, &now) || now != version))
            platform::CloseFile(std::exchange(copy->file, 0)); // it may be a mixture of two versions
        platform::CloseFile(original);
        copy->isFinished = true;
        if (const auto changed = changeProc.load()) changed();
    }).detach();
}

} // namespace

void support::UseCopy(RTFile* file) {
    if (!file->copy || !file->copy->isFinished || !file->copy->file) return;
    RTContinueDefaultFile(&file->handle, std::exchange(file->copy->file, 0));
    file->fileSys->setPos(file->handle, file->position);
    file->readsCopy = true;
}

RTBool RTFileHasChanged(RTFile* file) {
    if (!file->version) return false;
    UseCopy(file);
    const bool isRemote = RTFileGetFlags(file) & kFileIsRemote, copies = RTWaitLimit::IsReached();
    if (HasOtherContents(file, RTDefaultFileVersion(file->path), copies && isRemote)) return true;
    if (copies && !isRemote) BeginCopy(file);
    return false;
}

RTPathName RTFileAcquirePresentPathName(RTFile* file) {
    if (RTFileGetFlags(file) & kFileIsRemote) {
        const bool hasChanged = RTFileHasChanged(file);
        const Comparison* comparison = file->comparison.get();
        // This can be the comparison of another thread, which has begun it while this one waited.
        if (hasChanged && comparison && comparison->state == Comparison::kOther && comparison->isCopy)
            return RTPathFromPlatformPath(platform::PathOfOpenFile(comparison->file).c_str());
        if (comparison && comparison->state == Comparison::kBegun) return nullptr;
    }
    return RTFileAcquirePathName(file);
}

int64_t RTFileGetPresentDate(RTFile* file) {
    const std::optional version = file->version ? RTDefaultFileVersion(file->path) : std::nullopt;
    return version ? int64_t(DateOf(*version)) : 0;
}

void RTFileRequireIntact(RTFile* file) {
    UseCopy(file);
    if (!file->version || file->readsCopy.value_or(false)) return;
    if (RTFileGetFlags(file) & kFileIsRemote) {
        // On the drive of another machine, only the file that is now at the path can be examined. If this is
        // a different file, it has replaced the open one, whose contents are still intact.
        const std::optional present = RTDefaultFileVersion(file->path);
        const bool isReplaced = present && present->number != file->version->number;
        if (!isReplaced && HasOtherContents(file, present, true)) Raise(kErrorFileRewritten);
        return;
    }
    const std::optional present = RTDefaultFileVersion(file->handle);
    if (!present || present == file->version) return;
    if (present->length != file->version->length ||
        !file->readParts.AreIn(platform::FileHandle(file->handle)))
        Raise(kErrorFileRewritten);
    file->version = present;
}

// --- Notices -------------------------------------------------------------------------------

static platform::FileWatch* watch;

void RTSetFileChangeProc(void (*changed)()) {
    delete std::exchange(watch, new platform::FileWatch(changed));
    changeProc = changed;
}

RTBool RTWatchOpenFiles() {
    bool isComplete = watch;
    for (const RTFile* file : OpenFiles())
        if (watch && file->version) isComplete &= RTWatchDefaultFile(watch, file->path);
    if (watch) watch->DropOthers();
    return isComplete;
}
