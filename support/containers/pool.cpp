// Memory pools for programs that link to the core library.
#include "support/containers/pool.h"

#include "support/error.h"
#include "support/memory.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace {

constexpr int32_t kDefaultBlockSize = 2172;
constexpr int32_t kAlignment = 8;

// Rounds a size up to a multiple of `unit`: RoundUp(10, 8) is 17 / 8 * 8 = 16.
int32_t RoundUp(int32_t size, int32_t unit) { return (size + unit - 1) / unit * unit; }

} // namespace

struct os_ElemPool : RTAllocated {
    // A freed element holds the link to the next free one in its own memory, so the list of free
    // elements needs no storage. Rounding element sizes up to 8 bytes makes room for the link.
    struct FreeElement {
        FreeElement* next;
    };

    int32_t elementSize;
    int32_t elementsPerBlock;
    int32_t maxBlocks = INT32_MAX;
    int32_t reserveBlocks = 0;
    int32_t preallocated;
    int32_t blockCount = 0; // without the preallocated one

    FreeElement* free = nullptr;
    uint8_t* next = nullptr; // `next` to `end`: the unused elements of the newest block
    uint8_t* end = nullptr;
    std::vector<RTBlock<>> blocks;

    // Replaces the range from `next` to `end`, so it may only be called when that range is used
    // up. Otherwise the rest of the previous block would be lost until the pool is freed.
    bool AddBlock(int32_t elements) {
        int64_t size = int64_t(elements) * elementSize;
        if (size > INT32_MAX) return false;
        RTBlock<> block(static_cast<uint8_t*>(RTmalloc(int32_t(size))));
        if (!block) return false;
        next = block.get();
        end = next + size;
        blocks.push_back(std::move(block));
        return true;
    }

    bool Grow() {
        // A failed attempt does not count as a block, so a later call can try again.
        if (blockCount == maxBlocks || !AddBlock(elementsPerBlock)) return false;
        blockCount++;
        return true;
    }
};

os_ElemPool* os_newPool(int32_t elementSize, int32_t elementsPerBlock, int32_t maximum, int32_t preallocated,
                        int32_t minimum) {
    if (elementsPerBlock < -1 || maximum < -1 || preallocated < 0 || minimum < 0) Raise(kErrorBadParameter);
    // A size of 0 would lead to a division by zero in the calculation of the default below.
    elementSize = std::max(elementSize, 1);
    // The default number of elements in a block is calculated with an element size that is rounded up to 4
    // bytes, although this pool rounds it up to 8. Other programs know this number from os_poolStatus, so it
    // must not change.
    if (elementsPerBlock <= 0) elementsPerBlock = std::max(kDefaultBlockSize / RoundUp(elementSize, 4), 1);
    // Number of blocks needed in addition to the preallocated one, rounded up. For 100 elements
    // with 20 preallocated and 32 per block, it is (100 - 20 + 31) / 32 = 3.
    auto blocksFor = [&](int32_t elements) {
        return int32_t((int64_t(elements) - preallocated + elementsPerBlock - 1) / elementsPerBlock);
    };

    std::unique_ptr<os_ElemPool> pool(new os_ElemPool);
    pool->elementSize = RoundUp(elementSize, kAlignment);
    pool->elementsPerBlock = elementsPerBlock;
    pool->preallocated = preallocated;
    // If the preallocated elements already cover the maximum, the result can be negative. The
    // limit is then 0, and the pool never grows.
    if (maximum > 0) pool->maxBlocks = std::max(blocksFor(maximum), 0);
    if (minimum > preallocated) pool->reserveBlocks = blocksFor(minimum);
    // Calls AddBlock rather than Grow, so that this block is not counted toward maxBlocks.
    if (preallocated > 0 && !pool->AddBlock(preallocated)) Raise(kErrorOutOfMemory);
    return pool.release();
}

void os_freePool(os_ElemPool* pool) { delete pool; }

void* os_newPoolElement(os_ElemPool* pool) {
    // The element that was freed last is reused first. The newest block is only touched when no
    // freed element is left.
    if (os_ElemPool::FreeElement* element = pool->free) {
        pool->free = element->next;
        return element;
    }
    // Both pointers are null in a pool without preallocated elements, so its first block is
    // allocated here, with the first element.
    if (pool->next == pool->end && !pool->Grow()) return nullptr;
    void* element = pool->next;
    pool->next += pool->elementSize;
    return element;
}

void* os_newElement(os_ElemPool* pool) {
    void* element = os_newPoolElement(pool);
    if (!element) Raise(kErrorOutOfMemory);
    return element;
}

void os_freeElement(os_ElemPool* pool, void* element) {
    // Overwrites the beginning of the element. The element must come from this pool and must not
    // be free already, or the list of free elements would be corrupted.
    pool->free = new (element) os_ElemPool::FreeElement{pool->free};
}

os_PoolStatus* os_poolStatus(const os_ElemPool* pool, os_PoolStatus* status) {
    *status = {pool->elementsPerBlock, pool->blockCount * pool->elementsPerBlock + pool->preallocated,
               pool->elementsPerBlock * pool->elementSize, pool->maxBlocks, pool->reserveBlocks};
    return status;
}
