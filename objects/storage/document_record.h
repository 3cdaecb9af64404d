// The record behind a LumDoc, and what all documents share.
// Internal to objects.
#pragma once

#include "objects/document.h"
#include "objects/files/recover.h"
#include "objects/security/object_key.h"
#include "objects/storage/entries.h"
#include "objects/storage/object_stack.h"
#include "objects/storage/store.h"
#include "objects/storage/temp_file.h"

#include <map>
#include <vector>

// The keys of a document (object_key.h).
struct LumEncryption {
    int32_t method = 0; // 0: all objects have the document's key itself
    LumKey key;
    LumKey tempKey; // for the temporary file, from this position on
    int32_t tempStart = 0;
};

// While the document is being saved.
struct LumSaving {
    const RTStm* stm = nullptr; // what the objects are written to
    bool rawStrings = false;
    int32_t method = 0;
    LumKey key;
};

struct LumDoc : RTAllocated {
    explicit LumDoc(bool byteServed);
    ~LumDoc();

    // --- The tables of objects (entries.h), by the indirect bit of a word
    objects::LumEntryTable tables[2];
    int32_t slot = -1;    // in the list of documents: the top byte of every word
    int32_t pageBits = 6; // a page has 2^pageBits entries

    // --- What is in memory (paging.h)
    int32_t bodyBytes = 0;
    int32_t pageBytes = 0;
    int32_t trimAt = 0; // the number of bytes at which eviction starts
    uint64_t lastUse = 0;
    uint32_t recent[16] = {}; // the words used last, the newest at `recentAt`
    int32_t recentAt = 0;
    LumTempFile temp;

    // --- The parser
    LumObjStack stack;
    std::vector<uint32_t> inside; // direct objects of the text being read
    bool isParsing = false;       // then no other object is loaded or evicted
    std::vector<bool> names;      // the atoms that it retains, by their numbers
    int32_t newNames = 0;         // how many were made for it

    // --- The file
    RTStm* stm = nullptr;
    RTStmPtr savedStm;          // reads the file that a save has made the document's
    RTStm* formerStm = nullptr; // the previous `stm`; its owner still has to close it
    RTFile* file = nullptr;     // closed with the document
    int32_t headerOffset = 0;   // added to every position that the file states
    int32_t xrefPosition = -1;  // of the newest cross-reference section
    int32_t lazyXref = -1;      // of the first line of the section that is read on demand, -1 if none
    int32_t lazyCount = 0;      // of its lines; the first is that of object 0
    int32_t addendaCount = 0;
    int32_t highestNumber = objects::kMaxObjectNumber; // that is plausible for an object in the file
    int32_t version = 0x10002;                         // major and minor, 16 bits each
    bool headerOutOfDate = false;
    bool rebuilt = false;
    LumDamageProc damageProc = nullptr;
    std::unique_ptr<objects::FoundObjects> found; // once an object wasn't where it should be
    std::map<int32_t, int32_t> dataEnds; // of streams with a wrong Length, by where their data begins

    LumObj root, info, encrypt;
    std::vector<uint8_t> firstID, secondID;
    bool hasID = false;
    LumEncryption encryption;
    LumSaving saving;

    bool dirty = false;
    int32_t serialNumber = 0;
    void* client = nullptr;
};

// For every name that becomes part of the document, so that its atom stays what it is.
void LumRetainName(LumDoc* doc, RTAtom name);

// Forgets all objects and what was read of the file.
void LumDocClear(LumDoc* doc);

struct HFTServer;
struct HFTDefinition;

namespace objects {

inline constexpr int kMaxDocuments = 256;

struct LumGlobals {
    LumDoc* documents[kMaxDocuments] = {};
    LumTempFileProc tempFile = nullptr;
    LumFileSpecProc fileSpec = nullptr;
    int32_t budget = 0;
    uint64_t clock = 0;  // counts uses of entries
    int32_t freeing = 0; // not 0 while objects are being evicted
    int32_t nextSerialNumber = 0;
    HFTServer* server = nullptr; // of the table for plug-ins
};
extern LumGlobals lum;
extern HFTDefinition lumTable;

inline LumDoc* DocOfWord(uint32_t word) { return lum.documents[word >> 24]; }

// The second word of a LumObj that refers to this entry: document, table and number.
inline uint32_t WordOf(const LumDoc* doc, bool indirect, uint32_t number) {
    return uint32_t(doc->slot) << 24 | (indirect ? kIndirectTable : 0) | number;
}

} // namespace objects
