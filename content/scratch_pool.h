// A pool of memory blocks. Drawing a string needs several blocks, so they are kept and used again.
//
//     PDScratch<FixedPoint> advances(pool, count);
//     advances[0] = ...
#pragma once

#include "support/memory.h"

#include <vector>

class PDScratchPool {
public:
    static constexpr size_t kMostItems = 0xFFFF; // for larger blocks, Get raises kErrorListFull

    void* Get(size_t count, size_t itemSize);
    void Release(void* block); // null is ignored

private:
    struct Block {
        RTBlock<> bytes;
        size_t size;
        bool inUse;
    };
    std::vector<Block> blocks_;
};

template <class T> class PDScratch {
public:
    PDScratch(PDScratchPool& pool, size_t count)
        : pool_(pool), items_(static_cast<T*>(pool.Get(count, sizeof(T)))) {}
    ~PDScratch() { pool_.Release(items_); }
    PDScratch(const PDScratch&) = delete;
    PDScratch& operator=(const PDScratch&) = delete;

    T* get() const { return items_; }
    T& operator[](size_t index) const { return items_[index]; }

private:
    PDScratchPool& pool_;
    T* items_;
};
