// Creating and closing documents, and querying them.
#include "objects/document.h"

#include "objects/containers.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"
#include "support/extensions/hft.h"
#include "support/files/file.h"
#include "support/names.h"

#include <algorithm>

using namespace objects;

LumGlobals objects::lum;

void LumInit(LumTempFileProc tempFile, LumFileSpecProc fileSpec, int32_t budget) {
    lum.tempFile = tempFile;
    lum.fileSpec = fileSpec;
    LumSetMaxDocStorage(budget);
    MemRegisterClientCallback(LumStoragePurgeProc, 0, 100);
    lum.server = HFTServe(&lumTable);
}

// Closing a document only sets its own slot to null, so the loop can go on through the array, and
// LumDocClose ignores empty slots.
void LumFinalize() {
    HFTServerDestroy(lum.server);
    for (LumDoc* doc : lum.documents) LumDocClose(doc);
    MemUnregisterClientCallback(LumStoragePurgeProc, 0);
}

// --- Making and closing ----------------------------------------------------

LumDoc::LumDoc(bool byteServed) : pageBits(byteServed ? 5 : 6) {
    // A null in lum.documents marks a free slot, so the slot of a closed document is used again.
    LumDoc** place = std::find(std::begin(lum.documents), std::end(lum.documents), nullptr);
    if (place == std::end(lum.documents)) Raise(kErrorTooManyDocuments);
    for (LumEntryTable& table : tables) table.pages.resize(1);
    // This must come before the slot is taken. If it raises an error, the destructor does not run,
    // and the slot would keep a pointer to a document that does not exist.
    temp.Open();
    *place = this;
    slot = int32_t(place - lum.documents);
    // Unlike the slot, this number is not given back when the document is closed.
    serialNumber = lum.nextSerialNumber++;
}

LumDoc::~LumDoc() {
    LumDocFreeTables(this);
    if (slot >= 0) lum.documents[slot] = nullptr;
    for (size_t name = 0; name < names.size(); name++)
        if (names[name]) RTAtomRelease(RTAtom(name));
}

// Keeps an atom alive for as long as the document exists. However often a name is used, the
// document retains it once, and the destructor releases it once.
void LumRetainName(LumDoc* doc, RTAtom name) {
    if (name == kNoAtom) return;
    const size_t number = uint16_t(name);
    if (doc->names.size() <= number) doc->names.resize(number + 1);
    if (doc->names[number]) return;
    // The vector has grown by now, so a failure there cannot leave an atom retained but not
    // marked.
    RTAtomRetain(name);
    doc->names[number] = true;
}

// Returns the document to an empty state, but it keeps its slot, serial number, stream, version
// and retained names.
void LumDocClear(LumDoc* doc) {
    LumDocFreeTables(doc);
    for (LumEntryTable& table : doc->tables) table.pages.resize(1);
    std::ranges::fill(doc->recent, 0);
    doc->trimAt = 0;
    doc->headerOffset = 0;
    doc->xrefPosition = doc->lazyXref = -1;
    doc->lazyCount = doc->addendaCount = 0;
    doc->rebuilt = doc->dirty = doc->hasID = false;
    doc->found.reset();
    doc->dataEnds.clear();
    // These handles refer to entries of the tables that were just freed.
    doc->root = doc->info = doc->encrypt = {};
}

LumDoc* LumNewDoc(RTBool byteServed) { return new LumDoc(byteServed != 0); }

LumDoc* LumDocCreate(int32_t flags) {
    LumDoc* doc = LumNewDoc(false);
    // The error is caught so that the unfinished document can be deleted, which frees its slot,
    // before the error is raised again.
    RTErrorCode error = RTTry([&] {
        doc->root = LumNewDict(doc, true, 0);
        if (flags & kLumCreateInfo) doc->info = LumNewDict(doc, true, 0);
    });
    if (!error) return doc;
    LumDocDispose(doc);
    Raise(error);
}

void LumDocDispose(LumDoc* doc) { delete doc; }

void LumDocClose(LumDoc* doc) {
    if (!doc) return;
    // If the current stream is `savedStm`, the document owns it and it goes away with the
    // document. The stream to close here is then the one that was used before. Without any stream
    // both sides are null, and so `formerStm` decides.
    if (RTStm* stm = doc->stm == doc->savedStm.get() ? doc->formerStm : doc->stm) RTStmClose(stm);
    if (doc->file) RTFileClose(doc->file);
    LumDocDispose(doc);
}

// --- Queries ---------------------------------------------------------------

int32_t LumDocGetNumIndirectObjects(LumDoc* doc) { return doc->tables[1].count; }

// Does not read the object, so the type in the handle is still unknown. The generation in the
// handle tells this object from a later one with the same number.
LumObj LumDocGetObject(LumDoc* doc, int32_t number) {
    if (number < 1 || number >= doc->tables[1].count) return {};
    uint32_t word = WordOf(doc, true, uint32_t(number));
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    return entry->position == kPositionFree ? LumObj() : MakeHandle(kLumUnknown, entry->generation, word);
}

LumObj LumDocGetRoot(LumDoc* doc) { return doc->root; }
void LumDocSetRoot(LumDoc* doc, LumObj root) { doc->root = root; }
LumObj LumDocGetInfoDict(LumDoc* doc) { return doc->info; }
void LumDocSetInfoDict(LumDoc* doc, LumObj info) { doc->info = info; }
LumObj LumDocGetEncryptDict(LumDoc* doc) { return doc->encrypt; }
void LumDocSetEncryptDict(LumDoc* doc, LumObj encrypt) { doc->encrypt = encrypt; }

// The major version is in the upper 16 bits: 0x00010007 is version 1.7.
void LumDocGetVersion(LumDoc* doc, int16_t* major, int16_t* minor) {
    *major = int16_t(doc->version >> 16);
    *minor = int16_t(doc->version & 0xFF);
}

void LumDocSetMinorVersion(LumDoc* doc, int16_t minor) {
    if ((doc->version & 0xFFFF) >= minor) return;
    // Only the lower half is replaced: 0x00010004 with minor version 7 becomes 0x00010007.
    doc->version = (doc->version & ~0xFFFF) | minor;
    doc->headerOutOfDate = true;
}

RTBool LumDocIsDirty(LumDoc* doc) { return doc->dirty; }
void LumDocSetDirty(LumDoc* doc, RTBool dirty) { doc->dirty = dirty != 0; }
RTBool LumDocWasRebuilt(LumDoc* doc) { return doc->rebuilt; }
int32_t LumDocGetAddendaCount(LumDoc* doc) { return doc->addendaCount; }

RTStm* LumDocGetStm(LumDoc* doc) { return doc->stm; }
// The previous stream is not closed, so the caller must still take care of it.
void LumDocSetStm(LumDoc* doc, RTStm* stm) { doc->stm = stm; }

void LumDocSetDamageProc(LumDoc* doc, LumDamageProc procedure) { doc->damageProc = procedure; }

void* LumDocGetClientDoc(LumDoc* doc) { return doc->client; }
void LumDocSetClientDoc(LumDoc* doc, void* client) { doc->client = client; }
int32_t LumDocGetSerialNum(LumDoc* doc) { return doc->serialNumber; }

// --- The file identifier ---------------------------------------------------

RTBool LumDocGetID(LumDoc* doc, const uint8_t** second, const uint8_t** first, int32_t* secondLength,
                   int32_t* firstLength) {
    // The pointers returned below lead into the document's own vectors. They are valid until the
    // identifier is set again or the document is closed.
    if (!doc->hasID) return false;
    if (second) *second = doc->secondID.data();
    if (first) *first = doc->firstID.data();
    if (secondLength) *secondLength = int32_t(doc->secondID.size());
    if (firstLength) *firstLength = int32_t(doc->firstID.size());
    return true;
}

void LumDocSetID(LumDoc* doc, const void* second, const void* first, int32_t secondLength,
                 int32_t firstLength) {
    auto copy = [](const void* bytes, int32_t length) {
        auto* start = static_cast<const uint8_t*>(bytes);
        return std::vector<uint8_t>(start, start + length);
    };
    // The new vector is complete before the old one is replaced, so `second` may be the pointer
    // that LumDocGetID returned for it.
    doc->secondID = copy(second, secondLength);
    doc->firstID = copy(first, firstLength);
    doc->hasID = true;
}
