// Opens a file: reads its header and its cross-reference data (xref_sections.h). If that data is damaged and
// may be repaired, the whole file is searched for objects instead (rebuild.h).
#include "objects/containers.h"
#include "objects/files/rebuild.h"
#include "objects/files/xref_sections.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parser.h"
#include "support/files/read_mode.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

using namespace objects;

namespace {

// --- The header ------------------------------------------------------------

constexpr int32_t kHeaderArea = 1023; // the number of bytes that are searched for the header

struct Header {
    int32_t offset = 0;
    int32_t version = 0;
};

int32_t ReadNumber(std::string_view* text) {
    int32_t value = 0;
    while (!text->empty() && text->front() >= '0' && text->front() <= '9' && value < 1000) {
        value = value * 10 + text->front() - '0';
        text->remove_prefix(1);
    }
    return value;
}

// FindDamagedHeader returns the position of a header with at most one wrong character, or npos. "%FDF-1." is
// not such a header: it begins a file with form data.
constexpr std::string_view kUsualHeader = "%PDF-1.";
size_t FindDamagedHeader(std::string_view text) {
    for (size_t at = 0; at + kUsualHeader.size() <= text.size(); at++) {
        size_t wrong = 0;
        for (size_t i = 0; i < kUsualHeader.size(); i++) wrong += text[at + i] != kUsualHeader[i];
        if (wrong <= 1 && text[at + 1] != 'F') return at;
    }
    return text.npos;
}

Header ReadHeader(RTStm* stm, const char* given, bool repairAllowed) {
    char bytes[kHeaderArea];
    std::string_view text(bytes, size_t(RTStmRead(bytes, 1, kHeaderArea, stm)));
    std::string_view wanted = given ? given : "%PDF-";
    Header header;
    size_t place = text.find(wanted);
    if (place != text.npos) {
        header.offset = int32_t(place);
    } else if (!given) {
        // The PDF file may be inside a PostScript program. In this case, positions are counted from the start
        // of the whole file, so `offset` stays 0.
        place = std::min(text.find("%!PS-"), text.find("%LUM-0.2 "));
        if (place != text.npos) place = text.find(wanted = "PDF-", place);
    }
    if (place != text.npos) {
        std::string_view version = text.substr(place + wanted.size());
        const int32_t major = ReadNumber(&version);
        if (given || version.starts_with('.')) {
            if (!version.empty()) version.remove_prefix(1);
            header.version = major << 16 | ReadNumber(&version);
            return header;
        }
    }
    place = given ? text.npos : FindDamagedHeader(text);
    if (place == text.npos) Raise(kSyntaxNoHeader);
    if (!repairAllowed) Raise(kErrorDamaged);
    text.remove_prefix(place + kUsualHeader.size());
    return {int32_t(place), 0x10000 | ReadNumber(&text)};
}

// Tries to read the cross-reference data of a file, and returns the error if that fails. `needsRoot` and
// `needsPages` say whether the catalog and the page tree must be readable. The page tree of a linearized file
// is not checked, because it may not have arrived yet.
RTErrorCode TryToRead(LumDoc* doc, int32_t headerOffset, int32_t xrefPosition, int32_t lazyPosition,
                      bool needsRoot, bool needsPages) {
    LumDocClear(doc);
    doc->headerOffset = headerOffset;
    doc->tables[1].firstFree = kFirstFreeInFile;
    return RTTry([&] {
        if (!xrefPosition) xrefPosition = LumFindXref(doc->stm, RTStmGetLength(doc->stm), headerOffset);
        LumDocReadXref(doc, xrefPosition, lazyPosition);
        if (needsRoot && !LumObjIs(doc->root, kLumDict)) Raise(kErrorDamaged);
        if (needsPages && !LumObjIs(LumDictGet(doc->root, atom::Pages), kLumDict)) Raise(kErrorDamaged);
    });
}

} // namespace

void LumDocOpen(LumDoc* doc, RTStm* stm, const char* header, RTBool repairAllowed, int32_t xrefPosition,
                int32_t lazyPosition) {
    doc->stm = stm;
    RTStmSeek(stm, 0, 0);
    Header found = ReadHeader(stm, header, repairAllowed);
    const int32_t length = RTStmGetLength(stm);
    if (length < 12) Raise(kSyntaxTooShort);
    doc->highestNumber = LumHighestNumber(length);
    doc->version = found.version;
    doc->headerOutOfDate = found.version < 0x10002;

    // Positions should be counted from the header, but some programs count from the start of the file. So
    // both ways are tried.
    const bool needsPages = repairAllowed && !header;
    RTErrorCode error = kErrorDamaged;
    // With a LumDamageProc, damaged objects raise no error. So the procedure is removed for now. A damaged
    // catalog or page tree then raises an error, after which the whole file is searched for objects.
    const LumDamageProc damageProc = std::exchange(doc->damageProc, nullptr);
    const AtExit restore([=] { doc->damageProc = damageProc; });
    if (xrefPosition) error = TryToRead(doc, found.offset, xrefPosition, lazyPosition, repairAllowed, false);
    if (RTIsDamage(error)) error = TryToRead(doc, found.offset, 0, 0, repairAllowed, needsPages);
    if (RTIsDamage(error) && found.offset) error = TryToRead(doc, 0, 0, 0, repairAllowed, needsPages);
    if (!error) return;
    if (!RTIsDamage(error)) Raise(error);
    if (!repairAllowed) Raise(kErrorDamaged);
    doc->damageProc = damageProc;
    error = RTTry([&] { LumDocRebuild(doc, needsPages); });
    if (error) Raise(RTIsDamage(error) && error != kErrorNoXrefTable ? kErrorRepairFailed : error);
}

LumDoc* LumDocOpenWithParams(const LumDocOpenParams* params) {
    if (!params || params->size < 20 || params->size > 65536 || !RT_HAS(params, path))
        Raise(kErrorBadParameter);
    const char* header = RT_COVERS(params, header) ? params->header : nullptr;
    RTFilePtr file(RTFileOpen(params->fileSys, params->path, kFileRead));
    bool byteServed = RTFileIsServed(file.get());
    RTStmPtr stm(RTFileStmRdOpen(file.get(), byteServed ? 1024 : 4096));
    std::unique_ptr<LumDoc> doc(new LumDoc(byteServed));
    LumDocOpen(doc.get(), stm.get(), header, params->flags & kLumOpenRepair, 0, 0);
    doc->file = file.release();
    stm.release(); // owned by the document now
    return doc.release();
}
