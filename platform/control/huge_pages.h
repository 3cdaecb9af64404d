// Asks the host for memory in pages of 2 MB instead of 4 KB.
//
// The first access to each page of memory causes a page fault. With pages of 4 KB, this takes longer for a
// bitmap than drawing on it. Most hosts use huge pages only if a program asks for them.
// Internal to platform/control.
#pragma once

#include <cstddef>

namespace platform {

// Tells the host to use huge pages for a block. Call this for each new block of the C library's allocator.
// This affects only the speed. Does nothing if TuneHeapForBitmaps was not called.
void PreferHugePages(void* block, size_t size);

} // namespace platform
