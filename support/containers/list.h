// Lists for programs that link to the core library: arrays of pointers, and linked lists whose links are
// inside the caller's records. The suite itself uses the standard library.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// --- Arrays of pointers ----------------------------------------------------

struct RTList;

VELX_API RTList* RTListNew(int32_t initialCapacity);
VELX_API void RTListDestroy(RTList* list); // does not free the items
VELX_API int32_t RTListCount(const RTList* list);
VELX_API void* RTListGetNth(const RTList* list, int32_t index);       // null if there is no such item
VELX_API int32_t RTListIndexOf(const RTList* list, const void* item); // -1 if the item is not in the list

// Inserts an item in front of the one at `index`. If `index` is negative, inserts the item at the beginning
// of the list. If `index` is too large, inserts it at the end.
VELX_API void RTListInsert(RTList* list, int32_t index, void* item);
VELX_API void RTListRemove(RTList* list, int32_t index); // ignores an index outside of the list

// Calls `procedure` for each item until it returns false. Returns the item for which `procedure` has returned
// false, or null.
using RTListEnumProc = RTBool (*)(void* item, RTWord clientData);
VELX_API void* RTListEnum(RTList* list, RTListEnumProc procedure, RTWord clientData);

using RTListCompareProc = int16_t (*)(const void* a, const void* b, RTWord clientData);
VELX_API void RTListSort(RTList* list, RTListCompareProc compare, RTWord clientData);

// --- Links -----------------------------------------------------------------

// A link of a doubly linked list. Every element begins with one. The links form a ring that includes the head
// of the list, which is only a link.
struct RTLink {
    RTLink* next;
    RTLink* prev;
};

VELX_API void InitLink(RTLink* head);
VELX_API void InsertLink(RTLink* anchor, RTLink* link); // inserts `link` in front of `anchor`
VELX_API void RemoveLink(RTLink* link);

// Calls `procedure` for each element, from the last to the first, until it returns false. The procedure may
// remove and free its element.
using ListEnumProc = RTBool (*)(RTLink* link, RTWord clientData);
VELX_API void ListEnum(RTLink* head, ListEnumProc procedure, RTWord clientData);
VELX_API void ListDestroy(RTLink* head); // frees all elements and the head with RTfree
