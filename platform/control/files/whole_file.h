// Reads or writes a whole file in one call. Functions that return an int return 0 or the host's errno.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

// Reads the whole file at `path`. Returns EMSGSIZE if the file has more than `limit` bytes. `bytes` is empty
// after an error.
VELX_TYPE int ReadWholeFile(std::string_view path, size_t limit, std::string* bytes);

// Returns the contents of a file, or an empty text if the file cannot be read or has more than `limit` bytes.
inline std::string ReadWholeFile(std::string_view path, size_t limit) {
    std::string bytes;
    ReadWholeFile(path, limit, &bytes);
    return bytes;
}

// Replaces or creates the file at `path`, and waits until it is on the disk. After an error or a crash, the
// old file is still there. If `path` is a pipe or a device, `bytes` are written to it. But for a block
// device, such as /dev/sda, the result is EACCES.
VELX_TYPE int ReplaceWholeFile(std::string_view path, std::string_view bytes);
// Like ReplaceWholeFile, but does not wait for the disk, so the file may be empty after a power failure.
VELX_TYPE int ReplaceWholeFileUnsynced(std::string_view path, std::string_view bytes);

// Appends `bytes` to a file, which is created if it is missing. After an error, an existing file has its old
// contents.
VELX_TYPE int AppendToFile(std::string_view path, std::string_view bytes);

} // namespace platform
