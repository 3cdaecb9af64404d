// The memory of cached glyphs and charstrings.
//
// An FEHeap is a budget. It hands out blocks until its limit is reached, then asks its
// owner to give up cached data. Blocks are counted with their users, so a purge in the
// middle of drawing takes no pixels away.
#pragma once

#include <cstdint>
#include <utility>

class FEHeap;

// One use of a block.
class FEBlockRef {
public:
    FEBlockRef() = default;
    FEBlockRef(const FEBlockRef& other);
    FEBlockRef(FEBlockRef&& other) noexcept : block_(std::exchange(other.block_, nullptr)) {}
    FEBlockRef& operator=(FEBlockRef other) noexcept {
        std::swap(block_, other.block_);
        return *this;
    }
    ~FEBlockRef();

    explicit operator bool() const { return block_ != nullptr; }
    bool IsShared() const;
    uint8_t* data() const;

private:
    friend class FEHeap;
    struct Block;
    explicit FEBlockRef(Block* block) : block_(block) {}

    Block* block_ = nullptr;
};

// Lives as long as the program: blocks may outlast the cache that they came from.
class FEHeap {
public:
    // Asked for so many bytes; answers whether anything was freed.
    using PurgeProc = bool (*)(int32_t bytes);

    explicit constexpr FEHeap(PurgeProc purge) : purge_(purge) {}

    // Nothing when the limit is reached and nothing more can be given up, or without memory.
    FEBlockRef Alloc(int32_t bytes);

    int32_t limit = 0;
    int32_t Used() const { return used_; }

private:
    friend class FEBlockRef;
    PurgeProc purge_;
    int32_t used_ = 0;
};
