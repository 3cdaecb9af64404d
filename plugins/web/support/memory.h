// Functions for memory from the viewer's allocator.
#pragma once

#include "support/memory.h"

// These functions raise kErrorOutOfMemory if there is not enough memory.
void* PlugSupMalloc(int32_t size);
void* PlugSupRealloc(void* block, int32_t size);
void* PlugSupCalloc(int32_t count, int32_t size);

// These functions return null if there is not enough memory.
void* PlugSupAllocZeroed(int32_t count, int32_t size);
char* PlugSupStrDup(const char* text); // returns null if `text` is null

void PlugSupFree(void* block); // `block` may be null
