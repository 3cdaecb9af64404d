// Converts between the names of files on the host and their names in drive paths.
//
// Names in drive paths are found without regard to case. A host name with characters that the code page
// lacks, or that are special in drive paths, has an alias: some of its plain letters and digits, and a number
// that is calculated from the whole name. So the alias is the same in every process and code page. Only names
// that would have the same alias get other ones.
#pragma once

#include "platform/control/api.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Returns the name that drive paths use for the host file `hostName`. Usually, this is `hostName` in the
// process code page. If that is not possible, it is a short alias.
VELX_TYPE std::string DriveName(const std::string& hostName);

// HostName converts `name`, a name in a drive path, to the real name of the file in the host folder `folder`.
// If there is no such file, it returns the name that a new file would get, as NewHostName does. Both
// functions return nothing if `name` is not allowed in drive paths.
std::optional<std::string> HostName(const std::string& folder, std::string_view name);
std::optional<std::string> NewHostName(std::string_view name);

// Returns the real name of the file for which `alias` stands. Returns an empty text if drive paths cannot
// contain this name, which is the usual reason for an alias. Also returns an empty text if this process does
// not know `alias`.
//
// A name that itself looks like an alias, such as "~32JHS1EB.pdf", gets an alias, too. This function returns
// such a name, because paths that earlier versions of this program have stored contain it unchanged.
VELX_TYPE std::string NameBeforeAlias(std::string_view alias);
// Returns the name that earlier versions of this program used in drive paths for the file with the alias
// `alias`. For most files, they used the same alias. For some files, they used the real name (see
// NameBeforeAlias) or another alias. Returns an empty text if this process does not know `alias`.
VELX_TYPE std::string FormerDriveName(std::string_view alias);

// Looks in the host folder `folder` for a file whose name looks like `name` to people, and returns the real
// name of this file. Returns an empty text if there is none. The names may differ in case, or store their
// accents differently (accents.h).
std::string NameReadAs(const std::string& folder, std::string_view name);

// Makes it faster to look for thousands of files in large folders. Normally, each search for a missing name
// reads the whole folder if it has changed in the last two seconds. While a ManyFiles object exists, the
// names that were read are used for up to a second. If another program creates a file in this time, it may be
// found only by its exact name, and not yet by its alias or by its name in another case.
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
// not exist, and `name` the last name in the drive path, or empty for the top folder of a drive.
struct Place {
    std::string folder;
    std::string name;
};
std::optional<Place> FindPlace(std::string_view path);

// A drive path, split into its parts: the host folder of the drive, and the names that lead from there to the
// file. StepsTo does not look for the file on the host, so it never waits for a remote drive.
struct Steps {
    std::string folder;
    std::vector<std::string> names;
};
std::optional<Steps> StepsTo(std::string_view path);

std::string JoinHostPath(const std::string& folder, const std::string& name);

// Returns the full path of a file. If the path contains an alias (see DriveName) for a name that the code
// page can express, the alias is replaced by this name. The case of letters can still differ from that of the
// file's real name.
VELX_TYPE std::string UniquePath(std::string_view path);
// Like UniquePath, but for a path that a user has typed or a document contains. If there is no such file,
// returns the path of a file whose name looks the same to people (NameReadAs).
VELX_TYPE std::string PathMeant(std::string_view path);

// Renames a file without overwriting another one. Returns 0 or errno: EEXIST if there is already a file at
// `newPath`.
VELX_TYPE int RenameToFree(const std::string& hostPath, const std::string& newPath);

// Converts a host path to a form that remains valid when the host folder of a drive is moved, such as
// "C:/FOLDER/FILE". Use this for paths in stored data. The names are not converted to the code page. All
// symbolic links in `realPath` must have been resolved. If the file is on no drive except Z:, which is the
// root folder of the host, the path is returned unchanged.
std::string MovablePath(const std::string& realPath);
// Converts a path from MovablePath, such as "C:/FOLDER/FILE", back to a host path. Returns an empty text if
// the drive in this path does not exist now.
std::string HostPathOfMovable(const std::string& movable);

// Returns the host folders of the drives that MovablePath uses, by drive letter. All symbolic links in the
// folders are resolved. A drive whose folder is inside the data folder is left out, because it can be a
// diskette drive: "A:/FILE" would mean a different file after each change of the diskette.
std::map<char, std::string> DriveTops();

} // namespace platform
