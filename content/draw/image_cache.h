// A cache of decoded images, so that a page that is scrolled or zoomed does not decode its images again.
//
// When the cache is full or memory is short, the least recently used images are evicted, but never one that
// is being read or decoded. Of a large photo, the cache can hold a reduced copy, which has at least one
// sample for each pixel of the screen.
// Internal to content/draw.
#pragma once

#include "objects/object.h"
#include "support/memory.h"

#include <list>
#include <memory>
#include <unordered_map>

class PDImageCache {
public:
    struct Key {
        int32_t serial;
        LumObj stream;
    };
    struct Image {
        Key key;
        int64_t size;
        int reduction; // how many samples, across and down, became a single one
        RTBlock<> rows;
        bool complete = false;
        int64_t decoded = 0; // the number of decoded bytes; lower than the size if data is missing
    };
    using Ref = std::shared_ptr<Image>;

    explicit PDImageCache(int64_t capacity);
    ~PDImageCache();
    PDImageCache(const PDImageCache&) = delete;
    PDImageCache& operator=(const PDImageCache&) = delete;

    // Returns whether an image takes more than half of the cache. Two such images on a page would evict each
    // other at each drawing.
    bool IsLarge(int64_t size) const { return size + kEntryCost > capacity_ / 2; }

    // The estimated memory of an image's record and containers, which is added to its size.
    static constexpr int64_t kEntryCost = 256;

    // Returns the image with this key, or null if the cache does not have it, or if it is still being
    // decoded. Also returns null if the image was reduced by more than `reduction`, because it would look
    // blurred.
    Ref Find(const Key& key, int reduction = 1);

    // Reserves space for an image that is about to be decoded. If the cache already has a copy of the image,
    // replaces that copy. Returns null if the copy is in use, or if there is no space.
    Ref Add(const Key& key, int64_t size, int reduction = 1);

    void Remove(const Ref& image);
    void RemoveDocument(int32_t serial);

    // Removes the least recently used image. Returns false if all are in use.
    bool PurgeOne();

    int64_t Used() const { return used_; } // including kEntryCost for each image

private:
    struct Hasher {
        size_t operator()(const Key& key) const { return LumObjHash(key.stream) * 31 + size_t(key.serial); }
    };
    struct Same {
        bool operator()(const Key& a, const Key& b) const {
            return a.serial == b.serial && LumObjEqual(a.stream, b.stream);
        }
    };
    using Images = std::list<Ref>;

    void Erase(Images::iterator place);

    const int64_t capacity_;
    int64_t used_ = 0;
    Images images_;
    std::unordered_map<Key, Images::iterator, Hasher, Same> places_;
};
