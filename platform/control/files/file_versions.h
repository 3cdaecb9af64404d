// Telling one state of a file from the next: another program may rewrite a file that is open, or put a new
// one in its place.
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

// Reads at a position. That of the handle stays as it is, so that another thread may use it.
VELX_TYPE int ReadFileAt(FileHandle file, int64_t position, void* buffer, size_t count, size_t* done);
// From now on ReadFileAt reads the file itself and not what the host has kept, if the drive can do that. Some
// drives, such as those of sshfs, let the host keep one version for all readers of a path, even for those
// that still have the previous one open.
VELX_TYPE void ReadPastCache(FileHandle file);

// A drive path that leads to an open file for as long as it is open, even if it has no name any more.
VELX_TYPE std::string PathOfOpenFile(FileHandle file);

} // namespace platform
