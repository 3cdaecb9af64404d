// Measures the speed of the desktop for its user and its clients. The counter cpu_ms is the processor time of
// the other processes, which do the work.
#include "platform/desktop/test_desktop.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kObjects = 2000;

// The data folder of all benchmarks. They share it, because a process cannot change its data folder.
struct DataFolder {
    DataFolder() {
        if (!mkdtemp(path.data())) abort();
        platform::MapDrive('C', {path});
    }
    ~DataFolder() { std::filesystem::remove_all(path); }
    std::string path = std::filesystem::temp_directory_path() / "desktopXXXXXX";
};

struct Machine : RunningDesktop {
    Machine() { static const DataFolder folder; }
    ~Machine() { Clear(); }
};

double DesktopMilliseconds() {
    std::vector<ProcessInfo> processes;
    DosQuerySysState(&processes);
    double sum = 0;
    for (const ProcessInfo& process : processes) {
        clockid_t clock;
        timespec used;
        if (process.id != platform::CurrentProcess() && !clock_getcpuclockid(process.id, &clock) &&
            !clock_gettime(clock, &used))
            sum += used.tv_sec * 1e3 + used.tv_nsec / 1e6;
    }
    return sum;
}

void CountSince(benchmark::State& state, double before) {
    state.counters["cpu_ms"].value += (DesktopMilliseconds() - before) / double(state.max_iterations);
}

void MakeObjects(benchmark::State& state, const char* className, const char* location) {
    for (int i = 0; i < kObjects; i++) {
        const std::string name = "Object" + std::to_string(i), setup = "OBJECTID=<" + name + ">";
        if (!WinCreateObject(className, name.c_str(), setup.c_str(), location, CO_FAILIFEXISTS))
            return state.SkipWithError("an object was not made");
    }
}

// Measures the time until the desktop is completely drawn. The argument 0 stands for the first start, which
// creates the standard objects.
void OnTheScreen(benchmark::State& state) {
    Machine machine;
    if (state.range()) machine.Start(), machine.Stop();
    for (auto _ : state) {
        machine.Start();
        state.PauseTiming();
        CountSince(state, 0);
        state.range() ? machine.Stop() : machine.Clear();
        state.ResumeTiming();
    }
}
BENCHMARK(OnTheScreen)
    ->ArgName("again")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(10)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Measures how long a new shell needs to open a folder with many objects.
void OpenFolder(benchmark::State& state, const char* className) {
    Machine machine;
    const HOBJECT folder =
        WinCreateObject("WPFolder", "Many", "OBJECTID=<MANY>", "<WP_DESKTOP>", CO_FAILIFEXISTS);
    if (className) MakeObjects(state, className, "<MANY>");
    for (int i = 0; !className && i < kObjects; i++)
        machine.Write("Desktop\\Many\\Paper " + std::to_string(i) + ".pdf", "");
    for (auto _ : state) {
        state.PauseTiming();
        platform::LeaveDesktop();
        machine.Start();
        const double before = DesktopMilliseconds();
        state.ResumeTiming();
        WinOpenObject(folder, OPEN_DEFAULT);
        machine.Play({"await Many"});
        state.PauseTiming();
        CountSince(state, before);
        machine.Stop();
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(OpenFolder, files_of_the_host, nullptr)
    ->Iterations(5)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenFolder, programs, "WPProgram")
    ->Iterations(5)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenFolder, folders, "WPFolder")
    ->Iterations(5)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Measures the creation of 2000 objects in a folder that is open on the screen.
void Make2000(benchmark::State& state, const char* className) {
    Machine machine;
    machine.Start();
    WinCreateObject("WPFolder", "Many", "OBJECTID=<MANY>;OPEN=DEFAULT", "<WP_DESKTOP>", CO_FAILIFEXISTS);
    const double before = DesktopMilliseconds();
    for (auto _ : state) MakeObjects(state, className, "<MANY>");
    CountSince(state, before);
}
BENCHMARK_CAPTURE(Make2000, programs, "WPProgram")->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Make2000, folders, "WPFolder")->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace
