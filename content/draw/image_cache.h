// Decoded images, kept so that a page that is scrolled or zoomed needn't decode them again.
//
// The cache holds images up to a budget, the most recently used first. An image that is being read or
// decoded is never evicted; the others are when memory runs short. Of a large image it can hold a reduced
// copy, with as many samples as the screen shows.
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
        int32_t serial; // of the document
        LumObj stream;
    };
    struct Image {
        Key key;
        int64_t size;
        int reduction; // a sample is the mean of so many in each direction
        RTBlock<> rows;
        bool complete = false; // set by the decoder at the end
        int32_t rowCount = 0;  // of a complete one; less than its height when the data was short
    };
    using Ref = std::shared_ptr<Image>;

    explicit PDImageCache(int64_t capacity);
    ~PDImageCache();
    PDImageCache(const PDImageCache&) = delete;
    PDImageCache& operator=(const PDImageCache&) = delete;

    // Two large images would evict each other at every step.
    bool IsLarge(int64_t size) const { return size + kEntryCost > capacity_ / 2; }

    // What an image costs in addition to its samples: its record, and its places in the two containers.
    static constexpr int64_t kEntryCost = 256;

    // A complete image that is not reduced any further than this, or null.
    Ref Find(const Key& key, int reduction = 1);

    // Reserves space for an image that is about to be decoded; it replaces a copy that is reduced too
    // far. Null if there is no space, or if the image is being decoded already.
    Ref Add(const Key& key, int64_t size, int reduction = 1);

    void Remove(const Ref& image);
    void RemoveDocument(int32_t serial);

    // Frees the image that was least recently used. False when all are in use.
    bool PurgeOne();

    int64_t Used() const { return used_; } // with kEntryCost for each image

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
