// Measures one call of UIAppIdle with a hundred idle procedures, which are either all due or all waiting.
#include "viewer/base/idle.h"

#include <benchmark/benchmark.h>

static void Count(RTWord) {
    static int calls;
    benchmark::DoNotOptimize(++calls);
}

static void IdleRound(benchmark::State& state, uint32_t period) {
    constexpr int kProcedures = 100;
    for (int i = 0; i < kProcedures; i++) UIAppRegisterIdleProc(Count, i, period);
    for (auto _ : state) benchmark::DoNotOptimize(UIAppIdle());
    for (int i = 0; i < kProcedures; i++) UIAppUnregisterIdleProc(Count, i);
}
BENCHMARK_CAPTURE(IdleRound, AllDue, 0);
BENCHMARK_CAPTURE(IdleRound, NoneDue, 1000 * kTicksPerSecond);
