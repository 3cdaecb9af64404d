// A cache of data blocks in one preallocated area.
//
// When the arena is full, the least recently used blocks are evicted. So the address of a block is valid only
// until the next call of FEArenaStore.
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
    uint32_t entryMax = 0;  // the largest number of blocks
    uint32_t entrySize = 0; // the size of each block, or 0 if the sizes differ

    // A range of bytes in every block. FEArenaFind can compare these bytes, to tell apart blocks with the
    // same key. `offset` is counted from the start of the block.
    struct Range {
        uint32_t offset = 0, length = 0;
    };
    std::array<Range, 2> keyData = {};
};

// Creates an arena. Returns null if the layout has too many entries or none, or if memory runs out.
FEArena* FEArenaCreate(const FEArenaLayout& layout);
void FEArenaDestroy(FEArena* arena);
void FEArenaClear(FEArena& arena);

// Returns a block that was stored with `key`, or an empty span if there is none. Blocks are aligned to 4
// bytes.
//
// Several blocks can have the same key. They are told apart by their bytes in the ranges that
// FEArenaLayout::keyData defines. If `keyData` is given, it must be equal to the block's bytes in the first
// range. `keyData2` is compared with the second range.
std::span<uint8_t> FEArenaFind(FEArena& arena, int16_t key, std::span<const uint8_t> keyData = {},
                               std::span<const uint8_t> keyData2 = {});

// Copies a block into the arena, and returns the copy. Returns an empty span if the block does not suit the
// arena:
// - It is empty or larger than the arena.
// - Its size differs from FEArenaLayout::entrySize, and `entrySize` is not 0.
// - It is too short for the ranges in FEArenaLayout::keyData.
std::span<uint8_t> FEArenaStore(FEArena& arena, int16_t key, std::span<const uint8_t> block);
