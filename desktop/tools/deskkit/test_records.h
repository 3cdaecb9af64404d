// Builds object records and handle tables for tests, byte by byte. Shares no code with the desktop, so that
// it cannot repeat its errors.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace by_hand {

// Puts the low byte first, so 0x1234 becomes 34 12. Bits above the lower 16 are dropped.
inline std::string U16(size_t number) { return {char(number), char(number >> 8)}; }
inline std::string U32(size_t number) { return U16(number) + U16(number >> 16); }

inline std::string Tag(int type, int number, const std::string& value) {
    return U16(type) + U16(number) + U16(value.size()) + value;
}
inline std::string Long(int number, uint32_t value) { return Tag(2, number, U32(value)); }
// The terminating zero is part of the value, so "abc" is stored with the length 4.
inline std::string Text(int number, const std::string& text) { return Tag(3, number, text + '\0'); }

// Returns `size` zero bytes, with 32-bit numbers at some offsets.
inline std::string Fixed(size_t size, const std::map<size_t, uint32_t>& numbers) {
    // The 4 spare bytes let a number overlap the end and be cut off there. With a size of 6 and a
    // number at offset 4, only its lower two bytes remain.
    std::string bytes(size + 4, '\0');
    for (const auto& [offset, value] : numbers) bytes.replace(offset, 4, U32(value));
    return bytes.substr(0, size);
}
inline std::string Fixed(int number, size_t size, const std::map<size_t, uint32_t>& numbers) {
    return Tag(4, number, Fixed(size, numbers));
}

// The key 0xFFFF ends the list, so no text can use it.
inline std::string List(int number, const std::map<int, std::string>& texts) {
    std::string bytes;
    for (const auto& [key, text] : texts) bytes += U16(key) + text + '\0';
    return Tag(4, number, bytes + U16(0xFFFF));
}

// The stored length counts only the tags, not the name or its zero.
inline std::string Block(const std::string& name, const std::string& tags) {
    return U16(0x7777) + U16(tags.size()) + name + '\0' + tags;
}

inline std::string Record(const std::string& className, const std::string& blocks,
                          const std::string& more = "end") {
    // The offset includes its own 4 bytes but not `more`. With the class "WPFolder" and no blocks,
    // it is 4 + 9 + 16 = 29.
    const std::string body = className + '\0' + std::string(16, '\xAB') + blocks;
    return U32(4 + body.size()) + body + more;
}

inline std::string Drive(const std::string& name) { return "DRIV" + std::string(16, '\1') + name + '\0'; }
// The length of the name does not include the zero after it.
inline std::string Node(int number, int parent, const std::string& name) {
    return "NODE" + U16(9) + U16(number) + U16(parent) + std::string(20, '\2') + U16(name.size()) + name +
           '\0';
}

} // namespace by_hand
