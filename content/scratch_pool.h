// Blocks of memory for the length of one operation, kept for the next one: the text code needs
// several for every string.
//
//     PDScratch<FixedPoint> advances(pool, count);
//     advances[0] = ...
#pragma once

#include "support/memory.h"

#include <vector>

class PDScratchPool {
public:
    static constexpr uint32_t kMax = 0xFFFF; // bytes; more raise kErrorListFull

    void* Get(uint32_t size);
    void Release(void* block); // null is ignored

private:
    struct Block {
        RTBlock<> bytes;
        uint32_t size;
        bool inUse;
    };
    std::vector<Block> blocks_;
};

template <class T> class PDScratch {
public:
    PDScratch(PDScratchPool& pool, size_t count)
        : pool_(pool), items_(static_cast<T*>(pool.Get(Size(count)))) {}
    ~PDScratch() { pool_.Release(items_); }
    PDScratch(const PDScratch&) = delete;
    PDScratch& operator=(const PDScratch&) = delete;

    T* get() const { return items_; }
    T& operator[](size_t index) const { return items_[index]; }

private:
    static uint32_t Size(size_t count) {
        return count > PDScratchPool::kMax ? UINT32_MAX : uint32_t(count * sizeof(T));
    }
    PDScratchPool& pool_;
    T* items_;
};
