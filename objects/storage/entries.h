// Every document has two tables of objects: one with its indirect objects, by object number, and one with its
// direct strings, arrays and dictionaries.
//
// The tables are divided into pages, which can be evicted from memory, too. An unchanged page is discarded,
// and later created again from the cross-reference table of the file. Other pages are kept in the document's
// temporary file.
//
// An object is always read and evicted together with the direct objects inside it. The entry of the outermost
// object is called the root: it belongs to an indirect object, or to a direct object that is in no container.
// While the root is evicted, the entries of the direct objects inside stay in a list, in the order in which
// their texts end. The parser later meets the objects in this order, and gives each entry its body back. So
// every LumObj remains valid.
// Internal to objects.
#pragma once

#include "objects/object.h"

#include <vector>

namespace objects {

// Additional values of the type field in a LumObj's `head`. LumObjGetType never returns them.
inline constexpr uint32_t kLumMark = 13;    // an open bracket on the parser's stack
inline constexpr uint32_t kLumUnknown = 15; // a reference that does not say which type its object has

// Special values of LumObjEntry::position. Any other negative value is a position in the document's temporary
// file, with kTempBit set.
inline constexpr int32_t kPositionFree = -1;
inline constexpr int32_t kPositionNotRead = -2; // still to be read from the cross-reference table
inline constexpr int32_t kPositionNone = -3;    // no text yet, because the object is new or was changed
inline constexpr uint32_t kTempBit = 0x80000000;

inline bool IsInTempFile(int32_t position) { return position < kPositionNone; }

// The flags of a LumObjEntry.
inline constexpr uint8_t kTypeKnown = 1;
inline constexpr uint8_t kLoaded = 2;  // the value or the body is in memory
inline constexpr uint8_t kUnsaved = 4; // a root whose text must be written before it can be evicted
inline constexpr uint8_t kDirty = 8;   // changed since the document was opened or saved
inline constexpr uint8_t kReading = 16;
inline constexpr uint8_t kIncomplete = 32; // its text is damaged, and parts of it may be missing
inline constexpr uint8_t kAbsent = 64;     // incomplete, because the file does not contain it at all

struct LumObjEntry {
    uint8_t type : 4 = 0;
    uint8_t clientFlag : 4 = 0;
    uint8_t flags = 0;
    uint16_t generation = 0;
    // The position of the object's text, or one of the special values above.
    //
    // A direct object inside another object has no position of its own. While it is evicted from memory,
    // `position` is the number of the next entry in the list that begins with `firstInside`, or 0 at the end
    // of the list.
    int32_t position = kPositionFree;
    uint32_t container = 0; // the LumObj::word of a direct object's container, 0 for a root
    uint32_t locks = 0;
    union {
        void* body = nullptr; // the body of a loaded string, array, dictionary or stream
        int32_t value;        // the value of an indirect number, boolean or name
        uint32_t firstInside; // for an evicted root: the first entry in the list of direct objects inside
        uint32_t nextFree;
    };

    bool Has(uint8_t flag) const { return (flags & flag) != 0; }
};
static_assert(sizeof(LumObjEntry) == 24);

// Values of LumEntryPage::copy for a page that was not written to the temporary file.
inline constexpr int32_t kPagePristine = -2; // can be created again from the cross-reference table
inline constexpr int32_t kPageModified = -1;

struct LumEntryPage {
    LumObjEntry* entries = nullptr; // null if the page is not in memory
    uint64_t lastUse = 0;
    uint64_t checksum = 0; // of the copy in the temporary file
    int32_t copy = kPagePristine;
    uint32_t locks = 0;  // the number of locks on its entries
    uint32_t loaded = 0; // the number of its entries with a body in memory
};

// The value of LumEntryTable::firstFree until it is read from the cross-reference table.
inline constexpr uint32_t kFirstFreeInFile = ~0u;

// An object table of a document. Each document has two: one for its indirect objects, and one for its direct
// strings, arrays and dictionaries. Objects are numbered from 1, and 0 means that there is none.
struct LumEntryTable {
    std::vector<LumEntryPage> pages;
    int32_t count = 1; // one more than the highest number
    uint32_t firstFree = 0;
};

// --- Words and handles -----------------------------------------------------

inline constexpr uint32_t kIndirectFlag = 0x10;      // in a LumObj's head
inline constexpr uint32_t kIndirectTable = 0x800000; // in a LumObj's word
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
// Nearly every call into the object layer, and every allocation, can evict objects and pages of the tables.
// The addresses of an entry and of its object's body are only valid until then, unless the entry is locked.

// Returns the entry that `word` refers to (see LumObj::word). If necessary, the entry is first read from the
// cross-reference table. Raises kErrorObjectNumber if the number is beyond the table.
LumObjEntry* LumDocGetEntry(LumDoc* doc, uint32_t word);

// Returns the entry that `word` refers to (see LumObj::word), even if the entry was not read from the
// cross-reference table yet. Its `position` is then kPositionNotRead, and its generation is not known.
LumObjEntry* LumDocGetRawEntry(LumDoc* doc, uint32_t word);

// Returns the entry that a LumObj refers to, or null if the object does not exist or was destroyed. `obj`
// must not be a direct scalar.
LumObjEntry* LiveEntry(LumObj obj);

// Returns the first number in a table's list of free numbers, or 0 if the list is empty. `indirect` chooses
// the table of indirect objects.
uint32_t LumDocFirstFree(LumDoc* doc, bool indirect);

// Takes an entry of an object table for a new object, and returns the object's LumObj::word. Uses a free
// object number if there is one. `indirect` chooses the table of indirect objects.
//
// The entry counts as free until the caller sets its `position`. The caller must not change its `generation`.
// Otherwise, a LumObj of a destroyed object with the same number could refer to the new object.
uint32_t LumDocNewEntry(LumDoc* doc, bool indirect);
// Marks the entry of a destroyed object as free, so that another object can get its number. Its body must
// have been freed before.
void LumDocFreeEntry(LumDoc* doc, uint32_t word);

LumEntryPage& LumPageOf(LumDoc* doc, uint32_t word);

// Evicts a page of an object table. None of its objects may have a body in memory or be locked.
void LumDocPageOut(LumDoc* doc, LumEntryPage& page);

// Extends an object table of the document so that it has an entry `number`. `indirect` chooses the table of
// indirect objects. Raises kSyntaxReference if the number is above kMaxObjectNumber.
void LumDocGrowTable(LumDoc* doc, int64_t number, bool indirect);

// Marks the table page that contains an entry as modified, so that it is written to the temporary file when
// it is evicted. Otherwise changes of its entries would be lost.
void LumDocMarkPageModified(LumDoc* doc, uint32_t word);

void LumEntryLock(LumDoc* doc, uint32_t word);
void LumEntryUnlock(LumDoc* doc, uint32_t word);

// Locks the table entry of an object as long as the EntryLock exists. The entry then keeps its address, and
// the object is not evicted.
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
