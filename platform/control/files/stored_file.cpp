// The copy of a file NAME is called .NAME.good, and contains the same bytes, then "GOOD" and the CRC of the
// bytes. It is written when the file itself is already on the disk, so it need not be synced.
#include "platform/control/files/stored_file.h"

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/file.h>
#include <zlib.h>

namespace platform {

namespace {

constexpr std::string_view kCopyMark = "GOOD";
constexpr size_t kPage = 4096, kMaxNews = 1 << 16;
constexpr int kMostKept = 999;

std::pair<std::string, std::string> SplitName(std::string_view path) {
    const std::string full = FullPath(path);
    const size_t name = full.rfind('\\') + 1;
    return {full.substr(0, name), full.substr(name)};
}

std::string CheckValue(std::string_view bytes) {
    const uLong crc = crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    return std::string(kCopyMark) + Bytes(crc, 4);
}

// Whether a file differs from its copy only in pages that are all zeros. This happens after a power failure
// or on a bad disk, and the structure of the file can still look valid.
bool HasLostPages(std::string_view bytes, std::string_view copy) {
    if (bytes.size() != copy.size() || bytes == copy) return false;
    for (size_t at = 0; at < bytes.size(); at += kPage) {
        const std::string_view page = bytes.substr(at, kPage);
        if (page != copy.substr(at, kPage) && page.find_first_not_of('\0') != page.npos) return false;
    }
    return true;
}

// Whether an error means that the file is damaged, missing or unreadable. Other errors, such as too many open
// files, say nothing about the file.
bool IsDamage(int error) {
    constexpr int kDamages[] = {ENOENT, EACCES, EPERM, EIO, EUCLEAN, EISDIR, ESPIPE, EMSGSIZE};
    return std::ranges::count(kDamages, error);
}

std::string NewsPath() { return BootDrive() + std::string(":\\OS2\\DAMAGED.TXT"); }

// Locks the folder of a stored file, so that two processes that notice the same damage do not both restore
// the file.
Descriptor LockFolderOf(std::string_view path) {
    const std::string folder = HostPath(SplitName(path).first).value_or("");
    Descriptor lock(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (lock) flock(*lock, LOCK_EX);
    return lock;
}

} // namespace

std::string GoodCopyPath(std::string_view path) {
    const auto [folder, name] = SplitName(path);
    return folder + '.' + name + ".good";
}

int WriteGoodCopy(std::string_view path, std::string_view bytes) {
    return ReplaceWholeFileUnsynced(GoodCopyPath(path), std::string(bytes) + CheckValue(bytes));
}

std::optional<std::string> ReadGoodCopy(std::string_view path, size_t limit) {
    const size_t checkSize = CheckValue("").size();
    std::string copy = ReadWholeFile(GoodCopyPath(path), limit + checkSize);
    if (copy.size() < checkSize) return std::nullopt;
    const std::string check = copy.substr(copy.size() - checkSize);
    copy.resize(copy.size() - checkSize);
    return check == CheckValue(copy) ? std::optional(std::move(copy)) : std::nullopt;
}

int WriteStoredFile(std::string_view path, std::string_view bytes) {
    if (const int error = ReplaceWholeFile(path, bytes)) return error;
    WriteGoodCopy(path, bytes); // not checked, because the file itself is complete
    return 0;
}

namespace {

struct State {
    State(std::string_view path, size_t limit, const IsWhole& isWhole)
        : error(ReadWholeFile(path, limit, &bytes)), copy(ReadGoodCopy(path, limit)),
          isSound(error ? !copy || !IsDamage(error)
                        : isWhole(bytes) && !(copy && HasLostPages(bytes, *copy))) {}

    std::string bytes;
    int error;
    std::optional<std::string> copy;
    bool isSound; // also true if the file cannot be read and has no copy
};

} // namespace

int PeekStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes) {
    State state(path, limit, isWhole);
    const bool usesCopy = !state.isSound && state.copy;
    *bytes = usesCopy ? *state.copy : std::move(state.bytes);
    return usesCopy ? 0 : state.error;
}

int ReadStoredFile(std::string_view path, size_t limit, const IsWhole& isWhole, std::string* bytes) {
    State state(path, limit, isWhole);
    const Descriptor turn = state.isSound ? Descriptor(-1) : LockFolderOf(path);
    if (turn) state = State(path, limit, isWhole);
    *bytes = state.isSound || !state.copy ? state.bytes : *state.copy;
    if (state.isSound) return state.error;

    NoteDamage({FullPath(path), state.error == ENOENT ? "" : SetAsideFile(path), state.copy.has_value()});
    if (state.copy && !FileExists(path)) ReplaceWholeFile(path, *state.copy);
    return 0;
}

int RemoveStoredFile(std::string_view path) {
    RemoveFile(GoodCopyPath(path));
    return RemoveFile(path);
}

std::string SetAsideFile(std::string_view path) {
    for (int number = 1; number <= kMostKept; number++) {
        const std::string kept = FullPath(path) + ".damaged" + std::to_string(number);
        const int error = RenameFile(path, kept);
        if (!error) return kept;
        if (error != EEXIST) break;
    }
    return "";
}

void NoteDamage(const Damage& damage) {
    const std::string what = damage.keptAs.empty() ? " is missing or cannot be read."
                                                   : " is damaged and was renamed to " + damage.keptAs + '.',
                      outcome = damage.restored         ? " Its last good state is in use.\n"
                                : damage.keptAs.empty() ? " An empty one is in use.\n"
                                                        : " Only its intact part is in use.\n";
    std::fputs(ToUtf8(damage.path + what + outcome).c_str(), stderr);
    AppendToFile(NewsPath(), damage.path + '\t' + damage.keptAs + '\t' + (damage.restored ? "1\n" : "0\n"));
}

std::vector<Damage> TakeNewsOfDamage() {
    std::vector<Damage> news;
    const std::string taken = BootDrive() + std::string(":\\OS2\\DAMAGED.OLD");
    RenameFile(NewsPath(), taken); // later reports go into a new file
    const std::string text = ReadWholeFile(taken, kMaxNews);
    RemoveFile(taken);
    for (size_t at = 0, end; (end = text.find('\n', at)) != text.npos; at = end + 1) {
        const std::string line = text.substr(at, end - at);
        const size_t first = line.find('\t'), last = line.rfind('\t');
        if (first < last)
            news.push_back(
                {line.substr(0, first), line.substr(first + 1, last - first - 1), line.back() == '1'});
    }
    return news;
}

} // namespace platform
