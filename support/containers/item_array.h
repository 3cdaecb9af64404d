// A growable array. The suite itself uses std::vector.
//
// All items have the same size. The array can grow up to 65,000 bytes.
#pragma once

#include <cstdint>

struct RTItemArray {
    uint8_t* items;
    int32_t capacity, count; // counted in items
    int32_t itemSize;
};

RTItemArray* RTItemArrayNew(int32_t capacity, int32_t itemSize); // raises kErrorOutOfMemory
void RTItemArrayFree(RTItemArray* array);

// Adds an item of zeros and returns its address, or null if the array can't grow. The other items may move.
void* RTItemArrayAppend(RTItemArray* array);
