// The process's memory with a budget.
//
// Bulk data is allocated here. The budget makes "out of memory" happen where it can still be
// handled: an allocation that would exceed it fails, and the caller can purge its caches and
// try again.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>

namespace platform {

// Null when the budget or the host's memory is used up.
VELX_TYPE void* Allocate(size_t size);
VELX_TYPE void* AllocateCleared(size_t size);
VELX_TYPE void* Reallocate(void* block, size_t size); // the block stays as it was on failure
VELX_TYPE void Free(void* block);
VELX_TYPE void FreeSecret(void* block); // overwrites the block first

// Bytes left of the budget, bytes in use, and the budget itself. It is 1 GB unless the
// environment variable PM_MEMORY names another number of megabytes.
VELX_TYPE uint64_t MemoryAvailable();
VELX_TYPE uint64_t MemoryUsed();
VELX_TYPE uint64_t SetMemoryBudget(uint64_t bytes); // returns the old one

// Sets the host's allocator, for the whole process, to keep large blocks for reuse and to ask for
// huge pages. Only a program's `main` calls it; only speed depends on it.
VELX_TYPE void TuneHeapForBitmaps();

} // namespace platform
