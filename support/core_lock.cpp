// The core lock is a ticket lock: each thread takes a number and waits until that is called. A thread that
// already holds the lock only counts how often it has taken it.
#include "support/core_lock.h"

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <utility>

namespace {

std::mutex mutex;
std::condition_variable called;
uint64_t nextNumber = 0;
uint64_t calledNumber = 0;

thread_local int depth = 0;

void TakeLock() {
    std::unique_lock lock(mutex);
    uint64_t number = nextNumber++;
    called.wait(lock, [&] { return number == calledNumber; });
}

void GiveLock() {
    {
        std::lock_guard lock(mutex);
        calledNumber++;
    }
    called.notify_all();
}

} // namespace

void RTEnterCore() {
    if (depth++ == 0) TakeLock();
}

void RTLeaveCore() {
    if (--depth == 0) GiveLock();
}

int RTSuspendCore() {
    if (depth > 0) GiveLock();
    return std::exchange(depth, 0);
}

void RTResumeCore(int held) {
    if (held > 0) TakeLock();
    depth = held;
}
