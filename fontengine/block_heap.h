// The memory for the pictures of glyphs, and for cached charstrings.
//
// An FEHeap takes chunks of whole pages from the allocator and divides them into blocks. When its limit is
// reached, it asks its owner to evict cached data. To avoid fragmentation, a heap can be allowed to move its
// blocks.
//
// Blocks are reference-counted. A block with more than one reference is in use. It is not moved, and its
// pixels stay valid even if the cache evicts it. A block with a single reference can be moved if the heap
// allows this. Its address is then valid only until the next allocation anywhere in the program.
#pragma once

#include <cstdint>
#include <utility>

class FEHeap;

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

// A heap with a limited size. It must exist as long as there are references to its blocks (FEBlockRef).
class FEHeap {
public:
    // A procedure that evicts cached blocks to make room for `bytes` new bytes. Returns whether it has freed
    // anything.
    using PurgeProc = bool (*)(int32_t bytes);
    enum Blocks { kFixedBlocks, kMovableBlocks };

    constexpr FEHeap(PurgeProc purge, Blocks blocks) : purge_(purge), blocks_(blocks) {}

    // Allocates a block. Returns an empty reference if there is no room for it.
    FEBlockRef Alloc(int32_t bytes);

    // Moves the blocks together and returns empty chunks to the allocator. Fixed blocks are not moved.
    void Compact();

    // The largest total size of all blocks, in bytes. The chunks in which the blocks lie can take more
    // memory, because this limit is rounded up to a whole number of chunks.
    int32_t limit = 0;
    int32_t Used() const { return used_; }
    int32_t Total() const { return total_; } // size of all chunks, in bytes

private:
    friend class FEBlockRef;
    using Block = FEBlockRef::Block;
    friend Block;
    struct Chunk;

    Block* Place(int32_t size);
    Block* Take(Block* hole, int32_t size);
    void List(Block* hole);
    void Unlist(Block* hole);
    bool AddChunk(int32_t size);
    void Free(Block* block);
    Block* MakeHole(Block* block);
    void Absorb(Block* hole);
    void Release(Chunk* chunk);
    void CloseHoles(Chunk* chunk);
    void Exchange(Block* hole, Block* block);
    Block* Move(Block* block, Block* hole);

    PurgeProc purge_;
    Blocks blocks_;
    Chunk* chunks_ = nullptr;
    static constexpr int kHoleLists = 88;
    Block* holes_[kHoleLists] = {};
    int32_t used_ = 0, total_ = 0;
    int64_t freed_ = 0; // bytes that were freed since the last compaction
};
