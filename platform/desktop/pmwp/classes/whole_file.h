// Files, read and written at once.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/files/files.h"

namespace platform::desktop {

// Empty when it cannot be read, or is too long: by default, for an attribute.
inline std::string ReadWholeFile(const std::string& path, size_t limit = 0xFFFF) {
    FileHandle file = 0;
    int64_t length = 0;
    if (OpenFile(path, Access::Read, &file)) return "";
    std::string bytes(FileLength(file, &length) || uint64_t(length) > limit ? 0 : length, '\0');
    size_t size = 0;
    const bool whole = ReadFile(file, bytes.data(), bytes.size(), &size) == 0 && size == bytes.size();
    CloseFile(file);
    return whole ? bytes : "";
}

inline bool WriteWholeFile(const std::string& path, const std::string& bytes) {
    FileHandle file = 0;
    if (OpenFile(path, Access::Create, &file)) return false;
    size_t size = 0;
    const bool written =
        WriteFile(file, bytes.data(), bytes.size(), &size) == 0 && SetFileLength(file, size) == 0;
    return CloseFile(file) == 0 && written;
}

} // namespace platform::desktop
