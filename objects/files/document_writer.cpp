#include "objects/files/document_writer.h"

#include "objects/containers.h"
#include "objects/files/xref_entries.h"
#include "objects/security/encryption.h"
#include "objects/storage/bodies.h"
#include "objects/storage/collect.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/writer.h"

#include <algorithm>
#include <cstdio>

namespace objects {

namespace {

constexpr int32_t kKeyBytes = 5;
constexpr int32_t kLowestVersion = 0x10002;

bool IsFree(const LumObjEntry& entry) { return entry.position == kPositionFree; }

} // namespace

DocumentWriter::DocumentWriter(LumDoc* doc, const LumSaveOptions& options) : doc_(doc), options_(options) {
    options_.keyLength = options.key ? std::min(options.keyLength, kKeyBytes) : 0;
    if (IsFull()) return;
    options_.flags |= kSaveBecomesFile;
    const LumEncryption& old = doc->encryption;
    LumKey key(options_.key, options_.keyLength);
    bool changesKey = key && !(old.method == 1 && old.key == key);
    // An incremental save keeps the encrypted objects that are already in the file. Without the Encrypt
    // dictionary, nobody could decrypt them.
    const bool losesKey = old.key && !LumObjIs(doc->encrypt, kLumDict);
    if (changesKey || losesKey || doc->rebuilt || doc->headerOutOfDate || doc->xrefPosition < 0)
        Raise(kErrorMustSaveFully);
}

int32_t DocumentWriter::Count() const { return doc_->tables[1].count; }

// Returns the position in the output that counts as 0 in the cross-reference data.
int32_t DocumentWriter::Base() const { return IsFull() ? 0 : doc_->headerOffset; }

void DocumentWriter::Write(RTStm* output) {
    output_ = output;
    positions_.clear();
    bool wasDirty = doc_->dirty;
    LumSaving& saving = doc_->saving;
    saving.stm = output;
    saving.rawStrings = options_.flags & kSaveRawStrings;
    saving.method = IsFull() ? 1 : doc_->encryption.method;
    saving.key = IsFull() ? LumKey(options_.key, options_.keyLength) : doc_->encryption.key;
    AtExit restore([&] {
        saving = {};
        doc_->dirty = wasDirty;
        progress_ = nullptr;
    });

    bool collects = options_.flags & kSaveCollect;
    int32_t duration =
        int32_t(std::min<int64_t>(int64_t(Count()) * 21 / 20 + (collects ? Count() : 0), INT32_MAX));
    RTProgress progress(options_.monitor, options_.monitorData, duration);
    progress_ = &progress;
    value_ = 0;
    if (collects) {
        LumDocCollect(doc_, [this] { Step(); });
        value_ = Count();
    }
    if (IsFull()) WriteHeader();
    WriteObjects();
    if (HasXref()) WriteXref();
    WriteTrailer();
    if (RTStmFlush(output) != 0) Raise(kErrorStreamWrite);
}

// Called after each object that was written, and regularly during the search for unused objects. Raises an
// error if the save was canceled. Only some of the calls report the progress, because each report takes time.
void DocumentWriter::Step() {
    if (!(value_ & 4)) progress_->Set(value_);
    value_++;
    if (options_.cancel && options_.cancel(options_.cancelData)) Raise(kErrorSaveCanceled);
}

// --- Objects ---------------------------------------------------------------

// Writes the first two lines of the file. The second one has bytes above 127, so that other programs do not
// take the file for text.
void DocumentWriter::WriteHeader() {
    if (options_.header) {
        PSWriteCString(output_, options_.header);
    } else {
        int32_t version = std::max(doc_->version, kLowestVersion);
        PSPrintf(output_, "%%PDF-%d.%d", version >> 16, version & 0xFF);
    }
    PSWriteCString(output_, "\r%\xE2\xE3\xCF\xD3\r\n");
}

void DocumentWriter::WriteObjects() {
    if (IsFull() && options_.enumFirst) {
        auto write = [](LumObj obj, RTWord data) {
            if (!LumObjIsIndirect(obj)) return;
            auto* self = reinterpret_cast<DocumentWriter*>(data);
            self->WriteObject(NumberOf(obj.word));
        };
        options_.enumFirst(options_.enumData, write, reinterpret_cast<RTWord>(this));
    }
    // Begin a new line, because the old file may end without a line end.
    if (!IsFull()) PSPutCR(output_);
    for (int32_t number = 1; number < Count(); number++) WriteObject(uint32_t(number));
    positions_.resize(size_t(Count()));
}

void DocumentWriter::WriteObject(uint32_t number) {
    positions_.resize(size_t(Count()));
    uint32_t word = WordOf(doc_, true, number);
    if (!IsFull() && LumPageOf(doc_, word).copy == kPagePristine) return;
    const LumObjEntry& entry = *LumDocGetEntry(doc_, word);
    if (IsFree(entry) || positions_[number] || (!IsFull() && !entry.Has(kDirty))) return;
    int32_t position = RTStmTell(output_);
    LumObjWrite(MakeHandle(kLumUnknown, entry.generation, word), output_);
    // A full save fails if an object is damaged. Otherwise it could replace the old file, from which another
    // program may be able to read more of this object.
    const LumObjEntry& written = *LumDocGetEntry(doc_, word);
    if (IsFull() && written.Has(kIncomplete) && !written.Has(kAbsent)) Raise(kErrorDamaged);
    positions_.resize(size_t(Count())); // reading the object can extend the table
    positions_[number] = position;
    Step();
}

// --- Cross-reference table and trailer -------------------------------------

void DocumentWriter::WriteXref() {
    xref_ = RTStmTell(output_);
    PSWriteCString(output_, "xref\r");
    firstLine_ = 0;
    if (IsFull()) return WriteXrefLines(0, uint32_t(Count()));

    // The line of object 0 only contains the first free number, so it changes when that number does.
    auto isChanged = [this](uint32_t number) {
        uint32_t word = WordOf(doc_, true, number);
        if (number == 0) return LumDocGetEntry(doc_, word)->nextFree != LumDocFirstFree(doc_, true);
        return LumPageOf(doc_, word).copy != kPagePristine && LumDocGetEntry(doc_, word)->Has(kDirty);
    };
    for (uint32_t first = 0, end; first < uint32_t(Count()); first = end + 1) {
        for (end = first; end < uint32_t(Count()) && isChanged(end);) end++;
        if (end > first) WriteXrefLines(first, end);
    }
    if (!firstLine_) WriteXrefLines(0, 1);
}

void DocumentWriter::WriteXrefLines(uint32_t first, uint32_t end) {
    PSPrintf(output_, "%d %d \r", int32_t(first), int32_t(end - first));
    if (!firstLine_) firstLine_ = RTStmTell(output_);
    for (uint32_t number = first; number < end; number++) {
        const LumObjEntry& entry = *LumDocGetEntry(doc_, WordOf(doc_, true, number));
        bool isFree = number == 0 || IsFree(entry);
        uint32_t place = number == 0 ? LumDocFirstFree(doc_, true)
                         : isFree    ? entry.nextFree
                                     : uint32_t(positions_[number] - Base());
        char line[kXrefLineSize + 1];
        std::snprintf(line, sizeof line, "%010u %05u %c\r\n", place, number ? entry.generation : UINT16_MAX,
                      isFree ? 'f' : 'n');
        PSWriteBytes(output_, line, kXrefLineSize);
    }
}

void DocumentWriter::WriteTrailer() {
    auto write = [this](RTAtom key, LumObj value) {
        PSPrintf(output_, "/%a ", key);
        LumObjWriteRef(value, output_);
        PSPutCR(output_);
    };
    PSWriteCString(output_, "trailer\r<<\r");
    if (HasXref()) write(atom::Size, LumDirectInteger(Count()));
    if (LumObjIs(doc_->info, kLumDict)) write(atom::Info, doc_->info);
    // If this save removes the encryption, the new trailer must not refer to the Encrypt dictionary.
    bool isEncrypted = doc_->saving.key || !doc_->encryption.key;
    if (isEncrypted && LumObjIs(doc_->encrypt, kLumDict)) write(atom::Encrypt, doc_->encrypt);
    write(atom::Root, doc_->root);
    if (!IsFull()) write(atom::Prev, LumDirectInteger(doc_->xrefPosition - doc_->headerOffset));
    if (doc_->hasID) {
        PSWriteCString(output_, "/ID[");
        PSWriteHexString(output_, doc_->firstID.data(), int32_t(doc_->firstID.size()));
        PSWriteHexString(output_, doc_->secondID.data(), int32_t(doc_->secondID.size()));
        PSWriteCString(output_, "]");
    }
    PSWriteCString(output_, "\r>>\r");
    if (HasXref()) PSPrintf(output_, "startxref\r%d\r", xref_ - Base());
    PSWriteCString(output_, "%%EOF\r");
}

// --- Going on with the new file --------------------------------------------

void DocumentWriter::SwitchOver() {
    RTErrorCode error = RTTry([&] {
        if (IsFull()) {
            doc_->headerOffset = 0;
            doc_->version = std::max(doc_->version, kLowestVersion);
            doc_->lazyXref = HasXref() ? firstLine_ : -1;
            doc_->lazyCount = HasXref() ? int32_t(positions_.size()) : 0;
            doc_->addendaCount = 0;
        }
        for (uint32_t number = 0; number < positions_.size(); number++) Adopt(number);
        if (IsFull() && doc_->encryption.key && !options_.keyLength) doc_->encrypt = {};
        // Evict the objects from memory. When a stream object is read again, it gets the position of its data
        // in the file that was just written. LumDocSetCryptData also evicts the objects, before it changes
        // the key.
        if (IsFull()) {
            LumDocSetCryptData(doc_, 1, options_.key, options_.keyLength);
            if (HoldsOldData()) Raise(kErrorSwitchOver);
        } else {
            LumDocFreeAllBodies(doc_);
        }
    });
    if (error) Raise(kErrorSwitchOver);
    doc_->xrefPosition = HasXref() ? xref_ : -1;
    doc_->addendaCount++;
    doc_->dirty = doc_->rebuilt = doc_->headerOutOfDate = false;
}

// Returns whether a stream object in memory still refers to its data in the old file. This happens if the
// object could not be evicted.
bool DocumentWriter::HoldsOldData() const {
    for (uint32_t number = 1; number < positions_.size(); number++) {
        uint32_t word = WordOf(doc_, true, number);
        if (LumPageOf(doc_, word).loaded == 0) continue;
        const LumObjEntry& entry = *LumDocGetRawEntry(doc_, word);
        if (!entry.Has(kLoaded) || entry.type != kLumStream) continue;
        if (static_cast<LumStreamBody*>(entry.body)->place == LumDataPlace::File) return true;
    }
    return false;
}

void DocumentWriter::Adopt(uint32_t number) {
    uint32_t word = WordOf(doc_, true, number);
    const LumEntryPage& page = LumPageOf(doc_, word);
    // A page of the object table that is not in memory and was not modified needs no update. It is created
    // again from the new cross-reference table.
    if (HasXref() && !page.entries && page.copy == kPagePristine) return;
    LumObjEntry& entry = *LumDocGetRawEntry(doc_, word);
    if (number == 0 && entry.nextFree != LumDocFirstFree(doc_, true)) {
        entry.nextFree = LumDocFirstFree(doc_, true);
        LumDocMarkPageModified(doc_, word);
    }
    if (positions_[number]) {
        entry.position = positions_[number] - Base();
        entry.flags &= uint8_t(~kUnsaved);
    }
    entry.flags &= uint8_t(~kDirty);
    if (!HasXref()) LumDocMarkPageModified(doc_, word);
}

} // namespace objects
