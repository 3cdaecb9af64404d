// Measures how long it takes to draw a page from the cache.
#include "docmodel/drawing/page_cache.h"
#include "docmodel/test_bench_document.h"
#include "graphics/test_port.h"
#include "objects/test_file.h"

#include <benchmark/benchmark.h>

namespace {

void CachedPage(benchmark::State& state) {
    const BenchDocument file(TestFile()
                                 .Add({{1, "<< /Pages 2 0 R >>"},
                                       {2, "<< /Kids [3 0 R] /Count 1 >>"},
                                       {3, "<< /Parent 2 0 R /MediaBox [0 0 1000 1300] /Contents 4 0 R >>"},
                                       {4, "<< /Length 15 >>\nstream\n9 9 90 900 re f\nendstream"}},
                                      "/Root 1 0 R")
                                 .text);
    const PDDocPtr doc = file.Open();
    // A threshold of 0 ticks makes the page slow enough to be cached, although it is noted below
    // with 0 ticks.
    PDPageCacheInit(-1, kFixedOne, 0, nullptr, true);
    PDPageCacheSetDevice(1);
    PDPageCacheNoteRenderedPage(doc.get(), 0, kFixedOne, nullptr, -1, 0, 0);
    PDPageCacheDoSomething(nullptr, 0);

    TestPort port(1100, 1400);
    // The matrix flips the page and moves it, so the page point (x, y) lies at (33 + x, 1350 - y)
    // on the port.
    const FixedMatrix matrix = {kFixedOne, 0, 0, -kFixedOne, IntToFixed(33), IntToFixed(1350)};
    DRWConcat(port.port, &matrix, 0);
    for (auto _ : state) {
        if (!PDPageCacheDrawPage(port.port, doc.get(), 0, kFixedOne))
            return state.SkipWithError("not cached");
    }
    // The pixel (50, 1000) is the page point (17, 350), inside the black rectangle that goes from
    // 9 to 99 and from 9 to 909.
    if (port.At(50, 1000) != 0) state.SkipWithError("not drawn");
}
BENCHMARK(CachedPage)->Unit(benchmark::kMillisecond);

} // namespace
