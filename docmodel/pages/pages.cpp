// Acquires, reads and releases pages.
//
// A document keeps a few released page records with their compiled contents, and reuses them for other pages.
#include "content/errors.h"
#include "docmodel/drawing/content_record.h"
#include "docmodel/drawing/page_cache.h"
#include "docmodel/errors.h"
#include "docmodel/pages/page_nodes.h"
#include "docmodel/pages/page_problem.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/quiet_change.h"
#include "docmodel/records.h"
#include "support/files/read_mode.h"

#include <algorithm>
#include <cmath>

namespace {

// With fewer records than this, a new one is made even if others are released. If all are in use,
// the number grows beyond it.
constexpr size_t kKeptPages = 5;
constexpr int32_t kSmallestSide = 72, kLargestSide = 3240; // of a page, in points

// Skips records with a negative index, which stand for no page: their page could not be read, or
// it has left the tree.
PDPage* FindRecord(PDDoc* doc, auto&& isWanted) {
    auto place =
        std::ranges::find_if(doc->pages, [&](auto& page) { return page->index >= 0 && isWanted(*page); });
    return place == doc->pages.end() ? nullptr : place->get();
}

// Returns a record for another page: a new one, or the released record with the fewest `hits`.
PDPage* FreeRecord(PDDoc* doc) {
    PDPage* least = nullptr;
    if (doc->pages.size() >= kKeptPages) {
        for (auto& page : doc->pages) {
            // Among records with equally few hits, the last one wins: with the hits 2, 1, 1, it is
            // the third.
            if (page->uses == 0 && (!least || page->hits <= least->hits)) least = page.get();
        }
    }
    if (!least) return doc->pages.emplace_back(new PDPage).get();
    // This must come before the record is cleared, because it saves the flags under the old index
    // and releases the contents.
    PDPageDropContent(least);
    *least = {};
    return least;
}

// Each use also holds a reference to the document. PDPageRelease gives back both.
PDPage* Hold(PDPage* page) {
    page->uses++;
    PDDocAddRef(page->doc);
    return page;
}

} // namespace

// --- Acquiring and releasing --------------------------------------------------------

PDPage* PDDocAcquirePage(PDDoc* doc, int32_t index) {
    PDDocValidate(doc);
    if (index < 0 || index >= PDDocGetNumPages(doc)) Raise(kErrorBadParameter);
    // Finds released records too, so a page that is opened again need not be read again. The hit
    // makes it less likely that its record is given to another page.
    if (PDPage* page = FindRecord(doc, [=](PDPage& each) { return each.index == index; })) {
        page->hits++;
        return Hold(page);
    }
    PDPage* page = FreeRecord(doc);
    // Must be set before Hold, which adds a reference to this document.
    page->doc = doc;
    // Keeps a purge from clearing the record while the page is being read.
    PDPagePtr held(Hold(page));
    const RTReadMode mode(doc->file, RTReadMode::Wait);
    page->dict = PageTreeGetPageObj(doc->pagesRoot, index);
    page->index = index;
    // PDPageLoadAttributes raises only errors that can go away, such as too little memory. So a later call
    // must read the page again. Reset the index, so that FindRecord does not return this record.
    if (const RTErrorCode error = RTTry([&] { PDPageLoadAttributes(page); })) {
        // The record stays in the list without a page, and FreeRecord can use it once it is
        // released.
        page->index = -1;
        Raise(error);
    }
    // Hands the use that `held` has to the caller, who must call PDPageRelease.
    return held.release();
}

// If no record has this dictionary, the page is looked up in the tree. An object outside the tree
// gets the number -1, which PDDocAcquirePage refuses with kErrorBadParameter.
PDPage* PDDocAcquirePageByObj(PDDoc* doc, LumObj dict) {
    PDDocValidate(doc);
    PDPage* page = FindRecord(doc, [=](PDPage& each) { return LumObjEqual(dict, each.dict); });
    return page ? Hold(page) : PDDocAcquirePage(doc, PageTreeGetPageObjNum(dict));
}

// The record and its compiled contents stay with the document after the last use, until FreeRecord
// needs the record or something else drops the contents.
void PDPageRelease(PDPage* page) {
    if (!page) return;
    PDPageValidate(page);
    if (page->uses == 0) Raise(kErrorOverReleased);
    page->uses--;
    PDDocRelease(page->doc);
}

// Compares only the address with the records of the open documents and doesn't read from `page`,
// so the other functions call it before they use a pointer.
void PDPageValidate(PDPage* page) {
    for (PDDoc* doc : PDGetGlobals()->documents) {
        if (std::ranges::any_of(doc->pages, [=](auto& each) { return each.get() == page; })) return;
    }
    Raise(kErrorBadParameter);
}

// Stores the flags of the page with the document, so that PDPageLoadAttributes finds them when the
// page is read into another record. Returns whether the page had the last use of its contents.
bool PDPageDropContent(PDPage* page) {
    if (page->index < 0) return false;
    if (page->flags) page->doc->pageFlags[page->index] |= page->flags;
    PDContent* content = std::exchange(page->content, nullptr);
    // Has to be read before the release, which can end the life of the contents.
    const bool isLast = content && content->uses == 1;
    PDContentRelease(content);
    return isLast;
}

// Call this after pages were added, removed or moved. The old index must be forgotten before pages
// are looked up, and the contents dropped while a record still has its old number. If the first of
// three pages is removed, the record of the last goes from 2 to 1, and that of the removed page
// gets -1.
void PDDocRenumberPages(PDDoc* doc) {
    PDPageCacheFlushDoc(doc);
    doc->pageCount = -1;
    doc->pageIndex.Forget();
    for (auto& page : doc->pages) {
        if (page->index < 0) continue;
        PDPageDropContent(page.get());
        page->flags = 0;
        page->index = PageTreeGetPageObjNum(page->dict);
    }
    // Comes last, because PDPageDropContent has just stored flags under the old numbers.
    doc->pageFlags.clear();
}

// --- What a page is -------------------------------------------------------------------

static void SetSize(PDPage* page) {
    Rect16& crop = page->cropBox;
    const int32_t width = crop.right - crop.left, height = crop.top - crop.bottom;
    // A crop box of 10 by 5000 points becomes a page of 72 by 3240.
    page->width = std::clamp(width, kSmallestSide, kLargestSide);
    page->height = std::clamp(height, kSmallestSide, kLargestSide);
    const bool fits = page->width == width && page->height == height;
    if (!fits) {
        // Moves the box if its far edge would not fit into 16 bits. With left at 32760 and a width
        // of 72, left becomes 32695 and right 32767.
        crop.left = int16_t(std::min(int32_t(crop.left), INT16_MAX - page->width));
        crop.bottom = int16_t(std::min(int32_t(crop.bottom), INT16_MAX - page->height));
        crop.right = int16_t(crop.left + page->width);
        crop.top = int16_t(crop.bottom + page->height);
        page->mediaBox = crop;
    }
    // The boxes remain as they are in user space; just the size is that of the turned page.
    if (const int32_t rotation = PDPageGetRotate(page); rotation == 90 || rotation == 270)
        std::swap(page->width, page->height);
    // Raised last, so that the record has a usable size and matching boxes even though the page is
    // going to be marked as unreadable.
    if (!fits) Raise(kErrorPageSize);
}

static void ReadAttributes(PDPage* page) {
    FixedRect box;
    page->origin = PDPageOrigin(page->dict);
    if (PDGetInheritedRect(page->dict, atom::MediaBox, &box)) {
        FixedRectRoundToRect16(&box, &page->mediaBox);
    } else {
        // There is no usable MediaBox, so the one in the record, which PDPageLoadAttributes has
        // set to the default, is written into the page's dictionary.
        const PDQuietChange quiet(page->doc->lumDoc);
        Rect16ToFixedRect(&page->mediaBox, &box);
        LumPutRect(page->doc->lumDoc, page->dict, atom::MediaBox, &box);
    }
    page->cropBox = page->mediaBox;
    if (PDGetInheritedRect(page->dict, atom::CropBox, &box)) {
        Rect16 crop;
        FixedRectRoundToRect16(&box, &crop);
        // Ignore a crop box outside the media box, because it is a mistake.
        if (Rect16Intersect(&crop, &page->mediaBox, &crop)) page->cropBox = crop;
    }
    // Needs the final crop box, because the size of the page is taken from it and not from the
    // media box.
    SetSize(page);
}

void PDPageLoadAttributes(PDPage* page) {
    // Supplies the default boxes and size, so that nothing remains from an earlier read if this
    // one fails.
    const PDPage fresh;
    page->marks = {};
    page->mediaBox = page->cropBox = fresh.mediaBox;
    page->width = fresh.width;
    page->height = fresh.height;
    page->isUnreadable = !LumObjIs(page->dict, kLumDict);
    if (page->isUnreadable) {
        page->flags = kPageDrawError;
        return;
    }
    // Needs the index of the page, so the caller must set it first.
    const auto remembered = page->doc->pageFlags.find(page->index);
    page->flags = remembered == page->doc->pageFlags.end() ? 0 : remembered->second;
    if (const RTErrorCode error = RTTry([=] { ReadAttributes(page); })) {
        // Errors that can go away are passed on, so that the caller can try again. Others stay
        // with the page, which then counts as unreadable, and this function returns normally.
        if (RTIsTransient(error)) Raise(error);
        page->flags |= kPageDrawError;
        page->isUnreadable = true;
    }
}

// The error itself is not kept in the record, so the attributes are read again to get it. The flag
// alone is not enough, because PDPageSetDrawError sets it too when drawing fails; then the second
// read succeeds and the result is 0.
RTErrorCode PDPageGetReadError(PDPage* page) {
    if (!(PDPageGetFlags(page) & kPageDrawError)) return 0;
    if (!LumObjIs(page->dict, kLumDict)) return kContentStreamFailed;
    const RTErrorCode error = RTTryRead([&] {
        ReadAttributes(page); // raises the same error as before
        if (LumObjIsLost(LumDictGet(page->dict, atom::Contents))) Raise(kContentStreamFailed);
    });
    return !error || error == kErrorPageSize ? error : kContentStreamFailed;
}

void PDDocReportAgain(PDDoc* doc) {
    constexpr uint32_t kKeptFlags = kPageDrawError | kPageEmpty;
    doc->reported = 0;
    for (const auto& page : doc->pages) {
        PDPageDropContent(page.get()); // some problems are found while the contents are compiled
        page->flags &= kKeptFlags;
    }
    // Must follow the loop above, in which PDPageDropContent adds the old flags of the records to
    // this map.
    for (auto& [index, flags] : doc->pageFlags) flags &= kKeptFlags;
}

void PDPageReloadAttributes(PDDoc* doc, LumObj dict) {
    PDPageCacheFlushDoc(doc);
    PDPage* found = FindRecord(doc, [=](PDPage& each) { return LumObjEqual(dict, each.dict); });
    // A page without a record has no attributes in memory, and they are read when it is acquired.
    if (!found) return;
    const PDPagePtr page(Hold(found));
    PDPageDropContent(page.get()); // the compiled contents have the old boxes
    // Also gets back the flags that PDPageDropContent has just stored under the page's index.
    PDPageLoadAttributes(page.get());
}

PDDoc* PDPageGetDoc(PDPage* page) {
    PDPageValidate(page);
    return page->doc;
}

// This is -1 once PDDocRenumberPages no longer finds the page in the tree.
int32_t PDPageGetNumber(PDPage* page) { return page->index; }

int32_t PDPageNumFromLumObj(LumObj page) { return PageTreeGetPageObjNum(page); }

LumObj PDPageGetLumObj(PDPage* page) {
    PDPageValidate(page);
    return page->dict;
}

LumObj PDPageGetLumResources(PDPage* page) {
    PDPageValidate(page);
    return PDGetInheritedAttr(page->dict, atom::Resources);
}

uint32_t PDPageGetFlags(PDPage* page) {
    PDPageValidate(page);
    return page->flags;
}

// Passing false leaves an earlier error in place.
void PDPageSetDrawError(PDPage* page, RTBool failed) {
    if (failed) page->flags |= kPageDrawError;
}

int32_t PDPageGetRotate(PDPage* page) {
    PDPageValidate(page);
    int32_t rotation = 0;
    RTTryRead([&] {
        const LumObj number = PDGetInheritedAttr(page->dict, atom::Rotate);
        if (!LumObjIsNull(number)) rotation = LumIntegerValue(number) % 360;
    });
    // The remainder of a negative number is negative or 0, so a full turn is added: -90 becomes
    // 270, and 450 becomes 90. Other angles such as 45 are returned as they are, and the callers
    // here treat them like 0.
    return (rotation + 360) % 360;
}

void PDPageGetMediaBox(PDPage* page, FixedRect* box) {
    PDPageValidate(page);
    Rect16ToFixedRect(&page->mediaBox, box);
}

void PDPageGetCropBox(PDPage* page, FixedRect* box) {
    PDPageValidate(page);
    Rect16ToFixedRect(&page->cropBox, box);
}

void PDPageGetSize(PDPage* page, Fixed* width, Fixed* height) {
    PDPageValidate(page);
    *width = IntToFixed(page->width);
    *height = IntToFixed(page->height);
}

// Moves the lower left corner of the crop box to 0, then turns the page so that it lies to the
// right of and above 0 again. For a crop box of 200 by 100 turned by 90, (x, y) becomes (y, 200 -
// x), so (200, 0) goes to (0, 0) and (0, 0) to (0, 200).
void PDPageGetDefaultMatrix(PDPage* page, FixedMatrix* matrix) {
    FixedRect crop;
    PDPageGetCropBox(page, &crop);
    const Fixed width = crop.right - crop.left, height = crop.top - crop.bottom;
    const FixedMatrix toOrigin = {kFixedOne, 0, 0, kFixedOne, -crop.left, -crop.bottom};
    FixedMatrix turn = kIdentity;
    switch (PDPageGetRotate(page)) {
    case 90: turn = {0, -kFixedOne, kFixedOne, 0, 0, width}; break;
    case 180: turn = {-kFixedOne, 0, 0, -kFixedOne, width, height}; break;
    case 270: turn = {0, kFixedOne, -kFixedOne, 0, height, 0}; break;
    }
    FixedMatrixConcat(matrix, &turn, &toOrigin);
}

void PDPageGetFlippedMatrix(PDPage* page, FixedMatrix* matrix) {
    PDPageGetDefaultMatrix(page, matrix);
    FixedRect shown;
    PDPageGetCropBox(page, &shown);
    FixedMatrixTransformRect(&shown, matrix, &shown);
    // After the default matrix the page begins at 0, so its upper edge is its height as shown.
    // With a height of 200, y = 200 becomes 0 and y = 0 becomes 200, so y now grows downwards.
    const FixedMatrix flip = {kFixedOne, 0, 0, -kFixedOne, 0, shown.top};
    FixedMatrixConcat(matrix, &flip, matrix);
}
