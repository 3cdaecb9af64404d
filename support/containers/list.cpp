// Lists for programs that link to the core library.
#include "support/containers/list.h"

#include "support/memory.h"

#include <algorithm>
#include <vector>

struct RTList : RTAllocated {
    std::vector<void*> items;
};

RTList* RTListNew(int32_t initialCapacity) {
    std::unique_ptr<RTList> list(new RTList);
    // A negative capacity would turn into a huge unsigned size here, so it counts as 0.
    list->items.reserve(std::max(initialCapacity, 0));
    return list.release();
}

void RTListDestroy(RTList* list) { delete list; }

int32_t RTListCount(const RTList* list) { return int32_t(list->items.size()); }

void* RTListGetNth(const RTList* list, int32_t index) {
    return index >= 0 && index < RTListCount(list) ? list->items[index] : nullptr;
}

int32_t RTListIndexOf(const RTList* list, const void* item) {
    // Compares the pointers themselves, not what they point to. If an item is in the list twice,
    // the first place is found.
    auto place = std::find(list->items.begin(), list->items.end(), item);
    return place == list->items.end() ? -1 : int32_t(place - list->items.begin());
}

void RTListInsert(RTList* list, int32_t index, void* item) {
    // In a list of 3 items, index -2 becomes 0 and index 9 becomes 3, which is the end and a valid
    // place to insert.
    list->items.insert(list->items.begin() + std::clamp(index, 0, RTListCount(list)), item);
}

void RTListRemove(RTList* list, int32_t index) {
    if (index >= 0 && index < RTListCount(list)) list->items.erase(list->items.begin() + index);
}

void* RTListEnum(RTList* list, RTListEnumProc procedure, RTWord clientData) {
    for (int32_t i = 0; i < RTListCount(list); i++) { // the procedure may change the list
        // Reads the item before the call, because the procedure may remove it from the list and
        // its pointer is still needed for the result.
        void* item = list->items[i];
        if (!procedure(item, clientData)) return item;
    }
    return nullptr;
}

void RTListSort(RTList* list, RTListCompareProc compare, RTWord clientData) {
    auto sorted = list->items; // keeps the list complete if `compare` raises an error
    // Items that compare as equal keep their order.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [=](const void* a, const void* b) { return compare(a, b, clientData) < 0; });
    list->items.swap(sorted);
}

// An empty list is a head that points to itself. Thanks to this, links can be inserted and removed
// without tests for null.
void InitLink(RTLink* head) { head->next = head->prev = head; }

// With the head as the anchor, this appends to the end of the list, since the ring continues from
// the last element to the head. The old anchor->prev is needed for two of the steps, so it is
// overwritten last.
void InsertLink(RTLink* anchor, RTLink* link) {
    link->next = anchor;
    link->prev = anchor->prev;
    anchor->prev->next = link;
    anchor->prev = link;
}

void RemoveLink(RTLink* link) {
    link->prev->next = link->next;
    link->next->prev = link->prev;
    link->next = link->prev = nullptr;
}

void ListEnum(RTLink* head, ListEnumProc procedure, RTWord clientData) {
    if (!head) return;
    for (RTLink *link = head->prev, *before; link != head; link = before) {
        // The procedure may free `link`, so its neighbor is read first. The procedure must leave
        // that neighbor in place.
        before = link->prev;
        if (!procedure(link, clientData)) return;
    }
}

void ListDestroy(RTLink* head) {
    // Frees links without taking them out of the ring. That is enough because ListEnum has already
    // read the previous link, and the head, where it stops, is freed last.
    auto freeLink = [](RTLink* link, RTWord) -> RTBool {
        RTfree(link);
        return true;
    };
    ListEnum(head, freeLink, 0);
    RTfree(head);
}
