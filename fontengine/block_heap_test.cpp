/*
 * Checks that a heap preserves the bytes of its blocks while it moves them, evicts them and
 * returns chunks. Each block is stored with the one value that fills it, so damage shows when the
 * bytes are counted. One test frees every second block of a full heap, the other runs thousands of
 * allocations against random eviction.
 */
#include "fontengine/block_heap.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {

constexpr int32_t kPage = 8192;

struct Filled {
    FEBlockRef block;
    int32_t size;
    uint8_t value;

    // Asks for data() again at each call, because a block with one reference can move in a movable
    // heap.
    bool IsWhole() const { return std::count(block.data(), block.data() + size, value) == size; }
};

Filled Fill(FEHeap& heap, int32_t size, uint8_t value) {
    Filled filled = {heap.Alloc(size), size, value};
    if (filled.block) std::memset(filled.block.data(), value, size_t(size));
    return filled;
}

bool EvictNothing(int32_t) { return false; }

TEST(BlockHeap, ClosesHolesButLeavesBlocksInUseWhereTheyAre) {
    for (const FEHeap::Blocks kind : {FEHeap::kFixedBlocks, FEHeap::kMovableBlocks}) {
        FEHeap heap(EvictNothing, kind);
        heap.limit = 4 * kPage;
        std::vector<Filled> all;
        for (uint8_t i = 0; i < 32; i++) all.push_back(Fill(heap, 1024, i));
        // The 32 blocks of 1024 bytes make 32768, which is the limit of four pages, so not even
        // one byte fits.
        EXPECT_FALSE(heap.Alloc(1));
        std::erase_if(all, [](const Filled& each) { return each.value % 2 == 0; });
        // This second reference makes the block shared, so compaction must not move it. With the
        // even values gone, all[1] has the value 3.
        const FEBlockRef inUse = all[1].block;
        const uint8_t* const address = inUse.data();

        // Half of the heap is free, in holes of one kilobyte.
        EXPECT_EQ(bool(heap.Alloc(kPage)), kind == FEHeap::kMovableBlocks);
        EXPECT_EQ(heap.Total() < 4 * kPage, kind == FEHeap::kMovableBlocks);
        EXPECT_EQ(inUse.data(), address);
        EXPECT_TRUE(std::ranges::all_of(all, &Filled::IsWhole));
    }
}

TEST(BlockHeap, KeepsContentsAndItsLimitWhileBlocksComeAndGo) {
    // Static because the purge procedure is a plain function pointer, so its lambda can capture
    // nothing.
    static std::vector<Filled> all;
    static std::minstd_rand random(7);
    FEHeap heap(
        [](int32_t) {
            if (all.empty()) return false;
            std::swap(all[random() % all.size()], all.back());
            EXPECT_TRUE(all.back().IsWhole());
            all.pop_back();
            return true;
        },
        FEHeap::kMovableBlocks);
    heap.limit = 10 * kPage;
    for (int i = 0; i < 5000; i++) {
        Filled filled = Fill(heap, int32_t(1 + random() % (i % 100 ? 600 : 20000)), uint8_t(i));
        ASSERT_TRUE(filled.block);
        ASSERT_LE(heap.Total(), heap.limit);
        all.push_back(std::move(filled));
    }
    EXPECT_TRUE(std::ranges::all_of(all, &Filled::IsWhole));
    // The static vector outlives the heap, so its references must go first.
    all.clear();
    EXPECT_EQ(heap.Used(), 0);
    EXPECT_EQ(heap.Total(), 0);
}

} // namespace
