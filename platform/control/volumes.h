// What the machine says about itself and its drives. It is set in MACHINE.CFG, a UTF-8 file at the
// top of the data folder, which a process reads once:
//
//     version 20.30
//     drive D /srv/archive                          the rest of the line is the host's folder
//     drive A disks/one                             a relative one lies in the data folder
//     A size 1457664
//     A label BACKUP
//     A system FAT
//     A removable
//
// A drive whose folder is missing is not ready. A medium is changed by renaming folders.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct SystemVersion {
    int major = 20, minor = 40;
};
VELX_TYPE SystemVersion QuerySystemVersion();

struct Volume {
    std::string label, fileSystem = "HPFS";
    bool removable = false, ready = false;
    uint64_t totalBytes = 0, freeBytes = 0; // the host's, unless a size is set
};
VELX_TYPE std::optional<Volume> QueryVolume(char letter); // nothing when there is no such drive

// For the inside of this folder: the drives that the file names, with the host's folders.
std::vector<std::pair<char, std::string>> ConfiguredDrives(const std::string& dataFolder);
// ENOSPC if an open file, at that length, would not fit on its drive; else 0.
int CheckRoom(int descriptor, int64_t length);
bool AnyDriveHasSize();

} // namespace platform
