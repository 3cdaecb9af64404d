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

} // namespace platform
