// An item's Count is the number of visible items below it. That of a closed item is negative: so many
// would be visible if it were open.
#include "docmodel/navigation/bookmarks.h"

#include "docmodel/announced_change.h"
#include "docmodel/quiet_change.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "objects/storage/store.h"
#include "support/files/read_mode.h"
#include "support/notifications.h"

#include <unordered_set>

constexpr int32_t kMaxVisible = 32000;

// --- Counting ---------------------------------------------------------------------------

static int32_t StoredCount(PDBookmark bookmark) {
    return PDBookmarkIsValid(bookmark) ? LumDictGetInteger(bookmark, atom::Count, 0) : 0;
}

int32_t PDBookmarkGetCount(PDBookmark bookmark) { return std::max(StoredCount(bookmark), 0); }
RTBool PDBookmarkIsOpen(PDBookmark bookmark) { return StoredCount(bookmark) > 0; }

static void StoreCount(PDBookmark bookmark, int64_t count) {
    constexpr int64_t most = INT32_MAX; // a damaged file can come there
    LumDictPut(bookmark, atom::Count, LumDirectInteger(int32_t(std::clamp(count, -most, most))));
}

// How many items show below one when it is open. The counts of open items among them are corrected,
// because the visible list depends on them, and many PDF producers write wrong counts or none.
static int64_t CountBelow(PDBookmark top) {
    struct Level {
        PDBookmark item;
        int64_t visible;
    };
    std::vector<Level> levels = {{top, 0}};                               // down to the parent of the item
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> counted = {top}; // rings end here
    PDBookmark item = PDBookmarkGetFirstChild(top);
    while (true) {
        while (PDBookmarkIsValid(item) && counted.insert(item).second) {
            levels.back().visible++;
            const PDBookmark here = std::exchange(item, {}); // a damaged item is the last one of its level
            RTTryRead([&] {
                const bool isOpen = PDBookmarkIsOpen(here);
                if (StoredCount(here) == 0 && PDBookmarkHasChildren(here))
                    StoreCount(here, -1); // closed; its children are counted when it is opened
                item = isOpen ? PDBookmarkGetFirstChild(here) : PDBookmarkGetNext(here);
                if (isOpen) levels.push_back({here, 0});
            });
        }
        const Level done = levels.back();
        levels.pop_back();
        if (levels.empty()) return done.visible;
        levels.back().visible += done.visible;
        RTTryRead([&] {
            if (StoredCount(done.item) != done.visible) StoreCount(done.item, done.visible);
            item = PDBookmarkGetNext(done.item);
        });
    }
}

static void CountOutline(PDDoc* doc) {
    bool hasCount = false;
    RTTryRead([&] { hasCount = PDBookmarkIsOpen(doc->outlines); });
    const RTReadMode mode(hasCount ? doc->file : nullptr, RTReadMode::RaiseNotThereYet);
    const RTErrorCode error = RTTry([=] {
        const PDQuietChange quiet(doc->lumDoc);
        const int64_t visible = CountBelow(doc->outlines);
        if (StoredCount(doc->outlines) != visible) StoreCount(doc->outlines, visible);
    });
    if (hasCount && error == kErrorNotThereYet) return; // the file's own count has to do until then
    if (RTIsTransient(error)) Raise(error);
    doc->outlineIsCounted = true;
}

// --- The outline ----------------------------------------------------------------------

void PDDocReadAheadBookmarks(PDDoc* doc) { PDLinearReadAheadOutlines(doc->loader); }

PDBookmark PDDocGetBookmarkRoot(PDDoc* doc) {
    PDDocValidate(doc);
    PDDocReadAheadBookmarks(doc);
    if (LumObjIsNull(doc->outlines)) {
        PDQuietChange quiet(doc->lumDoc);
        const LumObj root = LumNewDict(doc->lumDoc, true, 2);
        LumDictPut(root, atom::Count, LumDirectInteger(0));
        LumDictPut(root, atom::Type, LumDirectName(atom::Outlines));
        LumDictPut(doc->catalog, atom::Outlines, root);
        doc->outlines = root;
    }
    if (!doc->outlineIsCounted) CountOutline(doc);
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

// So many more items are visible below this one. A closed item hides that from those above it.
static void AddVisible(PDBookmark bookmark, int64_t more) {
    if (!PDBookmarkIsValid(bookmark)) return;
    for (StepLimit steps(LumObjGetDoc(bookmark)); PDBookmarkIsValid(bookmark) && steps.Next();) {
        const int32_t count = StoredCount(bookmark);
        StoreCount(bookmark, count < 0 ? std::min<int64_t>(count - more, -1) : count + more);
        if (count < 0) return;
        bookmark = PDBookmarkGetParent(bookmark);
    }
}

void PDBookmarkSetOpen(PDBookmark bookmark, RTBool open) {
    int64_t more = -int64_t(StoredCount(bookmark));
    if (open ? more <= 0 : more >= 0) return;
    LumDoc* doc = LumObjGetDoc(bookmark);
    if (open) {
        const PDQuietChange quiet(doc);
        more = CountBelow(bookmark);
        PDBookmark root = bookmark;
        for (StepLimit steps(doc); PDBookmarkIsValid(PDBookmarkGetParent(root)) && steps.Next();)
            root = PDBookmarkGetParent(root);
        if (StoredCount(root) + more >= kMaxVisible) Raise(kErrorTooManyBookmarks);
    }
    PDAnnouncedChange([=] { PDBookmarkWillChangeBROADCAST(bookmark, atom::Count); },
                      [=] {
                          PDQuietChange quiet(doc);
                          StoreCount(bookmark, more);
                          AddVisible(PDBookmarkGetParent(bookmark), more);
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
