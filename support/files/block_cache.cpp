#include "support/files/block_cache.h"

#include "support/error.h"
#include "support/files/file.h"

#include <algorithm>

namespace support {

namespace {
constexpr int32_t kStep = 2'048'000;    // usual first size and growth of the temporary file
constexpr int32_t kLargest = 4'196'000; // largest size of the temporary file
uint8_t zeros[64'000];
} // namespace

// The temporary file that stores the data of all caches. This class knows which parts of the file are free,
// and which cache uses each of the other parts.
//
// After the constructor, this class does not call RTmalloc or a similar function. Such a function can call
// purge procedures, and one of them could use a cache that is just being changed.
class BackingStore {
public:
    BackingStore() {
        RTPathPtr path(RTFileSysGetTempPathName(nullptr, nullptr));
        if (!path) Raise(kErrorNotAvailable);
        const AtExit unname([&] { RTFileSysRemove(nullptr, path.get()); }); // a crash then leaves no file
        file_.reset(RTFileOpen(nullptr, path.get(), kFileCreate));
        int32_t size = std::min(RTFileSysGetStorageFreeSpace(nullptr, path.get()) / 2, kStep);
        if (size <= 0 || !Grow(size)) Raise(kErrorNotAvailable);
    }

    ~BackingStore() {
        for (auto& [number, stored] : stored_) stored.cache->pieces_.clear();
    }

    // Makes sure that there can be room for new data, or raises an error. Up to kStep bytes are always
    // accepted, because older data can be evicted for them. For more, the temporary file grows if necessary.
    void Reserve(int64_t length) {
        if (length > kStep && FreeBytes() < length && !(MayGrow() && Grow(kStep) && FreeBytes() >= length)) {
            Raise(kErrorFileOperation);
        }
    }

    void Store(BlockCache* cache, int32_t offset, int32_t length, const uint8_t* data) {
        auto room = FindRoom(length);
        RTFileSetPos(file_.get(), room->first);
        RTFileWrite(file_.get(), data, length);
        auto [place, size] = *room;
        free_.erase(room);
        if (size > length) free_[place + length] = size - length;
        cache->pieces_[offset] = {length, place, count_};
        stored_[count_++] = {cache, offset};
    }

    void Read(int32_t place, int32_t length, void* buffer) {
        RTFileSetPos(file_.get(), place);
        if (RTFileRead(file_.get(), buffer, length) != length) Raise(kErrorFileOperation);
    }

    void Drop(const BlockCache::Piece& piece) {
        stored_.erase(piece.number);
        Free(piece.place, piece.length);
    }

private:
    using FreeStretches = std::map<int32_t, int32_t>; // offsets and lengths; adjacent parts are merged

    FreeStretches::iterator FindRoom(int32_t length) {
        for (;;) {
            auto room = std::ranges::find_if(free_, [&](auto& stretch) { return stretch.second >= length; });
            if (room != free_.end()) return room;
            if (MayGrow() && Grow(kStep)) continue;
            if (stored_.empty()) Raise(kErrorFileOperation);
            auto [cache, offset] = stored_.begin()->second;
            auto oldest = cache->pieces_.extract(offset);
            Drop(oldest.mapped());
        }
    }

    void Free(int32_t place, int32_t length) {
        auto next = free_.lower_bound(place);
        if (next != free_.end() && next->first == place + length) {
            length += next->second;
            next = free_.erase(next);
        }
        if (next != free_.begin() && std::prev(next)->first + std::prev(next)->second == place) {
            std::prev(next)->second += length;
        } else {
            free_[place] = length;
        }
    }

    int64_t FreeBytes() const {
        int64_t sum = 0;
        for (auto [place, length] : free_) sum += length;
        return sum;
    }

    bool MayGrow() const { return size_ + kStep <= kLargest; }

    // Makes the temporary file longer by `length` bytes. They are written at once, so that a full disk is
    // noticed here.
    bool Grow(int32_t length) {
        RTErrorCode error = RTTry([&] {
            RTFileSetPos(file_.get(), size_);
            for (int32_t left = length; left > 0;) {
                left -= RTFileWrite(file_.get(), zeros, std::min<int32_t>(left, sizeof zeros));
            }
        });
        if (error) {
            RTIgnoreErrors([&] { RTFileSetEOF(file_.get(), size_); });
            return false;
        }
        Free(size_, length);
        size_ += length;
        return true;
    }

    RTFilePtr file_;
    int32_t size_ = 0;
    FreeStretches free_;
    struct Stored {
        BlockCache* cache;
        int32_t offset;
    };
    std::map<uint64_t, Stored> stored_; // oldest first
    uint64_t count_ = 0;
};

static BackingStore* store = nullptr;

void BlockCacheShutdown() {
    delete store;
    store = nullptr;
}

BlockCache::BlockCache() {
    if (!store) store = new BackingStore;
}

BlockCache::~BlockCache() {
    for (auto& [offset, piece] : pieces_) store->Drop(piece);
}

void BlockCache::Push(int32_t offset, int32_t length, const void* data) {
    RTByteRangeSet missing;
    AddMissing(offset, length, &missing);
    int64_t sum = 0;
    for (const RTByteRange& range : missing.ranges) sum += range.length;
    store->Reserve(sum);
    for (const RTByteRange& range : missing.ranges) {
        store->Store(this, range.offset, range.length,
                     static_cast<const uint8_t*>(data) + (range.offset - offset));
    }
}

int32_t BlockCache::Held(int32_t offset, int32_t length) const {
    int64_t at = offset, end = at + length;
    auto piece = pieces_.upper_bound(offset);
    if (piece != pieces_.begin()) --piece;
    for (; piece != pieces_.end() && piece->first <= at && at < end; ++piece) {
        at = std::max(at, int64_t(piece->first) + piece->second.length);
    }
    return int32_t(std::min(at, end) - offset);
}

void BlockCache::CopyOut(int32_t offset, int32_t length, void* buffer) const {
    auto* to = static_cast<uint8_t*>(buffer);
    while (length > 0) {
        auto piece = std::prev(pieces_.upper_bound(offset));
        int32_t skipped = offset - piece->first;
        int32_t count = std::min(length, piece->second.length - skipped);
        store->Read(piece->second.place + skipped, count, to);
        offset += count;
        length -= count;
        to += count;
    }
}

void BlockCache::AddMissing(int32_t offset, int32_t length, RTByteRangeSet* missing) const {
    int64_t end = int64_t(offset) + length;
    for (int64_t at = offset; at < end;) {
        at += Held(int32_t(at), int32_t(end - at));
        auto next = pieces_.lower_bound(int32_t(at));
        int64_t gapEnd = next == pieces_.end() ? end : std::min<int64_t>(end, next->first);
        RTByteRangeSetAdd(missing, missing, int32_t(at), int32_t(gapEnd - at));
        at = gapEnd;
    }
}

} // namespace support
