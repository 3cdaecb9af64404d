// Reads the configuration of the machine and its drives, and keeps drives within their configured sizes. The
// configuration is in MACHINE.CFG, a UTF-8 file in the top folder of the data folder. Programs must be
// restarted after a change. The file looks like this:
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
// If the folder of a drive is missing, the drive is not ready. The user changes a diskette by renaming
// folders. The file ".volume" in the top folder of a diskette overrides the lines above. It can have the
// lines "size", "label" and "system", and also "unformatted", "protected" and "erasable". On a drive with a
// size, files take whole sectors, and writing fails with "disk full" when all are used.
#pragma once

#include "platform/control/return_codes.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// In the functions below, drive A: is 1, and 0 is the current drive. They return ERROR_INVALID_DRIVE if there
// is no such drive. Functions that need the diskette return ERROR_NOT_READY if it is missing,
// ERROR_NOT_DOS_DISK if it is unformatted, and ERROR_WRITE_PROTECT if they cannot write to it.

// Returns the number of the current drive, and a bit map of all drives. The lowest bit stands for A:. Either
// pointer may be null.
VELX_API APIRET DosQueryCurrentDisk(uint32_t* current, uint32_t* map);
// Sets the current drive, which applies to paths without a drive letter. `drive` must not be 0. The current
// directory is then the folder in which the process was started, if that is on this drive. Otherwise, it is
// the top folder of the drive.
VELX_API APIRET DosSetDefaultDisk(uint32_t drive);

struct FSALLOCATE {
    uint32_t cSectorUnit, cbSector;
    uint64_t cUnit, cUnitAvail;
};
VELX_API APIRET DosQueryFSInfo(uint32_t drive, FSALLOCATE* space);
VELX_API APIRET DosQueryVolumeLabel(uint32_t drive, std::string* label);
// Sets the label of a drive. Returns ERROR_LABEL_TOO_LONG if it has more than 11 bytes, and
// ERROR_ACCESS_DENIED for Z:, the host's own drive.
VELX_API APIRET DosSetVolumeLabel(uint32_t drive, const char* label);

enum : uint16_t { FSAT_LOCALDRV = 3, FSAT_REMOTEDRV = 4 };
struct FSQBUFFER {
    uint16_t iType;        // an FSAT_ value
    std::string szFSDName; // the file system, such as "HPFS"
};
VELX_API APIRET DosQueryFSAttach(const char* drive, FSQBUFFER* attached); // `drive` is a name such as "C:"
// Stores in `removable` whether the medium in a drive can be changed, like a diskette. The drive may be
// empty.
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
    uint64_t totalBytes = 0, freeBytes = 0; // those of the host, unless `hasSize` is true
    bool hasSize = false;
};
VELX_TYPE std::optional<Volume> QueryVolume(char letter); // nothing if there is no such drive

// Formats a diskette, which deletes all its files. Returns ERROR_GEN_FAILURE if some files could not be
// deleted.
//
// A diskette is a folder of the host. To protect the user's own files, this folder must be empty, or have
// been empty when it was first formatted. If somebody copies a formatted folder, the copy counts as a new
// folder. The folder must not be a symbolic link, and must not contain another drive or a mount point.
// Otherwise, returns ERROR_ACCESS_DENIED.
VELX_TYPE APIRET FormatVolume(char letter, const std::string& fileSystem, const std::string& label);

// Returns the letters and host folders of the drives in MACHINE.CFG.
std::vector<std::pair<char, std::string>> ConfiguredDrives(const std::string& dataFolder);
// Returns an errno if the medium in the drive of `path` is missing or unformatted. If `toWrite` is true, also
// returns an errno if the medium is write-protected. Otherwise returns 0.
int CheckMedium(std::string_view path, bool toWrite);
// Returns ENOSPC if the drive of an open file has no room for the file to grow to `length` bytes, otherwise
// 0.
int CheckRoom(int descriptor, int64_t length);
// Whether the drive of `path` has room for `bytes` more bytes. True for drives without a configured size.
bool HasRoom(std::string_view path, uint64_t bytes);
// Returns the number of bytes that a file, or a folder with its contents, needs on a drive whose size is
// limited in MACHINE.CFG or ".volume". On such a drive, files take whole sectors. `hostPath` can be on any
// drive, so that the caller can check whether a copy would fit.
uint64_t StoredBytes(const std::string& hostPath);
bool AnyDriveIsLimited();

} // namespace platform
