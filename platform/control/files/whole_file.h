// Files that are read or written in one step. An int is 0 or the host's errno.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

// EMSGSIZE for a file of more than `limit` bytes. `bytes` is empty after a failure.
VELX_TYPE int ReadWholeFile(std::string_view path, size_t limit, std::string* bytes);

// Empty when it cannot be read or is longer.
inline std::string ReadWholeFile(std::string_view path, size_t limit) {
    std::string bytes;
    ReadWholeFile(path, limit, &bytes);
    return bytes;
}

// If anything goes wrong, such as a full drive or a crash, the old file remains. The new one is on the disk
// when this returns. A device or a pipe stays and is written to.
VELX_TYPE int ReplaceWholeFile(std::string_view path, std::string_view bytes);
// The same without waiting for the disk: after a power failure the file may be empty.
VELX_TYPE int ReplaceWholeFileUnsynced(std::string_view path, std::string_view bytes);

// Makes a missing file. A failure leaves an existing one as it was.
VELX_TYPE int AppendToFile(std::string_view path, std::string_view bytes);

} // namespace platform
