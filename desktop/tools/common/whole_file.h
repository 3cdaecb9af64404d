// Files that are read and written at once.
#pragma once

#include "platform/control/files/files.h"
#include "platform/control/return_codes.h"

#include <cerrno>

namespace desktools {

// ERROR_NOT_ENOUGH_MEMORY for a file of more than `limit` bytes.
inline APIRET ReadWholeFile(const std::string& path, std::string* bytes, size_t limit) {
    platform::FileHandle file = 0;
    int64_t length = 0;
    size_t done = 0;
    int error = platform::OpenFile(path, platform::Access::Read, &file);
    if (!error) error = platform::FileLength(file, &length);
    if (!error && uint64_t(length) > limit) error = ENOMEM;
    bytes->resize(error ? 0 : length);
    if (!error) error = platform::ReadFile(file, bytes->data(), bytes->size(), &done);
    bytes->resize(error ? 0 : done);
    if (file) platform::CloseFile(file);
    return error ? platform::ReturnCodeOf(error) : APIRET(NO_ERROR);
}

// The bytes are on the disk when this returns. A failure leaves a part of them there.
inline APIRET WriteWholeFile(const std::string& path, std::string_view bytes) {
    platform::FileHandle file = 0;
    size_t done = 0;
    int error = platform::OpenFile(path, platform::Access::Create, &file);
    if (!error) error = platform::SetFileLength(file, 0);
    if (!error) error = platform::WriteFile(file, bytes.data(), bytes.size(), &done);
    if (!error) error = platform::FlushFile(file);
    if (file) platform::CloseFile(file);
    return error ? platform::ReturnCodeOf(error) : APIRET(NO_ERROR);
}

} // namespace desktools
