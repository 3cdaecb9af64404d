// Measures how long the user waits for the shell.
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/queue.h"
#include "shell/test_viewer.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

TestViewer& Viewer() {
    static TestViewer* const viewer = [] {
        auto* started = new TestViewer;
        started->Launch();
        started->OpenPages({"BT /F 12 Tf 20 100 Td (Hello) Tj ET"});
        std::atexit([] { std::filesystem::remove_all(Viewer().folder); });
        return started;
    }();
    return *viewer;
}

// Measures how long the viewer takes to start, show the first page of a document, and end. The result
// includes the time for which the input script waits until the viewer is idle.
void StartAndEnd(benchmark::State& state) {
    const std::string file =
        Viewer().Write("a.pdf", TestViewer::FileText(TestViewer::Pages({"0 0 9 9 re f"})));
    for (auto _ : state)
        if (Viewer().RunProgram({"/s", file}, "quit\n").exitCode != 0) state.SkipWithError("it failed");
}
BENCHMARK(StartAndEnd)->UseRealTime()->Unit(benchmark::kMillisecond);

// Measures how long it takes to open the longest menu. It is painted before WinSendMsg returns.
void OpenMenu(benchmark::State& state) {
    const HWND bar = WinWindowFromID(Viewer().Frame(), FID_MENU);
    for (auto _ : state) {
        if (!WinSendMsg(bar, MM_STARTMENUMODE, 'V', 0)) state.SkipWithError("there is no such menu");
        WinSendMsg(bar, MM_ENDMENUMODE, 0, 0);
    }
}
BENCHMARK(OpenMenu)->Unit(benchmark::kMillisecond);

void TenThousandLinesAndBoxes(benchmark::State& state) {
    const viewer::ViewCanvas canvas(Viewer().ViewOfType("UIPageView"));
    if (!canvas) state.SkipWithError("there is no page");
    for (auto _ : state)
        for (int32_t i = 0; i < 5000; i++) {
            const UIRect32 box = {i % 900, i % 600, i % 900 + 40, i % 600 + 20};
            UICanvasFillRect(canvas, &box);
            UICanvasDrawLine(canvas, box.left, box.top, box.left + 100, box.top + 60);
        }
}
BENCHMARK(TenThousandLinesAndBoxes)->Unit(benchmark::kMillisecond);

} // namespace
