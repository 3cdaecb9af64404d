// Views on the real window layer: making and destroying many, and scrolling a large one.
#include "viewer/view/test_views.h"

#include <benchmark/benchmark.h>

// Starts one viewer on the first call and returns it on later calls. It stays on the heap, so its
// destructor does not run at exit.
static TestViewer& Viewer() {
    static TestViewer* viewer = [] {
        auto* started = new TestViewer;
        started->Launch("/s", "1600x1200");
        return started;
    }();
    return *viewer;
}

static void ThousandViews(benchmark::State& state) {
    Viewer();
    const TestStage stage(1600, 1200);
    std::vector<UIView*> views(1000);
    for (auto _ : state) {
        for (int32_t i = 0; i < std::ssize(views); i++) {
            // Rows of 40 views, 40 apart: i = 41 lands at (40, 40). The 25 rows fit on the stage.
            const UIRect32 rect = viewer::Moved({0, 0, 30, 30}, i % 40 * 40, i / 40 * 40);
            views[i] = UIViewCreate("UIButton", 0, &rect, stage.view);
        }
        for (UIView* view : views) UIViewDestroy(view);
    }
}
BENCHMARK(ThousandViews)->Unit(benchmark::kMillisecond);

static void ScrollStep(benchmark::State& state) {
    Viewer();
    const TestStage stage(1600, 1200);
    // The area is so tall that steps of 16 do not reach its end, where nothing would be redrawn.
    const UIRect32 area = {0, 0, 1600, INT32_MAX / 2};
    UIViewSetScrollArea(stage.view, &area);
    UIViewUpdate(stage.view);
    auto& paints = Probe::Of(stage.view).paints;
    // Drops the paints of the first full update, so that only the scroll steps count.
    paints.clear();
    for (auto _ : state) {
        UIViewScroll(stage.view, 0, 16);
        UIViewUpdate(stage.view);
    }
    double rows = 0;
    for (const Probe::Paint& paint : paints) rows += viewer::Height(paint.rect);
    state.counters["rows drawn"] = {rows, benchmark::Counter::kAvgIterations};
}
BENCHMARK(ScrollStep)->Unit(benchmark::kMillisecond);
