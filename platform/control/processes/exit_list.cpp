// Runs the exit routines when the process ends. If a signal ends the process, they run on a separate thread,
// because a signal handler may call hardly any function.
#include "platform/control/processes/processes.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <semaphore.h>
#include <thread>

namespace {

using Routine = void (*)(uint32_t);

struct ExitList {
    // The mutex is locked while the routines run, so another thread that ends the process waits until they
    // have finished.
    std::recursive_mutex mutex;
    std::vector<Routine> routines;
};
ExitList& TheList() {
    static auto* list = new ExitList;
    return *list;
}

constexpr std::chrono::seconds kTimeToQuit(5);

sem_t toldToEnd;
std::atomic<bool> isTold = false;
std::atomic<bool (*)()> quitProcedure = nullptr;

void EndBySignal() {
    std::signal(SIGTERM, SIG_DFL);
    std::raise(SIGTERM);
}

void RunRoutines(uint32_t reason) {
    ExitList& list = TheList();
    std::lock_guard lock(list.mutex);
    while (!list.routines.empty()) {
        const Routine routine = list.routines.back();
        list.routines.pop_back();
        routine(reason);
    }
}

void WatchForTheEnd() {
    std::atexit([] {
        RunRoutines(TC_EXIT);
        if (!isTold) return;
        std::fflush(nullptr);
        EndBySignal(); // the sender expects the process to end by a signal
    });
    sem_init(&toldToEnd, 0, 0);
    std::thread([] {
        while (sem_wait(&toldToEnd) != 0) continue;
        isTold = true;
        if (const auto quit = quitProcedure.load(); quit && quit()) std::this_thread::sleep_for(kTimeToQuit);
        RunRoutines(TC_KILLPROCESS);
        EndBySignal();
    }).detach();
    // If the program has its own handler for SIGTERM, as an interpreter may have, do not replace this
    // handler.
    struct sigaction before;
    if (sigaction(SIGTERM, nullptr, &before) != 0 || before.sa_handler == SIG_DFL ||
        before.sa_handler == SIG_IGN)
        std::signal(SIGTERM, [](int) { sem_post(&toldToEnd); });
}
void WatchOnce() {
    static std::once_flag once;
    std::call_once(once, WatchForTheEnd);
}

} // namespace

APIRET DosExitList(ExitListOrder order, Routine routine) {
    if (!routine) return ERROR_INVALID_PARAMETER;
    WatchOnce();
    std::lock_guard lock(TheList().mutex);
    const bool listed = std::erase(TheList().routines, routine) != 0;
    if (order == EXLST_ADD) TheList().routines.push_back(routine);
    return order == EXLST_ADD || listed ? NO_ERROR : ERROR_INVALID_PARAMETER;
}

void platform::SetQuitProcedure(bool (*quit)()) {
    quitProcedure = quit;
    WatchOnce();
    for (int signal : {SIGHUP, SIGINT}) {
        struct sigaction before;
        if (sigaction(signal, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)
            std::signal(signal, [](int) { sem_post(&toldToEnd); });
    }
}
