// The part of a file that has arrived.
//
// The bytes of all arriving files lie in one temporary file of at most 4,096,000 bytes, which is made with
// the first cache. When it is full the oldest pieces are evicted; they are then missing again and must be
// asked for again.
// Internal to support.
#pragma once

#include "support/files/byte_range.h"

#include <map>

namespace support {

class BlockCache {
public:
    BlockCache(); // raises when the temporary file cannot be made
    ~BlockCache();
    BlockCache(const BlockCache&) = delete;
    BlockCache& operator=(const BlockCache&) = delete;

    // Keeps the bytes that are not there yet. Raises kErrorFileOperation for more new data than eviction can
    // make room for.
    void Push(int32_t offset, int32_t length, const void* data);

    // How many contiguous bytes of a range are available from its start.
    int32_t Held(int32_t offset, int32_t length) const;
    void CopyOut(int32_t offset, int32_t length, void* buffer) const; // only bytes that are there

    // Adds the missing parts of a range to a set.
    void AddMissing(int32_t offset, int32_t length, RTByteRangeSet* missing) const;

private:
    friend class BackingStore;
    struct Piece {
        int32_t length;
        int32_t place;   // in the temporary file
        uint64_t number; // counts the pieces stored, so that the oldest can be found
    };
    std::map<int32_t, Piece> pieces_; // by offset; they don't overlap
};

// Empties all caches and removes the temporary file.
void BlockCacheShutdown();

} // namespace support
