/*
 * Lends out blocks of memory and keeps them for later: Get prefers a free block that is large
 * enough, and Release just marks a block as free again, without giving its memory back.
 */
#include "content/scratch_pool.h"

#include "support/error.h"

#include <algorithm>

namespace {

constexpr size_t kSmallestBlock = 1024;

} // namespace

void* PDScratchPool::Get(size_t count, size_t itemSize) {
    if (count > kMostItems) Raise(kErrorListFull);
    const size_t size = count * itemSize;
    auto block = std::find_if(blocks_.begin(), blocks_.end(),
                              [&](const Block& each) { return !each.inUse && each.size >= size; });
    if (block == blocks_.end()) {
        // A free block that is too small is replaced by a larger one.
        block = std::find_if(blocks_.begin(), blocks_.end(), [](const Block& each) { return !each.inUse; });
        if (block == blocks_.end()) block = blocks_.insert(blocks_.end(), Block{});
        // The old bytes are freed first, so that both blocks need not exist at once. If the
        // allocation raises an error, the entry remains as a free block of size 0.
        block->bytes.reset();
        block->size = 0;
        const size_t newSize = std::max(size, kSmallestBlock);
        block->bytes.reset(static_cast<uint8_t*>(RTSureMalloc(int32_t(newSize))));
        block->size = newSize;
    }
    block->inUse = true;
    return block->bytes.get();
}

void PDScratchPool::Release(void* block) {
    for (Block& each : blocks_)
        if (each.inUse && each.bytes.get() == block) each.inUse = false;
}
