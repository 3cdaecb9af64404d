// For plug-ins; the program itself uses the containers of the standard library.
//
// Lists of pointers to elements that the list owns.
//
//     PoolRecLst* words = NewPoolRecLst(sizeof(Word), 0);
//     Word* word = PoolRecLstAt<Word>(words, PoolRecLstAdd(words, nullptr));
//
// Elements never move. Small ones come from a pool, larger ones are allocated one by one.
#pragma once

#include "support/containers/record_list.h"

struct os_ElemPool;

struct PoolRecLst : RecLst {
    PoolRecLst(int32_t elementSize, int32_t blockSize);
    ~PoolRecLst();

    int32_t elementSize;
    int32_t elementsPerBlock;
    os_ElemPool* pool = nullptr; // made with the first small element
};

template <class T> T* PoolRecLstAt(PoolRecLst* list, uint16_t index) {
    return RecLstRecords<T*>(list)[index];
}

VELX_API PoolRecLst* NewPoolRecLst(int32_t elementSize, int32_t blockSize); // in bytes; 0: about 1 KB
VELX_API uint16_t PoolRecLstAdd(PoolRecLst* list, const void* source);      // a copy, or cleared for null
VELX_API void PoolRecLstRemove(PoolRecLst* list, uint16_t index);
VELX_API void PoolRecLstDispose(PoolRecLst* list);
