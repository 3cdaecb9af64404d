// Lets threads wait until another thread or process changes a number in shared memory. Waiting holds no lock,
// so a killed process does not block others.
// Internal to platform/ipc.
#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>

namespace platform {

// The point in time at which a wait gives up, on the host's monotonic clock.
class Deadline {
public:
    explicit Deadline(uint32_t timeout);
    const timespec* Get() const { return never_ ? nullptr : &at_; } // null if the wait has no time-out

private:
    bool never_;
    timespec at_ = {};
};

// Waits until WakeAll is called for `word`. Does not wait if `word` no longer has the value `seen`. Returns
// false if the deadline has passed, otherwise true. The wait may also end for no reason, so the caller must
// check `word` again.
bool WaitForChange(std::atomic<uint32_t>& word, uint32_t seen, const Deadline& deadline);
void WakeAll(std::atomic<uint32_t>& word);

} // namespace platform
