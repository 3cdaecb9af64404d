/*
 * Wraps the viewer's allocator in two kinds of functions: those that pass their result through
 * Sure raise an error instead of returning null, and the others leave the check to the caller.
 */
#include "plugins/web/support/memory.h"

#include "support/error.h"

#include <cstring>

namespace {

void* Sure(void* block) {
    if (!block) Raise(kErrorOutOfMemory);
    return block;
}

} // namespace

void* PlugSupMalloc(int32_t size) { return Sure(RTmalloc(size)); }
void* PlugSupRealloc(void* block, int32_t size) { return Sure(RTrealloc(block, size)); }
void* PlugSupCalloc(int32_t count, int32_t size) { return Sure(PlugSupAllocZeroed(count, size)); }

void* PlugSupAllocZeroed(int32_t count, int32_t size) {
    // Multiplied in 64 bits, since 65536 times 65536 would not fit in 32. Such a size is refused
    // below.
    const int64_t bytes = int64_t(count) * size;
    if (count < 0 || size < 0 || bytes > INT32_MAX) return nullptr;
    void* block = RTmalloc(int32_t(bytes));
    return block ? std::memset(block, 0, size_t(bytes)) : nullptr;
}

char* PlugSupStrDup(const char* text) {
    char* copy = text ? static_cast<char*>(RTmalloc(int32_t(std::strlen(text) + 2))) : nullptr;
    return copy ? std::strcpy(copy, text) : nullptr;
}

void PlugSupFree(void* block) {
    if (block) RTfree(block);
}
