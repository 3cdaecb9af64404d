// Measures refreshing the toolbar and building the menus.
#include "shell/test_viewer.h"
#include "viewer/app/app.h"
#include "viewer/commands/menu_loader.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"

#include <benchmark/benchmark.h>

namespace {

void RefreshToolBarOfFiveWindows(benchmark::State& state) {
    TestViewer viewer;
    viewer.Launch();
    for (size_t pages = 1; pages <= 5; pages++) viewer.OpenPages(std::vector<std::string>(pages));
    if (UIAppGetNumDocs() != 5) state.SkipWithError("the documents did not open");
    for (auto _ : state) UIToolBarUpdateButtonStates(UIAppGetToolBar());
}
BENCHMARK(RefreshToolBarOfFiveWindows)->Unit(benchmark::kMillisecond)->Iterations(2000);

// Measures how long it takes to add a second set of menus to the menu bar of an open window.
void BuildMenubar(benchmark::State& state) {
    TestViewer viewer;
    viewer.Launch();
    UIMenubar* bar = UIAppGetMenubar();
    const int32_t before = UIMenubarGetNumMenus(bar);
    for (auto _ : state) {
        UIMenubarLoadBuiltInMenus();
        state.PauseTiming();
        while (const UIMenuPtr menu{UIMenubarAcquireMenuByIndex(bar, before)}) UIMenuRemove(menu.get());
        state.ResumeTiming();
    }
}
BENCHMARK(BuildMenubar)->Unit(benchmark::kMillisecond)->Iterations(200);

} // namespace
