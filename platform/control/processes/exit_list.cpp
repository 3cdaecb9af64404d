// The routines that run when the process ends. A signal handler may do next to nothing, so for a
// process that is told to end it only wakes a thread that runs them.
#include "platform/control/processes/processes.h"

#include <csignal>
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

sem_t toldToEnd;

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
    std::atexit([] { RunRoutines(TC_EXIT); });
    sem_init(&toldToEnd, 0, 0);
    std::thread([] {
        while (sem_wait(&toldToEnd) != 0) continue;
        RunRoutines(TC_KILLPROCESS);
        std::signal(SIGTERM, SIG_DFL);
        std::raise(SIGTERM);
    }).detach();
    std::signal(SIGTERM, [](int) { sem_post(&toldToEnd); });
}

} // namespace

APIRET DosExitList(ExitListOrder order, Routine routine) {
    if (!routine) return ERROR_INVALID_PARAMETER;
    static std::once_flag once;
    std::call_once(once, WatchForTheEnd);
    std::lock_guard lock(TheList().mutex);
    const bool listed = std::erase(TheList().routines, routine) != 0;
    if (order == EXLST_ADD) TheList().routines.push_back(routine);
    return order == EXLST_ADD || listed ? NO_ERROR : ERROR_INVALID_PARAMETER;
}
