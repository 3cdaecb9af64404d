// Converts between drive paths and the paths of the host.
//
// Inside the system, a path is a drive path in the process code page, such as C:\OS2\A.INI, and each drive
// letter stands for a host folder. C: is the system's own data folder (VELLIXA_DATA, otherwise
// ~/.local/share/vellixa), and Z: is the root folder of the host. Case does not matter, and ".." never leaves
// the folder of a drive. If the code page cannot express a name, the drive path has an alias instead, which
// normally stays the same. Other drive letters, and paths such as \\SERVER\SHARE\FILE, can refer to network
// shares; see redirector.h.
#pragma once

#include "platform/control/api.h"

#include <optional>
#include <string>
#include <string_view>

namespace platform {

struct VELX_TYPE Drive {
    std::string folder; // on the host
    bool remote = false;
    std::string share; // "\\SERVER\NAME" if `remote` is true
};

// MapDrive makes a drive letter stand for a host folder, and UnmapDrive removes the drive. Neither has an
// effect on Z:, the root folder of the host.
VELX_TYPE void MapDrive(char letter, const Drive& drive);
VELX_TYPE void UnmapDrive(char letter);
VELX_TYPE std::optional<Drive> FindDrive(char letter);
VELX_TYPE char BootDrive(); // 'C'
// Whether `folder` is the default data folder in this user's home folder.
bool IsUsualDataFolder(const std::string& folder);
bool SetCurrentDrive(char letter); // false if there is no such drive

// Returns the host path for a drive path. The file need not exist. Returns nothing if there is no such drive,
// if ".." would leave the drive, or if a name is not allowed.
VELX_TYPE std::optional<std::string> HostPath(std::string_view path);

// Returns the drive path for a host path, which can be relative to the folder in which the process was
// started. The file need not exist yet. If this process creates it with the drive path, it gets exactly the
// name in `hostPath`, even if the code page cannot express that name.
VELX_TYPE std::string DrivePath(std::string_view hostPath);

// Returns `path` with its drive and without "." and "..". A relative path begins at the current drive and
// directory, initially those in which the process was started. A path that leaves its drive, or is on a
// network share, is returned unchanged.
VELX_TYPE std::string FullPath(std::string_view path);

} // namespace platform
