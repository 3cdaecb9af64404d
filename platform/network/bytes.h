// Little-endian numbers and terminated texts in the bytes of files, logs and answers.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform::network {

inline std::string LittleEndian(uint64_t number, size_t width) {
    std::string bytes;
    for (; width > 0; width--, number >>= 8) bytes += char(number);
    return bytes;
}

// These two return nothing unless all of it lies inside the bytes.

inline std::optional<uint32_t> NumberAt(std::string_view bytes, size_t offset, size_t width) {
    if (offset > bytes.size() || width > bytes.size() - offset) return std::nullopt;
    uint32_t number = 0;
    while (width-- > 0) number = number << 8 | uint8_t(bytes[offset + width]);
    return number;
}

inline std::optional<std::string> TextAt(std::string_view bytes, size_t offset) {
    const size_t end = bytes.find('\0', offset);
    if (end == bytes.npos) return std::nullopt;
    return std::string(bytes.substr(offset, end - offset));
}

} // namespace platform::network
