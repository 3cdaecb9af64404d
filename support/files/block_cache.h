// The data of a file that has already arrived.
//
// The data of all arriving files is stored in one temporary file of at most 4,196,000 bytes. When it is full,
// the oldest pieces are evicted.
// Internal to support.
#pragma once

#include "support/files/byte_range.h"

#include <map>

namespace support {

class BlockCache {
public:
    BlockCache(); // raises an error if the temporary file can't be created
    ~BlockCache();
    BlockCache(const BlockCache&) = delete;
    BlockCache& operator=(const BlockCache&) = delete;

    // Stores data that has arrived, and evicts older data if there is not enough room. But if there are more
    // than 2,048,000 new bytes and not enough free room for them, raises kErrorFileOperation instead.
    void Push(int32_t offset, int32_t length, const void* data);

    // Returns how many bytes from the start of a range are in the cache without a gap.
    int32_t Held(int32_t offset, int32_t length) const;
    void CopyOut(int32_t offset, int32_t length, void* buffer) const; // all these bytes must be in the cache

    // Adds the parts of a range that are not in the cache to `missing`.
    void AddMissing(int32_t offset, int32_t length, RTByteRangeSet* missing) const;

private:
    friend class BackingStore;
    struct Piece {
        int32_t length;
        int32_t place;   // in the temporary file
        uint64_t number; // ascending, so that the oldest piece can be found
    };
    std::map<int32_t, Piece> pieces_; // by their offsets in the arriving file; they don't overlap
};

// Empties all caches and removes the temporary file.
void BlockCacheShutdown();

} // namespace support
