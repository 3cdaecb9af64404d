/*
 * Puts threads to sleep on a number in shared memory and wakes them, through the futex system
 * call.
 */
#include "platform/ipc/futex.h"

#include "platform/control/return_codes.h"

#include <cerrno>
#include <climits>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

Deadline::Deadline(uint32_t timeout) : never_(timeout == SEM_INDEFINITE_WAIT) {
    constexpr long kSecond = 1'000'000'000;
    clock_gettime(CLOCK_MONOTONIC, &at_);
    // For example, a time-out of 1999 at tv_nsec 500,000,000 gives 1,499,000,000, so 1 + 1 seconds
    // are added and 499,000,000 ns remain.
    const long nanoseconds = at_.tv_nsec + long(timeout % 1000) * 1'000'000;
    at_.tv_sec += timeout / 1000 + nanoseconds / kSecond;
    at_.tv_nsec = nanoseconds % kSecond;
}

bool WaitForChange(std::atomic<uint32_t>& word, uint32_t seen, const Deadline& deadline) {
    // FUTEX_WAIT_BITSET takes an absolute time, so a repeated wait keeps its deadline.
    // FUTEX_PRIVATE_FLAG is absent because other processes use the word too.
    return syscall(SYS_futex, &word, FUTEX_WAIT_BITSET, seen, deadline.Get(), nullptr,
                   FUTEX_BITSET_MATCH_ANY) == 0 ||
           errno != ETIMEDOUT;
}

void WakeAll(std::atomic<uint32_t>& word) { syscall(SYS_futex, &word, FUTEX_WAKE, INT_MAX); }

} // namespace platform
