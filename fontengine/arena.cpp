// The entries are sorted by their position in the area. So the gaps between them never have to be joined.
#include "fontengine/arena.h"

#include "support/error.h"
#include "support/memory.h"

#include <algorithm>
#include <optional>
#include <vector>

struct FEArena {
    struct Entry {
        int16_t key;
        uint32_t start, length;
        uint64_t lastUse;
    };

    FEArenaLayout layout;
    RTBlock<> area;
    std::vector<Entry> entries; // sorted by `start`; has memory for `entryMax` entries from the beginning
    uint64_t clock = 0;

    std::span<uint8_t> DataOf(const Entry& entry) const { return {area.get() + entry.start, entry.length}; }
};

namespace {

using Entry = FEArena::Entry;

uint32_t Aligned(uint32_t offset) { return (offset + 3) & ~3u; }

bool Suits(const FEArenaLayout& layout, size_t length) {
    if (length == 0 || length > layout.areaBytes || (layout.entrySize && length != layout.entrySize))
        return false;
    return std::ranges::all_of(layout.keyData, [=](const FEArenaLayout::Range& range) {
        return uint64_t(range.offset) + range.length <= length;
    });
}

// Returns the position of the first gap with at least `length` bytes. Returns nothing if there is no such
// gap, or if the arena cannot have more entries.
std::optional<uint32_t> FindGap(const FEArena& arena, uint32_t length) {
    if (arena.entries.size() == arena.layout.entryMax) return {};
    uint32_t start = 0;
    for (const Entry& entry : arena.entries) {
        if (start + length <= entry.start) return start;
        start = Aligned(entry.start + entry.length);
    }
    return start + length <= arena.layout.areaBytes ? std::optional(start) : std::nullopt;
}

} // namespace

FEArena* FEArenaCreate(const FEArenaLayout& layout) {
    if (layout.entryMax == 0 || layout.entryMax > kFEArenaMostEntries) return nullptr;
    std::unique_ptr<FEArena> arena;
    const RTErrorCode error = RTTry([&] {
        arena = std::make_unique<FEArena>();
        arena->layout = layout;
        arena->layout.areaBytes = std::min(layout.areaBytes, kFEArenaMostBytes);
        arena->area.reset(static_cast<uint8_t*>(RTSureMalloc(int32_t(arena->layout.areaBytes))));
        arena->entries.reserve(layout.entryMax);
    });
    return error ? nullptr : arena.release();
}

void FEArenaDestroy(FEArena* arena) { delete arena; }

void FEArenaClear(FEArena& arena) { arena.entries.clear(); }

std::span<uint8_t> FEArenaFind(FEArena& arena, int16_t key, std::span<const uint8_t> keyData,
                               std::span<const uint8_t> keyData2) {
    for (Entry& entry : arena.entries) {
        const std::span<uint8_t> data = arena.DataOf(entry);
        const auto has = [&](const FEArenaLayout::Range& range, std::span<const uint8_t> wanted) {
            return wanted.empty() || std::ranges::equal(data.subspan(range.offset, range.length), wanted);
        };
        if (entry.key != key || !has(arena.layout.keyData[0], keyData) ||
            !has(arena.layout.keyData[1], keyData2))
            continue;
        entry.lastUse = ++arena.clock;
        return data;
    }
    return {};
}

std::span<uint8_t> FEArenaStore(FEArena& arena, int16_t key, std::span<const uint8_t> block) {
    if (!Suits(arena.layout, block.size())) return {};
    const auto length = uint32_t(block.size());
    std::optional<uint32_t> start;
    // Evict the least recently used blocks until there is a gap for the new block. An empty arena always has
    // room for it.
    while (!(start = FindGap(arena, length)))
        arena.entries.erase(std::ranges::min_element(arena.entries, {}, &Entry::lastUse));

    const auto place = std::ranges::lower_bound(arena.entries, *start, {}, &Entry::start);
    const std::span<uint8_t> copy =
        arena.DataOf(*arena.entries.insert(place, {key, *start, length, ++arena.clock}));
    std::ranges::copy(block, copy.begin());
    return copy;
}
