// Limits for the size of folders. This size is added up from the files whenever it is needed.
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/volumes.h"
#include "platform/network/service/shared.h"

#include <filesystem>

namespace platform::network {

namespace {

namespace fs = std::filesystem;

// Keeps size limits on folders and tells how much room they leave. A limit covers a folder with
// all its subfolders, so TightestLimit walks from a path up to its drive and picks the limit with
// the fewest bytes left. RequireRoom and NetDASDCheck build on that walk, while the other calls
// manage the rows of kLimits or switch limits off for a whole drive. Limits are stored in
// kilobytes, but room is compared in bytes.
constexpr uint64_t kKilobyte = 1024;

// Converts bytes to kilobytes. The result is at most INT32_MAX, because scripts read these numbers as signed
// ones.
uint32_t Kilobytes(uint64_t bytes) { return uint32_t(std::min<uint64_t>(bytes / kKilobyte, INT32_MAX)); }
// Rounds up, so that even 1 byte counts as a kilobyte: (1 + 1023) / 1024 = 1, and 1025 bytes give
// 2.
uint32_t KilobytesUp(uint64_t bytes) { return Kilobytes(bytes + kKilobyte - 1); }

// Returns the size of all files in a folder and its subfolders. A recursive_directory_iterator would end at
// the first subfolder that cannot be opened.
uint64_t BytesIn(Text folder) {
    uint64_t bytes = 0;
    // Holds the folders that are still to be read. A folder that cannot be opened adds nothing,
    // and the others are still counted.
    std::vector<fs::path> folders = {HostPath(folder + '\\').value_or("")};
    while (!folders.empty()) {
        const fs::path next = std::move(folders.back());
        folders.pop_back();
        std::error_code error, gone;
        for (fs::directory_iterator at(next, error), end; !error && at != end; at.increment(error)) {
            // symlink_status does not follow links, so a link is neither entered nor counted, and
            // a link to a parent folder cannot cause an endless loop.
            const fs::file_status status = at->symlink_status(gone);
            if (fs::is_directory(status)) folders.push_back(at->path());
            const uint64_t size = fs::is_regular_file(status) ? at->file_size(gone) : 0;
            // On failure, file_size returns the largest possible number, which must not get into
            // the sum.
            if (!gone) bytes += size;
        }
    }
    return bytes;
}

DirLimit WithUse(DirLimit limit) {
    limit.use = KilobytesUp(BytesIn(limit.path));
    return limit;
}

std::string Folder(Text path) {
    Require(KindOfFile(LocalPath(path)) == FileKind::Folder, ERROR_PATH_NOT_FOUND);
    return ResourceName(path);
}

DirLimit Checked(Store& store, DirLimit limit) {
    store.Need(kAdministratorsOnly);
    limit.path = NameIn(kLimits, store, Folder(limit.path));
    Require(limit.max <= INT32_MAX && limit.threshold < 100 && limit.delta < 100, ERROR_INVALID_PARAMETER);
    // Compares the present size with the new limit. `limit.path` must already be the stored name
    // here, because WithUse reads it.
    if (limit.flag & DASD_VALIDATE_LIMIT) Require(WithUse(limit).use <= limit.max, ERROR_DISK_FULL);
    return limit;
}

struct Room {
    std::string path;
    uint64_t left, used;
};

std::optional<Room> TightestLimit(Store& store, std::string path) {
    std::optional<Room> tightest;
    if (store.machine.unlimitedDrives.find(path[0]) != std::string::npos) return tightest;
    // For C:\A\B this visits C:\A\B, C:\A and C:, and then the empty string ends the loop. If C:\A
    // has 15 KB left and C: has 10 KB, the result is C:.
    for (; !path.empty(); path = ParentOf(path))
        if (const std::optional<DirLimit> limit = kLimits.Find(store, NameIn(kLimits, store, path))) {
            const uint64_t most = limit->max * kKilobyte, used = BytesIn(path);
            // The inner min keeps the unsigned subtraction from wrapping, so a folder over its
            // limit has 0 bytes left.
            const Room room = {path, most - std::min(most, used), used};
            if (!tightest || room.left < tightest->left) tightest = room;
        }
    return tightest;
}

} // namespace

void RequireRoom(Store& store, Text path, uint64_t bytes) {
    const std::optional<Room> room = TightestLimit(store, Upper(path));
    Require(!room || bytes <= room->left, ERROR_DISK_FULL);
}

APIRET NetDASDEnum(Text server, Text path, bool recursive, std::vector<DirLimit>* limits) {
    return Ask(server, [&](Store& store) {
        store.Need(AF_OP_SERVER);
        const std::string base = path.empty() ? "" : NameIn(kLimits, store, Folder(path));
        limits->clear();
        // An empty path selects all limits, even if `recursive` is false. WithUse reads a whole
        // folder tree, so it is called only for limits that match.
        for (const DirLimit& limit : kLimits.Select(store))
            if (recursive || base.empty() ? IsAtOrUnder(limit.path, base) : limit.path == base)
                limits->push_back(WithUse(limit));
    });
}

APIRET NetDASDGetInfo(Text server, Text path, DirLimit* limit) {
    return Ask(server, [&](Store& store) {
        store.Need(AF_OP_SERVER);
        *limit = WithUse(
            Existing(kLimits.Find(store, NameIn(kLimits, store, ResourceName(path))), NERR_ResourceNotFound));
    });
}

APIRET NetDASDAdd(Text server, const DirLimit& limit) {
    return Change(server, [&](Store& store) {
        Require(kLimits.Insert(store, Checked(store, limit)), NERR_ResourceExists);
    });
}

APIRET NetDASDSetInfo(Text server, const DirLimit& limit) {
    return Change(server, [&](Store& store) {
        const DirLimit checked = Checked(store, limit);
        // The old row is deleted only after Checked has accepted the new values.
        Require(kLimits.Delete(store, checked.path), NERR_ResourceNotFound);
        kLimits.Insert(store, checked);
    });
}

APIRET NetDASDDel(Text server, Text path) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        Require(kLimits.Delete(store, NameIn(kLimits, store, ResourceName(path))), NERR_ResourceNotFound);
    });
}

APIRET NetDASDCheck(Text server, Text path, DirRoom* room) {
    return Ask(server, [&](Store& store) {
        const std::string folder = Folder(path);
        const Volume drive = QueryVolume(folder[0]).value_or(Volume());
        // If no limit applies, the drive itself is reported, with its free and used bytes.
        const Room found =
            TightestLimit(store, folder)
                .value_or(Room{folder.substr(0, 2), drive.freeBytes, drive.totalBytes - drive.freeBytes});
        *room = {found.path, Kilobytes(std::min(found.left, drive.freeBytes)), KilobytesUp(found.used)};
    });
}

APIRET NetDASDCtl(Text server, uint8_t control, char drive) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        Require(control <= DASD_CTL_ENABLE, ERROR_INVALID_PARAMETER);
        const char letter = Folder({drive, ':'})[0];
        // Erasing the letter first means that it is in the list at most once, even if limits are
        // disabled twice.
        std::erase(store.machine.unlimitedDrives, letter);
        if (control == DASD_CTL_DISABLE) store.machine.unlimitedDrives += letter;
        kMachine.Update(store, store.machine);
    });
}

} // namespace platform::network
