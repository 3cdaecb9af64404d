// Measures selecting on a crowded page, and searching a long document.
#include "viewer/doc/doc.h"
#include "viewer/doc/find.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/test_tools.h"
#include "viewer/tools/text_selection.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

namespace {

// Returns a page of words in which every fifth word is larger than the others. Only the highlights of
// neighboring words of the same size merge, so the highlight of a line consists of many rectangles.
std::string PageOfWords(int lines, int wordsInLine) {
    std::string page = "BT 5 785 Td 7.7 TL\n";
    for (int line = 0; line < lines; line++) {
        for (int word = 0; word < wordsInLine; word++)
            page += word % 5 == 0 ? "/F 6 Tf (hay ) Tj " : "/F 5 Tf (oat ) Tj ";
        page += "T*\n";
    }
    return page + "ET";
}

UIPageView* OpenFiveThousandWords(TestViewer& viewer) {
    viewer.Launch();
    UIDoc* doc = viewer.OpenPages({PageOfWords(100, 50)}, "", "/MediaBox [0 0 612 792]");
    viewer.Menu("FitPage");
    return UIDocGetPageView(doc);
}

// Measures how long one movement of the pointer takes while the user selects text. The selection begins at
// the first word. It ends in the lower part of the page, where the pointer moves up and down by some lines.
void DragStep(benchmark::State& state) {
    TestViewer viewer;
    UIPageView* pageView = OpenFiveThousandWords(viewer);
    const UIRect32 view = TestViewer::Bounds(UIPageViewGetUIView(pageView));
    const int middle = (view.left + view.right) / 2;
    viewer.Menu("SelectText");
    viewer.Move({middle, view.top + 12});
    viewer.Down();
    int step = 0;
    for (auto _ : state) viewer.Move({middle, view.bottom - 40 - step++ % 2 * 15});
    viewer.Up();
    if (!UIPageViewGetTextSelection(pageView)) state.SkipWithError("nothing is selected");
}
BENCHMARK(DragStep)->Unit(benchmark::kMillisecond)->Iterations(200);

void HighlightWholePage(benchmark::State& state) {
    TestViewer viewer;
    UIPageView* pageView = OpenFiveThousandWords(viewer);
    viewer.Menu("SelectAll");
    if (!UIPageViewGetTextSelection(pageView)) state.SkipWithError("nothing is selected");
    for (auto _ : state) UIPageViewHighlightText(pageView, UIPageViewGetTextSelection(pageView));
}
BENCHMARK(HighlightWholePage)->Unit(benchmark::kMillisecond)->Iterations(50);

void SearchThreeThousandPagesInVain(benchmark::State& state) {
    TestViewer viewer;
    viewer.Launch();
    UIDoc* doc = viewer.OpenPages(std::vector(3000, PageOfWords(40, 12)), "", "/MediaBox [0 0 612 792]");
    for (auto _ : state) benchmark::DoNotOptimize(UIDocDoFind(doc, 0, "needle"));
    if (viewer.TakeAlerts().size() != 1) state.SkipWithError("the user was not told");
}
BENCHMARK(SearchThreeThousandPagesInVain)->Unit(benchmark::kMillisecond)->Iterations(1);

// Measures the time from pressing Esc to the end of a search over crowded pages.
void CancelSearch(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    TestViewer viewer;
    viewer.Launch();
    UIDoc* doc = viewer.OpenPages(std::vector(500, PageOfWords(100, 50)), "", "/MediaBox [0 0 612 792]");
    for (auto _ : state) {
        Clock::time_point struck;
        std::thread user([&, frame = TestViewer::Frame()] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            struck = Clock::now();
            PostEscape(frame);
        });
        UIDocDoFind(doc, 0, "needle");
        const Clock::time_point ended = Clock::now();
        user.join();
        state.SetIterationTime(std::chrono::duration<double>(ended - struck).count());
        viewer.Idle();
    }
    if (!viewer.TakeAlerts().empty()) state.SkipWithError("a search ran to its end");
}
BENCHMARK(CancelSearch)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

} // namespace
