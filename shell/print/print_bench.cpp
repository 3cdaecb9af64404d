// Measures the time from OK in the print dialog until the job has been delivered, for pages full of text.
#include "platform/profile/profile.h"
#include "shell/test_viewer.h"
#include "viewer/app/app.h"

#include <benchmark/benchmark.h>
#include <thread>

namespace {

// The text starts at y = 790 and each `'` operator moves down 13 units before it draws, so the
// 56th line is at 790 - 56 * 13 = 62, still on the page.
void Print(benchmark::State& state, const char* queue) {
    std::string text = "BT /F 10 Tf 13 TL 60 790 Td ";
    for (int line = 0; line < 56; line++)
        text += "(Line " + std::to_string(line) +
                ": the quick brown fox jumps over the lazy dog, and jumps back over the same dog again.) ' ";
    TestViewer viewer;
    viewer.Launch();
    // The queue is set before the dialog opens, because each print request with a dialog refreshes
    // the queues.
    PrfWriteProfileString(HINI_SYSTEMPROFILE, "PM_SPOOLER", "QUEUE", queue);
    viewer.OpenPages(std::vector(size_t(state.range(0)), text + "ET"), "", "/MediaBox [0 0 595 842]");
    for (auto _ : state) {
        state.PauseTiming();
        // Opening the dialog is kept out of the measured time.
        viewer.Menu("Print");
        state.ResumeTiming();
        viewer.Key("Enter");
        while (UIAppIsPrinting()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            viewer.Idle();
        }
        // A dialog still open after the job is taken as a message about a failure.
        if (TestViewer::Dialog()) state.SkipWithError("the job has failed");
    }
}

// Counts the processor time of all threads in the process, not only of the one that runs the loop.
#define ROAD(name, queue)                                                                                    \
    BENCHMARK_CAPTURE(Print, name, queue)                                                                    \
        ->Unit(benchmark::kMillisecond)                                                                      \
        ->MeasureProcessCPUTime()                                                                            \
        ->Iterations(5)
ROAD(PostScript, "FILES")->Arg(1)->Arg(100);
ROAD(Raster, "PICTURES")->Arg(1)->Arg(10);

} // namespace
