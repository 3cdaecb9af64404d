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

// The encryption keys of a document. object_key.h has the functions that use them.
struct LumEncryption {
    // If this is 0, the document's key is used for all objects. Otherwise, each object has a key derived from
    // it.
    int32_t method = 0;
    LumKey key;
    LumKey tempKey; // for the temporary file, from `tempStart` on
    int32_t tempStart = 0;
};

// The state of a save. `stm` is null if the document is not being saved.
struct LumSaving {
    const RTStm* stm = nullptr; // the stream to which the objects are written
    bool rawStrings = false;
    int32_t method = 0;
    LumKey key;
};

struct LumDoc : RTAllocated {
    explicit LumDoc(bool byteServed);
    ~LumDoc();

    // --- The tables of objects (entries.h): 0 for direct objects, 1 for indirect ones
    objects::LumEntryTable tables[2];
    int32_t slot = -1;    // the index in lum.documents, and the top byte of LumObj::word
    int32_t pageBits = 6; // a page has 2^pageBits entries

    // --- What is in memory (paging.h)
    int32_t bodyBytes = 0;
    int32_t pageBytes = 0;
    int32_t trimAt = 0; // the number of bytes at which eviction starts
    uint64_t lastUse = 0;
    // The objects that were used last, each as its LumObj::word. The most recent one is recent[recentAt].
    uint32_t recent[16] = {};
    int32_t recentAt = 0;
    LumTempFile temp;

    // --- The parser
    LumObjStack stack;
    std::vector<uint32_t> inside; // the direct objects in the text that is being parsed
    // Whether the text of an object is being parsed. Until that is done, no other object is loaded, and the
    // storage budget may be exceeded.
    bool isParsing = false;
    std::vector<bool> names; // by atom number, whether the document retains the atom
    int32_t newNames = 0;    // the number of atoms that were created for this document

    // --- The file
    RTStm* stm = nullptr;
    RTStmPtr savedStm;          // reads the saved file, after a save through another RTFile
    RTStm* formerStm = nullptr; // the stream that `savedStm` has replaced; must still be closed
    RTFile* file = nullptr;     // closed with the document
    int32_t headerOffset = 0;   // added to every position that the file states
    int32_t xrefPosition = -1;  // the position of the newest cross-reference section
    // The cross-reference lines that are only read when they are needed. `lazyXref` is the position of the
    // first line, which is for object 0, or -1 if there are no such lines. `lazyCount` is the number of
    // lines.
    int32_t lazyXref = -1;
    int32_t lazyCount = 0;
    int32_t addendaCount = 0;
    int32_t highestNumber = objects::kMaxObjectNumber; // the highest plausible object number in the file
    int32_t version = 0x10002;                         // major and minor, 16 bits each
    bool headerOutOfDate = false;
    bool rebuilt = false;
    LumDamageProc damageProc = nullptr;
    std::unique_ptr<objects::FoundObjects> found; // the objects that FindInFile has found
    // The positions at which the data of streams with a wrong or missing Length ends. The key is the position
    // at which the data begins.
    std::map<int32_t, int32_t> dataEnds;

    LumObj root, info, encrypt;
    std::vector<uint8_t> firstID, secondID;
    bool hasID = false;
    LumEncryption encryption;
    LumSaving saving;

    bool dirty = false;
    int32_t serialNumber = 0;
    void* client = nullptr;
};

// Keeps the atom of a name valid as long as the document is open. Must be called for every name that becomes
// part of the document. Otherwise another name could get the same atom.
void LumRetainName(LumDoc* doc, RTAtom name);

// Removes all objects and cross-reference data from the document.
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
    uint64_t clock = 0;  // incremented with each use of an entry
    int32_t freeing = 0; // not 0 while objects are being evicted
    int32_t nextSerialNumber = 0;
    HFTServer* server = nullptr; // offers the table "Lum" to plug-ins
};
extern LumGlobals lum;
extern HFTDefinition lumTable;

inline LumDoc* DocOfWord(uint32_t word) { return lum.documents[word >> 24]; }

// Returns the LumObj::word that refers to the entry `number`. `indirect` chooses the table: that of the
// document's indirect objects, or that of its direct ones.
inline uint32_t WordOf(const LumDoc* doc, bool indirect, uint32_t number) {
    return uint32_t(doc->slot) << 24 | (indirect ? kIndirectTable : 0) | number;
}

} // namespace objects
