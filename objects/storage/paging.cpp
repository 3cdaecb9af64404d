#include "objects/storage/paging.h"

#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/writer.h"

#include <algorithm>

using namespace objects;

namespace {

// Marks that objects are being evicted, as long as this object exists. Meanwhile, no other eviction begins,
// and accessed entries do not count as recently used.
struct Freeing {
    Freeing() { lum.freeing++; }
    ~Freeing() { lum.freeing--; }
};

bool IsLoadedComposite(const LumObjEntry& entry) {
    return entry.position != kPositionFree && entry.Has(kLoaded) && entry.type > kLumName;
}

// --- Loading ---------------------------------------------------------------

void LoadRoot(LumDoc* doc, uint32_t root) {
    EntryLock lock(doc, root);
    LumObjEntry* entry = LumDocGetEntry(doc, root);
    if (entry->Has(kReading)) Raise(kErrorUnexpectedKind); // this object is being read already
    bool isInTempFile = IsInTempFile(entry->position);
    if (entry->position < 0 && !isInTempFile) Raise(kErrorTempFileRead);
    RTStm* stm = isInTempFile ? doc->temp.Reader() : doc->stm;
    int64_t position = isInTempFile ? int64_t(uint32_t(entry->position) & ~kTempBit)
                                    : int64_t(entry->position) + doc->headerOffset;
    if (!stm) Raise(kSyntaxObjectHeader);

    int32_t before = RTStmTell(stm);
    entry->flags |= kReading;
    AtExit restore([&] {
        entry->flags &= uint8_t(~kReading);
        RTStmSeek(stm, before, 0);
    });
    const RTErrorCode error = RTTryRead([&] {
        if (position > INT32_MAX) Raise(kSyntaxObjectHeader);
        RTStmSeek(stm, int32_t(position), 0);
        LumParseRoot(doc, stm, root, false);
    });
    if (error) RecoverRoot(doc, root, error);
    LumDocKeepBudget(doc);
}

// --- Unloading -------------------------------------------------------------

// Returns the LumObj::word of the object `root` and of all direct objects inside it. `root` comes first. The
// others are in the reverse of the order in which the parser creates them.
//
// LumObjUnloadNow adds the objects inside `root` one by one at the front of a linked list (see
// LumObjEntry::firstInside). This reverses the order again, so the list is in the order of the parser. When
// `root` is loaded again, the parser takes the old LumObj::word of each object from this list.
std::vector<uint32_t> CollectInside(LumDoc* doc, uint32_t root) {
    std::vector<uint32_t> words, todo{root};
    while (!todo.empty()) {
        uint32_t word = todo.back();
        todo.pop_back();
        words.push_back(word);
        LumObjEntry* entry = LumDocGetEntry(doc, word);
        auto add = [&](LumObj child) {
            if (IsInside(child) && LiveEntry(child)) todo.push_back(child.word);
        };
        if (entry->type == kLumStream) {
            add(static_cast<LumStreamBody*>(entry->body)->dict);
        } else if (entry->type != kLumString) {
            for (LumObj child : *static_cast<LumSlots*>(entry->body)) add(child);
        }
    }
    return words;
}

void WriteToTempFile(LumDoc* doc, uint32_t root) {
    EntryLock lock(doc, root);
    LumObjEntry* entry = LumDocGetEntry(doc, root);
    LumTempText text(doc->temp);
    LumObjWrite(MakeHandle(entry->type, entry->generation, root), text.Stm());
    entry->position = int32_t(uint32_t(text.End()) | kTempBit);
    entry->flags &= uint8_t(~kUnsaved);
}

// --- The budget ------------------------------------------------------------

int32_t Total(const LumDoc* doc) { return doc->bodyBytes + doc->pageBytes; }

// Returns how many bytes above its budget a document may be before an eviction begins. The eviction ends when
// the document is as many bytes below the budget.
int32_t Margin() { return std::min(lum.budget / 2, 100000) / 2; }

// Evicts objects of a document, and pages of its object tables. Begins with the least recently used page of
// these tables and the objects in this page.
class Sweep {
public:
    Sweep(LumDoc* doc, bool changedAllowed) : doc_(doc), changedAllowed_(changedAllowed) {
        for (uint32_t word : doc->recent) {
            if (word) keep_.push_back(LumRootOf(doc, word));
        }
        for (bool indirect : {false, true}) {
            uint32_t word = WordOf(doc, indirect, 0);
            for (const LumEntryPage& page : doc->tables[indirect].pages) {
                if (page.entries) pages_.push_back({page.lastUse, word});
                word += 1u << doc->pageBits;
            }
        }
        std::sort(pages_.begin(), pages_.end());
    }

    void Run(int32_t goal) {
        for (auto& [lastUse, word] : pages_) {
            if (Total(doc_) <= goal) return;
            FreePage(word);
        }
    }

private:
    void FreePage(uint32_t word) {
        // Look the page up again each time, because LumObjUnloadNow can move the pages of the object table.
        // Before it evicts a changed stream, it writes the stream to the temporary file. For that, it may
        // read another object. If that object refers to a higher object number than the table has, the table
        // is extended.
        for (uint32_t i = 0; LumPageOf(doc_, word).loaded > 0 && i < 1u << doc_->pageBits; i++) {
            if (CanLeave(LumPageOf(doc_, word).entries[i], word + i)) LumObjUnloadNow(doc_, word + i);
        }
        LumEntryPage& page = LumPageOf(doc_, word);
        if (page.loaded == 0 && page.locks == 0) LumDocPageOut(doc_, page);
    }

    bool CanLeave(const LumObjEntry& entry, uint32_t word) const {
        bool isRoot = IsIndirectWord(word) || entry.container == 0;
        return IsLoadedComposite(entry) && isRoot && entry.locks == 0 &&
               (changedAllowed_ || !entry.Has(kUnsaved)) &&
               std::find(keep_.begin(), keep_.end(), word) == keep_.end();
    }

    LumDoc* doc_;
    bool changedAllowed_;
    // The objects that must stay in memory, because they or objects inside them were used recently.
    std::vector<uint32_t> keep_;
    // The table pages in memory, each with the time of its last use (lum.clock) and the LumObj::word that
    // refers to its first entry.
    std::vector<std::pair<uint64_t, uint32_t>> pages_;
};

// Evicts objects until `amount` bytes were freed, and returns how many were freed. Objects that must first be
// written to the temporary file are only evicted if `changedAllowed` is set. Never raises an error.
int32_t FreeStorage(LumDoc* doc, int32_t amount, bool changedAllowed) {
    Freeing freeing;
    int32_t before = Total(doc);
    int32_t goal = before - std::min(amount, before);
    for (int32_t last = before + 1; Total(doc) > goal && Total(doc) < last;) {
        last = Total(doc);
        if (!RTTry([&] { Sweep(doc, changedAllowed).Run(goal); })) continue;
        if (!changedAllowed) break;
        // The error can mean that the disk is full. So now evict only the objects that need not be written to
        // the temporary file.
        changedAllowed = false;
        last = before + 1;
    }
    return before - Total(doc);
}

} // namespace

LumObjEntry* LumObjLoad(LumDoc* doc, uint32_t word) {
    if (!LumDocGetEntry(doc, word)->Has(kLoaded)) LoadRoot(doc, LumRootOf(doc, word));
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    if (!entry->Has(kLoaded)) Raise(kErrorTempFileRead); // the text does not contain this object any more
    return entry;
}

void LumObjUnloadNow(LumDoc* doc, uint32_t root) {
    Freeing freeing;
    LumObjEntry* entry = LumDocGetEntry(doc, root);
    if (!IsLoadedComposite(*entry)) return;
    std::vector<uint32_t> words = CollectInside(doc, root);
    for (uint32_t word : words) {
        if (LumDocGetEntry(doc, word)->locks) return;
    }
    if (entry->Has(kUnsaved)) {
        WriteToTempFile(doc, root);
        words = CollectInside(doc, root); // the old value of a corrected Length is not inside any more
    }
    uint32_t next = 0;
    for (size_t i = 1; i < words.size(); i++) {
        LumEntryDropBody(doc, words[i]);
        LumDocGetEntry(doc, words[i])->position = int32_t(next);
        next = NumberOf(words[i]);
    }
    LumEntryDropBody(doc, root);
    entry->firstInside = next;
    if (next) LumDocMarkPageModified(doc, root);
}

void LumDocFreeAllBodies(LumDoc* doc) {
    for (bool indirect : {false, true}) {
        const LumEntryTable& table = doc->tables[indirect];
        for (uint32_t number = 1; number < uint32_t(table.count); number++) {
            if (table.pages[number >> doc->pageBits].loaded == 0) {
                number |= (1u << doc->pageBits) - 1; // continue with the next page
                continue;
            }
            uint32_t word = WordOf(doc, indirect, number);
            const LumObjEntry* entry = LumDocGetRawEntry(doc, word);
            if (entry->container == 0 && entry->Has(kLoaded)) LumObjUnloadNow(doc, word);
        }
    }
}

void LumDocFreeTables(LumDoc* doc) {
    for (LumEntryTable& table : doc->tables) {
        for (LumEntryPage& page : table.pages) {
            if (!page.entries) continue;
            for (int i = 0; i < 1 << doc->pageBits; i++) {
                LumObjEntry& entry = page.entries[i];
                if (IsLoadedComposite(entry)) LumFreeBody(doc, LumType(entry.type), entry.body);
            }
            RTfree(page.entries);
        }
        table = {};
    }
    doc->pageBytes = 0;
}

void LumDocAccountStorage(LumDoc* doc, int32_t bytes) {
    doc->bodyBytes += bytes;
    LumDocKeepBudget(doc);
}

void LumDocKeepBudget(LumDoc* doc) {
    if (Total(doc) < doc->trimAt || lum.freeing || doc->isParsing) return;
    FreeStorage(doc, Total(doc) - (lum.budget - Margin()), true);
    // If many objects cannot be evicted, the document stays above its budget. The next eviction then begins
    // only when the document has grown by Margin() bytes. Otherwise every new object would start an eviction.
    doc->trimAt = std::max(lum.budget, Total(doc)) + Margin();
}

RTBool LumStoragePurgeProc(int32_t amount, RTWord) {
    // The least number of bytes to free, even if `amount` is smaller. `amount` is often 0, which does not say
    // how much memory the caller needs.
    constexpr int32_t kLeastFreed = 64 * 1024;
    if (lum.freeing) return false;
    int32_t wanted = amount < 0 ? INT32_MAX : std::max(amount, kLeastFreed);
    std::vector<LumDoc*> docs;
    for (LumDoc* doc : lum.documents) {
        if (doc) docs.push_back(doc);
    }
    std::sort(docs.begin(), docs.end(), [](LumDoc* a, LumDoc* b) { return a->lastUse < b->lastUse; });
    int32_t freed = 0;
    for (LumDoc* doc : docs) {
        if (freed < wanted) freed += FreeStorage(doc, wanted - freed, false);
    }
    return freed > 0;
}

// --- What callers use ------------------------------------------------------

void LumSetMaxDocStorage(int32_t budget) {
    lum.budget = std::clamp(budget, 100000, INT32_MAX / 2);
    for (LumDoc* doc : lum.documents) {
        if (doc) doc->trimAt = 0; // LumDocKeepBudget calculates it again
    }
}

int32_t LumDocGetStorageUsed(LumDoc* doc) { return Total(doc); }

void LumObjUnload(LumObj obj) {
    if (!HasEntry(obj)) return;
    RTIgnoreErrors([&] {
        LumDoc* doc = DocOfWord(obj.word);
        if (LiveEntry(obj)) LumObjUnloadNow(doc, LumRootOf(doc, obj.word));
    });
}

void LumObjUnloadTree(LumObj obj) { LumObjUnload(obj); }

LumHold::LumHold(LumObj obj) {
    if (!HasEntry(obj) || !LiveEntry(obj)) return;
    LumEntryLock(DocOfWord(obj.word), obj.word);
    held_ = obj;
}

LumHold::~LumHold() {
    LumDoc* doc = DocOfWord(held_.word);
    if (held_.word && doc) LumEntryUnlock(doc, held_.word);
}

StepLimit::StepLimit(LumDoc* doc) : left_(int64_t(doc->tables[0].count) + doc->tables[1].count) {}
