// The pages of a document's object tables, and the numbers of new objects.
#include "objects/storage/entries.h"

#include "objects/files/xref_entries.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"

#include <algorithm>
#include <cstring>

using namespace objects;

namespace {

// An entry has 24 bytes, so with 6 page bits a page has 24 << 6 = 1536 bytes.
int32_t PageSize(const LumDoc* doc) { return int32_t(sizeof(LumObjEntry)) << doc->pageBits; }

LumEntryTable& TableOf(LumDoc* doc, uint32_t word) { return doc->tables[IsIndirectWord(word)]; }

// Mixes the entries in steps of 8 bytes. `size` must be a multiple of 8, which holds because an
// entry has 24 bytes.
uint64_t Checksum(const LumObjEntry* entries, int32_t size) {
    uint64_t sum = 0;
    for (int32_t at = 0; at < size; at += int32_t(sizeof sum)) {
        uint64_t word;
        std::memcpy(&word, reinterpret_cast<const char*>(entries) + at, sizeof word);
        sum = (sum ^ word) * 0x9E3779B97F4A7C15;
        sum ^= sum >> 32;
    }
    return sum;
}

void PageIn(LumDoc* doc, LumEntryTable& table, size_t index, bool indirect) {
    int32_t size = PageSize(doc);
    RTBlock<LumObjEntry> entries(static_cast<LumObjEntry*>(RTSureMalloc(size)));
    if (int32_t copy = table.pages[index].copy; copy >= 0) {
        doc->temp.ReadBlock(copy, entries.get(), size);
    } else {
        // Entries of indirect objects are marked as not read, so LumDocGetEntry fills them from
        // the cross-reference table when they are first needed. That table does not list direct
        // objects, so their entries begin as free.
        LumObjEntry fresh;
        fresh.position = indirect ? kPositionNotRead : kPositionFree;
        std::fill_n(entries.get(), size_t(1) << doc->pageBits, fresh);
    }
    LumEntryPage& page = table.pages[index];
    page.entries = entries.release();
    page.lastUse = ++lum.clock;
    // The lock stops LumDocKeepBudget from evicting this page again before the caller has used it.
    page.locks++;
    doc->pageBytes += size;
    LumDocKeepBudget(doc);
    table.pages[index].locks--; // `page` is invalid if the table was extended
}

} // namespace

// The upper bits of the number choose the page, the lower ones the entry. With 6 page bits, number
// 130 is entry 2 of page 2.
LumObjEntry* objects::LumDocGetRawEntry(LumDoc* doc, uint32_t word) {
    LumEntryTable& table = TableOf(doc, word);
    uint32_t number = NumberOf(word);
    if (int32_t(number) >= table.count) Raise(kErrorObjectNumber);
    size_t index = number >> doc->pageBits;
    if (!table.pages[index].entries) PageIn(doc, table, index, IsIndirectWord(word));
    LumEntryPage& page = table.pages[index];
    // An access during an eviction does not count as a use. Otherwise the sweep itself would make
    // old pages look recent.
    if (!lum.freeing) page.lastUse = doc->lastUse = ++lum.clock;
    return &page.entries[number & ((1u << doc->pageBits) - 1)];
}

LumObjEntry* objects::LumDocGetEntry(LumDoc* doc, uint32_t word) {
    LumObjEntry* entry = LumDocGetRawEntry(doc, word);
    if (entry->position != kPositionNotRead) return entry;
    // Filling the entries can evict pages. The lock keeps `entry` at its address meanwhile.
    EntryLock lock(doc, word);
    LumDocFillEntries(doc, word);
    return entry;
}

// The upper 16 bits of `head` are the generation for which the handle was made. LumDocFreeEntry
// increases the entry's generation, so older handles do not match even when the number is in use
// again.
LumObjEntry* objects::LiveEntry(LumObj obj) {
    LumDoc* doc = DocOfWord(obj.word);
    if (!doc || int32_t(NumberOf(obj.word)) >= TableOf(doc, obj.word).count) return nullptr;
    LumObjEntry* entry = LumDocGetEntry(doc, obj.word);
    if (entry->position == kPositionFree) return nullptr;
    // If `obj` and its entry have different generations, the reason may be a damaged cross-reference table.
    // Loading the object shows its real generation.
    bool isSuspicious = entry->generation != obj.head >> 16 && !entry->Has(kTypeKnown);
    if (isSuspicious && doc->damageProc && !doc->isParsing) entry = LumObjLoad(doc, obj.word);
    return entry->generation != obj.head >> 16 ? nullptr : entry;
}

uint32_t objects::LumDocFirstFree(LumDoc* doc, bool indirect) {
    LumEntryTable& table = doc->tables[indirect];
    if (table.firstFree == kFirstFreeInFile) {
        // Entry 0 is no object. Its `nextFree` is the beginning of the list.
        table.firstFree = LumDocGetEntry(doc, WordOf(doc, indirect, 0))->nextFree;
    }
    return table.firstFree;
}

void objects::LumDocGrowTable(LumDoc* doc, int64_t number, bool indirect) {
    if (number < 0 || number > kMaxObjectNumber) Raise(kSyntaxReference);
    LumEntryTable& table = doc->tables[indirect];
    size_t pages = size_t(number >> doc->pageBits) + 1;
    // This can move the LumEntryPage records, so references to them become invalid. The entries
    // keep their addresses, because a page only points to them.
    if (table.pages.size() < pages) table.pages.resize(pages);
    table.count = std::max(table.count, int32_t(number) + 1);
}

// In a damaged file, the list of free numbers can contain numbers in use, and can be circular. Visited
// numbers are removed from the list, so the loop always ends.
uint32_t objects::LumDocNewEntry(LumDoc* doc, bool indirect) {
    LumEntryTable& table = doc->tables[indirect];
    while (uint32_t number = LumDocFirstFree(doc, indirect)) {
        // A number beyond the table or in use shows that the list is damaged. The rest of the list
        // is then dropped.
        if (int64_t(number) >= table.count) break;
        uint32_t word = WordOf(doc, indirect, number);
        LumObjEntry* entry = LumDocGetEntry(doc, word);
        if (entry->position != kPositionFree) break;
        table.firstFree = entry->nextFree;
        entry->nextFree = 0;
        LumDocMarkPageModified(doc, word);
        // A number with the highest generation is not used again, because its generation cannot
        // increase any more.
        if (entry->generation != UINT16_MAX) return word;
    }
    table.firstFree = 0;
    // If the count is 10, the new object gets number 10, and the count becomes 11. The word must
    // be calculated before the table grows.
    uint32_t word = WordOf(doc, indirect, uint32_t(table.count));
    LumDocGrowTable(doc, table.count, indirect);
    *LumDocGetRawEntry(doc, word) = {};
    LumDocMarkPageModified(doc, word);
    return word;
}

void objects::LumDocFreeEntry(LumDoc* doc, uint32_t word) {
    bool indirect = IsIndirectWord(word);
    // This call can evict pages, so it comes before the address of the entry is taken.
    uint32_t next = LumDocFirstFree(doc, indirect);
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    LumObjEntry freed;
    freed.generation = entry->generation == UINT16_MAX ? UINT16_MAX : uint16_t(entry->generation + 1);
    freed.flags = kDirty;
    // Existing locks are kept, so that the matching LumEntryUnlock calls still find the right
    // count.
    freed.locks = entry->locks;
    freed.nextFree = next;
    *entry = freed;
    doc->tables[indirect].firstFree = NumberOf(word);
    LumDocMarkPageModified(doc, word);
}

LumEntryPage& objects::LumPageOf(LumDoc* doc, uint32_t word) {
    return TableOf(doc, word).pages[NumberOf(word) >> doc->pageBits];
}

void objects::LumDocMarkPageModified(LumDoc* doc, uint32_t word) {
    LumEntryPage& page = LumPageOf(doc, word);
    // A page with a copy needs no mark, because LumDocPageOut finds changes by the checksum.
    if (page.copy == kPagePristine) page.copy = kPageModified;
}

// Writes a page of an object table to the temporary file, and frees its memory. The page is not written if
// the file has the same data already, or if the page can be created again from the cross-reference table.
void objects::LumDocPageOut(LumDoc* doc, LumEntryPage& page) {
    int32_t size = PageSize(doc);
    if (page.copy != kPagePristine) {
        uint64_t checksum = Checksum(page.entries, size);
        if (page.copy < 0 || checksum != page.checksum) {
            page.copy = doc->temp.WriteBlock(page.copy, page.entries, size);
            page.checksum = checksum;
        }
    }
    RTfree(page.entries);
    page.entries = nullptr;
    doc->pageBytes -= size;
}

// The lock on the entry keeps the object loaded, and the one on the page keeps the entry's address
// valid.
void objects::LumEntryLock(LumDoc* doc, uint32_t word) {
    LumDocGetRawEntry(doc, word)->locks++;
    LumPageOf(doc, word).locks++;
}

void objects::LumEntryUnlock(LumDoc* doc, uint32_t word) {
    LumEntryPage& page = LumPageOf(doc, word);
    // The page is in memory because it is locked, so it is accessed directly, without loading or
    // evicting anything.
    page.entries[NumberOf(word) & ((1u << doc->pageBits) - 1)].locks--;
    page.locks--;
}
