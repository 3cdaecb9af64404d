// The configuration of the machine and its drives. It is set in MACHINE.CFG, a UTF-8 file at the
// top of the data folder, which a process reads once:
//
//     version 20.30
//     bios F8 0B abios                              model and submodel; the last word may be missing
//     drive D /srv/archive                          the rest of the line is the host's folder
//     drive A disks/one                             a relative one is in the data folder
//     A size 1457664
//     A label BACKUP
//     A system FAT
//     A removable
//
// A drive whose folder is missing is not ready, and a medium is changed by renaming folders. The
// properties of the medium are in the file ".volume" in its root folder, which overrides the lines above:
// "size", "label" and "system", and the lines "unformatted", "protected" and "erasable". Files on a drive
// with a size take whole sectors, and fail with "disk full" when those are used up.
#pragma once

#include "platform/control/return_codes.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Drives are numbered from 1 for A:; 0 is the current one. These return ERROR_INVALID_DRIVE, and for
// the medium ERROR_NOT_READY, ERROR_NOT_DOS_DISK (it is unformatted) or ERROR_WRITE_PROTECT.

// Bit n - 1 of the map is set if there is a drive n. Either may be null.
VELX_API APIRET DosQueryCurrentDisk(uint32_t* current, uint32_t* map);
// For paths without a drive. Its current directory is its top, unless the process was started on it.
VELX_API APIRET DosSetDefaultDisk(uint32_t drive);

struct FSALLOCATE {
    uint32_t cSectorUnit, cbSector;
    uint64_t cUnit, cUnitAvail;
};
VELX_API APIRET DosQueryFSInfo(uint32_t drive, FSALLOCATE* space);
VELX_API APIRET DosQueryVolumeLabel(uint32_t drive, std::string* label);
// Up to 11 characters, else ERROR_LABEL_TOO_LONG. ERROR_ACCESS_DENIED for the host's own drive.
VELX_API APIRET DosSetVolumeLabel(uint32_t drive, const char* label);

enum : uint16_t { FSAT_LOCALDRV = 3, FSAT_REMOTEDRV = 4 };
struct FSQBUFFER {
    uint16_t iType;        // FSAT_
    std::string szFSDName; // the file system, such as "HPFS"
};
VELX_API APIRET DosQueryFSAttach(const char* drive, FSQBUFFER* attached); // by its name: "C:"
// Of the drive, so it needs no medium.
VELX_API APIRET DosQueryRemovable(uint32_t drive, bool* removable);

namespace platform {

struct SystemVersion {
    int major = 20, minor = 40;
};
VELX_TYPE SystemVersion QuerySystemVersion();

struct Bios {
    unsigned model = 0xFC, submodel = 1;
    bool hasAbios = false;
};
VELX_TYPE Bios QueryBios();

struct Volume {
    std::string label, fileSystem = "HPFS";
    bool removable = false, ready = false, formatted = true, writeProtected = false;
    uint64_t totalBytes = 0, freeBytes = 0; // the host's, unless a size is set
    bool hasSize = false;
};
VELX_TYPE std::optional<Volume> QueryVolume(char letter); // nothing when there is no such drive

// Deletes all that is on a medium. A folder becomes a medium by being formatted while it is empty,
// which marks it as "erasable". Any other may hold the user's own files, so the result is
// ERROR_ACCESS_DENIED. The same applies to a link, a copy of a medium, and a folder that contains
// another drive or a mount point of the host. ERROR_GEN_FAILURE means that not all could be deleted.
VELX_TYPE APIRET FormatVolume(char letter, const std::string& fileSystem, const std::string& label);

// For the inside of the platform. The drives that the file names, with the host's folders:
std::vector<std::pair<char, std::string>> ConfiguredDrives(const std::string& dataFolder);
// Returns 0, or the errno if the medium of the path is missing, unformatted or protected.
int CheckMedium(std::string_view path, bool toWrite);
// ENOSPC if an open file, at that length, would not fit on its drive; else 0.
int CheckRoom(int descriptor, int64_t length);
bool HasRoom(std::string_view path, uint64_t bytes); // on the drive of that path
uint64_t StoredBytes(const std::string& hostPath);   // of a file or folder, in whole sectors
bool AnyDriveIsLimited();

} // namespace platform
