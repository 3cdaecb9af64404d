// Measures the side panes in the real viewer, from the command until everything is on the screen.
#include "viewer/app/app.h"
#include "viewer/panes/test_outline.h"
#include "viewer/view/view.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kBookmarks = 20'000;

// Returns the viewer that all benchmarks share, because a process can have only one.
TestViewer& Viewer() {
    static TestViewer viewer;
    if (!viewer.Running()) viewer.Launch("/s", "1920x1080");
    return viewer;
}

// Measures how long it takes to show a pane. The file is opened again each time, so that its contents are not
// in memory.
void OpenPane(benchmark::State& state, const TestViewer::Objects& objects, const char* item,
              const char* viewClass) {
    TestViewer& viewer = Viewer();
    const std::string path = viewer.Write("long.pdf", TestViewer::FileText(objects));
    for (auto _ : state) {
        state.PauseTiming();
        UIAppCloseAllDocs(true);
        viewer.OpenFile(path);
        state.ResumeTiming();
        viewer.Menu(item);
    }
    if (!TestViewer::ViewOfType(viewClass)) state.SkipWithError("no pane");
}

void OpenBookmarks(benchmark::State& state) {
    OpenPane(state, FlatOutline(kBookmarks, ""), "ShowBookmarks", "UIBookmarkView");
}
BENCHMARK(OpenBookmarks)->Unit(benchmark::kMillisecond)->Iterations(20);

// Measures the thumbnail pane for 300 pages with 55 lines of text each.
void OpenThumbnails(benchmark::State& state) {
    std::string text = "BT /F 10 Tf 12 TL 60 730 Td ";
    for (int line = 0; line < 55; line++)
        text += "(The survey of the harbor found that tides, winds and the habits of pilots explain most "
                "delays.)' ";
    OpenPane(state, TestViewer::Pages(std::vector(300, text + "ET"), "", "/MediaBox [0 0 612 792]"),
             "ShowThumbs", "UIThumbView");
}
BENCHMARK(OpenThumbnails)->Unit(benchmark::kMillisecond)->Iterations(20);

// Measures scrolling in the bookmark pane, beginning in the middle of the outline.
void ScrollBookmarks(benchmark::State& state, int16_t code) {
    TestViewer& viewer = Viewer();
    viewer.Open(FlatOutline(kBookmarks));
    UIView* pane = TestViewer::ViewOfType("UIBookmarkView");
    UIViewDoVScroll(pane, kScrollToPosition, kBookmarks / 2);
    viewer.Idle();
    for (auto _ : state) {
        UIViewDoVScroll(pane, code, 0);
        viewer.Idle();
    }
}
BENCHMARK_CAPTURE(ScrollBookmarks, Line, kScrollLineForward)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(ScrollBookmarks, Page, kScrollPageForward)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(ScrollBookmarks, PageBack, kScrollPageBack)->Unit(benchmark::kMillisecond)->Iterations(200);

// Measures scrolling to the last bookmark, which is the worst case, because all items before it must be read.
void JumpToLastBookmark(benchmark::State& state) {
    TestViewer& viewer = Viewer();
    const std::string path = viewer.Write("long.pdf", TestViewer::FileText(FlatOutline(kBookmarks)));
    for (auto _ : state) {
        state.PauseTiming();
        UIAppCloseAllDocs(true);
        viewer.OpenFile(path);
        state.ResumeTiming();
        UIViewDoVScroll(TestViewer::ViewOfType("UIBookmarkView"), kScrollToEnd, 0);
        viewer.Idle();
    }
}
BENCHMARK(JumpToLastBookmark)->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
