// Other programs may rewrite a file that is open, or put another one in its place. What has been read is then
// compared with what is there now, because the date alone may be new.
#include "support/files/host_files.h"

#include "platform/control/files/remote_drives.h"
#include "support/files/default_file_system.h"
#include "support/files/open_file.h"
#include "support/files/read_mode.h"
#include "support/files/remote_file.h"

#include <bit>
#include <functional>
#include <string_view>
#include <thread>
#include <utility>

using namespace support;

namespace {

uint64_t DateOf(const platform::FileVersion& version) {
    return uint64_t(version.seconds) * 1'000'000'000 + uint64_t(version.nanoseconds);
}

// With the file that is at the path now.
void Compare(const std::string& path, const ReadParts& parts, int64_t length, Comparison* comparison) {
    comparison->state = Comparison::kBegun;
    Comparison::State result = Comparison::kFailed;
    if (!platform::OpenFile(path, platform::Access::Read, &comparison->file) &&
        !platform::GetFileVersion(comparison->file, &comparison->version))
        result = comparison->version.length == length && parts.AreIn(comparison->file) ? Comparison::kSame
                                                                                       : Comparison::kOther;
    if (result != Comparison::kSame && comparison->file)
        platform::CloseFile(std::exchange(comparison->file, 0));
    comparison->state = result;
}

// Whether a file that is not the version which was opened has other contents, too. Not if another machine has
// not told them yet. If only the date is new, the file continues with what its path leads to now.
bool HasOtherContents(RTFile* file, const std::optional<platform::FileVersion>& present) {
    if (!present || present == file->version) return false;
    std::shared_ptr comparison = file->comparison;
    const bool isBegun = comparison && comparison->with == *present;
    // What a regular look has begun may take longer than the user's command, which needs the answer.
    if (!isBegun || (comparison->state == Comparison::kBegun && !RTWaitLimit::IsReached())) {
        file->comparison = comparison = std::make_shared<Comparison>();
        comparison->with = *present;
        const std::string path = reinterpret_cast<const char*>(file->path);
        AwaitDrive(path, [path, parts = file->readParts, length = file->version->length,
                          result = comparison] { Compare(path, parts, length, result.get()); });
    }
    const Comparison::State state = comparison->state;
    if (file->comparison != comparison) return state == Comparison::kOther; // another thread has gone on
    if (state == Comparison::kSame) {
        file->version = comparison->version;
        RTContinueDefaultFile(&file->handle, std::exchange(comparison->file, 0));
        file->fileSys->setPos(file->handle, file->position);
    }
    if (state != Comparison::kBegun && state != Comparison::kOther) file->comparison.reset();
    const bool isLost = state == Comparison::kFailed && !(RTFileGetFlags(file) & kFileIsRemote);
    return state == Comparison::kOther || isLost;
}

// Of all that is in a version of a file; 0 if there is a later one.
uint64_t CheckOf(const std::string& path, const platform::FileVersion& version) {
    constexpr size_t kPiece = 1 << 20;
    platform::FileHandle file = 0;
    if (platform::OpenFile(path, platform::Access::Read, &file)) return 1;
    std::string piece(kPiece, '\0');
    uint64_t check = 1;
    for (size_t done = kPiece; done == kPiece;) {
        if (platform::ReadFile(file, piece.data(), kPiece, &done)) break;
        check = std::rotl(check, 1) ^ std::hash<std::string_view>()({piece.data(), done});
    }
    platform::FileVersion now;
    const bool isLater = !platform::GetFileVersion(file, &now) && now != version;
    platform::CloseFile(file);
    return isLater ? 0 : check ? check : 1;
}

} // namespace

RTBool RTFileHasChanged(RTFile* file) {
    return file->version && HasOtherContents(file, RTDefaultFileVersion(file->path));
}

int64_t RTFileGetPresentDate(RTFile* file) {
    const std::optional version = file->version ? RTDefaultFileVersion(file->path) : std::nullopt;
    return version ? int64_t(DateOf(*version)) : 0;
}

uint64_t RTFileCheckPresentContents(RTFile* file) {
    const std::optional present = file->version ? RTDefaultFileVersion(file->path) : std::nullopt;
    if (!present) return 0;
    const std::string path = reinterpret_cast<const char*>(file->path);
    const bool isQuick = present->length <= 16 << 20, isRemote = !platform::RemoteDriveOf(path).empty();
    // To read all of it could keep the connection busy for minutes.
    if (isRemote && !isQuick) return DateOf(*present);
    std::shared_ptr<WholeCheck>& check = file->presentCheck;
    if (!check || check->version != *present) {
        check = std::make_shared<WholeCheck>();
        check->version = *present;
        const auto calculate = [path, result = check] { result->value = CheckOf(path, result->version); };
        if (isQuick && !isRemote)
            calculate();
        else
            std::thread(calculate).detach();
    }
    return check->value;
}

// Of the file of another machine only the path can be asked. What has taken its place there leaves it as it
// is.
void RTFileRequireIntact(RTFile* file) {
    if (!file->version) return;
    const bool isRemote = RTFileGetFlags(file) & kFileIsRemote;
    const std::optional present =
        isRemote ? RTDefaultFileVersion(file->path) : RTDefaultFileVersion(file->handle);
    const bool isReplaced = isRemote && present && present->number != file->version->number;
    if (!isReplaced && HasOtherContents(file, present)) Raise(kErrorFileRewritten);
}

// --- Notices -------------------------------------------------------------------------------

static platform::FileWatch* watch;

void RTSetFileChangeProc(void (*changed)()) { delete std::exchange(watch, new platform::FileWatch(changed)); }

RTBool RTWatchOpenFiles() {
    bool isComplete = watch;
    for (const RTFile* file : OpenFiles())
        if (watch && file->version) isComplete &= RTWatchDefaultFile(watch, file->path);
    if (watch) watch->DropOthers();
    return isComplete;
}
