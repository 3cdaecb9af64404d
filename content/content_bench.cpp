// Measures how fast contents are compiled and run, and how far slices exceed their budget.
#include "content/machine.h"
#include "content/resources/doc_fonts.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "platform/control/clock.h"
#include "support/files/file.h"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace {

// Appends whole blocks until `size` is reached, so the text can be longer than asked but never
// ends inside an operator. `y` falls from 700 to 101 and starts again at 700 after 600 blocks.
std::string PageText(size_t size) {
    std::string text;
    for (int i = 0; text.size() < size; i++) {
        const std::string y = std::to_string(700 - i % 600);
        text += "BT\n/F1 10.5 Tf\n1 0 0 1 72.25 " + y +
                " Tm\n[(The quick brown)-250.5(fox jumps)-250(over)]TJ\n" +
                "0 -12.6 TD\n0.02 Tc\n(the lazy dog, as it does in every font)Tj\nET\n" +
                "q\n0.5 w\n0.2 0.4 0.6 RG\n72 " + y + " m\n540 " + y + " l\nS\n72 " + y +
                " 100.5 12 re\nf\nQ\n";
    }
    return text;
}

// Starts the libraries and builds a machine for one content stream. The start-up and shutdown are
// global, so only one Page may exist at a time. The destructor goes backwards: the machine goes
// before the fonts it was given, and the libraries go last.
class Page {
public:
    explicit Page(const std::string& contents) {
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
        PDDrawInitialize();
        LumDoc* doc = LumNewDoc(false);
        fonts_ = PDDocFontUsageNew(nullptr, doc);
        const RTStmPtr source(RTMemStmRdOpen(contents.data(), int32_t(contents.size())));
        const LumObj stream = LumNewStream(doc, true, source.get(), 0, false, {}, {}, -1);
        machine = PDContentMachineNew(doc, 1, fonts_, stream, {});
        // An empty setup has no port and no time budget, so one Run goes through the whole content
        // without drawing.
        PDContentMachineAttach(machine, {});
    }
    ~Page() {
        PDContentMachineDestroy(machine);
        PDDocFontUsageDestroy(fonts_);
        PDDrawShutdown();
        LumFinalize();
    }
    void Run() { PDContentMachineRun(machine, nullptr); }

    PDContentMachine* machine;

private:
    PDDocFonts* fonts_;
};

void Compile(benchmark::State& state) {
    const std::string text = PageText(size_t(state.range(0)));
    Page page(text);
    for (auto _ : state) {
        page.Run();
        PDContentMachineReset(page.machine);
        // Without this, the next round would replay the finished display list and measure no
        // compiling. Reset alone only goes back to the start.
        PDContentDiscardList(page.machine);
    }
    // Uses the real length of the text, which can exceed the argument by part of a block.
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}
BENCHMARK(Compile)->Arg(20000)->Arg(4 << 20)->Unit(benchmark::kMillisecond);

void Replay(benchmark::State& state) {
    std::string text;
    constexpr int kCopies = 50000;
    for (int i = 0; i < kCopies; i++) text += "q 1 0 0 1 2 3 cm 0.5 w 1 J Q ";
    Page page(text);
    // This untimed run compiles the list that the timed rounds replay.
    page.Run();
    // Ten seconds is meant to outlast a run, because each round calls Run just once and would
    // otherwise count unfinished work.
    if (state.range(0)) // with a deadline and a cancel procedure, as for the screen
        PDContentMachineAttach(page.machine,
                               {.cancel = [](RTWord) -> RTBool { return false; }, .tickBudget = 10'000});
    for (auto _ : state) {
        PDContentMachineReset(page.machine);
        page.Run();
    }
    // Each copy has five operators, q, cm, w, J and Q, which makes 250,000 items a round.
    state.SetItemsProcessed(int64_t(state.iterations()) * kCopies * 5);
}
BENCHMARK(Replay)->ArgName("polling")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Measures by how many milliseconds the longest slice exceeds its budget of 5 ms.
void Overrun(benchmark::State& state) {
    constexpr uint32_t kBudget = 5;
    Page page(PageText(16 << 20));
    PDContentMachineAttach(page.machine, {.tickBudget = kBudget});
    // Kept across all rounds, so it includes the slices of the first round, which also compile.
    uint64_t longest = 0;
    for (auto _ : state) {
        PDContentMachineReset(page.machine);
        while (!PDContentMachineGetStatus(page.machine).finished) {
            const uint64_t start = platform::Milliseconds();
            page.Run();
            longest = std::max(longest, platform::Milliseconds() - start);
        }
    }
    // Converted to double before subtracting, so a longest slice of 3 ms gives -2 instead of
    // wrapping around.
    state.counters["ms_over"] = double(longest) - kBudget;
}
BENCHMARK(Overrun)->Unit(benchmark::kMillisecond);

} // namespace
