// For plug-ins; the program itself uses std::vector.
//
// A growable array of items of one size, up to 65,000 bytes altogether.
#pragma once

#include <cstdint>

struct RTItemArray {
    uint8_t* items;
    int32_t capacity, count; // items
    int32_t itemSize;
};

RTItemArray* RTItemArrayNew(int32_t capacity, int32_t itemSize); // raises kErrorOutOfMemory
void RTItemArrayFree(RTItemArray* array);

// The next item, filled with zeros; null when the array cannot grow. The others may move.
void* RTItemArrayAppend(RTItemArray* array);
