/*
 * Checks how guarded calls end, what they leave to other handlers, and when they release doomed
 * objects. The tests cause real processor faults and a real signal, then look at return values and
 * at variables set on the way. Nested calls show which level a fault ends and which level frees
 * the objects.
 */
#include "desktop/traybar/base/guard.h"

#include "desktop/traybar/base/test_fault.h"

#include <gtest/gtest.h>

#include <csignal>

using namespace traybar;

namespace {

TEST(Guard, AFaultEndsOnlyTheInnermostGuardedCall) {
    for (void (*fault)() : {+[] { TouchForbiddenMemory(); }, +[] { __builtin_trap(); }}) {
        int inner = 0;
        // The fault skips the assignment of the inner result, so -1 remains. The outer call runs
        // to its end and returns true.
        EXPECT_TRUE(Guarded([&] { inner = Guarded(-1, [&] { return fault(), 1; }); }));
        EXPECT_EQ(inner, -1);
    }
    EXPECT_EQ(Guarded(-1, [] { return 1; }), 1);
}

TEST(Guard, LeavesOtherSignalsAndLaterFaultsToTheHandlersBeforeIt) {
    static std::vector<uint32_t> seen;
    // The handler must not allocate memory: it may have interrupted the heap's own code.
    seen.reserve(3);
    EXCEPTIONREGISTRATIONRECORD outer = {nullptr, [](EXCEPTIONREPORTRECORD* report, auto* own) -> uint32_t {
                                             seen.push_back(report->ExceptionNum);
                                             // A signal is only recorded and execution continues,
                                             // so the guarded call around raise returns true.
                                             if (report->ExceptionNum != XCPT_SIGNAL) platform::ResumeAt(own);
                                             return XCPT_CONTINUE_EXECUTION;
                                         }};
    DosSetExceptionHandler(&outer);
    EXPECT_TRUE(Guarded([] { std::raise(SIGINT); }));
    EXPECT_FALSE(Guarded(TouchForbiddenMemory));
    EXPECT_FALSE(platform::RunResumable(&outer, TouchForbiddenMemory));
    DosUnsetExceptionHandler(&outer);
    // The guarded access violation is absent because the guard's own handler, installed later,
    // took it first.
    EXPECT_EQ(seen, (std::vector<uint32_t>{XCPT_SIGNAL, XCPT_ACCESS_VIOLATION}));
}

TEST(Guard, KeepsWhatIsDoomedUntilTheOutermostReturnsEvenAfterAFault) {
    std::weak_ptr<int> watched;
    Guarded([&] {
        Guarded([&] {
            auto thing = std::make_shared<int>();
            watched = thing;
            DeleteLater(std::move(thing));
        });
        EXPECT_FALSE(watched.expired());
        TouchForbiddenMemory();
    });
    EXPECT_TRUE(watched.expired());
}

} // namespace
