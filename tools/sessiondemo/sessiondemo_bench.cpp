// Measures how long it takes to communicate with another process.
#include "platform/ipc/shared_memory.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "tools/sessiondemo/messages.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <cstring>

namespace {

HWND StartGuest() {
    setenv("PM_SCREEN", "640x480", 1);
    WinInitialize();
    WinCreateMsgQueue();
    WinRegisterClass("Bench", WinDefWindowProc, 0, 0);
    const HWND own = WinCreateWindow(HWND_OBJECT, "Bench", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    RESULTCODES started;
    if (DosExecPgm(nullptr, 0, EXEC_ASYNC,
                   platform::ArgumentBlock("sessiondemo", std::to_string(own)).c_str(), nullptr, &started,
                   "sessiondemo"))
        std::abort();
    QMSG ready;
    WinGetMsg(&ready, own, kReadyMessage, kReadyMessage);
    WinShowWindow(WinQueryWindow(HWND(ready.mp1), QW_PARENT), false); // a hidden program ends with this one
    return HWND(ready.mp1);
}

HWND Guest() {
    static const HWND guest = StartGuest();
    return guest;
}

void SendThereAndBack(benchmark::State& state) {
    const HWND guest = Guest();
    for (auto _ : state)
        if (WinSendMsg(guest, kEchoMessage, 5, 0) != 5) state.SkipWithError("no answer");
}
BENCHMARK(SendThereAndBack)->UseRealTime()->MeasureProcessCPUTime();

// Measures shared blocks. This process allocates and fills each block, the other process reads it, and both
// free it.
void BlocksOf100KB(benchmark::State& state) {
    constexpr size_t kSize = 100 << 10;
    const HWND guest = Guest();
    for (auto _ : state) {
        void* block = nullptr;
        if (DosAllocSharedMem(&block, nullptr, kSize) != NO_ERROR) return state.SkipWithError("no block");
        std::memset(block, 1, kSize);
        if (!WinSendMsg(guest, kSumMessage, WordOf(block), 0)) state.SkipWithError("no answer");
        DosFreeMem(block);
    }
    state.SetBytesProcessed(state.iterations() * int64_t(kSize));
}
BENCHMARK(BlocksOf100KB)->UseRealTime()->MeasureProcessCPUTime();

} // namespace
