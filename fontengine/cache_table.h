// The hash table that the caches in caches.h use.
//
// Each bucket is a linked list with the most recently used element at the front. Eviction follows the clock
// algorithm: a sweep removes the elements that were not used since the last sweep. If all elements of a
// bucket were used, only the few that were used last stay. A sweep never removes an element for which MayGo
// returns false.
//
// A full table is swept before an element is added. If nothing can be removed, the table grows up to a few
// times its capacity. It grows beyond that only if Add is called with `force`.
//
// The type of the elements must have a member `Element* next`. When an element is removed, Drop releases what
// the element holds.
// Internal to fontengine.
#pragma once

#include "support/error.h"
#include "support/memory.h"

#include <algorithm>
#include <cstdint>
#include <new>
#include <vector>

template <class Element> class FECacheTable {
public:
    virtual ~FECacheTable() = default;

    struct Bucket {
        Element* head = nullptr;
        uint16_t count = 0, recent = 0;
    };
    // The sizes that the function Bytes counts for the table itself and for each bucket.
    static constexpr int32_t kTableBytes = 52, kBucketBytes = 8;

    // Creates an empty table for about `capacity` elements. It takes no memory until an element is added.
    //
    // When the table is full, Add sweeps it: it tries to remove `purgeAmount` elements that were not used
    // since the last sweep. If all elements of a bucket were used since then, the sweep spares only the
    // `hotLimit` most recently used ones.
    void Create(int capacity, int purgeAmount, int hotLimit) {
        static constexpr int kPrimes[] = {3,   5,    11,   17,   37,   67,    131,  257,
                                          521, 1031, 2053, 4099, 8209, 16411, 32771};
        int wanted = (capacity + hotLimit - 1) / hotLimit;
        const int* prime =
            std::find_if(std::begin(kPrimes), std::end(kPrimes) - 1, [=](int p) { return p >= wanted; });
        bucketCount_ = *prime;
        capacity_ = capacity;
        purgeAmount_ = purgeAmount;
        hotLimit_ = hotLimit;
        count_ = 0;
        nextPurge_ = 0;
        cursor_ = 0;
    }

    bool Exists() const { return bucketCount_ > 0; }
    int Count() const { return count_; }
    int Capacity() const { return capacity_; }
    int BucketCount() const { return bucketCount_; }

    int32_t Bytes(int elements, int32_t elementBytes) const {
        return Exists() ? kTableBytes + kBucketBytes * BucketCount() + elementBytes * elements : 0;
    }

    template <class Match> Element* Lookup(uint32_t hash, Match match) {
        if (buckets_.empty()) return nullptr;
        Bucket& bucket = buckets_[hash % buckets_.size()];
        int position = 1;
        for (Element** link = &bucket.head; *link; link = &(*link)->next, position++) {
            Element* element = *link;
            if (!match(*element)) continue;
            if (position == 1) {
                bucket.recent = std::max<uint16_t>(bucket.recent, 1);
            } else {
                *link = element->next;
                element->next = bucket.head;
                bucket.head = element;
                if (bucket.recent < position) bucket.recent++;
            }
            return element;
        }
        return nullptr;
    }

    // Adds a new element. Returns null if there is not enough memory, or if the table is full of elements
    // that cannot be removed. With `force`, even a full table takes the element.
    Element* Add(uint32_t hash, bool force) {
        if (!Exists()) return nullptr;
        if (buckets_.empty() && RTTry([&] { buckets_.resize(size_t(bucketCount_)); })) return nullptr;
        const int most = capacity_ * (capacity_ < 10 ? 6 : capacity_ < 100 ? 3 : 2);
        const bool mustShrink = count_ >= most && !force;
        if (mustShrink || count_ >= std::max(capacity_, nextPurge_)) {
            int removed = PurgeClock(purgeAmount_);
            if (removed == 0 && count_ >= most) removed = PurgeHard(purgeAmount_);
            if (removed == 0 && mustShrink) return nullptr;
            // If too few elements could be removed, a large table may grow a little before the next sweep.
            // Otherwise, each call of Add could sweep the whole table again, which takes long.
            nextPurge_ = removed < purgeAmount_ ? count_ + count_ / 64 : 0;
        }
        void* memory = RTmalloc(int32_t(sizeof(Element)));
        if (!memory) return nullptr;
        Element* element = new (memory) Element();
        Bucket& bucket = buckets_[hash % buckets_.size()];
        element->next = bucket.head;
        bucket.head = element;
        bucket.count++;
        bucket.recent++;
        count_++;
        return element;
    }

    // Removes elements that were not used recently. Stops when at least `n` elements are removed, or when all
    // buckets were visited. Returns how many were removed.
    int PurgeClock(int n) {
        int removed = 0;
        Sweep(1, [&](int more) { return (removed += more) >= n; });
        return removed;
    }

    // Removes up to `n` elements, the least recently used ones of each bucket first. Returns how many were
    // removed.
    int PurgeHard(int n) {
        int removed = 0;
        for (int pass = -1; removed != pass && removed < n;) {
            pass = removed;
            for (Bucket& bucket : buckets_) {
                if (removed >= n) break;
                if (bucket.count == 0) continue;
                bucket.recent = bucket.count - 1;
                removed += SweepBucket(bucket);
            }
        }
        FinishPurge();
        return removed;
    }

    // Removes the elements that were not used recently, from one bucket after the other. Visits each bucket
    // up to `rounds` times. `enough` gets the number of elements that were removed from a bucket. If it
    // returns true, the sweep ends.
    template <class Enough> void Sweep(int rounds, Enough enough) {
        for (size_t left = buckets_.size() * size_t(rounds); left > 0; left--) {
            Bucket& bucket = buckets_[cursor_];
            cursor_ = (cursor_ + 1) % buckets_.size();
            if (bucket.recent == bucket.count)
                bucket.recent = std::min<uint16_t>(bucket.recent, uint16_t(hotLimit_));
            int removed = bucket.recent < bucket.count ? SweepBucket(bucket) : 0;
            bucket.recent = 0;
            if (removed && enough(removed)) break;
        }
        FinishPurge();
    }

    // Removes every element for which `test` returns true, even if MayGo would not allow it. Returns how many
    // were removed.
    template <class Test> int RemoveIf(Test test) {
        int removed = 0;
        for (Bucket& bucket : buckets_) removed += Remove(bucket, 0, test);
        FinishPurge();
        return removed;
    }

    template <class Visit> void ForEach(Visit visit) {
        for (Bucket& bucket : buckets_)
            for (Element* element = bucket.head; element; element = element->next) visit(*element);
    }

    void Destroy() {
        RemoveIf([](Element&) { return true; });
        buckets_.clear();
        buckets_.shrink_to_fit();
        bucketCount_ = 0;
        cursor_ = 0;
    }

protected:
    virtual bool MayGo(const Element& element) = 0; // whether an element can be evicted
    virtual void Drop(Element& element) = 0;        // releases what a removed element holds
    virtual void AfterPurge() {}

private:
    int SweepBucket(Bucket& bucket) {
        int removed =
            Remove(bucket, bucket.recent, [this](const Element& element) { return MayGo(element); });
        bucket.recent = 0;
        return removed;
    }

    template <class Test> int Remove(Bucket& bucket, int skip, Test test) {
        int removed = 0;
        Element** link = &bucket.head;
        for (int i = 0; i < skip && *link; i++) link = &(*link)->next;
        while (Element* element = *link) {
            if (!test(*element)) {
                link = &element->next;
                continue;
            }
            *link = element->next;
            bucket.count--;
            count_--;
            removed++;
            Drop(*element);
            element->next = removed_;
            removed_ = element;
        }
        bucket.recent = std::min(bucket.recent, bucket.count);
        return removed;
    }

    void FinishPurge() {
        if (!removed_) return;
        AfterPurge();
        while (Element* element = removed_) {
            removed_ = element->next;
            element->~Element();
            RTfree(element);
        }
    }

    std::vector<Bucket, RTAllocator<Bucket>> buckets_;
    Element* removed_ = nullptr;
    int capacity_ = 0, purgeAmount_ = 0, hotLimit_ = 0;
    int bucketCount_ = 0, count_ = 0, nextPurge_ = 0;
    size_t cursor_ = 0;
};
