// Measures the bar in the desktop's shell, which this process runs itself.
#include "desktop/traybar/buttons/object_menu.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/desktop/pmwp/classes/object.h"
#include "platform/desktop/pmwp/shell.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

namespace {

constexpr uint32_t kBarWindowId = 1365, kTickTime = 333;

HWND Bar() { return WinWindowFromID(HWND_DESKTOP, kBarWindowId); }

// Measures the work of the tray bar each time its timer ticks. The clock also advances by one tick, so that
// the widgets for the time and for the load change as often as in normal use.
void IdleTick(benchmark::State& state) {
    platform::ManualClock clock;
    clock.Wait(uint32_t(platform::Milliseconds()));
    platform::SetClock(&clock);
    const uint64_t before = platform::ScreenChanges();
    for (auto _ : state) {
        clock.Wait(kTickTime);
        WinSendMsg(Bar(), WM_TIMER, 1, 0);
        WinUpdateWindow(Bar());
    }
    state.counters["drawings"] = {double(platform::ScreenChanges() - before),
                                  benchmark::Counter::kAvgIterations};
    platform::SetClock(nullptr);
}
BENCHMARK(IdleTick)->Unit(benchmark::kMicrosecond);

void FullRepaint(benchmark::State& state) {
    for (auto _ : state) {
        WinInvalidateRect(Bar(), nullptr, false);
        WinUpdateWindow(Bar());
    }
}
BENCHMARK(FullRepaint)->Unit(benchmark::kMillisecond);

// Measures opening, painting and closing the menu of a folder that the shell does not know yet.
void MenuOfObjects(benchmark::State& state) {
    const auto navigate = reinterpret_cast<decltype(&traybar::WinNavigate)>(
        platform::ModuleEntry(platform::FindModule("TRAYBAR"), "WinNavigate"));
    for (auto _ : state) {
        state.PauseTiming();
        static int folders = 0;
        const std::string path = "C:\\Many" + std::to_string(folders++), host = *platform::HostPath(path);
        std::filesystem::create_directory(host);
        for (int64_t i = 0; i < state.range(); i++)
            std::ofstream(host + "/Report " + std::to_string(i) + ".pdf").close();
        WPObject* folder = wpclsQueryObjectFromName(path);
        state.ResumeTiming();

        const POINTL corner = {0, 22};
        if (navigate(&corner, folder, traybar::kNavigateUpward | traybar::kNavigateSorted, [](WPObject*) {}))
            state.SkipWithError("there is no menu");
        WinUpdateWindow(WinQueryFocus());
        WinSendMsg(WinQueryFocus(), WM_CANCELMODE, 0, 0);
    }
}
BENCHMARK(MenuOfObjects)->Arg(2000)->Arg(5000)->Iterations(5)->Unit(benchmark::kMillisecond);

// Measures opening the desktop object of the tray bar, with at least 20 buttons in each of its 16 trays.
void RestoreTrays(benchmark::State& state) {
    const HOBJECT handle = WinQueryObject("<WP_TRAYDOCK>");
    std::string setup = "ADDTRAY=More";
    for (int i = 0; i < 20; i++) setup += ",<WP_DRIVES>";
    for (int tray = 1; tray < 16; tray++) WinSetObjectData(handle, setup.c_str());
    for (auto _ : state) {
        state.PauseTiming();
        wpclsQueryObject(handle)->wpClose();
        state.ResumeTiming();
        WinUpdateWindow(wpclsQueryObject(handle)->wpViewObject(OPEN_DEFAULT));
    }
}
BENCHMARK(RestoreTrays)->Iterations(5)->Unit(benchmark::kMillisecond);

void MeasureOnceTheBarShows() {
    if (!WinIsWindowVisible(Bar())) return;
    platform::SetWaitingObserver(nullptr);
    for (int i = 0; i < 20; i++) WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "ADDTOTRAY=0,<WP_DRIVES>");
    benchmark::RunSpecifiedBenchmarks();
    WinShutdownSystem();
}

} // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    std::string folder = std::filesystem::temp_directory_path() / "barXXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    platform::MapDrive('C', {folder});
    setenv("PM_SCREEN", "1920x1080", 1);
    platform::SetWaitingObserver(MeasureOnceTheBarShows);
    const ShellEnd end = RunDesktopShell(true);
    std::filesystem::remove_all(folder);
    return end;
}
