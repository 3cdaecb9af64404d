// The two tables of a document: entry n of the one is indirect object n; the other has an
// entry for every direct string, array and dictionary.
//
// The tables are cut into pages, so that they can be evicted too. Pages that were never
// changed are dropped and made again from the cross-reference of the file; others are
// kept in the document's temporary file.
//
// An object with the direct objects inside it is read, kept and dropped as one piece. Its entry
// is called a root: that of an indirect object, or of a direct one that lies in no other. While
// the root is evicted, the entries of the direct objects inside remain, in a list in the order
// in which their texts end. When the text is read again, they are met in the same order and
// each gets its body back, so a LumObj stays valid.
// Internal to objects.
#pragma once

#include "objects/object.h"

#include <vector>

namespace objects {

// Types that only the object layer sees.
inline constexpr uint32_t kLumMark = 13;    // an open bracket on the parser's stack
inline constexpr uint32_t kLumUnknown = 15; // a reference whose object was not read yet

// Positions that are no place in a file. Any other negative one is a place in the
// document's temporary file, with bit 31 set.
inline constexpr int32_t kPositionFree = -1;
inline constexpr int32_t kPositionNotRead = -2; // still to be read from the cross-reference table
inline constexpr int32_t kPositionNone = -3;    // made or changed in memory
inline constexpr uint32_t kTempBit = 0x80000000;

inline bool IsInTempFile(int32_t position) { return position < kPositionNone; }

// Flags of an entry.
inline constexpr uint8_t kTypeKnown = 1;
inline constexpr uint8_t kLoaded = 2;  // the value or the body is in memory
inline constexpr uint8_t kUnsaved = 4; // roots: changed since it was written to the temporary file
inline constexpr uint8_t kDirty = 8;   // changed since the document was opened or saved
inline constexpr uint8_t kReading = 16;
inline constexpr uint8_t kIncomplete = 32; // its text is damaged, and not all of it could be read
inline constexpr uint8_t kAbsent = 64;     // incomplete, because the file does not contain it at all

struct LumObjEntry {
    uint8_t type : 4 = 0;
    uint8_t clientFlag : 4 = 0;
    uint8_t flags = 0;
    uint16_t generation = 0;
    int32_t position = kPositionFree; // direct objects inside others: the next one in the list, 0 at its end
    uint32_t container = 0;           // direct: the word of what it lies in, 0 for a root
    uint32_t locks = 0;
    union {
        void* body = nullptr; // loaded strings, arrays, dictionaries and streams
        int32_t value;        // indirect scalars
        uint32_t firstInside; // of an evicted root: the start of the list
        uint32_t nextFree;
    };

    bool Has(uint8_t flag) const { return (flags & flag) != 0; }
};
static_assert(sizeof(LumObjEntry) == 24);

// Where the copy of a page lies, while that isn't in the temporary file.
inline constexpr int32_t kPagePristine = -2; // it can be made again from the cross-reference
inline constexpr int32_t kPageModified = -1;

struct LumEntryPage {
    LumObjEntry* entries = nullptr; // null when the page is evicted
    uint64_t lastUse = 0;
    uint64_t checksum = 0; // of the copy in the temporary file
    int32_t copy = kPagePristine;
    uint32_t locks = 0;  // on its entries
    uint32_t loaded = 0; // bodies of its entries in memory
};

// Number 0 is never used.
inline constexpr uint32_t kFirstFreeInFile = ~0u; // entry 0 of the cross-reference says it

struct LumEntryTable {
    std::vector<LumEntryPage> pages;
    int32_t count = 1; // numbers below this exist
    uint32_t firstFree = 0;
};

// --- Words and handles -----------------------------------------------------

inline constexpr uint32_t kIndirectFlag = 0x10;      // in a LumObj's head
inline constexpr uint32_t kIndirectTable = 0x800000; // in its word
inline constexpr int32_t kMaxObjectNumber = 0x7FFFFF;

constexpr uint32_t TypeField(LumObj obj) { return obj.head & 0xF; }
constexpr uint32_t NumberOf(uint32_t word) { return word & 0x7FFFFF; }
constexpr bool IsIndirectWord(uint32_t word) { return (word & kIndirectTable) != 0; }
constexpr bool HasEntry(LumObj obj) { return (obj.head & kIndirectFlag) || TypeField(obj) > kLumName; }
constexpr bool IsInside(LumObj obj) { return !(obj.head & kIndirectFlag) && TypeField(obj) > kLumName; }

constexpr bool IsSameHandle(LumObj a, LumObj b) { return a.head == b.head && a.word == b.word; }

constexpr LumObj MakeHandle(uint32_t type, uint32_t generation, uint32_t word) {
    return {type | (IsIndirectWord(word) ? kIndirectFlag : 0) | generation << 16, word};
}

// --- Entries ---------------------------------------------------------------
//
// Nearly every call into the object layer, and every allocation, can evict objects and pages. An entry and
// its object stay where they are only while the entry is locked.

// The entry that a LumObj's word refers to, read from the cross-reference when needed. Raises
// kErrorObjectNumber beyond the table.
LumObjEntry* LumDocGetEntry(LumDoc* doc, uint32_t word);

// The entry as it is, even when it has not been read from the cross-reference table.
LumObjEntry* LumDocGetRawEntry(LumDoc* doc, uint32_t word);

// The entry behind a LumObj, or null when it reads as null.
LumObjEntry* LiveEntry(LumObj obj);

// The start of the list of free numbers.
uint32_t LumDocFirstFree(LumDoc* doc, bool indirect);

// A free number, or a new one. Its entry is clean except for the generation, and still free.
uint32_t LumDocNewEntry(LumDoc* doc, bool indirect);
// The object's body must be gone.
void LumDocFreeEntry(LumDoc* doc, uint32_t word);

LumEntryPage& LumPageOf(LumDoc* doc, uint32_t word);

// Evicts a page that has no loaded bodies and no locks.
void LumDocPageOut(LumDoc* doc, LumEntryPage& page);

// Makes the table reach up to a number. Raises kSyntaxReference above kMaxObjectNumber.
void LumDocGrowTable(LumDoc* doc, int64_t number, bool indirect);

// The page's entries differ from what the cross-reference says.
void LumDocMarkPageModified(LumDoc* doc, uint32_t word);

void LumEntryLock(LumDoc* doc, uint32_t word);
void LumEntryUnlock(LumDoc* doc, uint32_t word);

// Keeps an entry at its address and its object in memory.
class EntryLock {
public:
    EntryLock(LumDoc* doc, uint32_t word) : doc_(doc), word_(word) { LumEntryLock(doc, word); }
    ~EntryLock() { LumEntryUnlock(doc_, word_); }
    EntryLock(const EntryLock&) = delete;
    EntryLock& operator=(const EntryLock&) = delete;

private:
    LumDoc* doc_;
    uint32_t word_;
};

} // namespace objects
