#include "content/draw/image_cache.h"

#include <algorithm>

namespace {

constexpr uint32_t kPurgePriority = 200;

RTBool Purge(int32_t, RTWord cache) { return reinterpret_cast<PDImageCache*>(cache)->PurgeOne(); }

bool IsInUse(const PDImageCache::Ref& image) { return image.use_count() > 1; }

} // namespace

PDImageCache::PDImageCache(int64_t capacity) : capacity_(capacity) {
    MemRegisterClientCallback(Purge, reinterpret_cast<RTWord>(this), kPurgePriority);
}

PDImageCache::~PDImageCache() { MemUnregisterClientCallback(Purge, reinterpret_cast<RTWord>(this)); }

std::list<PDImageCache::Ref>::iterator PDImageCache::Locate(const Key& key) {
    return std::find_if(images_.begin(), images_.end(), [&](const Ref& image) {
        return image->key.serial == key.serial && LumObjEqual(image->key.stream, key.stream);
    });
}

PDImageCache::Ref PDImageCache::Find(const Key& key) {
    const auto place = Locate(key);
    if (place == images_.end() || !(*place)->complete) return nullptr;
    images_.splice(images_.begin(), images_, place);
    return images_.front();
}

PDImageCache::Ref PDImageCache::Add(const Key& key, int64_t size) {
    if (size > capacity_ || size > INT32_MAX || Locate(key) != images_.end()) return nullptr;
    while (used_ + size > capacity_)
        if (!PurgeOne()) return nullptr;
    RTBlock<> rows(static_cast<uint8_t*>(RTmalloc(int32_t(size)))); // this may purge the cache
    if (!rows) return nullptr;
    images_.push_front(std::make_shared<Image>(Image{key, size, std::move(rows)}));
    used_ += size;
    return images_.front();
}

void PDImageCache::Remove(const Ref& image) {
    if (images_.remove(image) > 0) used_ -= image->size;
}

bool PDImageCache::PurgeOne() {
    const auto last = std::find_if_not(images_.rbegin(), images_.rend(), IsInUse);
    if (last == images_.rend()) return false;
    used_ -= (*last)->size;
    images_.erase(std::next(last).base());
    return true;
}
