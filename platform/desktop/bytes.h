// Little-endian numbers and terminated texts in a string of bytes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform::desktop {

inline std::string Bytes(uint32_t number, size_t width) {
    std::string bytes;
    for (size_t i = 0; i < width; i++) bytes += char(number >> 8 * i);
    return bytes;
}

inline std::string Terminated(std::string_view text) { return std::string(text) + '\0'; }

// What lies past the end reads as zero or empty, and makes the reader false.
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
    uint32_t Number(size_t width) {
        uint32_t number = 0, shift = 0;
        for (char byte : Take(width)) number |= uint32_t(uint8_t(byte)) << shift, shift += 8;
        return number;
    }
    std::string Text() {
        const std::string text(Take(rest_.find('\0')));
        Take(1);
        return text;
    }

private:
    std::string_view rest_;
    bool sound_ = true;
};

// A run of terminated texts, up to an empty one or the end.
inline std::vector<std::string> Texts(std::string_view bytes) {
    std::vector<std::string> texts;
    ByteReader reader(bytes);
    for (std::string text; !(text = reader.Text()).empty();) texts.push_back(text);
    return texts;
}

// A run of 32-bit numbers.
inline std::vector<uint32_t> Numbers(std::string_view bytes) {
    std::vector<uint32_t> numbers(bytes.size() / 4);
    ByteReader reader(bytes);
    for (uint32_t& number : numbers) number = reader.Number(4);
    return numbers;
}
inline std::string Bytes(const std::vector<uint32_t>& numbers) {
    std::string bytes;
    for (uint32_t number : numbers) bytes += Bytes(number, 4);
    return bytes;
}

} // namespace platform::desktop
