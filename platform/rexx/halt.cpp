#include "platform/rexx/halt.h"

#include "platform/rexx/rexx.h"

#include <cerrno>
#include <csignal>
#include <ctime>
#include <pthread.h>
#include <unistd.h>

namespace platform {
namespace {

constexpr int kSignals[] = {SIGINT, SIGTERM, SIGHUP};
constexpr unsigned kSecondsToReturn = 1;

void (*raiseHalt)(int) = nullptr; // the interpreter's handler
pthread_t scriptThread;
volatile sig_atomic_t callsRunning = 0, haltedBy = 0, isOverdue = 0;

// Whether SIGHUP was ignored at the start, as by nohup. The interpreter installs a handler for SIGHUP, so
// WatchForHalt must make the process ignore it again.
const bool ignoresHangup = [] {
    struct sigaction atStart;
    return sigaction(SIGHUP, nullptr, &atStart) == 0 && atStart.sa_handler == SIG_IGN;
}();

void End(int signal) {
    std::signal(signal, SIG_DFL);
    sigset_t itself;
    sigemptyset(&itself);
    sigaddset(&itself, signal);
    pthread_sigmask(SIG_UNBLOCK, &itself, nullptr);
    std::raise(signal);
}

// Handles a signal that halts the script. The interpreter's own handler must run on the thread of the script,
// so other threads send the signal there.
void OnHalt(int signal) {
    if (!pthread_equal(pthread_self(), scriptThread)) return void(pthread_kill(scriptThread, signal));
    if (isOverdue) End(signal);
    const int error = errno; // of the code that was interrupted
    struct sigaction current;
    sigaction(signal, nullptr, &current);
    // The interpreter's handler installs itself again, so the current handler must be restored after the
    // call.
    raiseHalt(signal);
    sigaction(signal, &current, nullptr);
    haltedBy = signal;
    if (callsRunning) alarm(kSecondsToReturn);
    errno = error;
}

// Ends the process, because a function has not returned in time after a halt. To do this, raises the signal
// that caused the halt once more, so that other handlers of this signal can restore what they changed.
void OnOverdue(int) {
    if (!callsRunning || !haltedBy) return;
    isOverdue = 1;
    std::raise(haltedBy);
}

} // namespace

void WatchForHalt() {
    scriptThread = pthread_self();
    struct sigaction action = {};
    action.sa_handler = OnHalt; // without SA_RESTART, so that a halt interrupts reading
    for (int signal : kSignals) {
        struct sigaction before;
        sigaction(signal, nullptr, &before);
        if (before.sa_handler == SIG_DFL || before.sa_handler == SIG_IGN || before.sa_handler == OnHalt)
            continue;
        // The interpreter has a separate handler for SIGHUP, which would jump out of the running code, even
        // if this code holds a lock. So OnHalt never calls this handler. For all signals, it calls the one
        // that the interpreter has for SIGINT and SIGTERM.
        if (signal != SIGHUP) raiseHalt = before.sa_handler;
        sigaction(signal, &action, nullptr);
    }
    if (ignoresHangup) std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGALRM, OnOverdue);
}

HaltableCall::HaltableCall() {
    if (callsRunning == 0) haltedBy = 0;
    callsRunning = callsRunning + 1;
}

HaltableCall::~HaltableCall() {
    callsRunning = callsRunning - 1;
    if (callsRunning == 0 && haltedBy) alarm(0);
}

void WaitUnlessHalted(uint32_t milliseconds) {
    timespec left = {milliseconds / 1000, long(milliseconds % 1000) * 1'000'000};
    while (!haltedBy && nanosleep(&left, &left) != 0 && errno == EINTR) {
    }
}

} // namespace platform
