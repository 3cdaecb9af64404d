#include "objects/files/xref_sections.h"

#include "objects/containers.h"
#include "objects/files/xref_entries.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/parser.h"
#include "support/files/stream.h"

#include <algorithm>
#include <string_view>
#include <unordered_set>

using namespace objects;

namespace {

struct Trailer {
    int32_t size = -1;
    int32_t previous = -1; // the position of the next older section, as the file states it
};

// The cross-reference lines of a section that lists all objects from 0 to `count` - 1. `position` is the
// position of the first line in the file. All lines have the same length, so the line of any object can be
// found from there. If a section has another form, `position` is -1.
struct LineRun {
    int32_t position = -1;
    int32_t count = 0;
};

class XrefReader {
public:
    XrefReader(LumDoc* doc, RTStm* stm) : doc_(doc), stm_(stm) {}

    // Reads the sections (see LumDocReadXref), and returns the position of the newest trailer dictionary.
    int32_t ReadSections(int32_t newest, int32_t lazyPosition);

private:
    void Next() { LumStmGetTokenTolerant(stm_, true, &token_, &name_); }
    int32_t NextInteger(RTErrorCode otherwise);
    LineRun ReadSection(int32_t position, bool loads);
    bool BeginsWithFreeEntry();
    void LoadEntries(int32_t first, int32_t count);
    Trailer ScanTrailer();

    LumDoc* doc_;
    RTStm* stm_;
    LumToken token_;
    RTAtom name_ = kNoAtom;
};

int32_t XrefReader::NextInteger(RTErrorCode otherwise) {
    Next();
    if (token_.kind != kTokenInteger || token_.value < 0) Raise(otherwise);
    return token_.value;
}

int32_t XrefReader::ReadSections(int32_t newest, int32_t lazyPosition) {
    LineRun run = ReadSection(newest, false);
    int32_t newestTrailer = RTStmTell(stm_);
    Trailer trailer = ScanTrailer();
    if (trailer.size < 1 || trailer.size > LumHighestNumber(RTStmGetLength(stm_))) Raise(kSyntaxTrailer);
    LumDocGrowTable(doc_, trailer.size - 1, true);
    doc_->xrefPosition = newest;
    doc_->addendaCount = 1;

    // If `lazyPosition` is not 0, it must be the position of the first line in the next older section. Before
    // this line, the section has only the keyword "xref" and two numbers. So the line must be 7 to 24 bytes
    // after the start of the section.
    int64_t before = int64_t(lazyPosition) - trailer.previous - doc_->headerOffset;
    if (lazyPosition > 0 && (before < 7 || before > 24)) Raise(kSyntaxTrailer);

    int32_t section = newest;
    std::unordered_set<int32_t> seen{newest};
    while (trailer.previous >= 0) {
        ReadSection(section, true);
        doc_->addendaCount++;
        if (lazyPosition > 0) break;
        int64_t position = int64_t(trailer.previous) + doc_->headerOffset;
        // If the section was read before, the sections refer to each other in a circle.
        if (position > INT32_MAX || !seen.insert(int32_t(position)).second) Raise(kSyntaxTrailer);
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
    return newestTrailer;
}

// Reads the cross-reference section at `position`, up to and including the keyword "trailer". Skips the lines
// of the section if `loads` is not set.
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
        const bool startsAtZero =
            ++runs == 1 && (first == 0 || (!loads && count > 0 && BeginsWithFreeEntry()));
        run = startsAtZero ? LineRun{lines, count} : LineRun();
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

// Returns whether the next line is that of a free object. Some programs write that the first section begins
// with object 1, although its first line is for object 0. This function reveals the mistake, because object 0
// is always free.
bool XrefReader::BeginsWithFreeEntry() {
    for (int i = 0; i < 3; i++) Next();
    return name_ == atom::f;
}

// Reads the next `count` cross-reference lines, which describe the objects from the number `first` on. Stores
// them in the object table, except for objects that a newer section has described already.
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

// Reads Size and Prev from a trailer dictionary, without creating objects.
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

} // namespace

int32_t LumHighestNumber(int32_t fileLength) {
    // Every object takes more than one byte, so a file has fewer objects than bytes. But even a small file
    // can have high object numbers, if the objects with the low ones were deleted.
    return std::min(std::max(fileLength, 100000), kMaxObjectNumber);
}

// Returns whether "startxref" and "%%EOF" are really the end of the file. If a damaged update follows, they
// belong to an earlier state of the document.
static bool IsLastEnd(std::string_view text, size_t start, size_t end) {
    const std::string_view between = text.substr(start, end - start), behind = text.substr(end);
    return between.find("%%EOF") == between.npos && behind.find("endobj") == behind.npos &&
           behind.find("trailer") == behind.npos;
}

int32_t LumFindXref(RTStm* stm, int32_t fileLength, int32_t headerOffset) {
    char bytes[1024];
    int32_t length = std::min(fileLength, int32_t(sizeof bytes));
    RTStmSeek(stm, fileLength - length, 0);
    std::string_view text(bytes, size_t(RTStmRead(bytes, 1, length, stm)));
    size_t end = text.rfind("%%EOF");
    size_t start = end == text.npos ? end : text.rfind("startxref", end);
    if (start == text.npos || !IsLastEnd(text, start, end)) Raise(kErrorDamaged);

    RTStmSeek(stm, fileLength - length + int32_t(start), 0);
    LumToken token;
    LumStmGetTokenTolerant(stm, true, &token, nullptr);
    LumStmGetTokenTolerant(stm, true, &token, nullptr);
    int64_t position = int64_t(token.value) + headerOffset;
    if (token.kind != kTokenInteger || position < 0 || position >= fileLength) Raise(kErrorDamaged);
    return int32_t(position);
}

void LumDocReadXref(LumDoc* doc, int32_t newest, int32_t lazyPosition) {
    int32_t trailer = XrefReader(doc, doc->stm).ReadSections(newest, lazyPosition);
    LumDocReadTrailer(doc, trailer);
}

void LumDocReadTrailer(LumDoc* doc, int32_t position) {
    RTStmSeek(doc->stm, position, 0);
    LumObj trailer = LumParseObject(doc, doc->stm);
    if (!LumObjIs(trailer, kLumDict)) Raise(kSyntaxTrailer);
    // Removes an entry from the trailer, and returns its value. If the value stayed in the trailer, a direct
    // dictionary would be destroyed together with the trailer.
    auto take = [&](RTAtom key) {
        LumObj value = LumDictGet(trailer, key);
        LumDictRemove(trailer, key);
        return value;
    };
    doc->root = take(atom::Root);
    doc->info = take(atom::Info);
    doc->encrypt = take(atom::Encrypt);
    doc->hasID = false;
    LumObj id = LumDictGetOfType(trailer, atom::ID, kLumArray);
    if (!LumObjIsNull(id) && LumObjIs(LumArrayGet(id, 0), kLumString) &&
        LumObjIs(LumArrayGet(id, 1), kLumString)) {
        std::string first = LumStringCopy(LumArrayGet(id, 0)), second = LumStringCopy(LumArrayGet(id, 1));
        LumDocSetID(doc, second.data(), first.data(), int32_t(second.size()), int32_t(first.size()));
    }
    LumObjDestroyDeep(trailer);
}
