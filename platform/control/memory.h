// Allocates memory within a budget for the whole process.
//
// Use these functions for large data, such as images and documents. An allocation that would exceed the
// budget fails while the host still has memory, so the caller can free its caches and try again.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>

namespace platform {

// These functions return null if the memory budget of the process would be exceeded, or if the host has no
// memory left.
VELX_TYPE void* Allocate(size_t size);
VELX_TYPE void* AllocateCleared(size_t size);
VELX_TYPE void* Reallocate(void* block, size_t size); // if it returns null, `block` is unchanged
VELX_TYPE void Free(void* block);
VELX_TYPE void FreeSecret(void* block); // overwrites the block first

// These functions query and set the memory budget of the process, in bytes. Initially, it is 1 GB, or the
// number of megabytes in the environment variable PM_MEMORY. MemoryAvailable returns the part of the budget
// that is not used.
VELX_TYPE uint64_t MemoryAvailable();
VELX_TYPE uint64_t MemoryUsed();
VELX_TYPE uint64_t SetMemoryBudget(uint64_t bytes); // returns the previous budget

// Makes the allocator of the C library keep large blocks for reuse and ask for huge pages. This affects only
// the speed, but in the whole process, so only the `main` function of a program calls it.
VELX_TYPE void TuneHeapForBitmaps();

} // namespace platform
