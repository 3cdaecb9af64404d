/*
 * Times one fixed-point operation per benchmark on neighbouring pairs of 1024 seeded random
 * values, shifted so that their magnitudes vary widely.
 */
#include "support/fixed.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

template <Fixed (*Operation)(Fixed, Fixed)> static void FixedOperation(benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<Fixed> values(1024);
    for (Fixed& value : values) value = Fixed(random()) >> (random() % 24);
    size_t next = 0;
    for (auto _ : state) {
        // The mask wraps the index at 1024, a power of two.
        benchmark::DoNotOptimize(Operation(values[next & 1023], values[(next + 1) & 1023]));
        next++;
    }
}
BENCHMARK(FixedOperation<FixedMul>);
BENCHMARK(FixedOperation<FixedDiv>);
BENCHMARK(FixedOperation<FixedFastMul>);
