#include "desktop/classes/wrdclass/docinfo/docinfo.h"
#include "desktop/classes/wrdclass/docinfo/test_documents.h"

#include <benchmark/benchmark.h>

// Measures the worst case, in which the document information comes last in the file.
static void InformationOf1MB(benchmark::State& state, bool imploded) {
    const std::string file = wrdclass::test::Document{.imploded = imploded, .bytesBefore = 1 << 20}.File();
    for (auto _ : state)
        if (!wrdclass::DecodeDocInfo(file, false)) state.SkipWithError("nothing was read");
}
BENCHMARK_CAPTURE(InformationOf1MB, plain, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(InformationOf1MB, imploded, true)->Unit(benchmark::kMillisecond);
