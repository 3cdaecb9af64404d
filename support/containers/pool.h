// For plug-ins and their containers; the program itself allocates through support/memory.h.
//
// Pools of elements of one size, carved from larger blocks.
//
// A small node costs a few pointer operations instead of an allocation. Freed elements return
// to their pool; its memory is released when the pool is freed. New elements are not cleared.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct os_ElemPool;

// Elements per block: 0 or -1 for about 2 KB. Maximum: 0 or -1 for no limit, otherwise
// rounded up to whole blocks. `preallocated` elements are there from the start. `minimum`
// only shows in os_poolStatus. Raises kErrorBadParameter and kErrorOutOfMemory.
VELX_API os_ElemPool* os_newPool(int32_t elementSize, int32_t elementsPerBlock, int32_t maximum,
                                 int32_t preallocated, int32_t minimum);
VELX_API void os_freePool(os_ElemPool* pool);

VELX_API void* os_newElement(os_ElemPool* pool);     // raises kErrorOutOfMemory
VELX_API void* os_newPoolElement(os_ElemPool* pool); // null when the pool cannot grow
VELX_API void os_freeElement(os_ElemPool* pool, void* element);

struct os_PoolStatus {
    int32_t elementsPerBlock;
    int32_t capacity; // elements for which there is memory
    int32_t blockSize;
    int32_t maxBlocks;
    int32_t reserveBlocks;
};
VELX_API os_PoolStatus* os_poolStatus(const os_ElemPool* pool, os_PoolStatus* status);
