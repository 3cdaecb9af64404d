// Waiting for a word in shared memory to change. No lock is held meanwhile, so a process that is
// killed while waiting or waking does not block the others.
// Internal to platform/ipc.
#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>

namespace platform {

// The moment at which a time-out ends, on the host's monotonic clock.
class Deadline {
public:
    explicit Deadline(uint32_t timeout);
    const timespec* Get() const { return never_ ? nullptr : &at_; } // null for never

private:
    bool never_;
    timespec at_ = {};
};

// Returns false when the time is up. It may also return early, so the caller looks again.
bool WaitForChange(std::atomic<uint32_t>& word, uint32_t seen, const Deadline& deadline);
void WakeAll(std::atomic<uint32_t>& word);

} // namespace platform
