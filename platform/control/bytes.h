// Reads and writes little-endian numbers and zero-terminated texts in bytes.
#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

static_assert(std::endian::native == std::endian::little, "these copy the bytes of numbers");

// Returns the lowest `width` bytes of a number, in little-endian order.
inline std::string Bytes(uint64_t number, size_t width) {
    std::string bytes(reinterpret_cast<const char*>(&number), sizeof number);
    bytes.resize(width);
    return bytes;
}
inline std::string Bytes(const std::vector<uint32_t>& numbers) {
    std::string bytes;
    for (uint32_t number : numbers) bytes += Bytes(number, sizeof number);
    return bytes;
}

// Returns the little-endian number that consists of `bytes`. If there are fewer than 8, the missing ones
// count as zero.
inline uint64_t FromBytes(std::string_view bytes) {
    uint64_t number = 0;
    bytes.copy(reinterpret_cast<char*>(&number), sizeof number);
    return number;
}
inline uint64_t FromBytes(std::span<const uint8_t> bytes) {
    return FromBytes({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

inline std::string Terminated(std::string_view text) { return std::string(text) + '\0'; }

// NumberAt and TextAt return the number or the zero-terminated text at `offset`, or nothing if it is not
// completely within `bytes`.

inline std::optional<uint32_t> NumberAt(std::string_view bytes, size_t offset, size_t width) {
    if (offset > bytes.size() || width > bytes.size() - offset) return std::nullopt;
    return uint32_t(FromBytes(bytes.substr(offset, width)));
}

inline std::optional<std::string> TextAt(std::string_view bytes, size_t offset) {
    const size_t end = bytes.find('\0', offset);
    if (end == bytes.npos) return std::nullopt;
    return std::string(bytes.substr(offset, end - offset));
}

// Reads numbers and texts one after the other. Reading beyond the end returns zero or an empty text, and the
// reader then converts to false.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : rest_(bytes) {}

    explicit operator bool() const { return sound_; }
    bool HasMore() const { return sound_ && !rest_.empty(); }

    std::string_view Take(size_t count) {
        if (count > rest_.size()) sound_ = false;
        if (!sound_) return {};
        const std::string_view taken = rest_.substr(0, count);
        rest_.remove_prefix(count);
        return taken;
    }
    uint32_t Number(size_t width) { return uint32_t(FromBytes(Take(width))); }
    std::string Text() {
        const std::string text(Take(rest_.find('\0')));
        Take(1);
        return text;
    }

private:
    std::string_view rest_;
    bool sound_ = true;
};

// Returns the consecutive zero-terminated texts in `bytes`, up to an empty text or the end.
inline std::vector<std::string> Texts(std::string_view bytes) {
    std::vector<std::string> texts;
    ByteReader reader(bytes);
    for (std::string text; !(text = reader.Text()).empty();) texts.push_back(text);
    return texts;
}

// Returns the bytes as 32-bit little-endian numbers.
inline std::vector<uint32_t> Numbers(std::string_view bytes) {
    std::vector<uint32_t> numbers(bytes.size() / 4);
    ByteReader reader(bytes);
    for (uint32_t& number : numbers) number = reader.Number(4);
    return numbers;
}

} // namespace platform
