// The bytes that cross the browser link. All numbers have 32 bits, the lowest byte first.
//
//     block       reply capacity, data length, data, reply area, a spare word
//     event       link, connection, number of parameters, total size, reply capacity, parameters
//     parameter   key, length, data, zeros up to a multiple of 4
//
// The data of a block is one event, and the key of an event's first parameter is its type. Another process
// has written them, and may still do so while they are read.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ewh {

// --- Numbers and texts ---------------------------------------------------------------

std::string Words(std::initializer_list<int64_t> numbers);
int32_t WordAt(std::string_view bytes, size_t offset); // 0 outside the bytes

inline std::string TextIn(std::string_view bytes) { return std::string(bytes.substr(0, bytes.find('\0'))); }
std::string Field(std::string_view text, size_t size); // cut or filled with zeros; always terminated

// The first character is the highest byte.
constexpr uint32_t Key(const char (&code)[5]) {
    return uint32_t(code[0]) << 24 | uint32_t(code[1]) << 16 | uint32_t(code[2]) << 8 | uint32_t(code[3]);
}

} // namespace ewh

// --- Blocks --------------------------------------------------------------------------

struct EWHDataBlock {
    std::string_view data;
    std::span<char> reply; // empty if none is wanted
};

size_t EWHBlockSize(size_t length, size_t capacity);
// The memory has that size. Returns the room for the data; what lies behind that is cleared.
std::span<char> EWHEncodeBlock(std::span<char> memory, size_t length, size_t capacity);
std::optional<EWHDataBlock> EWHDecodeBlock(std::span<char> memory); // nothing if it claims more than there is

// --- Events --------------------------------------------------------------------------

struct EWHEventParam {
    uint32_t key;
    std::string_view data;
};

// It doesn't own the data of its parameters.
struct EWHEvent {
    std::vector<EWHEventParam> params;
    uint32_t link = 0, connection = 0; // numbers that mean something to the sender alone
    uint32_t capacity = 0;             // of a reply: the size of its area

    uint32_t Type() const { return params.empty() ? 0 : params[0].key; }

    // Each looks at the first parameter with the key.
    std::optional<std::string_view> Find(uint32_t key) const;
    std::optional<std::string_view> Exactly(uint32_t key, size_t size) const;
    std::optional<int32_t> Number(uint32_t key) const;
    std::optional<std::string> Text(uint32_t key) const; // up to a zero byte, if there is one
};

size_t EWHEventSize(const EWHEvent& event);
bool EWHEncodeEvent(const EWHEvent& event, std::span<char> memory); // false if it doesn't fit

// Nothing unless the event lies inside the bytes and every parameter inside the event. More bytes may follow.
std::optional<EWHEvent> EWHDecodeEvent(std::string_view bytes, size_t* totalSize = nullptr);

// The event in a block. Only one that wants a reply may be shorter than the block's data.
std::optional<EWHEvent> EWHEventOf(const EWHDataBlock& block);
