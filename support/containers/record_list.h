// Record lists: growable arrays of records of one size, with a limit of 64 KB.
//
//     RecLst* ranges = NewRecLst(sizeof(Range));
//     RecLstAdd(ranges, &range);
//     for (Range& each : RecLstRecords<Range>(ranges)) ...
//
// A list with a record size of 1 is a buffer of bytes, to which values of different sizes can be appended.
//
// The records can move whenever a list grows or shrinks. A pointer counts as 4 bytes toward the limit of 64
// KB.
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
    uint16_t countedSize; // size of a record for the limit of 64 KB
    uint16_t count = 0;
    uint16_t capacity;
    uint16_t growth; // number of records by which a full list is enlarged
    uint8_t* records = nullptr;
};

template <class T> std::span<T> RecLstRecords(RecLst* list) {
    return {reinterpret_cast<T*>(list->records), list->count};
}

// These functions create a list or raise kErrorContainer. By default, a list has room for 4 records at first,
// and for 32 more whenever it is full. The first storage is filled with zeros.
VELX_API RecLst* NewRecLst(uint16_t recordSize);
inline RecLst* NewTempRecLst(uint16_t recordSize, int32_t) { return NewRecLst(recordSize); }
VELX_API RecLst* NewSizedRecLst(uint16_t recordSize, int32_t capacity, int32_t growth);
VELX_API RecLst* NewPointerRecLst(int32_t capacity, int32_t growth);
VELX_API void RecLstDispose(RecLst* list);

// RecLstAdd, RecLstDup and RecLstPushPtr append a record and return its index. A null `record` stands for
// zeros. Every function that makes a list larger raises kErrorListFull or kErrorContainer if the list would
// need 64 KB or more, and leaves the records unchanged.
VELX_API uint16_t RecLstAdd(RecLst* list, const void* record);
VELX_API uint16_t RecLstDup(RecLst* list); // appends a copy of the last record
VELX_API uint16_t RecLstPushPtr(RecLst* list, const void* pointer);

VELX_API void RecLstRemove(RecLst* list, uint16_t index);
VELX_API void RecLstMoreSlots(RecLst* list);
VELX_API void RecLstSetSize(RecLst* list, uint16_t count); // new records are not cleared
VELX_API void RecLstShrink(RecLst* list);                  // frees storage that is not used

// Calls `procedure` for each record in order until it returns false. Returns false if the procedure has done
// so.
using RecLstEnumProc = RTBool (*)(void* record, RTWord clientData);
VELX_API RTBool RecLstEnum(RecLst* list, RecLstEnumProc procedure, RTWord clientData);

// Sorts an array of pointers. `compare` gets the addresses of two elements of the array, not the pointers
// themselves.
using RecLstCompareProc = int16_t (*)(const void* a, const void* b);
VELX_API void RecLstSortArray(void* array, uint16_t count, RecLstCompareProc compare);

// --- Buffers: record size 1 ------------------------------------------------

// These functions append 2 or 4 bytes to a buffer and return their offset. For RecLstAppendAligned32, this is
// a multiple of 4.
VELX_API uint16_t RecLstAppend16(RecLst* buffer, const void* bytes);
VELX_API uint16_t RecLstAppend32(RecLst* buffer, const void* bytes);
VELX_API uint16_t RecLstAppendAligned32(RecLst* buffer, const void* bytes);
// Appends `length` bytes, or zeros if `bytes` is null. Returns their offset, which is a multiple of 8, so
// that they can be a record with pointers.
VELX_API uint16_t RecLstAppendRecord(RecLst* buffer, const void* bytes, uint16_t length);
// Appends a 16-bit length, the bytes, and a zero byte. Returns the offset of the bytes. If `bytes` is null,
// the caller fills them in later.
VELX_API uint16_t RecLstAppendBytes(RecLst* buffer, const void* bytes, uint16_t length);
