// A cache of data blocks, looked up by key, in one preallocated area.
//
// An arena holds data that can be recomputed. When it is full, the blocks that were used least
// recently are evicted, so the address of a block is good only until the next store.
// Internal to fontengine.
#pragma once

#include <array>
#include <cstdint>
#include <span>

struct FEArena;

inline constexpr uint32_t kFEArenaMostBytes = 65280;
inline constexpr uint32_t kFEArenaMostEntries = 8192;

struct FEArenaLayout {
    uint32_t areaBytes = 0; // at most kFEArenaMostBytes
    uint32_t entryMax = 0;
    uint32_t entrySize = 0; // of every block; 0 if they may have any size

    // Bytes inside each block that tell blocks with the same key apart.
    struct Range {
        uint32_t offset = 0, length = 0;
    };
    std::array<Range, 2> keyData = {};
};

// Null for too many entries, or without memory.
FEArena* FEArenaCreate(const FEArenaLayout& layout);
void FEArenaDestroy(FEArena* arena);
void FEArenaClear(FEArena& arena);

// The block with this key and, where they are given, these bytes in its ranges of key data.
// Empty when there is none. Blocks begin on multiples of 4 bytes.
std::span<uint8_t> FEArenaFind(FEArena& arena, int16_t key, std::span<const uint8_t> keyData = {},
                               std::span<const uint8_t> keyData2 = {});

// Returns the copy. Empty when the block is larger than the area or does not suit the layout.
std::span<uint8_t> FEArenaStore(FEArena& arena, int16_t key, std::span<const uint8_t> block);
