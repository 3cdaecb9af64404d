#include "docmodel/pages/page_tree.h"

#include "docmodel/pages/page_nodes.h"
#include "docmodel/records.h"
#include "objects/files/linearized.h"
#include "objects/storage/store.h"
#include "support/files/read_mode.h"

// --- Pages by number -------------------------------------------------------------

int32_t PageTreeCountPages(LumObj root) {
    if (LumObjIsNull(PDKidsOf(root))) return 1;
    if (PDCountOf(root) <= 0) PageTreeFixCounts(root);
    return PDCountOf(root);
}

LumObj PageTreeGetPageObj(LumObj root, int32_t index) {
    PDDoc* doc = LumObjIsIndirect(root) || LumObjIs(root, kLumDict) ? PDDocOf(LumObjGetDoc(root)) : nullptr;
    // In a linearized file, find the page through its tables, because the root of the tree may arrive last.
    if (doc && PDDocUseQuorvane(doc)) {
        const LumObj page = PDLinearGetPageObj(doc->loader, index, doc->lumDoc);
        if (LumObjIs(page, kLumDict)) return page;
    }
    if (!LumObjIs(root, kLumDict)) return {};
    if (!doc) return PDPageIndex().Find(root, index);
    const RTReadMode mode(doc->file, RTReadMode::Wait);
    return doc->pageIndex.Find(root, index);
}

int32_t PageTreeGetPageObjNum(LumObj page) {
    if (!LumObjIs(page, kLumDict)) return -1;
    PDDoc* doc = PDDocOf(LumObjGetDoc(page));
    if (!doc) return PDPageIndex().IndexOf(page);
    if (PDDocUseQuorvane(doc)) {
        const int32_t index = PDLinearPageNumFromObj(doc->loader, page);
        if (index >= 0) return index;
    }
    const RTReadMode mode(doc->file, RTReadMode::Wait);
    return doc->pageIndex.IndexOf(page);
}

// --- What nodes inherit --------------------------------------------------------------

// Returns whether a page of a linearized file has all its attributes itself, so that it can be shown before
// the page tree has arrived. This is assumed if it has MediaBox and Resources, which every page needs.
static bool InheritsNothing(LumObj page) {
    PDDoc* doc = PDDocOf(LumObjGetDoc(page));
    return doc && PDDocUseQuorvane(doc) && LumDictKnown(page, atom::MediaBox) &&
           LumDictKnown(page, atom::Resources);
}

static LumObj HolderOf(LumObj node, RTAtom key) {
    if (!LumObjIs(node, kLumDict)) return {};
    if (InheritsNothing(node)) return LumDictKnown(node, key) ? node : LumObj();
    PDDoc* doc = PDDocOf(LumObjGetDoc(node));
    return doc ? doc->pageIndex.HolderOf(node, key) : PDPageIndex().HolderOf(node, key);
}

LumObj PDGetInheritedAttr(LumObj node, RTAtom key) {
    const LumObj holder = HolderOf(node, key);
    return LumObjIsNull(holder) ? LumObj() : LumDictGet(holder, key);
}

RTBool PDHasInheritedAttr(LumObj node, RTAtom key) { return !LumObjIsNull(HolderOf(node, key)); }

DoublePoint PDPageOrigin(LumObj page) {
    // If the left or lower edge of the page is at most this far from 0, the origin remains 0 on that axis.
    // This is half of the range of 16.16 numbers. The other half is left for the page itself and for what
    // surrounds it.
    constexpr double kNear = 0x4000;
    const auto edge = [](double a, double b) {
        const double low = std::floor(std::min(a, b));
        return std::abs(low) <= kNear ? 0 : low;
    };
    DoublePoint origin;
    RTTryRead([&] {
        const LumObj holder = HolderOf(page, atom::MediaBox);
        if (DoubleBox box; !LumObjIsNull(holder) && LumGetDoubleRect(holder, atom::MediaBox, &box))
            origin = {edge(box.left, box.right), edge(box.bottom, box.top)};
    });
    return origin;
}

RTBool PDGetInheritedRect(LumObj node, RTAtom key, FixedRect* rect) {
    *rect = {};
    const LumObj holder = HolderOf(node, key);
    bool isThere = false;
    RTTryRead([&] { isThere = !LumObjIsNull(holder) && LumGetRect(holder, key, rect, PDPageOrigin(node)); });
    if (!isThere) return false; // missing, or not a rectangle
    FixedRectUpright(rect);
    return true;
}
