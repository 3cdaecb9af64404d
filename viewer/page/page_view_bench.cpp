// Measures the time from a key to the finished picture, in the real viewer with a long text document.
//
// Most benchmarks have the same arguments: the height of the screen, the layout, and the page on which the
// reader begins. The environment variable DOCUMENT can name another file.
#include "platform/control/memory.h"
#include "platform/windows/host/user.h"
#include "shell/test_viewer.h"
#include "support/notifications.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <fstream>
#include <optional>
#include <random>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;
constexpr int kPages = 3000;
constexpr const char* kLetter = "/MediaBox [0 0 612 792]";

std::string TextPage(std::mt19937& random) {
    std::string text = "BT /F 10 Tf 12 TL 54 750 Td ";
    for (int line = 0; line < 58; line++) {
        text += "(";
        for (int i = 0; i < 104; i++) text += random() % 6 ? char('a' + random() % 26) : ' ';
        text += ") '\n";
    }
    return text + "ET";
}

class Reader : public TestViewer {
public:
    explicit Reader(int64_t screenHeight) {
        platform::TuneHeapForBitmaps(); // as the viewer's program does
        Launch();
        Play("screen " + std::to_string(screenHeight * 16 / 9) + " " + std::to_string(screenHeight));
    }

    void Use(UIDoc* doc) { pageView = UIDocGetPageView(doc); }
    void OpenText(const benchmark::State& state) {
        const char* path = getenv("DOCUMENT");
        Use(OpenFile(path ? path : Write("long.pdf", LongText())));
        UIPageViewSetLayoutMode(pageView, UILayoutMode(state.range(1)));
        UIPageViewGoTo(pageView, int32_t(state.range(2) - 1));
        UIPageViewZoomTo(pageView, kZoomFitWidth, 0);
        Idle();
    }

    static void Press(const std::string& key) { platform::PlayLine("key " + key); }
    void HandleMessages() { Pass(1); }
    bool IsDrawn() const {
        return UIViewIsValid(UIPageViewGetUIView(pageView)) && !UIPageViewIsSuspended(pageView);
    }

    UIPageView* pageView = nullptr;

private:
    static std::string LongText() {
        std::mt19937 random;
        std::vector<std::string> pages;
        for (int i = 0; i < kPages; i++) pages.push_back(TextPage(random));
        return FileText(Pages(pages, "", kLetter));
    }
};

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Measures how long the viewer needs for `step`, such as turning a page, until it has handled all messages.
// Fails if the page is not completely drawn by then.
void Steps(benchmark::State& state, void (*step)(UIPageView* pageView, int number)) {
    Reader reader(state.range(0));
    reader.OpenText(state);
    int number = 0;
    double longest = 0;
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        step(reader.pageView, number++);
        reader.HandleMessages();
        longest = std::max(longest, SecondsSince(start));
        if (!reader.IsDrawn()) state.SkipWithError("the picture waits for a timer");
    }
    state.counters["longest_ms"] = longest * 1000;
}

void NextPage(UIPageView*, int) { Reader::Press("Right"); }
void ScrollStep(UIPageView*, int number) { Reader::Press(number / 48 % 2 ? "Shift+Up" : "Shift+Down"); }
// Uses a different zoom each time, so that no glyph is in the cache.
void ZoomStep(UIPageView* pageView, int number) {
    UIPageViewZoomTo(pageView, kZoomFixed, (kFixedOne / 4 << number % 6) - number * 100);
}

void Places(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgsProduct({{1080, 2160}, {kLayoutSinglePage, kLayoutOneColumn}, {2, 2900}});
    benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime()->Iterations(96);
}
BENCHMARK_CAPTURE(Steps, NextPage, NextPage)->Apply(Places);
BENCHMARK_CAPTURE(Steps, ScrollStep, ScrollStep)->Apply(Places);
BENCHMARK_CAPTURE(Steps, ZoomStep, ZoomStep)->Apply(Places);

std::string MillionSegments(int64_t inEachPath) {
    std::mt19937 random;
    std::string text = ".3 w ";
    int x = 300, y = 400;
    const auto point = [&] { return std::to_string(x) + " " + std::to_string(y); };
    for (int i = 0; i < 1'000'000; i++) {
        if (i % inEachPath == 0) text += (i ? "S " : "") + point() + " m\n";
        x = std::clamp(x + int(random() % 21) - 10, 0, 612),
        y = std::clamp(y + int(random() % 21) - 10, 0, 792);
        text += point() + " l\n";
    }
    return text + "S";
}

// Measures the time from a key to the change of the view, while a page is being drawn. The arguments are the
// height of the screen and the number of segments in each path.
void KeyWhileDrawing(benchmark::State& state, const char* key) {
    static std::optional<Clock::time_point> answered;
    Reader reader(state.range(0));
    reader.Use(reader.OpenPages({"", MillionSegments(state.range(1)), ""}, "", kLetter));
    UIPageViewZoomTo(reader.pageView, kZoomFitWidth, 0);
    void* listener =
        UIListener<kUIPageViewDidChange>([](UIPageView*, int16_t, RTWord) { answered = Clock::now(); });
    UIExtensionMgrRegisterNotification(kUIPageViewDidChange, nullptr, listener, 0);
    int delay = 0;
    double longest = 0;
    for (auto _ : state) {
        UIPageViewGoTo(reader.pageView, 0);
        UIPageViewGoTo(reader.pageView, 1);
        answered.reset();
        Clock::time_point pressed;
        std::thread user([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(delay += 17));
            pressed = Clock::now();
            Reader::Press(key);
        });
        while (!answered) reader.HandleMessages();
        user.join();
        const double seconds = std::chrono::duration<double>(*answered - pressed).count();
        state.SetIterationTime(seconds);
        longest = std::max(longest, seconds);
    }
    state.counters["longest_ms"] = longest * 1000;
    UIExtensionMgrUnregisterNotification(kUIPageViewDidChange, nullptr, listener, 0);
}

void Paths(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgsProduct({{1080, 2160}, {10, 1'000'000}})
        ->Unit(benchmark::kMillisecond)
        ->UseManualTime()
        ->Iterations(20);
}
BENCHMARK_CAPTURE(KeyWhileDrawing, NextPage, "Right")->Apply(Paths);
BENCHMARK_CAPTURE(KeyWhileDrawing, ScrollStep, "Shift+Down")->Apply(Paths);

double ResidentMegabytes() {
    int64_t size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return double(resident * getpagesize()) / (1 << 20);
}

// Measures the memory that the viewer needs for showing all pages, one after the other. This process also
// creates the test document, which leaves about 70 MB in the allocator. To measure the viewer alone, set the
// environment variable DOCUMENT to a PDF file.
void ReadAll(benchmark::State& state) {
    Reader reader(state.range(0));
    reader.OpenText(state);
    state.counters["before_MB"] = ResidentMegabytes();
    for (auto _ : state) {
        Reader::Press("Right");
        reader.HandleMessages();
    }
    state.counters["after_MB"] = ResidentMegabytes();
    state.counters["page"] = UIPageViewGetPageNum(reader.pageView) + 1;
}
BENCHMARK(ReadAll)
    ->ArgsProduct({{1080, 2160}, {kLayoutSinglePage, kLayoutOneColumn}, {1}})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(kPages - 1);

} // namespace
