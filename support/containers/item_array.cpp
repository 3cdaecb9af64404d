// A growable array.
#include "support/containers/item_array.h"

#include "support/memory.h"

#include <cstring>

namespace {
constexpr int32_t kStep = 50;
constexpr int64_t kMostBytes = 65'000;
} // namespace

RTItemArray* RTItemArrayNew(int32_t capacity, int32_t itemSize) {
    // The block owns the zeroed items until release(), so that they have an owner while the second
    // allocation can still raise an error.
    RTBlock<uint8_t> items(static_cast<uint8_t*>(RTSureCalloc(capacity, itemSize)));
    auto* array = static_cast<RTItemArray*>(RTSureMalloc(sizeof(RTItemArray)));
    *array = {items.release(), capacity, 0, itemSize};
    return array;
}

void RTItemArrayFree(RTItemArray* array) {
    if (!array) return;
    RTfree(array->items);
    RTfree(array);
}

void* RTItemArrayAppend(RTItemArray* array) {
    if (array->count == array->capacity) {
        // The product has 64 bits, so it can be compared with the limit before it is cut to 32.
        // With 8-byte items and a capacity of 8,103, it is 8 * 8,153 = 65,224, and the append
        // fails.
        const int64_t size = int64_t(array->itemSize) * (array->capacity + kStep);
        void* items = size <= kMostBytes ? RTrealloc(array->items, int32_t(size)) : nullptr;
        // Nothing in the array has changed yet, so it stays usable with its old items.
        if (!items) return nullptr;
        array->items = static_cast<uint8_t*>(items);
        memset(array->items + array->itemSize * array->capacity, 0, size_t(array->itemSize * kStep));
        array->capacity += kStep;
    }
    return array->items + array->itemSize * array->count++;
}
