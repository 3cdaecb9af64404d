// Names of host files as drive paths write them, for the inside of the platform.
//
// A drive path finds a name without regard to case. A host name that the code page cannot
// express, or that holds a character with a meaning in drive paths, has an alias in its place:
// its plain characters, and a number derived from the whole name. The alias depends only on the
// name, so it is the same in every run and code page.
#pragma once

#include "platform/control/api.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The name of a host file in a drive path.
VELX_TYPE std::string DriveName(const std::string& hostName);

// The host name that a drive path's name means in a host folder: that of a file there,
// or the one that a new file gets. Nothing when it cannot be a file's name.
std::optional<std::string> HostName(const std::string& folder, std::string_view name);
std::optional<std::string> NewHostName(std::string_view name);

// The host name itself behind the alias of one that only looks like an alias. Paths that were stored before
// such names got aliases have it. Empty for any other name.
VELX_TYPE std::string NameBeforeAlias(std::string_view alias);
// The same or, for any other name, its first alias, which earlier versions have also used if it is a number.
VELX_TYPE std::string FormerDriveName(std::string_view alias);

// The host name of a file that people cannot tell from one called `name`, because only its accents are stored
// differently (accents.h), or its case; empty if the folder has none.
std::string NameReadAs(const std::string& folder, std::string_view name);

// For work on thousands of files. Looking for a name that a folder does not have takes as long as the folder
// is large. While one of these exists, the names in a folder are read once a second instead, so what another
// program makes there is found at once only by its exact name.
class VELX_TYPE ManyFiles {
public:
    ManyFiles();
    ~ManyFiles();
    ManyFiles(const ManyFiles&) = delete;
};

// * stands for any characters, ? for one. Case does not matter.
VELX_TYPE bool MatchesPattern(std::string_view name, std::string_view pattern);

// Sorted, without "." and "..". After an error the list may be incomplete.
std::vector<std::string> ListFolder(const std::string& folder, int* error = nullptr);

// The host folder that a drive path leads to, and the last name as the path writes it
// (empty for the top of a drive); nothing when the path leads nowhere or out of its drive.
struct Place {
    std::string folder;
    std::string name;
};
std::optional<Place> FindPlace(std::string_view path);

// The host folder of the drive of a path, and the names that follow in the path. Asks no drive.
struct Steps {
    std::string folder;
    std::vector<std::string> names;
};
std::optional<Steps> StepsTo(std::string_view path);

std::string JoinHostPath(const std::string& folder, const std::string& name);

// FullPath (drives.h) by the names of the files themselves, since each also opens by the alias of its name.
VELX_TYPE std::string UniquePath(std::string_view path);
// The same for a path that somebody has typed or a document names: where there is no such file, it leads to
// the one that people read as it (NameReadAs).
VELX_TYPE std::string PathMeant(std::string_view path);

// Returns 0 or errno: EEXIST if there is a file of the new name.
VELX_TYPE int RenameToFree(const std::string& hostPath, const std::string& newPath);

// A host path for a store that must remain valid when the folder of a drive is moved: "C:/FOLDER/FILE", in
// the host's bytes, or the path itself if no drive but Z: has it. All links in it must have been resolved.
std::string MovablePath(const std::string& realPath);
std::string HostPathOfMovable(const std::string& movable); // empty if there is no such drive now

// The host folders, with all links resolved, of the drives that such a path can begin with. Those in the
// data folder are a part of C: here, because media are changed by renaming them.
std::map<char, std::string> DriveTops();

} // namespace platform
