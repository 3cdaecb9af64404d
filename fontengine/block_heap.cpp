// A chunk lists its blocks in the order of their addresses; the holes are what lies between them. References
// point to these records, which stay where they are when the data moves.
#include "fontengine/block_heap.h"

#include "support/memory.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr int32_t kPageSize = 8192;
constexpr int32_t kLargeHeap = 32 * kPageSize, kLargeChunk = 4 * kPageSize;
constexpr int32_t kAlignment = 8;

constexpr int64_t RoundUp(int64_t size, int32_t unit) { return (size + unit - 1) / unit * unit; }

} // namespace

// Used by one thread at a time, like everything in the engine.
struct FEBlockRef::Block {
    FEHeap::Chunk* chunk;
    uint8_t* data;
    int32_t size;
    int32_t references;
};

struct FEHeap::Chunk {
    FEHeap* heap;
    Chunk* next;
    RTBlock<uint8_t> memory;
    int32_t size;
    int32_t free = size;
    int32_t largestHole = size; // at most
    std::vector<Block*> blocks = {};

    // Gives the block the first hole that is large enough, without copying its data.
    bool Insert(Block* block);
    void Remove(const Block* block);
    void CloseHoles();
};

bool FEHeap::Chunk::Insert(Block* block) {
    if (block->size > std::min(free, largestHole)) return false;
    uint8_t* start = memory.get();
    int32_t largest = 0;
    for (auto after = blocks.begin();; after++) {
        const bool isLast = after == blocks.end();
        const auto hole = int32_t((isLast ? memory.get() + size : (*after)->data) - start);
        if (hole >= block->size) {
            blocks.insert(after, block);
            block->chunk = this;
            block->data = start;
            free -= block->size;
            return true;
        }
        largest = std::max(largest, hole);
        if (isLast) break;
        start = (*after)->data + (*after)->size;
    }
    largestHole = largest;
    return false;
}

void FEHeap::Chunk::Remove(const Block* block) {
    std::erase(blocks, block);
    largestHole = free += block->size;
}

void FEHeap::Chunk::CloseHoles() {
    uint8_t* start = memory.get();
    for (Block* block : blocks) {
        if (block->references == 1 && block->data != start)
            block->data = static_cast<uint8_t*>(std::memmove(start, block->data, size_t(block->size)));
        start = block->data + block->size;
    }
    largestHole = free;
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
        if (Block* block = Place(size)) return FEBlockRef(block);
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
    auto block = std::make_unique<Block>(Block{nullptr, nullptr, size, 1});
    for (Chunk* chunk = chunks_; chunk; chunk = chunk->next) {
        if (!chunk->Insert(block.get())) continue;
        used_ += size;
        return block.release();
    }
    return nullptr;
}

// The allocator may purge and compact this very heap before it returns.
bool FEHeap::AddChunk(int32_t size) {
    const int32_t usual = limit >= kLargeHeap ? kLargeChunk : kPageSize;
    const int64_t bytes = std::max<int64_t>(usual, RoundUp(size, kPageSize));
    if (total_ + bytes > RoundUp(limit, usual)) return false;
    RTBlock<uint8_t> memory(static_cast<uint8_t*>(RTmalloc(int32_t(bytes))));
    if (!memory) return false;
    chunks_ = new Chunk{this, chunks_, std::move(memory), int32_t(bytes)};
    total_ += chunks_->size;
    return true;
}

void FEHeap::Free(Block* block) {
    Chunk* const chunk = block->chunk;
    chunk->Remove(block);
    used_ -= block->size;
    freed_ += block->size;
    delete block;
    if (chunk->blocks.empty()) ReleaseEmptyChunks();
}

void FEHeap::ReleaseEmptyChunks() {
    for (Chunk** link = &chunks_; *link;) {
        if ((*link)->blocks.empty()) {
            total_ -= (*link)->size;
            delete std::exchange(*link, (*link)->next);
        } else {
            link = &(*link)->next;
        }
    }
}

// The emptiest chunks are cleared into the holes of the fullest.
void FEHeap::Compact() {
    if (blocks_ != kMovableBlocks || std::exchange(freed_, 0) == 0) return;
    std::vector<Chunk*> chunks;
    for (Chunk* chunk = chunks_; chunk; chunk = chunk->next) {
        chunk->CloseHoles();
        chunks.push_back(chunk);
    }
    std::ranges::sort(chunks, {}, &Chunk::free);
    while (chunks.size() > 1) {
        Chunk* const source = chunks.back();
        chunks.pop_back();
        for (size_t i = source->blocks.size(); i-- > 0;) {
            Block* const block = source->blocks[i];
            const uint8_t* const data = block->data;
            const auto takes = [=](Chunk* target) { return target->Insert(block); };
            if (block->references > 1 || std::ranges::none_of(chunks, takes)) continue;
            std::memcpy(block->data, data, size_t(block->size));
            source->Remove(block);
        }
        source->CloseHoles();
    }
    ReleaseEmptyChunks();
}
