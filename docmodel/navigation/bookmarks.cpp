// The Count of an outline item is the number of visible items below it. If the item is closed, its Count is
// negative, and tells how many would be visible if it were open.
#include "docmodel/navigation/bookmarks.h"

#include "docmodel/announced_change.h"
#include "docmodel/quiet_change.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "objects/storage/store.h"
#include "platform/control/clock.h"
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
    constexpr int64_t most = INT32_MAX; // the counts of a damaged file can exceed this
    LumDictPut(bookmark, atom::Count, LumDirectInteger(int32_t(std::clamp(count, -most, most))));
}

// Sets the entry `key` of an outline item to `target` if it is wrong or missing. Does nothing if `target` is
// a direct object, because such an object can be in only one dictionary.
static void CorrectLink(PDBookmark bookmark, RTAtom key, PDBookmark target) {
    if (LumObjEqual(LumDictGet(bookmark, key), target)) return;
    // In a damaged file, `bookmark` can be a page, which has no title. The Parent of a page must not change,
    // because the page can inherit its size and fonts from there.
    if (!LumDictKnown(bookmark, atom::Title)) return;
    if (LumObjIsNull(target) || LumObjIsIndirect(target)) LumDictPut(bookmark, key, target);
}

// Counts the items that would be visible below `top` if `top` were open. Also corrects the Parent and Prev of
// each item that it visits, and the Count of each open item. Many programs write wrong ones or none, and the
// visible list depends on them.
class PDBookmarkCounter {
public:
    explicit PDBookmarkCounter(PDBookmark top)
        : levels_{{top, PDBookmarkGetNext(top)}}, item_(PDBookmarkGetFirstChild(top)) {
        // Marks `top` and the items above it as counted, so that damaged links that lead back to them are
        // ignored.
        StepLimit steps(LumObjGetDoc(top));
        for (; PDBookmarkIsValid(top) && steps.Next(); top = PDBookmarkGetParent(top)) counted_.insert(top);
    }

    // Continues to count the items until `deadline`. Returns whether all of them have been counted.
    bool Count(uint64_t deadline = UINT64_MAX) {
        for (int steps = 1; !levels_.empty(); steps++) {
            if (PDBookmarkIsValid(item_) && !LumObjEqual(item_, levels_.back().next) &&
                counted_.insert(item_).second)
                Enter();
            else
                Leave();
            if (steps % 16 == 0 && platform::Milliseconds() >= deadline) return levels_.empty();
        }
        return true;
    }
    int64_t Visible() const { return visible_; }

private:
    void Enter() {
        levels_.back().visible++;
        const PDBookmark here = std::exchange(item_, {}); // a damaged item is the last one of its level
        RTTryRead([&] {
            CorrectLink(here, atom::Parent, levels_.back().item);
            CorrectLink(here, atom::Prev, std::exchange(levels_.back().last, here));
            const bool isOpen = PDBookmarkIsOpen(here);
            if (StoredCount(here) == 0 && PDBookmarkHasChildren(here))
                StoreCount(here, -1); // closed; its children are counted when it is opened
            item_ = isOpen ? PDBookmarkGetFirstChild(here) : PDBookmarkGetNext(here);
            if (isOpen) levels_.push_back({here, PDBookmarkGetNext(here)});
        });
    }

    void Leave() {
        const Level done = levels_.back();
        levels_.pop_back();
        visible_ = done.visible;
        if (levels_.empty()) return;
        levels_.back().visible += done.visible;
        item_ = done.next;
        RTTryRead([&] {
            if (StoredCount(done.item) != done.visible) StoreCount(done.item, done.visible);
        });
    }

    struct Level {
        PDBookmark item;
        // The next sibling of `item`. In some files, the Next of the last child of `item` wrongly leads to
        // this sibling, too.
        PDBookmark next;
        PDBookmark last = {}; // the last child of `item` that was visited
        int64_t visible = 0;
    };
    std::vector<Level> levels_;                                    // from `top` down to the parent of item_
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> counted_; // each item is counted only once
    PDBookmark item_;
    int64_t visible_ = 0;
};

static int64_t CountBelow(PDBookmark top) {
    PDBookmarkCounter counter(top);
    counter.Count();
    return counter.Visible();
}

// Counts the visible bookmarks of the document until `deadline`. Returns false if there is more to count. If
// data of the file has not arrived yet, but the file states a count, returns true: callers can use that count
// for now.
static bool CountOutline(PDDoc* doc, uint64_t deadline) {
    bool hasCount = false;
    RTTryRead([&] { hasCount = PDBookmarkIsOpen(doc->outlines); });
    const RTReadMode mode(hasCount ? doc->file : nullptr, RTReadMode::RaiseNotThereYet);
    bool isDone = true;
    const RTErrorCode error = RTTry([&] {
        const PDQuietChange quiet(doc->lumDoc);
        if (!doc->bookmarkCounter) doc->bookmarkCounter = std::make_shared<PDBookmarkCounter>(doc->outlines);
        isDone = doc->bookmarkCounter->Count(deadline);
        if (!isDone) return;
        const int64_t visible = doc->bookmarkCounter->Visible();
        if (StoredCount(doc->outlines) != visible) StoreCount(doc->outlines, visible);
    });
    if (!error && !isDone) return false;
    doc->bookmarkCounter.reset();
    if (hasCount && error == kErrorNotThereYet) return true; // the file's own count is used for now
    if (RTIsTransient(error)) Raise(error);
    doc->outlineIsCounted = true;
    return true;
}

// --- The outline ----------------------------------------------------------------------

void PDDocReadAheadBookmarks(PDDoc* doc) { PDLinearReadAheadOutlines(doc->loader); }

PDBookmark PDDocGetBookmarkRoot(PDDoc* doc) { return PDDocCountBookmarks(doc, UINT32_MAX, nullptr); }

PDBookmark PDDocCountBookmarks(PDDoc* doc, uint32_t milliseconds, RTBool* isDone) {
    PDDocValidate(doc);
    if (isDone && RTFileGetFlags(doc->file) & kFileIsArriving) {
        const RTReadMode mode(doc->file, RTReadMode::RaiseNotThereYet);
        const RTErrorCode error = RTTry([&] {
            PDDocReadAheadBookmarks(doc);
            if (!LumObjIsNull(doc->outlines) && !doc->outlineIsCounted)
                CountOutline(doc, platform::Milliseconds() + milliseconds);
            *isDone = LumObjIsNull(doc->outlines) || doc->outlineIsCounted;
        });
        if (error == kErrorNotThereYet) *isDone = false;
        if (error && error != kErrorNotThereYet) Raise(error);
        // Don't create a missing root now. A new object needs the table of all objects, which may not have
        // arrived yet.
        return doc->outlines;
    }
    PDDocReadAheadBookmarks(doc);
    if (LumObjIsNull(doc->outlines)) {
        PDQuietChange quiet(doc->lumDoc);
        const LumObj root = LumNewDict(doc->lumDoc, true, 2);
        LumDictPut(root, atom::Count, LumDirectInteger(0));
        LumDictPut(root, atom::Type, LumDirectName(atom::Outlines));
        LumDictPut(doc->catalog, atom::Outlines, root);
        doc->outlines = root;
    }
    const bool isCounted =
        doc->outlineIsCounted || CountOutline(doc, platform::Milliseconds() + milliseconds);
    if (isDone) *isDone = isCounted;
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

// Adds `more` to the Count of `bookmark` and to those of its ancestors, up to the first closed item. The
// ancestors of a closed item don't count what is below it, because that is not visible.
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
                          if (PDDoc* owner = PDDocOf(doc))
                              owner->bookmarkCounter.reset(); // a count in progress must start again
                          StoreCount(bookmark, more);
                          AddVisible(PDBookmarkGetParent(bookmark), more);
                      },
                      [=](RTErrorCode error) { PDBookmarkDidChangeBROADCAST(bookmark, atom::Count, error); });
}

// --- In the visible list ----------------------------------------------------------------------

// Returns the item `n` places after `bookmark` in the visible list, or null. Uses the Count of each item to
// skip all items below it in one step, unless the wanted item is one of them.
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
    // Go back by one sibling and all visible items below it. The wanted item may be among these.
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
    std::vector<PDBookmark> above; // the ancestors of `bookmark`, from the first item down
    for (StepLimit steps(LumObjGetDoc(bookmark)); PDBookmarkIsValid(bookmark) && steps.Next();) {
        const LumObj text = LumDictGet(bookmark, atom::Title);
        if ((LumObjIsNull(text) ? std::string() : LumStringCopy(text)) == wanted) return bookmark;

        const PDBookmark child = PDBookmarkGetFirstChild(bookmark);
        if (PDBookmarkIsValid(child) && (maxDepth < 0 || above.size() < size_t(maxDepth))) {
            above.push_back(bookmark);
            bookmark = child;
            continue;
        }
        // Go on to the next item. The siblings of the item with which the search has begun are not searched.
        PDBookmark next;
        while (!above.empty() && !PDBookmarkIsValid(next = PDBookmarkGetNext(bookmark))) {
            bookmark = above.back();
            above.pop_back();
        }
        bookmark = next;
    }
    return {};
}
