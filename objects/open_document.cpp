// Opening an intact file: the header, the position of the cross-reference data at the end of
// the file, its sections from the newest to the oldest, and the trailer.
//
// All sections but the oldest are read here. The oldest one lists every object of the
// original file; its lines are read page by page when they are needed.
#include "objects/containers.h"
#include "objects/document_record.h"
#include "objects/paging.h"
#include "objects/parse_object.h"
#include "objects/parser.h"
#include "objects/xref_entries.h"
#include "support/file.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <unordered_set>

namespace {

// --- The header ------------------------------------------------------------

constexpr int32_t kHeaderArea = 1023; // the bytes among which the header must be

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

Header ReadHeader(RTStm* stm, const char* given) {
    char bytes[kHeaderArea];
    std::string_view text(bytes, size_t(RTStmRead(bytes, 1, kHeaderArea, stm)));
    std::string_view wanted = given ? given : "%PDF-";
    Header header;
    size_t place = text.find(wanted);
    if (place != text.npos) {
        header.offset = int32_t(place);
    } else if (!given) {
        // A PostScript program around the file: positions count from its start.
        place = std::min(text.find("%!PS-"), text.find("%LUM-0.2 "));
        if (place != text.npos) place = text.find(wanted = "PDF-", place);
    }
    if (place == text.npos) Raise(kSyntaxNoHeader);

    text.remove_prefix(place + wanted.size());
    int32_t major = ReadNumber(&text);
    if (!given && (text.empty() || text.front() != '.')) Raise(kSyntaxNoHeader);
    if (!text.empty()) text.remove_prefix(1);
    header.version = major << 16 | ReadNumber(&text);
    return header;
}

// --- The position of the cross-reference data ------------------------------

// What stands between "startxref" and the last "%%EOF". Raises kErrorDamaged when there is no
// such thing at the end of the file.
int32_t FindXref(LumDoc* doc, RTStm* stm, int32_t fileLength) {
    char bytes[1024];
    int32_t length = std::min(fileLength, int32_t(sizeof bytes));
    RTStmSeek(stm, fileLength - length, 0);
    std::string_view text(bytes, size_t(RTStmRead(bytes, 1, length, stm)));
    size_t end = text.rfind("%%EOF");
    size_t start = end == text.npos ? end : text.rfind("startxref", end);
    if (start == text.npos) Raise(kErrorDamaged);

    RTStmSeek(stm, fileLength - length + int32_t(start), 0);
    LumToken token;
    LumStmGetTokenTolerant(stm, true, &token, nullptr);
    LumStmGetTokenTolerant(stm, true, &token, nullptr);
    int64_t position = int64_t(token.value) + doc->headerOffset;
    if (token.kind != kTokenInteger || position < 0 || position >= fileLength) Raise(kErrorDamaged);
    return int32_t(position);
}

// --- Cross-reference sections ----------------------------------------------

struct Trailer {
    int32_t size = -1;
    int32_t previous = -1; // the position of the next older section, as the file states it
};

// The lines of a section, when they are those of all objects from 0 on.
struct LineRun {
    int32_t position = -1;
    int32_t count = 0;
};

class XrefReader {
public:
    XrefReader(LumDoc* doc, RTStm* stm) : doc_(doc), stm_(stm) {}

    void ReadSections(int32_t newest, int32_t lazyPosition);
    void ReadNewestTrailer();

private:
    void Next() { LumStmGetTokenTolerant(stm_, true, &token_, &name_); }
    int32_t NextInteger(RTErrorCode otherwise);
    LineRun ReadSection(int32_t position, bool loads);
    void LoadEntries(int32_t first, int32_t count);
    Trailer ScanTrailer();

    LumDoc* doc_;
    RTStm* stm_;
    LumToken token_;
    RTAtom name_ = kNoAtom;
    int32_t newestTrailer_ = 0;
};

int32_t XrefReader::NextInteger(RTErrorCode otherwise) {
    Next();
    if (token_.kind != kTokenInteger || token_.value < 0) Raise(otherwise);
    return token_.value;
}

void XrefReader::ReadSections(int32_t newest, int32_t lazyPosition) {
    LineRun run = ReadSection(newest, false);
    newestTrailer_ = RTStmTell(stm_);
    Trailer trailer = ScanTrailer();
    if (trailer.size < 1) Raise(kSyntaxTrailer);
    LumDocGrowTable(doc_, trailer.size - 1, true);
    doc_->xrefPosition = newest;
    doc_->addendaCount = 1;

    int32_t section = newest;
    std::unordered_set<int32_t> seen{newest};
    while (trailer.previous >= 0) {
        ReadSection(section, true);
        doc_->addendaCount++;
        if (lazyPosition > 0) break;
        int64_t position = int64_t(trailer.previous) + doc_->headerOffset;
        if (position > INT32_MAX || !seen.insert(int32_t(position)).second) Raise(kSyntaxTrailer); // a ring
        section = int32_t(position);
        run = ReadSection(section, false);
        trailer = ScanTrailer();
    }

    if (lazyPosition) {
        run = {lazyPosition, lazyPosition > 0 ? doc_->tables[1].count : 0};
    } else if (run.position < 0) {
        ReadSection(section, true);
    }
    doc_->lazyXref = run.position;
    doc_->lazyCount = run.count;
}

// Leaves the stream behind the keyword "trailer". Entries are only read when they are wanted;
// else their lines are stepped over.
LineRun XrefReader::ReadSection(int32_t position, bool loads) {
    RTStmSeek(stm_, position, 0);
    Next();
    if (name_ != atom::xref) Raise(kSyntaxNoXref);
    LineRun run;
    int32_t runs = 0;
    for (Next(); name_ != atom::trailer; Next()) {
        if (token_.kind != kTokenInteger || token_.value < 0) Raise(kSyntaxXrefSubsection);
        int32_t first = token_.value;
        int32_t count = NextInteger(kSyntaxXrefSubsection);
        int32_t lines = RTStmTell(stm_) + 1;
        run = ++runs == 1 && first == 0 ? LineRun{lines, count} : LineRun();
        int64_t end = int64_t(lines) + int64_t(count) * kXrefLineSize;
        if (end > INT32_MAX) Raise(kSyntaxXrefSubsection);
        if (loads) {
            LoadEntries(first, count);
        } else {
            RTStmSeek(stm_, int32_t(end), 0);
        }
    }
    return run;
}

// Newer sections are read first, so an entry that is known already stays.
void XrefReader::LoadEntries(int32_t first, int32_t count) {
    if (int64_t(first) + count > doc_->tables[1].count) Raise(kSyntaxXrefEntry);
    for (int32_t i = 0; i < count; i++) {
        int32_t position = NextInteger(kSyntaxXrefEntry);
        int32_t generation = NextInteger(kSyntaxXrefEntry);
        Next();
        if ((name_ != atom::n && name_ != atom::f) || generation > UINT16_MAX) Raise(kSyntaxXrefEntry);
        LumDocFillEntry(doc_, first + i, position, generation, name_ == atom::n);
    }
}

// Reads Size and Prev without making objects.
Trailer XrefReader::ScanTrailer() {
    Trailer trailer;
    Next();
    if (name_ != atom::DictOpen) Raise(kSyntaxTrailer);
    for (int depth = 1; depth > 0;) {
        Next();
        if (token_.kind == kTokenEnd) Raise(kSyntaxTrailer);
        if (token_.kind != kTokenWord) continue;
        if (name_ == atom::DictOpen) depth++;
        if (name_ == atom::DictClose) depth--;
        if (depth > 1 || token_.text[0] != '/') continue;
        int32_t* value = name_ == atom::Size   ? &trailer.size
                         : name_ == atom::Prev ? &trailer.previous
                                               : nullptr;
        if (!value) continue;
        if (*value >= 0) Raise(kSyntaxTrailer);
        *value = NextInteger(kSyntaxTrailer);
    }
    return trailer;
}

void XrefReader::ReadNewestTrailer() {
    RTStmSeek(stm_, newestTrailer_, 0);
    LumObj trailer = LumParseObject(doc_, stm_);
    if (!LumObjIs(trailer, kLumDict)) Raise(kSyntaxTrailer);
    // A dictionary that stands in the trailer itself is taken out of it.
    auto take = [&](RTAtom key) {
        LumObj value = LumDictGet(trailer, key);
        LumDictRemove(trailer, key);
        return value;
    };
    doc_->root = take(atom::Root);
    doc_->info = take(atom::Info);
    doc_->encrypt = take(atom::Encrypt);
    LumObj id = LumDictGetOfType(trailer, atom::ID, kLumArray);
    if (!LumObjIsNull(id)) {
        std::string first = LumStringCopy(LumArrayGet(id, 0)), second = LumStringCopy(LumArrayGet(id, 1));
        LumDocSetID(doc_, second.data(), first.data(), int32_t(second.size()), int32_t(first.size()));
    }
    LumObjDestroyDeep(trailer);
}

} // namespace

void LumDocOpen(LumDoc* doc, RTStm* stm, const char* header, RTBool, int32_t xrefPosition,
                int32_t lazyPosition) {
    doc->stm = stm;
    int32_t fileLength = RTStmGetLength(stm);
    RTStmSeek(stm, 0, 0);
    Header found = ReadHeader(stm, header);
    if (fileLength < 12) Raise(kSyntaxTooShort);
    doc->headerOffset = found.offset;
    doc->version = found.version;
    doc->headerOutOfDate = found.version < 0x10002;
    doc->tables[1].firstFree = kFirstFreeInFile;

    RTErrorCode error = RTTry([&] {
        XrefReader reader(doc, stm);
        reader.ReadSections(xrefPosition ? xrefPosition : FindXref(doc, stm, fileLength), lazyPosition);
        reader.ReadNewestTrailer();
    });
    if (!error) return;
    Raise(RTErrorSeverity(error) == kSeverityContent ? kErrorDamaged : error);
}

LumDoc* LumDocOpenWithParams(const LumDocOpenParams* params) {
    if (!params || params->size < 20 || params->size > 65536 || !RT_HAS(params, path))
        Raise(kErrorBadParameter);
    const char* header = RT_COVERS(params, header) ? params->header : nullptr;
    RTFilePtr file(RTFileOpen(params->fileSys, params->path, kFileRead));
    bool byteServed = (RTFileGetFlags(file.get()) & kFileIsSlow) != 0;
    RTStmPtr stm(RTFileStmRdOpen(file.get(), byteServed ? 1024 : 4096));
    std::unique_ptr<LumDoc> doc(new LumDoc(byteServed));
    LumDocOpen(doc.get(), stm.get(), header, params->flags & 1, 0, 0);
    doc->file = file.release();
    stm.release(); // it is the document's now
    return doc.release();
}
