// An item's Count is the number of visible items below it. That of a closed item is negative: so many
// would be visible if it were open.
#include "docmodel/navigation/bookmarks.h"

#include "docmodel/announced_change.h"
#include "docmodel/quiet_change.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "objects/storage/store.h"
#include "support/notifications.h"

constexpr int32_t kMaxVisible = 32000;

// --- The outline ----------------------------------------------------------------------

void PDDocReadAheadBookmarks(PDDoc* doc) { PDLinearReadAheadOutlines(doc->loader); }

// Many writers leave the root's Count out when no item is open. The top level is visible all the same.
static void CountTopLevel(PDBookmark root) {
    if (PDBookmarkGetCount(root) > 0) return;
    int64_t count = 0;
    StepLimit steps(LumObjGetDoc(root));
    for (PDBookmark item = PDBookmarkGetFirstChild(root); PDBookmarkIsValid(item) && steps.Next();
         item = PDBookmarkGetNext(item))
        count += int64_t(PDBookmarkGetCount(item)) + 1;
    if (count == 0) return;
    PDQuietChange quiet(LumObjGetDoc(root));
    LumDictPut(root, atom::Count, LumDirectInteger(int32_t(std::min<int64_t>(count, INT32_MAX))));
}

PDBookmark PDDocGetBookmarkRoot(PDDoc* doc) {
    PDDocValidate(doc);
    PDDocReadAheadBookmarks(doc);
    if (LumObjIsNull(doc->outlines)) {
        PDQuietChange quiet(doc->lumDoc);
        const LumObj root = LumNewDict(doc->lumDoc, true, 2);
        LumDictPut(root, atom::Count, LumDirectInteger(0));
        LumDictPut(root, atom::Type, LumDirectName(RTAtomFromString("Outlines")));
        LumDictPut(doc->catalog, atom::Outlines, root);
        doc->outlines = root;
    }
    RTTryRead([&] { CountTopLevel(doc->outlines); });
    return doc->outlines;
}

RTBool PDBookmarkIsValid(PDBookmark bookmark) { return !LumObjIsNull(bookmark); }
RTBool PDBookmarkEqual(PDBookmark a, PDBookmark b) { return LumObjEqual(a, b); }
LumObj PDBookmarkGetLumObj(PDBookmark bookmark) { return PDBookmarkIsValid(bookmark) ? bookmark : LumObj(); }

PDBookmark PDBookmarkFromLumObj(LumObj obj) {
    if (!PDBookmarkIsValid(obj)) Raise(kErrorBadBookmark);
    return obj;
}

static PDBookmark Link(PDBookmark bookmark, RTAtom key) {
    return PDBookmarkIsValid(bookmark) ? LumDictGet(bookmark, key) : LumObj();
}
PDBookmark PDBookmarkGetParent(PDBookmark bookmark) { return Link(bookmark, atom::Parent); }
PDBookmark PDBookmarkGetFirstChild(PDBookmark bookmark) { return Link(bookmark, atom::First); }
PDBookmark PDBookmarkGetLastChild(PDBookmark bookmark) { return Link(bookmark, atom::Last); }
PDBookmark PDBookmarkGetNext(PDBookmark bookmark) { return Link(bookmark, atom::Next); }
PDBookmark PDBookmarkGetPrev(PDBookmark bookmark) { return Link(bookmark, atom::Prev); }
RTBool PDBookmarkHasChildren(PDBookmark bookmark) {
    return PDBookmarkIsValid(PDBookmarkGetFirstChild(bookmark));
}

int32_t PDBookmarkGetIndent(PDBookmark bookmark) {
    if (!PDBookmarkIsValid(bookmark)) return 0;
    int32_t indent = -1;
    StepLimit steps(LumObjGetDoc(bookmark));
    while (PDBookmarkIsValid(bookmark = PDBookmarkGetParent(bookmark)) && steps.Next()) indent++;
    return std::max(indent, 0);
}

int32_t PDBookmarkGetTitle(PDBookmark bookmark, char* buffer, int32_t size) {
    const LumObj title = Link(bookmark, atom::Title);
    return LumObjIsNull(title) ? 0 : PDCopyText(LumStringCopy(title), buffer, size);
}

PDAction PDBookmarkGetAction(PDBookmark bookmark) { return LumDictGetAction(bookmark); }

// --- Open and closed ----------------------------------------------------------------------

static int32_t StoredCount(PDBookmark bookmark) {
    return PDBookmarkIsValid(bookmark) ? LumDictGetInteger(bookmark, atom::Count, 0) : 0;
}

int32_t PDBookmarkGetCount(PDBookmark bookmark) { return std::max(StoredCount(bookmark), 0); }
RTBool PDBookmarkIsOpen(PDBookmark bookmark) { return StoredCount(bookmark) > 0; }

static void StoreCount(PDBookmark bookmark, int64_t count) {
    constexpr int64_t most = INT32_MAX; // a damaged file can come there
    LumDictPut(bookmark, atom::Count, LumDirectInteger(int32_t(std::clamp(count, -most, most))));
}

// So many more items are visible below this one. A closed item hides that from those above it.
static void AddVisible(PDBookmark bookmark, int64_t more) {
    if (!PDBookmarkIsValid(bookmark)) return;
    for (StepLimit steps(LumObjGetDoc(bookmark)); PDBookmarkIsValid(bookmark) && steps.Next();) {
        const int32_t count = StoredCount(bookmark);
        StoreCount(bookmark, count < 0 ? count - more : count + more);
        if (count < 0) return;
        bookmark = PDBookmarkGetParent(bookmark);
    }
}

void PDBookmarkSetOpen(PDBookmark bookmark, RTBool open) {
    const int64_t count = StoredCount(bookmark);
    if (open ? count >= 0 : count <= 0) return;
    LumDoc* doc = LumObjGetDoc(bookmark);
    if (open) {
        PDBookmark root = bookmark;
        for (StepLimit steps(doc); PDBookmarkIsValid(PDBookmarkGetParent(root)) && steps.Next();)
            root = PDBookmarkGetParent(root);
        if (StoredCount(root) - count >= kMaxVisible) Raise(kErrorTooManyBookmarks);
    }
    PDAnnouncedChange([=] { PDBookmarkWillChangeBROADCAST(bookmark, atom::Count); },
                      [=] {
                          PDQuietChange quiet(doc);
                          StoreCount(bookmark, -count);
                          AddVisible(PDBookmarkGetParent(bookmark), -count);
                      },
                      [=](RTErrorCode error) { PDBookmarkDidChangeBROADCAST(bookmark, atom::Count, error); });
}

// --- In the visible list ----------------------------------------------------------------------

// Goes down into items that hold the one wanted, and past all others.
static PDBookmark Forwards(PDBookmark bookmark, int64_t n, StepLimit* steps) {
    while (PDBookmarkIsValid(bookmark) && steps->Next()) {
        if (n == 0) return bookmark;
        const int64_t size = int64_t(PDBookmarkGetCount(bookmark)) + 1;
        if (size > n) {
            bookmark = PDBookmarkGetFirstChild(bookmark);
            n--;
            continue;
        }
        n -= size;
        PDBookmark next = PDBookmarkGetNext(bookmark);
        while (!PDBookmarkIsValid(next) && steps->Next()) {
            bookmark = PDBookmarkGetParent(bookmark);
            if (!PDBookmarkIsValid(bookmark)) return {};
            next = PDBookmarkGetNext(bookmark);
        }
        bookmark = next;
    }
    return {};
}

PDBookmark PDBookmarkGetItemRelative(PDBookmark bookmark, int32_t n) {
    if (!PDBookmarkIsValid(bookmark)) return {};
    StepLimit steps(LumObjGetDoc(bookmark));
    if (n >= 0) return Forwards(bookmark, n, &steps);
    // Back past a sibling and all that shows below it; too far, and the item is in there.
    for (int64_t left = n; PDBookmarkIsValid(bookmark) && steps.Next();) {
        const PDBookmark previous = PDBookmarkGetPrev(bookmark);
        if (PDBookmarkIsValid(previous)) {
            bookmark = previous;
            left += int64_t(PDBookmarkGetCount(previous)) + 1;
            if (left >= 0) return Forwards(previous, left, &steps);
        } else {
            bookmark = PDBookmarkGetParent(bookmark);
            if (++left == 0) return bookmark;
        }
    }
    return {};
}

PDBookmark PDBookmarkGetNextInSeq(PDBookmark bookmark) { return PDBookmarkGetItemRelative(bookmark, 1); }
PDBookmark PDBookmarkGetPrevInSeq(PDBookmark bookmark) { return PDBookmarkGetItemRelative(bookmark, -1); }

PDBookmark PDBookmarkGetItemPriv(PDDoc* doc, int32_t index) {
    if (index < 0 || index == INT32_MAX) return {};
    return PDBookmarkGetItemRelative(doc->outlines, index + 1);
}

PDBookmark PDBookmarkGetByTitle(PDBookmark bookmark, const char* title, int32_t length, int32_t maxDepth) {
    if (!PDBookmarkIsValid(bookmark)) return {};
    const std::string_view wanted(title, size_t(std::max(length, 0)));
    std::vector<PDBookmark> above; // from the first item down to the parent of this one
    for (StepLimit steps(LumObjGetDoc(bookmark)); PDBookmarkIsValid(bookmark) && steps.Next();) {
        const LumObj text = LumDictGet(bookmark, atom::Title);
        if ((LumObjIsNull(text) ? std::string() : LumStringCopy(text)) == wanted) return bookmark;

        const PDBookmark child = PDBookmarkGetFirstChild(bookmark);
        if (PDBookmarkIsValid(child) && (maxDepth < 0 || above.size() < size_t(maxDepth))) {
            above.push_back(bookmark);
            bookmark = child;
            continue;
        }
        // The first item itself has no next one here.
        PDBookmark next;
        while (!above.empty() && !PDBookmarkIsValid(next = PDBookmarkGetNext(bookmark))) {
            bookmark = above.back();
            above.pop_back();
        }
        bookmark = next;
    }
    return {};
}
