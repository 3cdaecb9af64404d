/*
 * Checks the memory budget against the host's real allocator. The fixture sets the budget to
 * 100,000 bytes above the current use and restores the old one afterwards, so the tests have the
 * same room whatever the process used before. Both tests end by comparing the use with its value
 * at the start, which shows that freed bytes return to the budget.
 */
#include "platform/control/memory.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

using namespace platform;

namespace {

class Memory : public testing::Test {
protected:
    // Members are initialised in the order of their declaration, so this one must stay before
    // `budget_`, which is computed from it.
    uint64_t before_ = MemoryUsed();
    uint64_t budget_ = SetMemoryBudget(before_ + 100'000);
    ~Memory() override { SetMemoryBudget(budget_); }
};

TEST_F(Memory, FailsAtTheBudgetAndRecovers) {
    void* block = Allocate(60'000);
    ASSERT_NE(block, nullptr);
    EXPECT_LE(MemoryAvailable(), 40'000u);
    EXPECT_EQ(Allocate(60'000), nullptr);
    // The budget check subtracts instead of adding, so even the largest size cannot wrap around
    // and pass.
    EXPECT_EQ(AllocateCleared(SIZE_MAX), nullptr);

    static_cast<char*>(block)[59'999] = 'x';
    EXPECT_EQ(Reallocate(block, 150'000), nullptr);
    EXPECT_EQ(static_cast<char*>(block)[59'999], 'x');
    block = Reallocate(block, 10);
    void* second = Allocate(60'000);
    EXPECT_NE(second, nullptr);

    Free(second);
    Free(block);
    Free(nullptr);
    EXPECT_EQ(MemoryUsed(), before_);
}

TEST_F(Memory, ThreadsCannotPassTheBudgetTogether) {
    std::atomic<int> got = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; i++) {
        threads.emplace_back([&] {
            void* blocks[50];
            for (void*& block : blocks) got += (block = Allocate(1000)) != nullptr;
            EXPECT_LE(MemoryUsed(), before_ + 100'000 + 8 * 64); // rounding by the host's allocator
            for (void* block : blocks) Free(block);
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_GT(got, 0);
    EXPECT_EQ(MemoryUsed(), before_);
}

} // namespace
