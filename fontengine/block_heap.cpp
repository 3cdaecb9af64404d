#include "fontengine/block_heap.h"

#include "support/memory.h"

// The data follows. Used by one thread at a time, like everything in the engine.
struct FEBlockRef::Block {
    FEHeap* heap;
    int32_t users;
    int32_t size;
};

FEBlockRef::FEBlockRef(const FEBlockRef& other) : block_(other.block_) {
    if (block_) block_->users++;
}

FEBlockRef::~FEBlockRef() {
    if (!block_ || --block_->users > 0) return;
    block_->heap->used_ -= block_->size;
    RTfree(block_);
}

bool FEBlockRef::IsShared() const { return block_ && block_->users > 1; }

uint8_t* FEBlockRef::data() const { return reinterpret_cast<uint8_t*>(block_ + 1); }

FEBlockRef FEHeap::Alloc(int32_t bytes) {
    int32_t size = int32_t(sizeof(FEBlockRef::Block)) + ((bytes + 3) & ~3);
    while (size > limit - used_)
        if (size > limit || !purge_(size)) return {};
    auto* block = static_cast<FEBlockRef::Block*>(RTmalloc(size));
    if (!block) return {};
    *block = {this, 1, size};
    used_ += size;
    return FEBlockRef(block);
}
