/*
 * Keeps decoded images in a list, the last used first, with a map from each key to its place in
 * the list. Add and Erase change the list, the map and used_ together. A caller reserves an image
 * with Add, fills its rows and marks it complete, and only then can Find return it. Space is made
 * by PurgeOne, which Add calls when the cache is full and the memory manager calls through Purge.
 */
#include "content/draw/image_cache.h"

#include <algorithm>

namespace {

constexpr uint32_t kPurgePriority = 200;

RTBool Purge(int32_t, RTWord cache) { return reinterpret_cast<PDImageCache*>(cache)->PurgeOne(); }

// The list itself holds one reference, so a second one belongs to a caller.
bool IsInUse(const PDImageCache::Ref& image) { return image.use_count() > 1; }

} // namespace

PDImageCache::PDImageCache(int64_t capacity) : capacity_(capacity) {
    MemRegisterClientCallback(Purge, reinterpret_cast<RTWord>(this), kPurgePriority);
}

PDImageCache::~PDImageCache() { MemUnregisterClientCallback(Purge, reinterpret_cast<RTWord>(this)); }

PDImageCache::Ref PDImageCache::Find(const Key& key, int reduction) {
    const auto found = places_.find(key);
    if (found == places_.end()) return nullptr;
    const Image& image = **found->second;
    if (!image.complete || image.reduction > reduction) return nullptr;
    // Splicing moves the node without copying it, so the iterator in places_ stays valid.
    images_.splice(images_.begin(), images_, found->second);
    return images_.front();
}

PDImageCache::Ref PDImageCache::Add(const Key& key, int64_t size, int reduction) {
    // The second limit is there because RTmalloc takes a 32-bit size.
    if (size + kEntryCost > capacity_ || size > INT32_MAX) return nullptr;
    if (const auto old = places_.find(key); old != places_.end()) {
        if (IsInUse(*old->second)) return nullptr;
        Erase(old->second);
    }
    while (used_ + size + kEntryCost > capacity_)
        if (!PurgeOne()) return nullptr;
    RTBlock<> rows(static_cast<uint8_t*>(RTmalloc(int32_t(size)))); // may evict images from the cache
    if (!rows) return nullptr;
    images_.push_front(std::make_shared<Image>(Image{key, size, reduction, std::move(rows)}));
    places_[key] = images_.begin();
    used_ += size + kEntryCost;
    return images_.front();
}

void PDImageCache::Erase(Images::iterator place) {
    used_ -= (*place)->size + kEntryCost;
    places_.erase((*place)->key);
    images_.erase(place);
}

void PDImageCache::Remove(const Ref& image) {
    const auto found = places_.find(image->key);
    // After RemoveDocument, the key may belong to a newer image, which must stay.
    if (found != places_.end() && *found->second == image) Erase(found->second);
}

void PDImageCache::RemoveDocument(int32_t serial) {
    for (auto place = images_.begin(); place != images_.end();) {
        // Steps on before Erase makes the iterator invalid.
        const auto image = place++;
        if ((*image)->key.serial == serial) Erase(image);
    }
}

bool PDImageCache::PurgeOne() {
    const auto last = std::find_if_not(images_.rbegin(), images_.rend(), IsInUse);
    if (last == images_.rend()) return false;
    // A reverse iterator's base is one element further on, hence the std::next.
    Erase(std::next(last).base());
    return true;
}
