// Functions to detect that another program has rewritten or replaced a file while it is open.
#pragma once

#include "platform/control/files/files.h"

namespace platform {

struct FileVersion {
    uint64_t device = 0, number = 0;
    int64_t length = 0, seconds = 0, nanoseconds = 0;
    friend bool operator==(const FileVersion&, const FileVersion&) = default;
};
VELX_TYPE int GetFileVersion(FileHandle file, FileVersion* version);
VELX_TYPE int GetFileVersion(std::string_view path, FileVersion* version);

// Reads `count` bytes at `position`. The position of the file handle does not change, so other threads may
// use the handle.
VELX_TYPE int ReadFileAt(FileHandle file, int64_t position, void* buffer, size_t count, size_t* done);
// Makes ReadFileAt read the file itself instead of the host's cache, if the drive supports this. On some
// drives, such as those of sshfs, the host caches only one version of a file for each path. A program with
// the previous version open would then read data of the new version.
VELX_TYPE void ReadPastCache(FileHandle file);

// Returns a drive path that leads to the open file until it is closed, even after it was renamed or deleted.
VELX_TYPE std::string PathOfOpenFile(FileHandle file);

} // namespace platform
