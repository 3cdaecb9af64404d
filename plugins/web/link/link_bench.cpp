// Measures how fast the link transfers data to another process.
#include "platform/control/files/drives.h"
#include "platform/control/processes/processes.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "plugins/web/link/link.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

// The environment variable with the handle of a window. The second process that this benchmark starts
// notifies this window when it is ready.
constexpr char kClient[] = "LINK_BENCH_CLIENT";

// Acts as the viewer, in the second process that this benchmark starts. Copies the data that arrives, as the
// real viewer does.
int PlayViewer(HWND client) {
    std::string kept;
    EWHViewerStub viewer(
        [&](EWHEvent event, std::string*) { return kept = event.Find(ewh::Key("PDAT")).value_or(""), 0; });
    EWHLink* link = nullptr;
    EWHLinkOpen(
        [&](EWHConnection) {
            return EWHConnectionProcs{[&](const EWHEvent& event, std::span<char> reply) {
                return EWHDispatch(event, reply, &viewer);
            }};
        },
        &link);
    WinPostMsg(client, WM_USER, 0, 0);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    EWHLinkClose(link);
    return 0;
}

EWHConnection Connect() {
    setenv("PM_SCREEN", "640x480", 1);
    WinInitialize();
    WinCreateMsgQueue();
    if (const char* client = std::getenv(kClient)) std::exit(PlayViewer(HWND(std::atoi(client))));

    WinRegisterClass("Bench", WinDefWindowProc, 0, 0);
    const HWND own = WinCreateWindow(HWND_OBJECT, "Bench", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    setenv(kClient, std::to_string(own).c_str(), 1);
    const std::string self = platform::DrivePath(std::filesystem::read_symlink("/proc/self/exe").string());
    RESULTCODES started;
    QMSG ready;
    EWHLink* link = nullptr;
    EWHConnection connection;
    if (DosExecPgm(nullptr, 0, EXEC_ASYNC, nullptr, nullptr, &started, self.c_str()) ||
        !WinGetMsg(&ready, own, WM_USER, WM_USER) || EWHLinkOpen(nullptr, &link) ||
        EWHConnectionOpen(link, {}, &connection))
        std::abort();
    return connection;
}

void Push(benchmark::State& state) {
    static const EWHConnection connection = Connect();
    EWHViewerStub viewer(EWHSenderFor(connection));
    const std::string data(size_t(state.range(0)), 'x');
    for (auto _ : state)
        if (viewer.PushData(1, -1, 0, data)) state.SkipWithError("refused");
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Push)->Arg(102400)->Arg(4)->UseRealTime()->MeasureProcessCPUTime();

} // namespace
