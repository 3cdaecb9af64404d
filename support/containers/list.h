// For plug-ins; the program itself uses the containers of the standard library.
//
// Lists for registries: a growable array of pointers, and links that live inside the
// caller's records.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// --- Arrays of pointers ----------------------------------------------------

struct RTList;

VELX_API RTList* RTListNew(int32_t initialCapacity);
VELX_API void RTListDestroy(RTList* list); // the items stay the caller's
VELX_API int32_t RTListCount(const RTList* list);
VELX_API void* RTListGetNth(const RTList* list, int32_t index);       // null beyond the ends
VELX_API int32_t RTListIndexOf(const RTList* list, const void* item); // -1 when absent

// Before the item at the index; an index beyond the ends means the first or last place.
VELX_API void RTListInsert(RTList* list, int32_t index, void* item);
VELX_API void RTListRemove(RTList* list, int32_t index); // beyond the ends: nothing

// Calls the procedure with each item until it returns false, and returns that item.
using RTListEnumProc = RTBool (*)(void* item, RTWord clientData);
VELX_API void* RTListEnum(RTList* list, RTListEnumProc procedure, RTWord clientData);

using RTListCompareProc = int16_t (*)(const void* a, const void* b, RTWord clientData);
VELX_API void RTListSort(RTList* list, RTListCompareProc compare, RTWord clientData);

// --- Links -----------------------------------------------------------------

// The start of each element and of the head. The elements form a ring with the head,
// which alone is an empty list.
struct RTLink {
    RTLink* next;
    RTLink* prev;
};

VELX_API void InitLink(RTLink* head);
VELX_API void InsertLink(RTLink* anchor, RTLink* link); // just before the anchor
VELX_API void RemoveLink(RTLink* link);

// From the last to the first, until the procedure returns false. The procedure may
// remove and free the element that it gets.
using ListEnumProc = RTBool (*)(RTLink* link, RTWord clientData);
VELX_API void ListEnum(RTLink* head, ListEnumProc procedure, RTWord clientData);
VELX_API void ListDestroy(RTLink* head); // RTfree for every element and the head
