/*
 * Lets real threads compete for the core lock, and checks that it keeps them apart and that a
 * CoreBreak lets a waiting thread in.
 */
#include "support/core_lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

TEST(CoreLock, KeepsOthersOutAndLetsThemInDuringABreak) {
    constexpr int kThreads = 4, kRounds = 2000;
    int inside = 0; // not atomic, because only the core lock protects it
    long entries = 0;
    std::atomic<int> waiting = kThreads;
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; i++) {
        threads.emplace_back([&] {
            waiting--;
            while (waiting > 0) std::this_thread::yield();
            for (int round = 0; round < kRounds; round++) {
                CoreLock outer, nested;
                EXPECT_EQ(++inside, 1);
                entries++;
                inside--;
                // Destroyed before `nested` and `outer`, so the lock is back at depth two when
                // they release it.
                CoreBreak outside;
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(entries, kThreads * kRounds);
}

TEST(CoreLock, AShortBreakIsEnoughForWhoWaits) {
    RTEnterCore();
    std::atomic<bool> asked = false;
    bool served = false;
    std::thread other([&] {
        asked = true;
        CoreLock inside;
        served = true;
    });
    while (!asked) std::this_thread::yield();
    // `served` need not be atomic, since it is written and read only under the lock.
    for (int breaks = 0; !served && breaks < 1'000'000; breaks++) CoreBreak outside;
    EXPECT_TRUE(served);
    // Must come before the join: if `other` were still waiting for the lock, the join would never
    // end.
    RTLeaveCore();
    other.join();
}
