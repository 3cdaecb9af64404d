// The contents of the page cache: pages in order of last use, and their total size.
// Internal to docmodel.
#pragma once

#include "docmodel/drawing/offscreen.h"

#include <list>

struct PDScaledPage {
    PDDoc* doc = nullptr;
    int32_t number = -1;
    Fixed scale = 0;

    bool Exists() const { return doc && number >= 0; }
    bool IsSamePage(const PDScaledPage& other) const { return doc == other.doc && number == other.number; }
    friend bool operator==(const PDScaledPage&, const PDScaledPage&) = default;
};

struct PDPageCacheEntry {
    PDScaledPage page;
    // Null if the page is quick to draw and needs no bitmap. It is shared with code that is copying it, so
    // that it outlives a flush.
    std::shared_ptr<PDOffscreen> bitmap;
    FixedPoint origin = {}; // where that of the page's user space lies on the bitmap
    uint32_t drawTicks = 0;

    int64_t Bytes() const { return int64_t(sizeof *this) + (bitmap ? bitmap->Bytes() : 0); }
};

class PDCachedPages {
public:
    // The page at any scale, or null. Marks it as recently used.
    const PDPageCacheEntry* Find(const PDScaledPage& page);
    void Add(PDPageCacheEntry entry);

    template <class Test> void RemoveIf(Test test) {
        for (auto place = entries_.begin(); place != entries_.end();)
            place = test(place->page) ? Remove(place) : std::next(place);
    }
    // Removes the page that was used least recently, of those that are neither locked nor spared.
    // False if there is none.
    bool Evict(const PDScaledPage& spared);

    int64_t Bytes() const { return bytes_; }

private:
    using Entries = std::list<PDPageCacheEntry>;
    Entries::iterator Remove(Entries::iterator place);

    Entries entries_; // the last one was used last
    int64_t bytes_ = 0;
};
