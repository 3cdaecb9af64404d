// Measures the time from opening a file to its first page on the screen. The number of pages should make no
// difference.
#include "shell/test_viewer.h"
#include "viewer/doc/doc.h"

#include <benchmark/benchmark.h>

static void OpenToFirstPage(benchmark::State& state) {
    static TestViewer user;
    if (!user.Running()) user.Launch("/s", "1920x1080");
    const std::vector<std::string> pages(size_t(state.range(0)),
                                         "BT /F 12 Tf 20 100 Td (A page of many) Tj ET");
    const std::string path = user.Write("long.pdf", TestViewer::FileText(TestViewer::Pages(pages)));
    for (auto _ : state) {
        UIDoc* doc = user.OpenFile(path);
        if (!doc) return state.SkipWithError("it does not open");
        state.PauseTiming();
        UIDocClose(doc, false);
        user.Idle();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenToFirstPage)->Arg(1)->Arg(1000)->Arg(30000)->Unit(benchmark::kMillisecond);
