/*
 * Creates, copies, fills and searches lists of hits. VelxHLSAddEntry keeps three things in step:
 * the pages in the order of their first hit, the map from page numbers to their indices, and the
 * total count. The other functions rely on that.
 */
#include "plugins/web/markplug/hit_list.h"

#include <new>

// Returns null if memory runs out, while VelxHLSCopyList throws in that case.
VelxHLSList* VelxHLSNewList(RTWord clientValue) { return new (std::nothrow) VelxHLSList{clientValue}; }
VelxHLSList* VelxHLSCopyList(const VelxHLSList* list) { return list ? new VelxHLSList(*list) : nullptr; }
void VelxHLSDestroyList(VelxHLSList* list) { delete list; }

RTWord VelxHLSGetClientValue(const VelxHLSList* list) { return list->clientValue; }
void VelxHLSSetClientValue(VelxHLSList* list, RTWord value) { list->clientValue = value; }
int32_t VelxHLSGetCount(const VelxHLSList* list) { return list->count; }
int32_t VelxHLSGetPageCount(const VelxHLSList* list) { return int32_t(list->pages.size()); }

RTBool VelxHLSAddEntry(VelxHLSList* list, int32_t pageNum, int16_t position, int16_t length) {
    // The page count before the insertion is the index that a new page will get. Adding hits on
    // pages 7, 2 and 7 gives page 7 index 0 and page 2 index 1.
    const auto [index, isNew] = list->pageIndices.try_emplace(pageNum, VelxHLSGetPageCount(list));
    if (isNew) list->pages.push_back({pageNum});
    VelxHLSList::Page& page = list->pages[size_t(index->second)];
    // A repeated position is ignored, even with another length, but the function still returns
    // true.
    if (page.positions.insert(uint16_t(position)).second) {
        page.hits.push_back({uint16_t(position), uint16_t(length)});
        list->count++;
    }
    return true;
}

RTBool VelxHLSGetEntry(const VelxHLSList* list, int32_t pageIndex, int32_t hitIndex, int32_t* pageNum,
                       int16_t* position, int16_t* length) {
    // Negative indices fail this check too, and the outputs then stay unchanged.
    if (!list->Has(pageIndex, hitIndex)) return false;
    const VelxHLSList::Page& page = list->pages[size_t(pageIndex)];
    *pageNum = page.number;
    *position = int16_t(page.hits[size_t(hitIndex)].offset);
    *length = int16_t(page.hits[size_t(hitIndex)].length);
    return true;
}

RTBool VelxHLSFindPage(const VelxHLSList* list, int32_t pageNum, int32_t* pageIndex) {
    const auto index = list->pageIndices.find(pageNum);
    if (index == list->pageIndices.end()) return false;
    if (pageIndex) *pageIndex = index->second;
    return true;
}
