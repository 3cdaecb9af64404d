/*
 * Keeps records of one size in a single block of memory, which is reallocated as the list grows or
 * shrinks. Appending goes through AddSlot for records or Reserve for bytes. Both call
 * RecLstMoreSlots when the storage is full, and that leads to Resize, which checks the limits
 * before it touches the storage. Removing and shrinking use CutTo instead, where a failed
 * reallocation does no harm. Since the storage can move, addresses are calculated from indexes or
 * offsets after room has been made.
 */
#include "support/containers/record_list.h"

#include "support/error.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr uint32_t kMaxStorage = 65536;
constexpr int kDefaultCapacity = 4;
constexpr int kDefaultGrowth = 32;

uint8_t* RecordAt(RecLst* list, uint32_t index) { return list->records + size_t(index) * list->recordSize; }

void Resize(RecLst* list, uint32_t capacity) {
    // The limit uses countedSize, not the real size. For pointers, which count as 4 bytes, a
    // capacity of 16,383 is accepted, 16,384 raises kErrorContainer, and 16,385 raises
    // kErrorListFull. For single bytes, the second test applies, since `capacity` has 16 bits in
    // the list.
    if (capacity * list->countedSize > kMaxStorage || capacity > UINT16_MAX) Raise(kErrorListFull);
    if (capacity * list->countedSize == kMaxStorage) Raise(kErrorContainer);
    // The capacity is stored only after the reallocation has succeeded, so an error leaves a
    // consistent list.
    list->records = static_cast<uint8_t*>(RTSureRealloc(list->records, int32_t(capacity * list->recordSize)));
    list->capacity = uint16_t(capacity);
}

// Shrinks the storage of `list` to `capacity` records, or leaves it as it is if it can't be reallocated.
void CutTo(RecLst* list, uint32_t capacity) {
    void* cut = RTrealloc(list->records, int32_t(capacity * list->recordSize));
    if (!cut) return;
    list->records = static_cast<uint8_t*>(cut);
    list->capacity = uint16_t(capacity);
}

uint8_t* AddSlot(RecLst* list) {
    if (list->count == list->capacity) RecLstMoreSlots(list);
    // The address is taken after the list has grown, because growing may move the records.
    return RecordAt(list, list->count++);
}

// Reserves `size` bytes at the next aligned offset of a buffer, and returns this offset.
uint16_t Reserve(RecLst* buffer, uint32_t size, uint32_t alignment) {
    // With a count of 5 and an alignment of 4, the item starts at 8. The skipped bytes are not
    // cleared.
    uint32_t start = (buffer->count + alignment - 1) / alignment * alignment;
    while (start + size >= buffer->capacity) RecLstMoreSlots(buffer);
    // The loop has left the end of the item below the capacity, which is at most 65,535, so
    // neither cast loses bits.
    buffer->count = uint16_t(start + size);
    return uint16_t(start);
}

// `bytes` must not point into the buffer itself, because Reserve may move it before the bytes are
// copied.
uint16_t Append(RecLst* buffer, const void* bytes, uint32_t size, uint32_t alignment) {
    uint16_t start = Reserve(buffer, size, alignment);
    std::memcpy(buffer->records + start, bytes, size);
    return start;
}

} // namespace

RecLst::RecLst(uint16_t size, uint16_t counted, int32_t firstCapacity, int32_t step)
    : recordSize(size), countedSize(counted),
      capacity(uint16_t(firstCapacity > 0 ? firstCapacity : kDefaultCapacity)),
      growth(uint16_t(step > 0 ? step : kDefaultGrowth)) {
    // Tests the capacity that was asked for, since the member has already been cut to 16 bits. If
    // it is too large, `records` stays null and raises the same error as a failed allocation. A
    // negative value passes, as the default capacity replaces it.
    if (int64_t(firstCapacity) * countedSize < kMaxStorage)
        records = static_cast<uint8_t*>(RTcalloc(capacity, recordSize));
    if (!records) Raise(kErrorContainer);
}

RecLst* NewRecLst(uint16_t recordSize) { return new RecLst(recordSize, recordSize, 0, 0); }
RecLst* NewSizedRecLst(uint16_t recordSize, int32_t capacity, int32_t growth) {
    return new RecLst(recordSize, recordSize, capacity, growth);
}
RecLst* NewPointerRecLst(int32_t capacity, int32_t growth) {
    return new RecLst(sizeof(void*), kCountedPointerSize, capacity, growth);
}
void RecLstDispose(RecLst* list) { delete list; }

uint16_t RecLstAdd(RecLst* list, const void* record) {
    uint8_t* slot = AddSlot(list);
    if (record)
        std::memcpy(slot, record, list->recordSize);
    else
        std::memset(slot, 0, list->recordSize);
    return list->count - 1;
}

uint16_t RecLstDup(RecLst* list) {
    uint8_t* slot = AddSlot(list);
    // The list must not have been empty. The last record is found relative to the new slot, so
    // this also works after a move.
    std::memcpy(slot, slot - list->recordSize, list->recordSize);
    return list->count - 1;
}

// Passes the address of the parameter, so that the pointer itself becomes the record.
uint16_t RecLstPushPtr(RecLst* list, const void* pointer) { return RecLstAdd(list, &pointer); }

void RecLstRemove(RecLst* list, uint16_t index) {
    // `index` must be below the old count. With the count reduced first, the number of records to
    // move is count - index: removing index 1 of 5 records moves 4 - 1 = 3.
    list->count--;
    std::memmove(RecordAt(list, index), RecordAt(list, index + 1),
                 size_t(list->count - index) * list->recordSize);
    // Gives storage back only if more than `growth` slots are free, so that adding and removing in
    // turn does not reallocate each time. With a growth of 32 and a capacity of 68, a count of 35
    // cuts the capacity to 36, which leaves one free slot.
    if (list->count + list->growth < list->capacity) CutTo(list, list->capacity - list->growth);
}

// The sum has 32 bits, so a capacity above 65,535 reaches the test in Resize instead of wrapping
// around.
void RecLstMoreSlots(RecLst* list) { Resize(list, uint32_t(list->capacity) + list->growth); }

void RecLstSetSize(RecLst* list, uint16_t count) {
    // Keeps room for at least one record, because a reallocation to 0 bytes could free the
    // storage. The count is set afterwards, so it stays valid if Resize raises an error.
    Resize(list, std::max<uint16_t>(count, 1));
    list->count = count;
}

void RecLstShrink(RecLst* list) {
    if (list->count < list->capacity) CutTo(list, std::max<uint16_t>(list->count, 1));
}

RTBool RecLstEnum(RecLst* list, RecLstEnumProc procedure, RTWord clientData) {
    // The count and the address are read anew for each record, so the procedure may append to the
    // list.
    for (uint32_t i = 0; i < list->count; i++)
        if (!procedure(RecordAt(list, i), clientData)) return false;
    return true;
}

void RecLstSortArray(void* array, uint16_t count, RecLstCompareProc compare) {
    // The addresses can lie in the temporary copy below, so `compare` must not draw conclusions
    // from the position of an element.
    auto before = [=](void* const& a, void* const& b) { return compare(&a, &b) < 0; };
    auto* first = static_cast<void**>(array);
    if (std::is_sorted(first, first + count, before)) return; // often the case
    std::vector<void*> sorted(first, first + count); // keeps `array` complete if `compare` raises an error
    std::stable_sort(sorted.begin(), sorted.end(), before);
    std::copy(sorted.begin(), sorted.end(), first);
}

uint16_t RecLstAppendBytes(RecLst* buffer, const void* bytes, uint16_t length) {
    // The length is at a multiple of 4, and the bytes follow 2 bytes later. With a count of 5 and
    // 3 bytes to append, 6 bytes are reserved at 8: the length at 8, the bytes from 10, and the
    // zero at 13. The result is 10.
    uint16_t start = Reserve(buffer, sizeof length + length + 1, 4) + sizeof length;
    uint8_t* item = buffer->records + start;
    std::memcpy(item - sizeof length, &length, sizeof length);
    if (bytes) std::memcpy(item, bytes, length);
    item[length] = 0;
    return start;
}

uint16_t RecLstAppendRecord(RecLst* buffer, const void* bytes, uint16_t length) {
    if (bytes) return Append(buffer, bytes, length, 8);
    uint16_t start = Reserve(buffer, length, 8);
    std::memset(buffer->records + start, 0, length);
    return start;
}

// With an alignment of 1, the value can be at an odd offset, so it should be copied out rather
// than read through a typed pointer.
uint16_t RecLstAppend16(RecLst* buffer, const void* bytes) { return Append(buffer, bytes, 2, 1); }
uint16_t RecLstAppend32(RecLst* buffer, const void* bytes) { return Append(buffer, bytes, 4, 1); }
uint16_t RecLstAppendAligned32(RecLst* buffer, const void* bytes) { return Append(buffer, bytes, 4, 4); }
