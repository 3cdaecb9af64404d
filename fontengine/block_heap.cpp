// Each chunk is divided into blocks and holes (free space). Each of these has a record, which is linked to
// the records of its neighbors. A reference points to the block's record, which stays where it is when the
// block's data moves.
#include "fontengine/block_heap.h"

#include "support/memory.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

namespace {

constexpr int32_t kPageSize = 8192;
constexpr int32_t kLargeHeap = 32 * kPageSize, kLargeChunk = 4 * kPageSize;
constexpr int32_t kAlignment = 8;

// The heap has lists of holes (free blocks) for different sizes. Each list for less than kLeastLarge bytes
// contains holes of a single size.
constexpr int32_t kLeastLarge = 512;
constexpr int ListFor(int32_t size) {
    constexpr int kFirstLarge = kLeastLarge / kAlignment, kLeastWidth = std::bit_width(uint32_t(kLeastLarge));
    return size < kLeastLarge ? size / kAlignment
                              : kFirstLarge + std::bit_width(uint32_t(size)) - kLeastWidth;
}

constexpr int64_t RoundUp(int64_t size, int32_t unit) { return (size + unit - 1) / unit * unit; }

} // namespace

// The record of a block or hole. Like everything in the engine, it is used by only one thread at a time.
struct FEBlockRef::Block {
    FEHeap::Chunk* chunk;
    uint8_t* data;
    int32_t size;
    int32_t references;    // 0 for a hole
    Block *before, *after; // the neighbors in the chunk, null at its ends
    Block *previousHole = nullptr, *nextHole = nullptr;

    bool IsHole() const { return references == 0; }
    void TellNeighbors();
};

struct FEHeap::Chunk {
    FEHeap* heap;
    Chunk* next;
    RTBlock<uint8_t> memory;
    int32_t size;
    int32_t free = size;
    Block *first = nullptr, *last = nullptr;
};

void FEBlockRef::Block::TellNeighbors() {
    (before ? before->after : chunk->first) = this;
    (after ? after->before : chunk->last) = this;
}

// --- References ------------------------------------------------------------

FEBlockRef::FEBlockRef(const FEBlockRef& other) : block_(other.block_) {
    if (block_) block_->references++;
}

FEBlockRef::~FEBlockRef() {
    if (block_ && --block_->references == 0) block_->chunk->heap->Free(block_);
}

bool FEBlockRef::IsShared() const { return block_ && block_->references > 1; }

uint8_t* FEBlockRef::data() const { return block_->data; }

// --- The heap --------------------------------------------------------------

FEBlockRef FEHeap::Alloc(int32_t bytes) {
    if (RoundUp(bytes, kAlignment) > limit) return {};
    const auto size = int32_t(RoundUp(std::max(bytes, 1), kAlignment));
    while (size > limit - used_)
        if (!purge_(size)) return {};
    for (;;) {
        if (Block* block = Place(size)) {
            used_ += size;
            return FEBlockRef(block);
        }
        const bool mayCompact = blocks_ == kMovableBlocks && freed_ > 0;
        const bool isFragmented = mayCompact && used_ < total_ / 4 * 3 && freed_ > total_ / 4;
        if (!isFragmented && AddChunk(size)) continue;
        if (mayCompact)
            Compact();
        else if (!purge_(size))
            return {};
    }
}

FEHeap::Block* FEHeap::Place(int32_t size) {
    for (int list = ListFor(size); list < kHoleLists; list++)
        for (Block* hole = holes_[list]; hole; hole = hole->nextHole)
            if (hole->size >= size) return Take(hole, size);
    return nullptr;
}

// Uses a hole for a block of `size` bytes. The rest remains a hole.
FEHeap::Block* FEHeap::Take(Block* hole, int32_t size) {
    Unlist(hole);
    Block* block = hole;
    if (hole->size > size) {
        block = new Block{hole->chunk, hole->data, size, 1, hole->before, hole};
        block->TellNeighbors();
        hole->data += size;
        hole->size -= size;
        List(hole);
    }
    block->references = 1;
    block->chunk->free -= size;
    return block;
}

void FEHeap::List(Block* hole) {
    hole->previousHole = nullptr;
    hole->nextHole = std::exchange(holes_[ListFor(hole->size)], hole);
    if (hole->nextHole) hole->nextHole->previousHole = hole;
}

void FEHeap::Unlist(Block* hole) {
    (hole->previousHole ? hole->previousHole->nextHole : holes_[ListFor(hole->size)]) = hole->nextHole;
    if (hole->nextHole) hole->nextHole->previousHole = hole->previousHole;
}

// Adds a chunk with room for `size` bytes. Returns false if the limit or the memory does not allow it. The
// heap must be consistent when RTmalloc is called, because the allocator may purge caches and compact this
// very heap.
bool FEHeap::AddChunk(int32_t size) {
    const int32_t usual = limit >= kLargeHeap ? kLargeChunk : kPageSize;
    const int64_t bytes = std::max<int64_t>(usual, RoundUp(size, kPageSize));
    if (total_ + bytes > RoundUp(limit, usual)) return false;
    RTBlock<uint8_t> memory(static_cast<uint8_t*>(RTmalloc(int32_t(bytes))));
    if (!memory) return false;
    chunks_ = new Chunk{this, chunks_, std::move(memory), int32_t(bytes)};
    Block* const hole = new Block{chunks_, chunks_->memory.get(), chunks_->size, 0, nullptr, nullptr};
    hole->TellNeighbors();
    List(hole);
    total_ += chunks_->size;
    return true;
}

void FEHeap::Free(Block* block) {
    used_ -= block->size;
    freed_ += block->size;
    MakeHole(block);
}

// Turns a block into a hole, and joins it with the neighboring holes. Returns the resulting hole, or null if
// the chunk was released because it has no other blocks.
FEHeap::Block* FEHeap::MakeHole(Block* block) {
    block->chunk->free += block->size;
    block->references = 0;
    List(block);
    Block* hole = block->before && block->before->IsHole() ? block->before : block;
    while (hole->after && hole->after->IsHole()) Absorb(hole);
    if (hole->size < hole->chunk->size) return hole;
    Release(hole->chunk);
    return nullptr;
}

// Joins a hole with the hole that follows it.
void FEHeap::Absorb(Block* hole) {
    const std::unique_ptr<Block> next(hole->after);
    Unlist(next.get());
    Unlist(hole);
    hole->size += next->size;
    hole->after = next->after;
    hole->TellNeighbors();
    List(hole);
}

void FEHeap::Release(Chunk* chunk) {
    Chunk** link = &chunks_;
    while (*link != chunk) link = &(*link)->next;
    *link = chunk->next;
    total_ -= chunk->size;
    Unlist(chunk->first);
    delete chunk->first;
    delete chunk;
}

// --- Compaction ------------------------------------------------------------

// Closes the holes inside each chunk. Then moves blocks from the emptiest chunks to the fullest ones, to
// release the emptiest.
void FEHeap::Compact() {
    if (blocks_ != kMovableBlocks || std::exchange(freed_, 0) == 0) return;
    std::vector<Chunk*> chunks;
    for (Chunk* chunk = chunks_; chunk; chunk = chunk->next) chunks.push_back(chunk);
    for (Chunk* chunk : chunks) CloseHoles(chunk);
    std::ranges::sort(chunks, {}, &Chunk::free);
    size_t target = 0;
    for (size_t source = chunks.size(); source-- > 0;) {
        for (Block* block = chunks[source]->first; block; block = block->after) {
            if (block->references != 1) continue;
            const auto room = [&] {
                const Block* last = chunks[target]->last;
                return last->IsHole() ? last->size : 0;
            };
            while (target < source && room() < block->size) target++;
            if (target >= source) return;
            block = Move(block, chunks[target]->last);
            if (!block) break;
        }
    }
}

// Moves the blocks of a chunk towards its start. Blocks that are in use are not moved.
void FEHeap::CloseHoles(Chunk* chunk) {
    for (Block* hole = chunk->first; hole; hole = hole->after) {
        if (!hole->IsHole()) continue;
        while (hole->after && hole->after->references <= 1) {
            if (hole->after->IsHole())
                Absorb(hole);
            else
                Exchange(hole, hole->after);
        }
    }
}

void FEHeap::Exchange(Block* hole, Block* block) {
    std::memmove(hole->data, block->data, size_t(block->size));
    block->data = hole->data;
    hole->data += block->size;
    block->before = hole->before;
    hole->after = block->after;
    block->after = hole;
    hole->before = block;
    block->TellNeighbors();
    hole->TellNeighbors();
}

// Moves a block into a hole of another chunk. Returns the hole that the block leaves, or null if its old
// chunk became empty and was released.
FEHeap::Block* FEHeap::Move(Block* block, Block* hole) {
    Block* const place = Take(hole, block->size);
    std::memcpy(place->data, block->data, size_t(block->size));
    std::swap(block->chunk, place->chunk);
    std::swap(block->data, place->data);
    std::swap(block->before, place->before);
    std::swap(block->after, place->after);
    for (Block* each : {block, place}) each->TellNeighbors();
    return MakeHole(place);
}
