// Reading MACHINE.CFG, and keeping drives within the sizes that it gives them.
#include "platform/control/volumes.h"

#include "platform/control/code_page.h"
#include "platform/control/descriptor.h"
#include "platform/control/drives.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>

namespace platform {

namespace {

namespace fs = std::filesystem;

struct Settings {
    SystemVersion version;
    std::vector<std::pair<char, std::string>> drives;
    // Keys are in upper case. A drive without property lines has no entry here.
    std::map<char, Volume> volumes;
};

// Cuts the first word and the blanks after it from the line, so "A label BACKUP" gives "A" and
// leaves "label BACKUP". Without a blank, the whole line is the word and nothing is left.
std::string TakeWord(std::string* line) {
    const std::string word = line->substr(0, line->find(' '));
    line->erase(0, line->find_first_not_of(' ', word.size()));
    return word;
}

char LetterOf(const std::string& word) { return word.size() == 1 ? char(toupper(uint8_t(word[0]))) : 0; }

void ReadProperty(Volume* volume, std::string line) {
    const std::string name = TakeWord(&line);
    // Text that is not a number gives 0, which counts as no size.
    if (name == "size") volume->totalBytes = strtoull(line.c_str(), nullptr, 10);
    if (name == "label") volume->label = line;
    if (name == "system") volume->fileSystem = line;
    if (name == "removable") volume->removable = true;
}

Settings ReadSettings(const fs::path& dataFolder) {
    Settings settings;
    std::ifstream file(dataFolder / "MACHINE.CFG");
    for (std::string line; std::getline(file, line);) {
        line.erase(line.find_last_not_of(" \r") + 1);
        const std::string first = TakeWord(&line);
        if (first == "version") {
            // If the minor number is missing, its default stays: "20" gives 20.40.
            sscanf(line.c_str(), "%3d.%3d", &settings.version.major, &settings.version.minor);
        } else if (first == "drive") {
            // The boot drive cannot be redirected, because its folder is where TheSettings looks
            // for this file.
            const char letter = LetterOf(TakeWord(&line));
            if (letter != BootDrive() && !line.empty())
                settings.drives.push_back({letter, dataFolder / line});
        } else if (const char letter = LetterOf(first)) {
            ReadProperty(&settings.volumes[letter], line);
        }
    }
    return settings;
}

const Settings& TheSettings() {
    static const Settings settings = ReadSettings(FindDrive(BootDrive()).value_or(Drive()).folder);
    return settings;
}

// Adds up file lengths without following symbolic links. If a folder cannot be read, the walk ends
// and the sum so far is returned.
uint64_t UsedBytes(const std::string& folder) {
    uint64_t used = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
        struct stat status;
        if (lstat(at->path().c_str(), &status) == 0 && S_ISREG(status.st_mode)) used += status.st_size;
    }
    return used;
}

} // namespace

SystemVersion QuerySystemVersion() { return TheSettings().version; }

std::optional<Volume> QueryVolume(char letter) {
    const std::optional<Drive> drive = FindDrive(letter);
    if (!drive) return std::nullopt;
    const auto set = TheSettings().volumes.find(char(toupper(letter)));
    Volume volume = set == TheSettings().volumes.end() ? Volume() : set->second;
    volume.label = FromUtf8(volume.label);
    std::error_code error;
    const fs::space_info space = fs::space(drive->folder, error);
    volume.ready = !error;
    if (!volume.ready) return volume;
    volume.freeBytes = space.available;
    // For "/", a set size is ignored, as measuring its use would mean walking the host's whole
    // file tree.
    if (!volume.totalBytes || drive->folder == "/") {
        volume.totalBytes = space.capacity;
    } else {
        // The limit keeps the subtraction below from wrapping around: with a size of 1000 and 1200
        // bytes used, 0 are free.
        const uint64_t used = std::min(volume.totalBytes, UsedBytes(drive->folder));
        volume.freeBytes = std::min(volume.freeBytes, volume.totalBytes - used);
    }
    return volume;
}

std::vector<std::pair<char, std::string>> ConfiguredDrives(const std::string& dataFolder) {
    return ReadSettings(dataFolder).drives;
}

bool AnyDriveHasSize() {
    return std::ranges::any_of(TheSettings().volumes, [](auto& set) { return set.second.totalBytes > 0; });
}

int CheckRoom(int descriptor, int64_t length) {
    struct stat status;
    if (!AnyDriveHasSize() || fstat(descriptor, &status) != 0) return 0;
    if (!S_ISREG(status.st_mode) || length <= status.st_size) return 0;
    std::error_code error;
    // The kernel gives the path with links resolved, so the drive's folder must be made canonical
    // before the two are compared.
    const std::string file = fs::read_symlink("/proc/self/fd/" + std::to_string(descriptor), error);
    for (const auto& [letter, set] : TheSettings().volumes) {
        const std::optional<Drive> drive = FindDrive(letter);
        // The added slash keeps "/srv/archive2" out of "/srv/archive". If canonical fails, its
        // empty result would leave "/" and match every path, so the error is tested afterwards.
        if (!drive || !set.totalBytes ||
            !file.starts_with(fs::canonical(drive->folder, error).string() + "/") || error)
            continue;
        // Only the growth needs room, since the present length is already counted as used: from
        // 300 to 500 bytes, 200 must be free. The loop goes on after a match because a drive's
        // folder can lie inside another's.
        if (uint64_t(length - status.st_size) > QueryVolume(letter)->freeBytes) return ENOSPC;
    }
    return 0;
}

} // namespace platform
