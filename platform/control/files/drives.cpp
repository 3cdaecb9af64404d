#include "platform/control/files/drives.h"

#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/write_place.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <mutex>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

namespace fs = std::filesystem;

constexpr char kBootDrive = 'C';
constexpr char kHostDrive = 'Z';

// Whether HOME belongs to another user although this process runs as root, for example after "sudo -E". That
// user could not use the files that root would create there.
bool IsLeftByAnotherUser(const char* home) {
    struct stat status;
    return geteuid() == 0 && stat(home, &status) == 0 && status.st_uid != 0;
}

std::string UsualDataFolder() {
    const char* home = getenv("HOME");
    if (!home || !*home || IsLeftByAnotherUser(home)) {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : "/";
    }
    return std::string(home) + "/.local/share/vellixa";
}

std::string DataFolder() {
    const char* folder = getenv("VELLIXA_DATA");
    return folder && *folder ? folder : UsualDataFolder();
}

std::string Tidy(const std::string& folder) {
    std::error_code error;
    std::string tidy = fs::absolute(folder, error).lexically_normal();
    if (tidy.size() > 1 && tidy.back() == '/') tidy.pop_back();
    return tidy;
}

bool Covers(std::string_view folder, std::string_view path) {
    return path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
}

bool HoldsFilesOfOthers(const std::string& folder) {
    std::error_code error;
    struct stat status;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        if (lstat(entry->path().c_str(), &status) == 0 && !IsTrustedOwner(status.st_uid)) return true;
    return bool(error);
}

// Whether nobody else can have put files into the data folder. Another user must neither own the folder nor
// have created files in it before it became private. Programs load extensions from this folder, which run
// with the permissions of this user.
bool IsSafe(const std::string& folder) {
    struct stat link, status;
    if (lstat(folder.c_str(), &link) != 0 || stat(folder.c_str(), &status) != 0) return true; // not there yet
    const bool isWritableByOthers = status.st_mode & (S_IWGRP | S_IWOTH);
    return IsTrustedOwner(link.st_uid) && status.st_uid == geteuid() &&
           !(isWritableByOthers && (status.st_mode & S_ISVTX || HoldsFilesOfOthers(folder)));
}

// Ends the program if the data folder is not safe. The message goes to the terminal, because even a message
// box needs the data folder.
void RequireSafe(const std::string& folder) {
    if (IsSafe(folder)) return;
    std::fprintf(stderr,
                 "The data folder %s is not safe: another user owns it or can put files into it. Set the "
                 "environment variable VELLIXA_DATA to a new folder in your home directory.\n",
                 folder.c_str());
    std::_Exit(EXIT_FAILURE);
}

class DriveTable {
public:
    DriveTable() {
        Set(kBootDrive, Drive{Tidy(DataFolder())});
        RequireSafe(Slot(kBootDrive)->folder);
        for (const auto& [letter, folder] : ConfiguredDrives(Slot(kBootDrive)->folder))
            Set(letter, Drive{Tidy(folder)});
        Slot(kHostDrive) = Drive{"/"};
    }

    void Set(char letter, const std::optional<Drive>& drive) {
        if (!IsLetter(letter) || toupper(letter) == kHostDrive) return;
        std::error_code error;
        // The host resolves the folder of the boot drive, even if this takes long. Any other drive may be a
        // network drive that does not answer, so RealFolder waits for it only a moment.
        const std::string top = !drive ? ""
                                : toupper(letter) == kBootDrive
                                    ? fs::weakly_canonical(drive->folder, error).string()
                                    : RealFolder(drive->folder);
        std::lock_guard lock(mutex_);
        Slot(letter) = drive;
        tops_[char(toupper(letter))] = top;
    }
    std::optional<Drive> Get(char letter) {
        std::lock_guard lock(mutex_);
        return IsLetter(letter) ? Slot(letter) : std::nullopt;
    }

    std::map<char, std::string> Tops() {
        std::lock_guard lock(mutex_);
        std::map<char, std::string> tops = tops_;
        std::erase_if(tops, [&](const auto& top) {
            const bool isInDataFolder = top.first != kBootDrive && Covers(tops_[kBootDrive], top.second);
            return top.second.empty() || top.second == "/" || isInDataFolder;
        });
        return tops;
    }

    static bool IsLetter(char c) { return isalpha(uint8_t(c)) && uint8_t(c) < 128; }

private:
    std::optional<Drive>& Slot(char letter) { return drives_[toupper(letter) - 'A']; }

    std::mutex mutex_;
    std::array<std::optional<Drive>, 26> drives_;
    std::map<char, std::string> tops_; // the folders, with all symbolic links resolved
};

// The table of drives is never destroyed, because other threads may still convert paths while the process
// ends.
DriveTable& Drives() {
    static auto& table = *new DriveTable;
    return table;
}

void MakePrivate(const std::string& folder) {
    struct stat status;
    if (stat(folder.c_str(), &status) == 0 && status.st_mode & 077) chmod(folder.c_str(), 0700);
}

// Prepares `folder`, the host folder of the boot drive: creates the folder OS2 in it, and denies all other
// users access to `folder`. Does nothing if `folder` was also the folder of the last call.
void Furnish(const std::string& folder) {
    static std::mutex mutex;
    static auto& furnished = *new std::string;
    std::lock_guard lock(mutex);
    if (furnished == folder) return;
    std::error_code error; // ignored, because creating a file there will fail, too
    fs::create_directories(JoinHostPath(folder, HostName(folder, "OS2").value_or("")), error);
    RequireSafe(folder); // another user may have created it first
    MakePrivate(folder);
    furnished = folder;
}

bool IsSeparator(char c) { return c == '\\' || c == '/'; }

// A drive path or share path, split into names.
struct Route {
    char drive = 0;    // 0 for a path on a share
    std::string share; // "\\SERVER\SHARE"
    std::vector<std::string> names;

    // Appends the names in `path`, or returns false if ".." would leave the drive.
    bool Follow(std::string_view path) {
        std::string name;
        auto step = [&] {
            if (name == ".." && names.empty()) return false;
            if (name == "..")
                names.pop_back();
            else if (!name.empty() && name != ".")
                names.push_back(name);
            name.clear();
            return true;
        };
        while (!path.empty()) {
            const int length = CharLength(path);
            if (length > 1 || !IsSeparator(path[0]))
                name += path.substr(0, length);
            else if (!step())
                return false;
            path.remove_prefix(length);
        }
        return step();
    }
};

const std::string& StartFolder() {
    static const auto& folder = *[] {
        std::error_code error;
        return new std::string(fs::current_path(error).string());
    }();
    return folder;
}

std::atomic<char> currentDrive = 0; // 0: the drive of the start folder

std::optional<Route> FindRouteOnShare(std::string_view path) {
    const size_t server = path.find_first_of("\\/");
    if (server == path.npos) return std::nullopt;
    const size_t end = std::min(path.size(), path.find_first_of("\\/", server + 1));
    Route route = {0, "\\\\" + std::string(path.substr(0, end))};
    route.share[2 + server] = '\\';
    if (!route.Follow(path.substr(end))) return std::nullopt;
    return route;
}

std::optional<Route> FindRoute(std::string_view path) {
    if (path.size() > 1 && IsSeparator(path[0]) && IsSeparator(path[1]))
        return FindRouteOnShare(path.substr(2));
    Route route;
    if (path.size() > 1 && path[1] == ':' && DriveTable::IsLetter(path[0])) {
        route.drive = char(toupper(path[0]));
        path.remove_prefix(2);
    }
    const bool relative = path.empty() || !IsSeparator(path[0]);
    if (relative || !route.drive) {
        const std::string start = DrivePath(StartFolder());
        if (!route.drive) route.drive = currentDrive ? currentDrive.load() : start[0];
        if (relative && route.drive == start[0]) route.Follow(std::string_view(start).substr(2));
    }
    if (!route.Follow(path)) return std::nullopt;
    return route;
}

bool IsRemote(const Route& route) { return !Drives().Get(route.drive); }
std::string UseOf(const Route& route) { return route.drive ? std::string{route.drive, ':'} : route.share; }

std::optional<Drive> DriveOf(const Route& route) {
    if (!IsRemote(route)) return Drives().Get(route.drive);
    Redirector* const redirector = FindRedirector();
    return redirector ? redirector->Find(UseOf(route)) : std::nullopt;
}

// Whether a file is inside `folder` after all symbolic links have been followed. Returns false for a link
// whose target does not exist.
bool LiesIn(const Place& place, const std::string& folder) {
    std::error_code error;
    const std::string name = place.name.empty() ? "" : HostName(place.folder, place.name).value_or("");
    const fs::path real = fs::weakly_canonical(JoinHostPath(place.folder, name), error);
    if (error || fs::is_symlink(real, error)) return false;
    return (real / "").string().starts_with((fs::weakly_canonical(folder, error) / "").string());
}

} // namespace

void MapDrive(char letter, const Drive& drive) {
    Drives().Set(letter, Drive{Tidy(drive.folder), drive.remote, drive.share});
}
void UnmapDrive(char letter) { Drives().Set(letter, std::nullopt); }
std::optional<Drive> FindDrive(char letter) {
    return DriveTable::IsLetter(letter) ? DriveOf({char(toupper(letter))}) : std::nullopt;
}
char BootDrive() { return kBootDrive; }

bool SetCurrentDrive(char letter) {
    if (!FindDrive(letter)) return false;
    currentDrive = letter;
    return true;
}

bool IsUsualDataFolder(const std::string& folder) { return folder == Tidy(UsualDataFolder()); }

std::string NetworkFolder() { return Drives().Get(kBootDrive).value_or(Drive()).folder + "/.lan"; }

std::optional<RemotePath> AsRemotePath(std::string_view path) {
    const std::optional<Route> route = FindRoute(path);
    if (!route || !IsRemote(*route)) return std::nullopt;
    RemotePath remote = {UseOf(*route)};
    for (const std::string& name : route->names) remote.rest += '\\' + name;
    return remote;
}

std::optional<Place> FindPlace(std::string_view path) {
    std::optional<Route> route = FindRoute(path);
    std::optional<Drive> drive = route ? DriveOf(*route) : std::nullopt;
    if (!drive) return std::nullopt;
    if (route->drive == kBootDrive) Furnish(drive->folder);

    Place place = {drive->folder, ""};
    for (const std::string& name : route->names) {
        if (!place.name.empty()) {
            std::optional<std::string> hostName = HostName(place.folder, place.name);
            if (!hostName) return std::nullopt;
            place.folder = JoinHostPath(place.folder, *hostName);
        }
        place.name = name;
    }
    if (IsRemote(*route) && !LiesIn(place, drive->folder)) return std::nullopt;
    return place;
}

std::optional<Steps> StepsTo(std::string_view path) {
    const std::optional<Route> route = FindRoute(path);
    const std::optional<Drive> drive = route ? DriveOf(*route) : std::nullopt;
    return drive ? std::optional(Steps{drive->folder, route->names}) : std::nullopt;
}

std::optional<std::string> HostPath(std::string_view path) {
    std::optional<Place> place = FindPlace(path);
    if (!place) return std::nullopt;
    if (place->name.empty()) return place->folder;
    std::optional<std::string> hostName = HostName(place->folder, place->name);
    if (!hostName) return std::nullopt;
    return JoinHostPath(place->folder, *hostName);
}

std::string DrivePath(std::string_view hostPath) {
    std::error_code error;
    fs::path full = fs::path(StartFolder()) / fs::path(hostPath);
    // After a symbolic link, ".." means the parent folder of the link's target, so the link is resolved
    // first.
    if (std::find(full.begin(), full.end(), "..") != full.end()) {
        if (fs::path real = fs::weakly_canonical(full, error); !error) full = real;
    }
    const std::string host = Tidy(full);

    // Choose the drive whose folder contains the file. If there are several, choose the one with the longest
    // path.
    char letter = kHostDrive;
    size_t covered = 0;
    for (char candidate = 'A'; candidate <= 'Z'; candidate++) {
        std::optional<Drive> drive = Drives().Get(candidate);
        if (!drive || drive->folder == "/") continue;
        if (drive->folder.size() > covered && Covers(drive->folder, host)) {
            letter = candidate;
            covered = drive->folder.size();
        }
    }

    std::string path = {letter, ':'};
    for (const fs::path& name : fs::path(host.substr(covered)).relative_path())
        path += '\\' + DriveName(name);
    return path.size() > 2 ? path : path + '\\';
}

std::string ShownPath(std::string_view path) {
    if (path.find('~') != path.npos) // looking for the file makes its aliases known
        AskDrive(path, [path = std::string(path)] { HostPath(path); });
    const std::optional<Route> route = FindRoute(path);
    const bool isElsewhere = route && route->drive && route->drive != kBootDrive;
    const std::optional<Drive> drive = isElsewhere ? Drives().Get(route->drive) : std::nullopt;
    if (!drive || drive->remote) return std::string(path);
    std::string shown = drive->folder == "/" ? "" : TextShownAs(drive->folder);
    for (const std::string& name : route->names) shown += '/' + name;
    return shown.empty() ? "/" : shown;
}

std::map<char, std::string> DriveTops() { return Drives().Tops(); }

std::string MovablePath(const std::string& realPath) {
    std::string movable = realPath;
    size_t covered = 0;
    for (const auto& [letter, top] : DriveTops())
        if (top.size() > covered && Covers(top, realPath)) {
            movable = letter + (':' + realPath.substr(top.size()));
            covered = top.size();
        }
    return movable;
}

std::string HostPathOfMovable(const std::string& movable) {
    if (movable.size() < 2 || movable[1] != ':') return movable;
    const std::map<char, std::string> tops = DriveTops();
    const auto top = tops.find(movable[0]);
    return top == tops.end() ? "" : top->second + movable.substr(2);
}

std::string FullPath(std::string_view path) {
    std::optional<Route> route = FindRoute(path);
    if (!route || !route->drive) return std::string(path);
    std::string full = {route->drive, ':'};
    for (const std::string& name : route->names) full += '\\' + name;
    return full.size() > 2 ? full : full + '\\';
}

std::string UniquePath(std::string_view path) {
    const std::string full = FullPath(path);
    const std::optional<Route> route = FindRoute(full);
    const std::optional<Drive> drive = route && route->drive ? Drives().Get(route->drive) : std::nullopt;
    if (!drive || full.find('~') == full.npos) return full;
    std::string unique = {route->drive, ':'}, folder = drive->folder;
    for (const std::string& name : route->names) {
        const std::optional<std::string> host = HostName(folder, name);
        unique += '\\' + (host ? DriveName(*host) : name);
        folder = JoinHostPath(folder, host.value_or(name));
    }
    return unique;
}

std::string PathMeant(std::string_view path) {
    const std::string full = FullPath(path);
    const std::optional<Route> route = FindRoute(full);
    const auto isPlain = [](char c) { return uint8_t(c) < 128 && c != '~'; };
    if (!route || std::ranges::all_of(full, isPlain) || FileExists(full)) return UniquePath(full);
    std::string meant = UseOf(*route);
    for (const std::string& name : route->names) {
        const std::string folder = meant + '\\', own = folder + name;
        const std::string other = FileExists(own) ? "" : NameReadAs(HostPath(folder).value_or(""), name);
        meant = other.empty() ? own : folder + DriveName(other);
    }
    return meant;
}

} // namespace platform
