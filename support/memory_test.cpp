/*
 * Tests which purge procedures run when a memory budget is used up, and how allocation behaves
 * afterwards. A Cache allocates a block, registers its purge procedure, and adds its letter to a
 * string shared by all caches whenever that procedure is called, so the string shows the order of
 * the calls. The Budget fixture clears the string and sets the budget before each test that uses
 * caches.
 */
#include "support/memory.h"

#include "platform/control/memory.h"
#include "support/error.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

// A cache with one block of memory, which its purge procedure frees.
struct Cache {
    Cache(char letter, uint32_t priority, int32_t size) : name(letter) {
        if (size) block = RTSureMalloc(size);
        // Registered after the allocation, so that a purge during the constructor can't reach this
        // unfinished object.
        MemRegisterClientCallback(Purge, RTWord(this), priority);
    }
    ~Cache() {
        MemUnregisterClientCallback(Purge, RTWord(this));
        RTfree(block);
    }
    static RTBool Purge(int32_t, RTWord data) {
        auto* self = reinterpret_cast<Cache*>(data);
        // Noted before `during` runs, so that a procedure that raises an error is recorded too.
        asked += self->name;
        if (self->during) self->during();
        bool had = self->block;
        RTfree(self->block);
        self->block = nullptr;
        return had;
    }
    char name;
    void* block = nullptr;
    std::function<void()> during;
    static std::string asked;
};
std::string Cache::asked;

constexpr int32_t kMegabyte = 1 << 20;

class Budget : public testing::Test {
protected:
    void SetUp() override {
        Cache::asked.clear();
        // Relative to the memory already in use, so 10 megabytes are left whatever ran before.
        old_ = platform::SetMemoryBudget(platform::MemoryUsed() + 10 * kMegabyte);
    }
    void TearDown() override { platform::SetMemoryBudget(old_); }

private:
    uint64_t old_;
};

} // namespace

TEST_F(Budget, PurgesByPriorityUntilSomethingIsFreedThenTriesOnce) {
    Cache low('l', 5, 4 * kMegabyte), first('1', 200, 0), second('2', 200, 4 * kMegabyte),
        middle('m', 100, 0);
    // The caches hold 8 of the 10 megabytes. `first` has nothing to free, and `second` frees 4,
    // which leaves 6 for the 4 wanted.
    RTBlock<> block(static_cast<uint8_t*>(RTmalloc(4 * kMegabyte)));
    EXPECT_TRUE(block);
    EXPECT_EQ(Cache::asked, "12");

    // If one cache has freed too little memory, the allocation fails, and the purge procedures are not called
    // a second time.
    Cache::asked.clear();
    // 2 megabytes are left, and `second` is empty by now. Only `low` can still free 4, which makes
    // 6, less than the 8 wanted.
    EXPECT_EQ(RTTry([] { RTSureMalloc(8 * kMegabyte); }), kErrorOutOfMemory);
    EXPECT_EQ(Cache::asked, "12ml");
    EXPECT_LT(RTMemAvail(), 7u * kMegabyte);
    EXPECT_GT(RTMemAvail(), 5u * kMegabyte);
}

TEST_F(Budget, WhoInsistsGetsTheMemoryOfSeveralCaches) {
    Cache a('a', 4, 2 * kMegabyte), b('b', 3, 2 * kMegabyte), c('c', 2, 2 * kMegabyte),
        d('d', 1, 2 * kMegabyte);
    // 2 megabytes are left. The blocks of a, b and c make this 8, enough for 7, so d is not asked.
    const RTBlock<> block(static_cast<uint8_t*>(RTAllocateLarge(7 * kMegabyte)));
    EXPECT_FALSE(c.block);
    EXPECT_TRUE(d.block);
    // 1 megabyte is left, and d adds 2, which is still less than 4.
    EXPECT_FALSE(RTInsistentMalloc(4 * kMegabyte));
    EXPECT_FALSE(d.block);
}

TEST_F(Budget, WalkSurvivesWhatPurgeProceduresDo) {
    Cache last('z', 1, 4 * kMegabyte);
    Cache raising('r', 9, 0), allocating('a', 8, 0), leaving('x', 7, 0);
    raising.during = [] { Raise(kErrorBadParameter); };
    allocating.during = [] { EXPECT_EQ(RTmalloc(20 * kMegabyte), nullptr); }; // does not purge again
    leaving.during = [&] { MemUnregisterClientCallback(Cache::Purge, RTWord(&leaving)); };
    RTBlock<> block(static_cast<uint8_t*>(RTmalloc(8 * kMegabyte)));
    EXPECT_TRUE(block);
    EXPECT_EQ(Cache::asked, "raxz");

    Cache::asked.clear();
    RTDebug(kRTDebugPurgeAll, 0, 0);
    EXPECT_EQ(Cache::asked, "raz");
}

TEST(Memory, SmallAndImpossibleSizes) {
    RTBlock<> zero(static_cast<uint8_t*>(RTcalloc(5, 0)));
    ASSERT_TRUE(zero);
    EXPECT_EQ(zero[0], 0);
    // The product is 2 to the power of 32. Cut to 32 bits it would be 0, which counts as a request
    // for one byte.
    EXPECT_EQ(RTcalloc(0x10000, 0x10000), nullptr);
    EXPECT_EQ(RTmalloc(-1), nullptr);
    void* block = RTrealloc(nullptr, 10);
    ASSERT_TRUE(block);
    EXPECT_EQ(RTrealloc(block, 0), nullptr); // frees the block
}
