// Record lists: growable arrays of records of one size, whose storage never exceeds 64 KB.
//
//     RecLst* ranges = NewRecLst(sizeof(Range));
//     RecLstAdd(ranges, &range);
//     for (Range& each : RecLstRecords<Range>(ranges)) ...
//
// With a record size of 1 a list is a buffer to which values are appended at aligned
// offsets. Two forms are built on it: pool_record_list.h, lists of pointers to pooled elements,
// and segmented_list.h, buffers without the limit, whose items have 32-bit handles.
//
// Growing moves the storage, so addresses of records hold only until the next append.
// Lists of pointers hold as many as they would with 4-byte pointers.
#pragma once

#include "support/memory.h"
#include "support/types.h"

#include <span>

inline constexpr uint16_t kCountedPointerSize = 4;

struct RecLst : RTAllocated {
    RecLst(uint16_t recordSize, uint16_t countedSize, int32_t capacity, int32_t growth);
    ~RecLst() { RTfree(records); }
    RecLst(const RecLst&) = delete;
    RecLst& operator=(const RecLst&) = delete;

    uint16_t recordSize;
    uint16_t countedSize; // bytes that a record takes of the 64 KB
    uint16_t count = 0;
    uint16_t capacity;
    uint16_t growth; // records added when the list is full
    uint8_t* records = nullptr;
};

template <class T> std::span<T> RecLstRecords(RecLst* list) {
    return {reinterpret_cast<T*>(list->records), list->count};
}

// Room for 4 records and a growth of 32 unless given. The first storage is cleared. Raise
// kErrorContainer if it cannot be allocated.
VELX_API RecLst* NewRecLst(uint16_t recordSize);
inline RecLst* NewTempRecLst(uint16_t recordSize, int32_t) { return NewRecLst(recordSize); }
VELX_API RecLst* NewSizedRecLst(uint16_t recordSize, int32_t capacity, int32_t growth);
VELX_API RecLst* NewPointerRecLst(int32_t capacity, int32_t growth);
VELX_API void RecLstDispose(RecLst* list);

// Append and return the index. A null record is one of zeros. These and all that grows a
// list raise kErrorListFull beyond 64 KB, and then leave it as it was.
VELX_API uint16_t RecLstAdd(RecLst* list, const void* record);
VELX_API uint16_t RecLstDup(RecLst* list); // the last record once more
VELX_API uint16_t RecLstPushPtr(RecLst* list, const void* pointer);

VELX_API void RecLstRemove(RecLst* list, uint16_t index);
VELX_API void RecLstMoreSlots(RecLst* list);
VELX_API void RecLstSetSize(RecLst* list, uint16_t count); // new records are not cleared
VELX_API void RecLstShrink(RecLst* list);                  // the storage to what is used

// In order, until the procedure returns false; true when all were visited.
using RecLstEnumProc = RTBool (*)(void* record, RTWord clientData);
VELX_API RTBool RecLstEnum(RecLst* list, RecLstEnumProc procedure, RTWord clientData);

// Sorts pointers; the procedure gets the addresses of two of them.
using RecLstCompareProc = int16_t (*)(const void* a, const void* b);
VELX_API void RecLstSortArray(void* array, uint16_t count, RecLstCompareProc compare);

// --- Buffers: record size 1 ------------------------------------------------

// All return the offset of what was appended. Null bytes reserve the room.
VELX_API uint16_t RecLstAppend16(RecLst* buffer, const void* bytes);
VELX_API uint16_t RecLstAppend32(RecLst* buffer, const void* bytes);
VELX_API uint16_t RecLstAppendAligned32(RecLst* buffer, const void* bytes);
// Aligned to 8, so that a record can hold pointers.
VELX_API uint16_t RecLstAppendRecord(RecLst* buffer, const void* bytes, uint16_t length);
// A 16-bit length, the bytes, whose offset is returned, and a zero.
VELX_API uint16_t RecLstAppendBytes(RecLst* buffer, const void* bytes, uint16_t length);
