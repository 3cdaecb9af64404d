// Lists whose elements never move, for programs that link to the core library.
#include "support/containers/pool_record_list.h"

#include "support/containers/pool.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int32_t kDefaultBlockSize = 1024;
constexpr int32_t kMaxPooledSize = 100;

// The size of the elements alone decides where they come from, so one list never mixes elements
// from the pool with separately allocated ones. FreeElement and the destructor rely on this when
// they only test `pool`.
void* NewElement(PoolRecLst* list) {
    if (list->elementSize > kMaxPooledSize) return RTSureMalloc(list->elementSize);
    if (!list->pool) list->pool = os_newPool(list->elementSize, list->elementsPerBlock, 0, 0, 0);
    return os_newElement(list->pool);
}

void FreeElement(PoolRecLst* list, void* element) {
    if (!element) return;
    if (list->pool)
        os_freeElement(list->pool, element);
    else
        RTfree(element);
}

} // namespace

// With the default block size, 24-byte elements come in blocks of 1024 / 24 = 42. The base list
// holds just the pointers.
PoolRecLst::PoolRecLst(int32_t size, int32_t blockSize)
    : RecLst(sizeof(void*), kCountedPointerSize, 0, 0), elementSize(size),
      elementsPerBlock(std::max((blockSize > 0 ? blockSize : kDefaultBlockSize) / size, 1)) {}

PoolRecLst::~PoolRecLst() {
    // This has to happen before the base destructor frees the array of pointers. A pool releases
    // its elements together, so they need not be visited.
    if (pool)
        os_freePool(pool);
    else
        for (void* element : RecLstRecords<void*>(this)) RTfree(element);
}

PoolRecLst* NewPoolRecLst(int32_t elementSize, int32_t blockSize) {
    return new PoolRecLst(elementSize, blockSize);
}

uint16_t PoolRecLstAdd(PoolRecLst* list, const void* source) {
    // Makes room for the pointer first. If the list is full, the error is raised before an element
    // exists that nobody would free, and RecLstPushPtr below finds a free slot.
    if (list->count == list->capacity) RecLstMoreSlots(list);
    void* element = NewElement(list);
    if (source)
        std::memcpy(element, source, list->elementSize);
    else
        std::memset(element, 0, list->elementSize);
    return RecLstPushPtr(list, element);
}

void PoolRecLstRemove(PoolRecLst* list, uint16_t index) {
    // The element is freed first because RecLstRemove overwrites the entry that points to it.
    FreeElement(list, RecLstRecords<void*>(list)[index]);
    RecLstRemove(list, index);
}

void PoolRecLstDispose(PoolRecLst* list) { delete list; }
