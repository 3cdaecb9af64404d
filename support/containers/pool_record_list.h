// Lists whose elements never move, for programs that link to the core library. The suite itself uses the
// standard library.
//
// The list holds pointers to its elements, and frees them:
//
//     PoolRecLst* words = NewPoolRecLst(sizeof(Word), 0);
//     Word* word = PoolRecLstAt<Word>(words, PoolRecLstAdd(words, nullptr));
//
// Elements of up to 100 bytes come from a memory pool. Larger ones are allocated one by one.
#pragma once

#include "support/containers/record_list.h"

struct os_ElemPool;

struct PoolRecLst : RecLst {
    PoolRecLst(int32_t elementSize, int32_t blockSize);
    ~PoolRecLst();

    int32_t elementSize;
    int32_t elementsPerBlock;
    os_ElemPool* pool = nullptr; // created with the first small element
};

template <class T> T* PoolRecLstAt(PoolRecLst* list, uint16_t index) {
    return RecLstRecords<T*>(list)[index];
}

// Creates a list. `blockSize` is the approximate size of a block of the memory pool in bytes, or 0 for a
// default.
VELX_API PoolRecLst* NewPoolRecLst(int32_t elementSize, int32_t blockSize);
// Adds a copy of the element at `source`, or zeros if that is null, and returns its index.
VELX_API uint16_t PoolRecLstAdd(PoolRecLst* list, const void* source);
// Removes an entry of the list. Frees its element, unless the pointer in the entry is null.
VELX_API void PoolRecLstRemove(PoolRecLst* list, uint16_t index);
VELX_API void PoolRecLstDispose(PoolRecLst* list);
