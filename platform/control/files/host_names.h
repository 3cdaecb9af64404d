// Converts between the names of files on the host and their names in drive paths.
//
// Names in drive paths are found without regard to case. Some host names cannot be written in a drive path,
// because the code page lacks a character, or because a character has a special meaning there. Such a name
// has an alias instead: some of its plain letters and digits, and a number that is calculated from the whole
// name. The alias depends only on the name, so it is the same in every process and code page. Only names that
// would have the same alias get other ones.
#pragma once

#include "platform/control/api.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Returns the name that drive paths use for the host file `hostName`. Usually, this is the same name in the
// code page. If the name cannot be written in a drive path, or looks like an alias itself, a short alias is
// returned.
VELX_TYPE std::string DriveName(const std::string& hostName);

// HostName looks in the host folder `folder` for the file that drive paths call `name`, and returns its real
// name on the host. If there is no such file, it returns the name that a new file would get, as NewHostName
// does. Both functions return nothing if `name` is not allowed as the name of a file.
std::optional<std::string> HostName(const std::string& folder, std::string_view name);
std::optional<std::string> NewHostName(std::string_view name);

// An alias usually stands for a file name that cannot be written in a drive path. But a name that itself
// looks like an alias, such as "~32JHS1EB.pdf", gets one, too. Earlier versions of this program stored such a
// name unchanged in paths. NameBeforeAlias returns this name for its alias. It returns an empty text if the
// alias stands for a name that cannot be written in a drive path.
VELX_TYPE std::string NameBeforeAlias(std::string_view alias);
// Returns the name that earlier versions of this program stored in paths for the file behind `alias`. If the
// name of the file can be written in a drive path, this is the name itself (see NameBeforeAlias). Otherwise
// it is usually `alias` itself. But earlier versions also used aliases with only digits after the tilde. Such
// an alias looks like a name with a date, such as "backup~20240101.txt", so the file has another alias today,
// and the earlier one is returned. Returns an empty text if this process does not know `alias`.
VELX_TYPE std::string FormerDriveName(std::string_view alias);

// Looks in `folder` for a file whose name looks like `name` to people, and returns its host name. The names
// may differ in case, or store their accents differently (accents.h). Returns an empty text if there is no
// such file.
std::string NameReadAs(const std::string& folder, std::string_view name);

// Makes it faster to look for thousands of files in large folders. Normally, each search for a name that a
// folder does not have reads the whole folder if it has changed in the last two seconds, for example because
// files are being copied there. While a ManyFiles object exists, the list of names in a folder is kept for up
// to a second. So a file that another program has just created may be found only by its exact name.
class VELX_TYPE ManyFiles {
public:
    ManyFiles();
    ~ManyFiles();
    ManyFiles(const ManyFiles&) = delete;
};

// Whether `name` matches `pattern`. * stands for any number of characters, and ? for exactly one. Case does
// not matter.
VELX_TYPE bool MatchesPattern(std::string_view name, std::string_view pattern);

// Returns the sorted names of all entries in a host folder, without "." and "..". `error` receives 0 or an
// errno. After an error, the list may be incomplete.
std::vector<std::string> ListFolder(const std::string& folder, int* error = nullptr);

// A drive path whose folder has been converted to a path on the host. `folder` is the host folder, which need
// not exist, and `name` is the last name as the drive path writes it. `name` is empty for the top folder of a
// drive.
struct Place {
    std::string folder;
    std::string name;
};
std::optional<Place> FindPlace(std::string_view path);

// The parts of a drive path. `folder` is the host folder of the drive, and `names` are the names that lead
// from there to the file. StepsTo does not look for these names on the host, so it never waits for a remote
// drive.
struct Steps {
    std::string folder;
    std::vector<std::string> names;
};
std::optional<Steps> StepsTo(std::string_view path);

std::string JoinHostPath(const std::string& folder, const std::string& name);

// Returns the full path of a file. A file can be opened both by its name and by an alias of this name, so two
// different paths can mean the same file. This function replaces each alias by the name of the file if the
// code page can express this name. Differences in case can remain.
VELX_TYPE std::string UniquePath(std::string_view path);
// Like UniquePath, but for a path that a user has typed or a document contains. If there is no such file,
// returns the path of a file whose name looks the same to people (NameReadAs).
VELX_TYPE std::string PathMeant(std::string_view path);

// Renames a file without overwriting another one. Returns 0 or errno. This is EEXIST if there is already a
// file at `newPath`.
VELX_TYPE int RenameToFree(const std::string& hostPath, const std::string& newPath);

// Converts a host path to a form that remains valid when the host folder of a drive is moved, such as
// "C:/FOLDER/FILE". Use this for paths in stored data. The names are not converted to the code page. A path
// outside the folders of all drives is returned unchanged. Z: does not count here, because its folder is the
// root folder of the host. All symbolic links in `realPath` must have been resolved.
std::string MovablePath(const std::string& realPath);
// Returns the host path for a result of MovablePath. Returns an empty text if there is no such drive now.
std::string HostPathOfMovable(const std::string& movable);

// Returns the host folders of the drives that MovablePath uses, by drive letter. All symbolic links in the
// folders are resolved. A drive whose folder is inside the data folder is left out. The data folder is drive
// C:, so MovablePath returns paths on C: for the files of such a drive. The reason is that it can be a
// diskette drive, whose diskettes the user changes by renaming folders. "A:/FILE" could then mean a file on
// any of the diskettes.
std::map<char, std::string> DriveTops();

} // namespace platform
