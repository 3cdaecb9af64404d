// Memory from the host's allocator.
#pragma once

#include "support/memory.h"

// These raise kErrorOutOfMemory.
void* PlugSupMalloc(int32_t size);
void* PlugSupRealloc(void* block, int32_t size);
void* PlugSupCalloc(int32_t count, int32_t size);

// These return null.
void* PlugSupAllocZeroed(int32_t count, int32_t size);
char* PlugSupStrDup(const char* text); // null for null

void PlugSupFree(void* block); // null is ignored
