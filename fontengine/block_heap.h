// The memory of cached glyphs and charstrings.
//
// An FEHeap takes chunks of whole pages from the allocator and carves them into blocks. At its limit it asks
// its owner to evict cached data. Blocks of all sizes come and go, so a heap may defragment itself by moving
// blocks, and returns the chunks that become empty.
//
// Blocks are reference-counted. One that has more than one reference is in use: it is not moved, and if it is
// evicted while it is being drawn, its pixels stay valid. The address of any other block is valid only until
// the next allocation anywhere in the program.
#pragma once

#include <cstdint>
#include <utility>

class FEHeap;

// One reference to a block.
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

// Lives as long as the program, because blocks may outlast the cache that they came from.
class FEHeap {
public:
    // Is asked to free a number of bytes, and returns whether anything was freed.
    using PurgeProc = bool (*)(int32_t bytes);
    enum Blocks { kFixedBlocks, kMovableBlocks };

    constexpr FEHeap(PurgeProc purge, Blocks blocks) : purge_(purge), blocks_(blocks) {}

    // Returns no block when the limit is reached and nothing more can be evicted, or without memory.
    FEBlockRef Alloc(int32_t bytes);

    // Compacts the heap, and returns empty chunks to the allocator.
    void Compact();

    // The most bytes in blocks. The chunks may take as much, rounded up to a whole chunk.
    int32_t limit = 0;
    int32_t Used() const { return used_; }
    int32_t Total() const { return total_; } // in chunks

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
    int64_t freed_ = 0; // since the last compaction
};
