// Each function that reads ahead sends one request for all byte ranges that will be needed, in the order of
// their use. The ranges reach a little beyond the objects, because streams always read whole buffers.
#include "objects/files/linearized.h"

#include "objects/containers.h"
#include "objects/files/hint_tables.h"
#include "objects/files/xref_entries.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parser.h"
#include "support/files/byte_range.h"
#include "support/files/file.h"
#include "support/files/read_mode.h"
#include "support/memory.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <utility>

using namespace objects;

struct PDLinearState : RTAllocated {
    PDLinearState(RTFile* theFile, int32_t size) : file(theFile), bufferSize(size) {}

    RTFile* file;
    int32_t bufferSize;
    LinearHeader header;
    LumDoc* doc = nullptr;

    bool hasFailed = false;
    bool hasCounted = false; // whether the page count was compared with the page tree
    int32_t busy = 0;        // while not 0, the tables stay in memory
    std::unique_ptr<HintTables> tables;

    RTByteRangeSet pending;
    bool hasAskedForMainXref = false, hasAskedForForm = false, hasAskedBefore = false;
    int32_t lastFirstPage = -1, lastPageCount = 0;
    int32_t lastFirstThumb = -1, lastThumbCount = 0;
};

namespace {

// The number of bytes at the start of a file that are searched for the linearization dictionary.
constexpr int32_t kHeadSize = 1024;

// Keeps the hint tables in memory while this object exists.
class Busy {
public:
    explicit Busy(PDLinearState* loader) : loader_(loader) { loader->busy++; }
    ~Busy() { loader_->busy--; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    PDLinearState* loader_;
};

RTBool Purge(int32_t, RTWord loader) {
    auto* self = reinterpret_cast<PDLinearState*>(loader);
    if (self->busy || !self->tables) return false;
    self->tables.reset();
    return true;
}

bool LoadTables(PDLinearState* loader) {
    if (loader->tables) return true;
    if (loader->hasFailed || !loader->doc) return false;
    RTErrorCode error = RTTryRead([&] {
        LumObj hints = LumDocParseObjectAt(loader->doc, loader->header.hintStart, kLumStream);
        loader->tables = std::make_unique<HintTables>(loader->header, hints);
    });
    loader->hasFailed = error != 0;
    return !error;
}

// --- Requests --------------------------------------------------------------

void Want(PDLinearState* loader, int64_t start, int64_t length) {
    int64_t end = std::min<int64_t>(start + length, loader->header.fileLength);
    if (start >= 0 && end > start)
        RTByteRangeSetAdd(&loader->pending, &loader->pending, int32_t(start), int32_t(end - start));
}

// Adds a group of objects to the next request. Also requests as many bytes after the group as a buffer has,
// because the stream always reads whole buffers.
void WantData(PDLinearState* loader, const HintExtent& extent) {
    if (extent.length > 0) Want(loader, extent.start, int64_t(extent.length) + loader->bufferSize);
}

// Adds the cross-reference lines of a group of objects to the next request. The object table is filled in
// blocks of 2^pageBits entries, so the request includes the lines for all entries of these blocks. The first
// page's cross-reference section needs no request, because it is read when the document is opened.
void WantXref(PDLinearState* loader, const HintGroup& group) {
    if (group.objects <= 0 || group.firstObject >= loader->header.firstInFirstXref) return;
    int32_t perPage = 1 << loader->doc->pageBits;
    int64_t first = group.firstObject & ~(perPage - 1);
    int64_t end = (int64_t(group.firstObject) + group.objects + perPage - 1) & ~int64_t(perPage - 1);
    int64_t lines = std::min<int64_t>(end, loader->header.firstInFirstXref) - first;
    Want(loader, loader->header.mainXref + first * kXrefLineSize, lines * kXrefLineSize + loader->bufferSize);
}

void WantGroup(PDLinearState* loader, const HintGroup& group) {
    WantData(loader, group);
    WantXref(loader, group);
}

void WantShared(PDLinearState* loader, int32_t group) {
    if (group < int32_t(loader->tables->shared.size()))
        WantGroup(loader, loader->tables->shared[size_t(group)]);
}

void Send(PDLinearState* loader) {
    const auto& ranges = loader->pending.ranges;
    if (!ranges.empty()) RTFileMReadRequest(loader->file, ranges.data(), int32_t(ranges.size()));
    RTByteRangeSetClear(&loader->pending);
}

// Adds the data of a page to the next request, together with the groups of objects that the page shares with
// other pages. The request follows the order in which the data is needed. So a group usually comes after the
// part of the page that can be used without this group.
void WantPage(PDLinearState* loader, const HintPage& page) {
    constexpr int32_t kShort = 100, kMore = 300;
    WantXref(loader, page);
    int64_t asked = page.start, sixteenth = page.length / 16;
    for (int32_t i = 0; i < page.references; i++) {
        auto [group, fraction] = loader->tables->references[size_t(page.firstReference + i)];
        int64_t needed = page.start + sixteenth * (int64_t(fraction) + 1) + kMore;
        if (page.length >= kShort && fraction < 16 && needed > asked) {
            Want(loader, asked, needed - asked);
            asked = needed;
        }
        WantShared(loader, group);
    }
    Want(loader, asked, int64_t(page.start) + page.length + loader->bufferSize - asked);
}

// Requests the last 2 MB of a file that is not linearized, for its cross-reference data. A shorter file is
// requested completely; if it is longer than 20 KB, its last bytes come first.
void RequestTail(PDLinearState* loader) {
    int32_t length = loader->header.fileLength;
    if (length <= 20479) {
        Want(loader, kHeadSize, length);
    } else if (length > 2000000) {
        Want(loader, length - 2000000, length);
    } else {
        Want(loader, length - 1024, 1024);
        Want(loader, length - 8192, 8192);
        Want(loader, kHeadSize, length - 2 * kHeadSize);
    }
    Send(loader);
}

// --- Pages -----------------------------------------------------------------

// Returns the index of the page whose range of positions or object numbers contains `value`, or -1. The pages
// are sorted, except for the page that comes first in the file.
int32_t FindPage(PDLinearState* loader, int32_t HintGroup::*start, int32_t HintGroup::*count, int32_t value) {
    const auto& pages = loader->tables->pages;
    auto holds = [&](const HintPage& page) {
        return value >= page.*start && value - page.*start < page.*count;
    };
    auto first = pages.begin() + loader->header.firstPage;
    if (holds(*first)) return loader->header.firstPage;
    auto search = [&](auto begin, auto end) {
        auto next = std::upper_bound(begin, end, value,
                                     [&](int32_t v, const HintPage& page) { return v < page.*start; });
        return next != begin && holds(next[-1]) ? int32_t(next - pages.begin()) - 1 : -1;
    };
    return std::max(search(pages.begin(), first), search(first + 1, pages.end()));
}

// Returns whether the main cross-reference section is where the linearization dictionary says. The file must
// have arrived completely.
bool HasMainXref(PDLinearState* loader) {
    char line[kXrefLineSize + 1];
    RTFileSetPos(loader->file, loader->header.mainXref);
    std::string_view text(line, size_t(RTFileRead(loader->file, line, sizeof line)));
    return text.find("0000000000 65535 f") != text.npos;
}

} // namespace

// --- Opening ---------------------------------------------------------------

RTBool PDLinearOpen(PDLinearState** place, RTFile* file, int32_t bufferSize, int32_t* xrefPosition,
                    int32_t* lazyPosition) {
    *place = nullptr;
    *xrefPosition = *lazyPosition = 0;
    bool isServed = false;
    RTIgnoreErrors([&] { isServed = RTFileIsServed(file); });
    auto loader = std::make_unique<PDLinearState>(file, bufferSize);
    const RTReadMode mode(file, RTReadMode::Wait);
    uint8_t start[kHeadSize];
    RTFileSetPos(file, 0);
    int32_t count = RTFileRead(file, start, kHeadSize);
    if (count < 1) Raise(kErrorFileData);
    int32_t length = RTFileGetEOF(file);
    bool isLinearized = count == kHeadSize && loader->header.Read(start, count, length) &&
                        (isServed || HasMainXref(loader.get()));
    loader->header.fileLength = length;
    if (!isLinearized) {
        if (isServed) RequestTail(loader.get());
        return false;
    }
    *xrefPosition = loader->header.firstPageXref;
    *lazyPosition = loader->header.mainXref;
    if (!isServed) return true;
    MemRegisterClientCallback(Purge, reinterpret_cast<RTWord>(loader.get()), 145);
    *place = loader.release();
    PDLinearReadAheadPages(*place, (*place)->header.firstPage, 1);
    return true;
}

void PDLinearDispose(PDLinearState* loader) {
    if (!loader) return;
    MemUnregisterClientCallback(Purge, reinterpret_cast<RTWord>(loader));
    delete loader;
}

void PDLinearSetLumDoc(PDLinearState* loader, LumDoc* doc) {
    if (loader) loader->doc = doc;
}

RTBool PDLinearIsUsable(PDLinearState* loader) { return loader && !loader->hasFailed; }

// Returns the page count in the linearization dictionary. When the root of the page tree has arrived,
// compares this count with the root's Count. If they differ, returns -1, and the loader can't be used any
// more.
int32_t PDLinearGetNumPages(PDLinearState* loader) {
    if (!PDLinearIsUsable(loader)) return -1;
    int32_t count = loader->header.pageCount, counted = count;
    if (!loader->hasCounted && loader->doc) {
        const RTReadMode mode(loader->file, RTReadMode::RaiseNotThereYet);
        RTErrorCode error = RTTry([&] {
            counted = LumDictGetInteger(LumDictGet(LumDocGetRoot(loader->doc), atom::Pages), atom::Count, 0);
        });
        loader->hasCounted = error != kErrorNotThereYet;
        loader->hasFailed = loader->hasCounted && (error || counted != count);
    }
    return loader->hasFailed ? -1 : count;
}

// --- Pages -----------------------------------------------------------------

RTBool PDLinearReadAheadPages(PDLinearState* loader, int32_t first, int32_t count) {
    if (!PDLinearIsUsable(loader)) return false;
    Busy busy(loader);
    bool isOnlyFirst = first == loader->header.firstPage && count == 1;
    bool hasTables = !isOnlyFirst && LoadTables(loader);
    if (loader->hasFailed) return false;
    int64_t end = int64_t(first) + count, lastEnd = int64_t(loader->lastFirstPage) + loader->lastPageCount;
    if (loader->lastFirstPage >= 0 && first >= loader->lastFirstPage && end <= lastEnd) return true;

    if (loader->hasAskedBefore) RTFileClearOutstandingMReads(loader->file);
    loader->hasAskedBefore = true;
    for (int64_t page = std::max(first, 0); page < std::min<int64_t>(end, loader->header.pageCount); page++) {
        if (page == loader->header.firstPage) {
            Want(loader, kHeadSize, int64_t(loader->header.firstPageEnd) + loader->bufferSize);
        } else if (hasTables) {
            if (!std::exchange(loader->hasAskedForMainXref, true))
                Want(loader, loader->header.mainXref, 2 * loader->bufferSize);
            WantPage(loader, loader->tables->pages[size_t(page)]);
        }
    }
    Send(loader);
    loader->lastFirstPage = first;
    loader->lastPageCount = hasTables ? count : 1;
    return true;
}

void PDLinearReadAheadObjPage(PDLinearState* loader, LumObj obj) {
    if (!PDLinearIsUsable(loader) || !LumObjIsIndirect(obj)) return;
    Busy busy(loader);
    if (!LoadTables(loader)) return;
    int32_t page = FindPage(loader, &HintGroup::firstObject, &HintGroup::objects, LumObjGetID(obj));
    if (page >= 0 && page != loader->header.firstPage) PDLinearReadAheadPages(loader, page, 1);
}

int32_t PDLinearPageNumFromObj(PDLinearState* loader, LumObj obj) {
    if (!PDLinearIsUsable(loader) || !LumObjIsIndirect(obj)) return -1;
    Busy busy(loader);
    PDLinearReadAheadObjPage(loader, obj);
    if (!loader->tables) return -1;
    const LumObjEntry* entry = LumDocGetEntry(loader->doc, obj.word);
    return FindPage(loader, &HintGroup::start, &HintGroup::length, entry->position);
}

namespace {

// Returns the object at `position`, which comes from the hint tables. Returns null if no object of the type
// `type` begins there.
LumObj ObjectAt(LumDoc* doc, int32_t position, LumType type) {
    LumObj obj;
    RTErrorCode error = RTTry([&] { obj = LumDocParseObjectAt(doc, position, type); });
    if (error && !RTIsDamage(error)) Raise(error);
    return obj;
}

} // namespace

LumObj PDLinearGetPageObj(PDLinearState* loader, int32_t page, LumDoc* doc) {
    if (!PDLinearIsUsable(loader) || page < 0 || page >= loader->header.pageCount) return {};
    Busy busy(loader);
    LumObj obj;
    if (page == loader->header.firstPage) {
        obj = LumDocGetObject(doc, loader->header.firstPageObject);
    } else if (LoadTables(loader)) {
        obj = ObjectAt(doc, loader->tables->pages[size_t(page)].start, kLumDict);
    }
    bool isPage =
        LumObjIs(obj, kLumDict) && LumObjEqual(LumDictGet(obj, atom::Type), LumDirectName(atom::Page));
    return isPage ? obj : LumObj();
}

// --- Other objects ---------------------------------------------------------

namespace {

void ReadAheadGroup(PDLinearState* loader, HintGroup HintTables::*group) {
    if (!PDLinearIsUsable(loader)) return;
    Busy busy(loader);
    if (!LoadTables(loader)) return;
    WantGroup(loader, (*loader->tables).*group);
    Send(loader);
}

} // namespace

void PDLinearReadAheadOutlines(PDLinearState* loader) { ReadAheadGroup(loader, &HintTables::outlines); }
void PDLinearReadAheadThreads(PDLinearState* loader) { ReadAheadGroup(loader, &HintTables::threads); }
void PDLinearReadAheadNamedDests(PDLinearState* loader) { ReadAheadGroup(loader, &HintTables::dests); }

RTBool PDLinearReadAheadDoc(PDLinearState* loader, int32_t flags) {
    if (!PDLinearIsUsable(loader) || !(flags & kPDReadAheadForm)) return false;
    Busy busy(loader);
    if (loader->hasAskedForForm || !LoadTables(loader)) return !loader->hasFailed;
    loader->hasAskedForForm = true;
    for (int32_t group : loader->tables->sharedByForm) WantShared(loader, group);
    ReadAheadGroup(loader, &HintTables::form);
    return true;
}

// --- Thumbnails ------------------------------------------------------------

RTBool PDLinearHasThumbs(PDLinearState* loader) {
    if (!PDLinearIsUsable(loader)) return false;
    Busy busy(loader);
    return LoadTables(loader) && loader->tables->hasThumbs;
}

RTBool PDLinearPageHasThumb(PDLinearState* loader, int32_t page) {
    return PDLinearHasThumbs(loader) && page >= 0 && page < loader->header.pageCount &&
           loader->tables->thumbs[size_t(page)].objects > 0;
}

void PDLinearReadAheadThumbs(PDLinearState* loader, int32_t first, int32_t count) {
    if (!PDLinearHasThumbs(loader)) return;
    if (first == loader->lastFirstThumb && count == loader->lastThumbCount) return;
    Busy busy(loader);
    int64_t end = std::min(int64_t(first) + count, int64_t(loader->header.pageCount));
    for (int64_t page = std::max(first, 0); page < end; page++)
        WantGroup(loader, loader->tables->thumbs[size_t(page)]);
    WantGroup(loader, loader->tables->sharedByThumbs);
    Send(loader);
    loader->lastFirstThumb = first;
    loader->lastThumbCount = count;
}

LumObj PDLinearGetThumbObj(PDLinearState* loader, int32_t page) {
    if (!PDLinearPageHasThumb(loader, page)) return {};
    Busy busy(loader);
    const RTReadMode mode(loader->file, RTReadMode::Wait);
    return ObjectAt(loader->doc, loader->tables->thumbs[size_t(page)].start, kLumStream);
}
