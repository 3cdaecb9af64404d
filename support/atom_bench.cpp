/*
 * Measures RTAtomFromString for texts that already have atoms, so the timed loop finds entries and
 * adds none.
 */
#include "support/atom.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

// Looks up the predefined names among 10,000 other atoms.
static void AtomLookup(benchmark::State& state) {
    std::vector<std::string> names;
    for (int i = 0; i < atom::PredefinedCount; i++) names.emplace_back(RTAtomGetString(RTAtom(i)));
    // The factor spreads the numbers, from "Name0" and "Name7919" on, and all texts differ.
    for (int i = 0; i < 10'000; i++) RTAtomFromString(("Name" + std::to_string(i * 7919)).c_str());
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(RTAtomFromString(names[next].c_str()));
        if (++next == names.size()) next = 0;
    }
}
BENCHMARK(AtomLookup);
