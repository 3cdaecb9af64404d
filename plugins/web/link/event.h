// The format of the data that a browser and the viewer exchange in shared memory. All numbers have 32 bits,
// the lowest byte first.
//
//     block       reply capacity, data length, data, reply area, a spare word
//     event       link, connection, number of parameters, total size, reply capacity, parameters
//     parameter   key, length, data, zeros up to a multiple of 4
//
// The data of a block is one event, and the key of its first parameter is its type. The other process may
// change the memory at any time, so each number is read only once.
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
int32_t WordAt(std::string_view bytes, size_t offset); // returns 0 if `offset` is outside

inline std::string TextIn(std::string_view bytes) { return std::string(bytes.substr(0, bytes.find('\0'))); }
// Returns `text` as a field of `size` bytes, cut or filled with zeros, and always terminated.
std::string Field(std::string_view text, size_t size);

// Makes a key from four characters, the highest byte first.
constexpr uint32_t Key(const char (&code)[5]) {
    return uint32_t(code[0]) << 24 | uint32_t(code[1]) << 16 | uint32_t(code[2]) << 8 | uint32_t(code[3]);
}

} // namespace ewh

// --- Blocks --------------------------------------------------------------------------

struct EWHDataBlock {
    std::string_view data;
    std::span<char> reply; // room for the reply; empty if none is wanted
};

size_t EWHBlockSize(size_t length, size_t capacity);
// Writes the header of a block to `memory`, which must have the size that EWHBlockSize returns. Returns the
// part of `memory` for the data, and clears everything behind this part.
std::span<char> EWHEncodeBlock(std::span<char> memory, size_t length, size_t capacity);
// Reads the header of a block. Returns nothing if its sizes exceed `memory`.
std::optional<EWHDataBlock> EWHDecodeBlock(std::span<char> memory);

// --- Events --------------------------------------------------------------------------

struct EWHEventParam {
    uint32_t key;
    std::string_view data;
};

// An event. It refers to the data of its parameters, but does not own it.
struct EWHEvent {
    std::vector<EWHEventParam> params;
    uint32_t link = 0, connection = 0; // windows of the sender, which the receiver ignores
    uint32_t capacity = 0;             // size of the reply area, if this is a reply

    uint32_t Type() const { return params.empty() ? 0 : params[0].key; }

    // These functions return the data of the first parameter whose key is `key`, or nothing if there is none.
    // Exactly also returns nothing if the data does not have `size` bytes, and Number if it does not have 4
    // bytes.
    std::optional<std::string_view> Find(uint32_t key) const;
    std::optional<std::string_view> Exactly(uint32_t key, size_t size) const;
    std::optional<int32_t> Number(uint32_t key) const;
    std::optional<std::string> Text(uint32_t key) const; // ends at the first zero byte
};

size_t EWHEventSize(const EWHEvent& event);
bool EWHEncodeEvent(const EWHEvent& event, std::span<char> memory); // false if `memory` is too small

// Reads the event at the beginning of `bytes`. Other data may follow the event. Returns nothing if the event
// is longer than `bytes`, or if a parameter reaches beyond the end of the event.
std::optional<EWHEvent> EWHDecodeEvent(std::string_view bytes, size_t* totalSize = nullptr);

// Returns the event in a block, or nothing if it is damaged. If the sender wants a reply, other data may
// follow the event in the block. Otherwise, such data counts as damage.
std::optional<EWHEvent> EWHEventOf(const EWHDataBlock& block);
