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
    if (!LumObjIs(root, kLumDict)) return {};
    PDDoc* doc = PDDocOf(LumObjGetDoc(root));
    if (!doc) return PDPageIndex().Find(root, index);
    if (PDDocUseQuorvane(doc)) {
        const LumObj page = PDLinearGetPageObj(doc->loader, index, doc->lumDoc);
        if (LumObjIs(page, kLumDict)) return page;
    }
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

// The node itself or the nearest ancestor that has the key; null: none.
static LumObj HolderOf(LumObj node, RTAtom key) {
    if (!LumObjIs(node, kLumDict)) return {};
    StepLimit steps(LumObjGetDoc(node));
    while (!LumObjIsNull(node) && !LumDictKnown(node, key)) node = steps.Next() ? PDParentOf(node) : LumObj();
    return node;
}

LumObj PDGetInheritedAttr(LumObj node, RTAtom key) {
    const LumObj holder = HolderOf(node, key);
    return LumObjIsNull(holder) ? LumObj() : LumDictGet(holder, key);
}

RTBool PDGetInheritedRect(LumObj node, RTAtom key, FixedRect* rect) {
    *rect = {};
    const LumObj holder = HolderOf(node, key);
    if (LumObjIsNull(holder) || !LumGetRect(holder, key, rect)) return false;
    FixedRectUpright(rect);
    return true;
}
