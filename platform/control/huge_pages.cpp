// TuneHeapForBitmaps makes the allocator take all but the largest blocks from its heap, and resize the heap
// in large steps. So a new bitmap reuses the pages of a freed one, without page faults.
#include "platform/control/huge_pages.h"

#include "platform/control/memory.h"

#include <atomic>
#include <cstdint>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {

namespace {

constexpr size_t kHugePage = 2 << 20;
constexpr size_t kStep = 32 << 20; // larger blocks are mapped separately

uintptr_t HeapEnd() { return reinterpret_cast<uintptr_t>(sbrk(0)); }
uintptr_t RoundUp(uintptr_t address) { return (address + kHugePage - 1) / kHugePage * kHugePage; }

void Advise(uintptr_t from, uintptr_t to) {
    from = RoundUp(from);
    if (from < to) madvise(reinterpret_cast<void*>(from), to - from, MADV_HUGEPAGE);
}

std::atomic<uintptr_t> heapStart = 0; // 0 until the program calls TuneHeapForBitmaps

} // namespace

void TuneHeapForBitmaps() {
    mallopt(M_MMAP_THRESHOLD, kStep);
    mallopt(M_TOP_PAD, kStep);
    mallopt(M_TRIM_THRESHOLD, 2 * kStep);
    heapStart = HeapEnd();
}

void PreferHugePages(void* block, size_t size) {
    if (!heapStart) return;
    static std::atomic<uintptr_t> advisedEnd = 0;
    if (const uintptr_t end = HeapEnd(); end != advisedEnd) Advise(heapStart, advisedEnd = end);
    const auto address = reinterpret_cast<uintptr_t>(block);
    if (size >= kStep) Advise(address, address + size);
}

} // namespace platform
