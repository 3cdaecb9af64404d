// Measures the time from a menu command until its dialog is on the screen.
#include "shell/test_viewer.h"

#include <benchmark/benchmark.h>

namespace {

void OpenDialog(benchmark::State& state, const char* item) {
    TestViewer viewer;
    viewer.Launch();
    viewer.OpenPages({"BT /F 12 Tf 20 100 Td (text) Tj ET", ""});
    for (auto _ : state) {
        viewer.Menu(item);
        state.PauseTiming();
        if (!TestViewer::Dialog()) state.SkipWithError("no dialog");
        viewer.Key("Esc");
        state.ResumeTiming();
    }
}

#define DIALOG(item) BENCHMARK_CAPTURE(OpenDialog, item, #item)->Unit(benchmark::kMillisecond)->Iterations(30)
DIALOG(GeneralPrefs);
DIALOG(NotePrefs);
DIALOG(FullScreenPrefs);
DIALOG(GeneralInfo);
DIALOG(FontsInfo);
DIALOG(GoToPage);
DIALOG(Find);
DIALOG(About);
DIALOG(Open);

} // namespace
