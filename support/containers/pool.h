// Memory pools for programs that link to the core library, and for some of the containers in this folder.
//
// All elements of a pool have the same size and are parts of larger blocks, so that allocating one is fast.
// Freed elements are reused, but the blocks are released only with the whole pool. New elements are not
// cleared.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct os_ElemPool;

// Creates a pool. If `elementsPerBlock` is 0 or -1, a default is used. If `maximum` is 0 or -1, the number of
// elements is not limited. Otherwise the limit is rounded up to whole blocks. Memory for `preallocated`
// elements is allocated at once. `minimum` only appears in the result of os_poolStatus. Raises
// kErrorBadParameter or kErrorOutOfMemory.
VELX_API os_ElemPool* os_newPool(int32_t elementSize, int32_t elementsPerBlock, int32_t maximum,
                                 int32_t preallocated, int32_t minimum);
VELX_API void os_freePool(os_ElemPool* pool);

VELX_API void* os_newElement(os_ElemPool* pool);     // raises kErrorOutOfMemory
VELX_API void* os_newPoolElement(os_ElemPool* pool); // returns null if the pool can't grow
VELX_API void os_freeElement(os_ElemPool* pool, void* element);

struct os_PoolStatus {
    int32_t elementsPerBlock;
    int32_t capacity; // number of elements for which memory is allocated
    int32_t blockSize;
    int32_t maxBlocks;
    int32_t reserveBlocks;
};
VELX_API os_PoolStatus* os_poolStatus(const os_ElemPool* pool, os_PoolStatus* status);
