/*
 * Keeps the entries in a list ordered by last use, with a running total of their bytes. The total
 * stays right as long as an entry's size is the same when it is added and when it is removed.
 */
#include "docmodel/drawing/cached_pages.h"

#include <algorithm>

const PDPageCacheEntry* PDCachedPages::Find(const PDScaledPage& page) {
    const auto place =
        std::ranges::find_if(entries_, [&](const auto& entry) { return entry.page.IsSamePage(page); });
    if (place == entries_.end()) return nullptr;
    // Splicing moves the node without copying it, so `place` stays valid.
    entries_.splice(entries_.end(), entries_, place);
    return &*place;
}

void PDCachedPages::Add(PDPageCacheEntry entry) { bytes_ += entries_.emplace_back(std::move(entry)).Bytes(); }

bool PDCachedPages::Evict(const PDScaledPage& spared) {
    const auto place = std::ranges::find_if(entries_, [&](const auto& entry) {
        return !entry.page.IsSamePage(spared) && !(entry.bitmap && entry.bitmap->IsLocked());
    });
    if (place == entries_.end()) return false;
    Remove(place);
    return true;
}

PDCachedPages::Entries::iterator PDCachedPages::Remove(Entries::iterator place) {
    // Comes first, because erasing destroys the entry.
    bytes_ -= place->Bytes();
    return entries_.erase(place);
}
