// The pages in the page cache, in the order of their last use.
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
    // The bitmap of the page. Null if it is not worth caching, for example because the page is quick to draw.
    // Code that copies the bitmap to the screen shares its ownership, because the cache may be flushed
    // meanwhile.
    std::shared_ptr<PDOffscreen> bitmap;
    FixedPoint origin = {}; // where on the bitmap the origin of the page's user space is
    uint32_t drawTicks = 0;

    int64_t Bytes() const { return int64_t(sizeof *this) + (bitmap ? bitmap->Bytes() : 0); }
};

class PDCachedPages {
public:
    // Returns the entry of the page, or null. The entry can have another scale than `page`. Marks the entry
    // as the most recently used one.
    const PDPageCacheEntry* Find(const PDScaledPage& page);
    void Add(PDPageCacheEntry entry);

    template <class Test> void RemoveIf(Test test) {
        for (auto place = entries_.begin(); place != entries_.end();)
            place = test(place->page) ? Remove(place) : std::next(place);
    }
    // Removes the least recently used page, except `spared` and pages whose bitmap is locked. Returns false
    // if there is no page to remove.
    bool Evict(const PDScaledPage& spared);

    int64_t Bytes() const { return bytes_; }

private:
    using Entries = std::list<PDPageCacheEntry>;
    Entries::iterator Remove(Entries::iterator place);

    Entries entries_; // the last one used is at the end
    int64_t bytes_ = 0;
};
