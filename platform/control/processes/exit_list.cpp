// The routines that run when the process ends. A signal handler may do next to nothing, so for a
// process that is told to end it only wakes a thread that runs them.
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
    std::recursive_mutex mutex; // held while they run: other threads that end the process wait for them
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
        EndBySignal(); // as the process that sent it expects
    });
    sem_init(&toldToEnd, 0, 0);
    std::thread([] {
        while (sem_wait(&toldToEnd) != 0) continue;
        isTold = true;
        if (const auto quit = quitProcedure.load(); quit && quit()) std::this_thread::sleep_for(kTimeToQuit);
        RunRoutines(TC_KILLPROCESS);
        EndBySignal();
    }).detach();
    // A program with a handler of its own, such as an interpreter, ends by itself.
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
