// The budget counts the real size of each block in the C library's allocator, so the blocks need no header
// with their size. The size is reserved before the block is allocated, so that several threads cannot exceed
// the budget together.
#include "platform/control/memory.h"

#include "platform/control/huge_pages.h"
#include "platform/control/pixel_memory.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <malloc.h>
#include <new>

namespace platform {

namespace {

constexpr uint64_t kMegabyte = 1 << 20;
constexpr uint64_t kDefaultMegabytes = 1024;

std::atomic<uint64_t> used{0};

std::atomic<uint64_t>& Budget() {
    static std::atomic<uint64_t> budget = [] {
        uint32_t megabytes = 0;
        if (const char* text = getenv("PM_MEMORY")) std::from_chars(text, text + strlen(text), megabytes);
        return (megabytes ? megabytes : kDefaultMegabytes) * kMegabyte;
    }();
    return budget;
}

bool Reserve(uint64_t size) {
    uint64_t budget = Budget(), now = used;
    do {
        if (now > budget || size > budget - now) return false;
    } while (!used.compare_exchange_weak(now, now + size));
    return true;
}

// Corrects the number of used bytes after an allocation. `reserved` bytes were counted for `block`, but its
// actual size can be different.
void* Settle(void* block, uint64_t reserved) {
    const size_t size = malloc_usable_size(block); // 0 if `block` is null
    used += size - reserved;
    PreferHugePages(block, size);
    return block;
}

} // namespace

void* Allocate(size_t size) { return Reserve(size) ? Settle(malloc(size), size) : nullptr; }

void* AllocateCleared(size_t size) { return Reserve(size) ? Settle(calloc(size, 1), size) : nullptr; }

void* Reallocate(void* block, size_t size) {
    if (!block) return Allocate(size);
    size = std::max<size_t>(size, 1); // for size 0, realloc would free the block
    size_t old = malloc_usable_size(block), more = size > old ? size - old : 0;
    if (!Reserve(more)) return nullptr;
    void* moved = realloc(block, size);
    if (!moved) {
        used -= more;
        return nullptr;
    }
    return Settle(moved, old + more);
}

void Free(void* block) {
    used -= malloc_usable_size(block);
    free(block);
}

void FreeSecret(void* block) {
    if (block) explicit_bzero(block, malloc_usable_size(block));
    Free(block);
}

void* AllocatePixels(size_t size) {
    void* pixels = calloc(std::max<size_t>(size, 1), 1);
    if (!pixels) throw std::bad_alloc();
    PreferHugePages(pixels, size); // before the first access to the pixels
    return pixels;
}

uint64_t MemoryUsed() { return used; }

uint64_t MemoryAvailable() {
    uint64_t budget = Budget(), now = used;
    return budget > now ? budget - now : 0;
}

uint64_t SetMemoryBudget(uint64_t bytes) { return Budget().exchange(bytes); }

} // namespace platform
