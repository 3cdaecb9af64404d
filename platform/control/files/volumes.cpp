// Reads MACHINE.CFG and the ".volume" files of diskettes, and keeps drives within their sizes.
#include "platform/control/files/volumes.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cerrno>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

namespace platform {

namespace {

namespace fs = std::filesystem;

constexpr char kMediumFile[] = ".volume";
constexpr uint64_t kSector = 512, kHostUnit = 4096;
constexpr size_t kMaxLabel = 11;

struct Settings {
    SystemVersion version;
    Bios bios;
    std::vector<std::pair<char, std::string>> drives;
    std::map<char, Volume> volumes; // by drive letter, for the drives in MACHINE.CFG
};

// Removes the first word and the spaces after it from `line`, and returns the word. "drive A:
// disks" gives "drive" and leaves "A: disks". Without a second word, `line` becomes empty.
std::string TakeWord(std::string* line) {
    const std::string word = line->substr(0, line->find(' '));
    line->erase(0, line->find_first_not_of(' ', word.size()));
    return word;
}

std::vector<std::string> LinesOf(const fs::path& path) {
    std::vector<std::string> lines;
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return lines;
    std::ifstream file(path);
    // Cuts off trailing spaces and the CR of a DOS line end. In a blank line, npos + 1 is 0, so
    // the whole line is erased.
    for (std::string line; std::getline(file, line);)
        lines.push_back(line.erase(line.find_last_not_of(" \r") + 1));
    return lines;
}

char LetterOf(const std::string& word) {
    return word.size() == 1 || (word.size() == 2 && word[1] == ':') ? char(toupper(uint8_t(word[0]))) : 0;
}

// Changes only the property that the line names, so the lines of several files can be applied in
// turn. A flag cannot be set back: "protected" in MACHINE.CFG holds whatever ".volume" says.
void ReadProperty(Volume* volume, std::string line) {
    const std::string name = TakeWord(&line);
    // Rounded down to whole sectors: 1000 becomes 512. A text that is not a number gives 0, which
    // means no limit (see Describe).
    if (name == "size") volume->totalBytes = strtoull(line.c_str(), nullptr, 10) / kSector * kSector;
    if (name == "label") volume->label = line;
    if (name == "system") volume->fileSystem = line;
    if (name == "removable") volume->removable = true;
    if (name == "unformatted") volume->formatted = false;
    if (name == "protected") volume->writeProtected = true;
}

Settings ReadSettings(const fs::path& dataFolder) {
    Settings settings;
    for (std::string line : LinesOf(dataFolder / "MACHINE.CFG")) {
        const std::string first = TakeWord(&line);
        if (first == "version") {
            sscanf(line.c_str(), "%3d.%3d", &settings.version.major, &settings.version.minor);
        } else if (first == "bios") {
            sscanf(line.c_str(), "%4x %4x", &settings.bios.model, &settings.bios.submodel);
            settings.bios.hasAbios = line.ends_with(" abios");
        } else if (first == "drive") {
            const char letter = LetterOf(TakeWord(&line));
            if (letter == BootDrive() || line.empty()) continue;
            settings.drives.push_back({letter, dataFolder / line});
            // Creates an entry even if no property follows, because CheckMedium and CheckRoom look
            // only at drives with an entry. Properties from an earlier line are kept.
            settings.volumes[letter];
        } else if (const char letter = LetterOf(first)) {
            // For example, "A: size 1474560". Such a line may come before the "drive" line, so
            // undefined drives can be dropped only after the loop.
            ReadProperty(&settings.volumes[letter], line);
        }
    }
    // Ignore the properties of undefined drives. Otherwise, CheckRoom would ask the LAN service whether these
    // letters stand for network drives. But CheckRoom is also called when the service itself writes a file.
    // The service would then be called again in the middle of its own work.
    std::string defined = "CZ";
    for (const auto& [letter, folder] : settings.drives) defined += letter;
    std::erase_if(settings.volumes,
                  [&](const auto& each) { return defined.find(each.first) == defined.npos; });
    return settings;
}

// The settings are never destroyed, because other threads may need them until the process ends.
const Settings& TheSettings() {
    // Read once, at the first call, so a running process does not notice later changes to
    // MACHINE.CFG.
    static const auto& settings =
        *new Settings(ReadSettings(FindDrive(BootDrive()).value_or(Drive()).folder));
    return settings;
}

// Returns the properties of a drive, except for its free space.
std::optional<Volume> Describe(char letter) {
    const std::optional<Drive> drive = FindDrive(letter);
    if (!drive) return std::nullopt;
    const auto set = TheSettings().volumes.find(char(toupper(letter)));
    Volume volume = set == TheSettings().volumes.end() ? Volume() : set->second;
    std::error_code error;
    volume.ready = fs::is_directory(drive->folder, error);
    // The medium's own file is applied last, so its size, label and file system replace those from
    // MACHINE.CFG.
    for (const std::string& line : LinesOf(fs::path(drive->folder) / kMediumFile))
        ReadProperty(&volume, line);
    volume.label = FromUtf8(volume.label);
    // With a limit on "/", QueryVolume would have to count the files of the whole host.
    volume.hasSize = volume.totalBytes && drive->folder != "/";
    return volume;
}

// Returns an errno for the first obstacle, or 0. A missing or unformatted medium also prevents
// reading, but write protection matters only if `toWrite` is set.
int ProblemOf(const Volume& volume, bool toWrite) {
    return !volume.ready                      ? ENOMEDIUM
           : !volume.formatted                ? EMEDIUMTYPE
           : toWrite && volume.writeProtected ? EROFS
                                              : 0;
}

APIRET CodeOf(const std::optional<Volume>& volume, bool toWrite = false) {
    return volume ? ReturnCodeOf(ProblemOf(*volume, toWrite)) : APIRET(ERROR_INVALID_DRIVE);
}

// Numbers start at 1 for A, so 3 gives 'C'. 0 means the current drive, whose letter begins the
// full path. Numbers above 26 give '\0'.
char LetterOfNumber(uint32_t drive) {
    return drive == 0 ? FullPath("\\")[0] : drive <= 26 ? char('A' + drive - 1) : '\0';
}

uint64_t WholeSectors(uint64_t bytes) { return (bytes + kSector - 1) / kSector * kSector; }

// Returns the bytes that a file or folder takes, in whole sectors. Uses descriptors, which are faster than
// paths.
uint64_t BytesOf(int folder, const char* name) {
    struct stat status;
    // Links are not followed and count as 0 bytes, so a link to a parent folder cannot cause an
    // endless recursion.
    if (fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW) != 0) return 0;
    if (!S_ISDIR(status.st_mode)) return S_ISREG(status.st_mode) ? WholeSectors(status.st_size) : 0;
    // A folder takes one sector plus its contents. With files of 100 and 600 bytes, this is 512 +
    // 512 + 1024 = 2048.
    uint64_t bytes = kSector;
    // fdopendir takes over the descriptor, so closedir closes both. If the folder cannot be
    // opened, `inside` is null, and only the folder's own sector counts.
    DIR* inside = fdopendir(openat(folder, name, O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    while (const dirent* entry = inside ? readdir(inside) : nullptr)
        if (const std::string_view next = entry->d_name; next != "." && next != ".." && next != kMediumFile)
            bytes += BytesOf(dirfd(inside), entry->d_name);
    if (inside) closedir(inside);
    return bytes;
}

// A label becomes one line of ".volume". A line break in it would add a line that could pass for a
// property or for the mark of MarkOf. As uint8_t, characters above 127 are not negative, so they
// are allowed.
bool IsOneLine(const std::string& text) {
    return std::ranges::none_of(text, [](uint8_t c) { return c < ' '; });
}

// Returns the line in the file ".volume" that allows FormatVolume to delete all files in `folder`, the host
// folder that stands for a diskette. The line contains the inode number of the folder, so it is not valid in
// a copy of the folder.
std::string MarkOf(const fs::path& folder) {
    struct stat status = {};
    stat(folder.c_str(), &status);
    return "erasable " + std::to_string(status.st_ino);
}

bool BearsMark(const fs::path& folder) {
    std::error_code error;
    const std::vector<std::string> lines = LinesOf(folder / kMediumFile);
    // The mark must be in the folder itself, so a ".volume" that is a symbolic link does not
    // count.
    return !fs::is_symlink(folder / kMediumFile, error) && std::ranges::count(lines, MarkOf(folder)) > 0;
}

// Whether nothing is mounted inside `folder`. Comparing device numbers is not enough, because a folder of the
// same device can be mounted.
bool HasNoMounts(const std::string& folder, dev_t device) {
    int error = 0;
    const std::vector<std::string> names = ListFolder(folder, &error);
    return !error && std::ranges::all_of(names, [&](const std::string& name) {
        const std::string path = JoinHostPath(folder, name);
        struct statx status;
        // What cannot be examined counts as a mount, so that nothing is deleted on a guess.
        if (statx(AT_FDCWD, path.c_str(), AT_SYMLINK_NOFOLLOW, STATX_TYPE, &status) != 0) return false;
        if (!S_ISDIR(status.stx_mode)) return true;
        return !(status.stx_attributes & STATX_ATTR_MOUNT_ROOT) &&
               makedev(status.stx_dev_major, status.stx_dev_minor) == device && HasNoMounts(path, device);
    });
}

// Whether FormatVolume may delete everything in the drive's folder. The drive must exist, which
// FormatVolume ensures with CodeOf before the call.
bool MayBeErased(char letter) {
    const Drive drive = *FindDrive(letter);
    struct stat status;
    if (drive.remote || lstat(drive.folder.c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) return false;
    const auto real = [](const std::string& folder) {
        std::error_code error;
        return JoinHostPath(fs::weakly_canonical(folder, error), "");
    };
    if (toupper(letter) == BootDrive() || real(drive.folder) == "/") return false;
    // Formatting would also delete the files of another drive whose folder is the same or lies
    // inside this one. Links are resolved for the comparison, because one folder can have several
    // paths.
    for (char other = 'A'; other <= 'Z'; other++)
        if (const auto inner = FindDrive(other);
            inner && other != toupper(letter) && real(inner->folder).starts_with(real(drive.folder)))
            return false;
    int error = 0;
    const std::vector<std::string> names = ListFolder(drive.folder, &error);
    if (error) return false; // files may be missing from the list
    const auto isMediumFile = [](const std::string& name) { return name == kMediumFile; };
    // An empty folder needs no mark. A folder with files must bear the mark from an earlier
    // FormatVolume, so an ordinary folder that is merely used as a drive is not erased.
    return std::ranges::all_of(names, isMediumFile) ||
           (BearsMark(drive.folder) && HasNoMounts(drive.folder, status.st_dev));
}

// Writes a new file and renames it at the end, so that the old ".volume" remains if writing fails.
APIRET WriteMediumFile(char letter, const Volume& volume, bool erasable) {
    const fs::path folder = FindDrive(letter)->folder, fresh = folder / ".volume.new";
    if (folder == "/") return ERROR_ACCESS_DENIED;
    // If the new file were a symbolic link, the stream below would overwrite the target of the link.
    unlink(fresh.c_str());
    std::ofstream file(fresh);
    if (volume.hasSize) file << "size " << std::to_string(volume.totalBytes) << '\n';
    if (erasable) file << MarkOf(folder) << '\n';
    file << "system " << volume.fileSystem << "\nlabel " << ToUtf8(volume.label) << '\n';
    // Closing writes out the buffered rest. Only then can the test of `file` notice a full disk
    // and prevent the rename.
    file.close();
    return file && rename(fresh.c_str(), (folder / kMediumFile).c_str()) == 0 ? NO_ERROR
                                                                              : ERROR_ACCESS_DENIED;
}

APIRET CheckLabel(const std::string& label) {
    return label.size() > kMaxLabel ? ERROR_LABEL_TOO_LONG : IsOneLine(label) ? NO_ERROR : ERROR_INVALID_NAME;
}

} // namespace

SystemVersion QuerySystemVersion() { return TheSettings().version; }

Bios QueryBios() { return TheSettings().bios; }

uint64_t StoredBytes(const std::string& hostPath) { return BytesOf(AT_FDCWD, hostPath.c_str()); }

std::optional<Volume> QueryVolume(char letter) {
    std::optional<Volume> volume = Describe(letter);
    if (!volume || !volume->ready) return volume;
    const std::string folder = FindDrive(letter).value_or(Drive()).folder;
    std::error_code error;
    const fs::space_info space = fs::space(folder, error);
    volume->freeBytes = error ? 0 : space.available;
    // The path for StoredBytes ends with "/.", because BytesOf does not follow links and would
    // count 0 for a drive folder that is a link. If the count fails and is 0, max keeps the
    // subtraction from wrapping around.
    if (volume->hasSize) {
        // The sector of the top folder itself is not counted.
        const uint64_t used = std::max(kSector, StoredBytes(folder + "/.")) - kSector;
        // The files can take more than the size of the drive. The inner min then makes the free
        // space 0 instead of a huge unsigned number. The host's own free space is a limit, too.
        volume->freeBytes =
            std::min(volume->freeBytes, volume->totalBytes - std::min(volume->totalBytes, used));
    } else {
        volume->totalBytes = error ? 0 : space.capacity;
    }
    return volume;
}

APIRET FormatVolume(char letter, const std::string& fileSystem, const std::string& label) {
    std::optional<Volume> volume = Describe(letter);
    // An unformatted medium is no obstacle to formatting, but a missing or protected one still is.
    // All checks come before the first deletion.
    if (volume) volume->formatted = true;
    if (const APIRET problem = CodeOf(volume, true)) return problem;
    if (const APIRET problem = CheckLabel(label)) return problem;
    if (fileSystem != "FAT" && fileSystem != "HPFS") return ERROR_INVALID_PARAMETER;
    std::error_code error;
    if (!MayBeErased(letter)) return ERROR_ACCESS_DENIED;
    const std::string folder = FindDrive(letter)->folder + '/';
    // The old ".volume" stays until WriteMediumFile replaces it. If a file cannot be deleted, the
    // mark is still there, and formatting can be tried again.
    for (const std::string& name : ListFolder(folder))
        if (name != kMediumFile && (fs::remove_all(folder + name, error), error)) return ERROR_GEN_FAILURE;
    volume->fileSystem = fileSystem;
    volume->label = label;
    return WriteMediumFile(letter, *volume, true);
}

std::vector<std::pair<char, std::string>> ConfiguredDrives(const std::string& dataFolder) {
    return ReadSettings(dataFolder).drives;
}

// Also true for drives without a size, because one entry from MACHINE.CFG is enough. Without
// entries, CheckMedium and CheckRoom need not look up any drive.
bool AnyDriveIsLimited() { return !TheSettings().volumes.empty(); }

int CheckMedium(std::string_view path, bool toWrite) {
    const char letter = AnyDriveIsLimited() ? FullPath(path).c_str()[0] : '\0';
    const std::optional<Volume> volume =
        TheSettings().volumes.contains(letter) ? Describe(letter) : std::nullopt;
    return volume ? ProblemOf(*volume, toWrite) : 0;
}

bool HasRoom(std::string_view path, uint64_t bytes) {
    const char letter = AnyDriveIsLimited() ? FullPath(path).c_str()[0] : '\0';
    // Counting the bytes on a drive takes long. So a recent count is used if much more room was left than is
    // needed.
    constexpr uint64_t kPlenty = 16 << 20, kRecent = 200; // bytes; milliseconds
    static std::mutex mutex;
    static struct {
        char letter;
        uint64_t time, left;
    } last = {};
    std::lock_guard lock(mutex);
    // A drive with less than 16 MB left is counted at each call, so a diskette of 1,474,560 bytes
    // never uses the recent count.
    if (letter != last.letter || Milliseconds() - last.time > kRecent || last.left < bytes + kPlenty) {
        const std::optional<Volume> volume = QueryVolume(letter);
        if (!volume || !volume->hasSize) return true;
        last = {letter, Milliseconds(), volume->freeBytes};
    }
    if (bytes > last.left) return false;
    // Reserves the room, so that further calls within the 200 ms do not give it away twice. The
    // time is not renewed, so the count expires even if calls keep coming.
    last.left -= bytes;
    return true;
}

int CheckRoom(int descriptor, int64_t length) {
    struct stat status;
    if (!AnyDriveIsLimited() || fstat(descriptor, &status) != 0) return 0;
    if (!S_ISREG(status.st_mode) || length <= status.st_size) return 0;
    // Only new sectors count: growing from 100 to 400 bytes takes none, and from 500 to 600 bytes
    // takes 512.
    const uint64_t more = WholeSectors(length) - WholeSectors(status.st_size);
    std::error_code error;
    const std::string file = fs::read_symlink("/proc/self/fd/" + std::to_string(descriptor), error);
    for (const auto& [letter, set] : TheSettings().volumes) {
        const std::optional<Drive> drive = FindDrive(letter);
        // The slash keeps "/disks/ab/x" from matching "/disks/a". If canonical fails, it returns
        // an empty path, and the remaining "/" would match every absolute path. So `error` is
        // tested after the comparison.
        const bool liesOnIt =
            drive && file.starts_with(fs::canonical(drive->folder, error).string() + "/") && !error;
        // The loop goes on after a drive with enough room, because the folder of one drive can lie
        // inside that of another. Then both need the room.
        if (liesOnIt && more && !HasRoom(std::string{letter, ':', '\\'}, more)) return ENOSPC;
    }
    return 0;
}

} // namespace platform

using namespace platform;

APIRET DosQueryCurrentDisk(uint32_t* current, uint32_t* map) {
    if (current) *current = LetterOfNumber(0) - 'A' + 1;
    if (map) *map = 0;
    // Bit 0 stands for A, so the drives A and C give 5.
    for (char letter = 'A'; map && letter <= 'Z'; letter++)
        if (FindDrive(letter)) *map |= 1u << (letter - 'A');
    return NO_ERROR;
}

APIRET DosSetDefaultDisk(uint32_t drive) {
    // 0 is refused, because LetterOfNumber would turn it into the current drive.
    return drive && SetCurrentDrive(LetterOfNumber(drive)) ? NO_ERROR : ERROR_INVALID_DRIVE;
}

APIRET DosQueryFSInfo(uint32_t drive, FSALLOCATE* space) {
    const std::optional<Volume> volume = QueryVolume(LetterOfNumber(drive));
    if (const APIRET problem = CodeOf(volume)) return problem;
    // A diskette of 1,474,560 bytes has 2880 units of one sector. A drive without a size is
    // reported in units of 8 sectors.
    const uint64_t unit = volume->hasSize ? kSector : kHostUnit;
    *space = {uint32_t(unit / kSector), kSector, volume->totalBytes / unit, volume->freeBytes / unit};
    return NO_ERROR;
}

APIRET DosQueryVolumeLabel(uint32_t drive, std::string* label) {
    const std::optional<Volume> volume = Describe(LetterOfNumber(drive));
    if (const APIRET problem = CodeOf(volume)) return problem;
    *label = volume->label;
    return NO_ERROR;
}

APIRET DosSetVolumeLabel(uint32_t drive, const char* label) {
    std::optional<Volume> volume = Describe(LetterOfNumber(drive));
    if (const APIRET problem = CodeOf(volume, true)) return problem;
    volume->label = label ? label : "";
    if (const APIRET problem = CheckLabel(volume->label)) return problem;
    const char letter = LetterOfNumber(drive);
    // Keeps the mark only if there is one already. If a new label added it, FormatVolume could
    // then delete the files of a folder that it has never formatted.
    return WriteMediumFile(letter, *volume, BearsMark(FindDrive(letter)->folder));
}

APIRET DosQueryFSAttach(const char* drive, FSQBUFFER* attached) {
    const char letter = drive && drive[0] && drive[1] == ':' ? drive[0] : '\0';
    const std::optional<Volume> volume = Describe(letter);
    if (const APIRET problem = CodeOf(volume)) return problem;
    *attached = FindDrive(letter).value_or(Drive()).remote ? FSQBUFFER{FSAT_REMOTEDRV, "LAN"}
                                                           : FSQBUFFER{FSAT_LOCALDRV, volume->fileSystem};
    return NO_ERROR;
}

APIRET DosQueryRemovable(uint32_t drive, bool* removable) {
    // CodeOf is not used here, so the query also succeeds if the medium is missing or unformatted.
    const std::optional<Volume> volume = Describe(LetterOfNumber(drive));
    *removable = volume && volume->removable;
    return volume ? NO_ERROR : ERROR_INVALID_DRIVE;
}
