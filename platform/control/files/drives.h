// Drive paths and the host's folders.
//
// Inside the system a path is a drive path in the process code page: C:\OS2\A.INI. Each drive
// letter stands for a host folder: C: for the system's own data folder (VELLIXA_DATA, else
// ~/.local/share/vellixa), Z: for the host's root. Names are found without regard to case, and
// ".." never leaves the folder of a drive. A name that the code page cannot express gets a
// short alias that stays the same and opens the file. Other letters, and paths such as
// \\SERVER\SHARE\FILE, can refer to shares; see redirector.h.
#pragma once

#include "platform/control/api.h"

#include <optional>
#include <string>
#include <string_view>

namespace platform {

struct VELX_TYPE Drive {
    std::string folder; // on the host
    bool remote = false;
    std::string share; // "\\SERVER\NAME" of a remote drive
};

// Z: always stands for the host's root.
VELX_TYPE void MapDrive(char letter, const Drive& drive);
VELX_TYPE void UnmapDrive(char letter);
VELX_TYPE std::optional<Drive> FindDrive(char letter);
VELX_TYPE char BootDrive();                        // 'C'
bool IsUsualDataFolder(const std::string& folder); // the one in this user's home folder
bool SetCurrentDrive(char letter);                 // false if there is none

// The host path of a drive path, existing or not; nothing when the drive is not mapped
// or the path leaves it.
VELX_TYPE std::optional<std::string> HostPath(std::string_view path);

// The drive path of a host path, absolute or relative to the host's current folder. The
// file need not exist: made by this drive path, it gets the name that the host path gave.
VELX_TYPE std::string DrivePath(std::string_view hostPath);

// A path with drive and without "." and "..": relative ones from the current drive and
// directory, which are those in which the process was started. A path that leaves its
// drive, or the name of a network share, stays as it is.
VELX_TYPE std::string FullPath(std::string_view path);

} // namespace platform
