// The clock of the system, for time-outs, the calendar time and waiting. A test can replace it to control the
// time.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

class VELX_TYPE Clock {
public:
    virtual ~Clock() = default;
    virtual uint64_t Milliseconds() = 0; // since an arbitrary moment; never decreases
    virtual int64_t Seconds() = 0;       // since 1970, UTC
    virtual void Wait(uint32_t milliseconds) = 0;
    // Returns the number of milliseconds until the result of Seconds changes.
    virtual uint32_t UntilNextSecond() { return uint32_t(1000 - Milliseconds() % 1000); }
};

VELX_TYPE uint64_t Milliseconds();
VELX_TYPE int64_t Seconds();
VELX_TYPE void Wait(uint32_t milliseconds);
VELX_TYPE uint32_t UntilNextSecond();

// Replaces the clock and returns the previous one. Null restores the real clock.
VELX_TYPE Clock* SetClock(Clock* clock);

// A clock for tests, which advances only when Wait is called. Wait returns at once.
class VELX_TYPE ManualClock : public Clock {
public:
    uint64_t Milliseconds() override { return now_; }
    int64_t Seconds() override { return start_ + int64_t(now_ / 1000); }
    void Wait(uint32_t milliseconds) override { now_ += milliseconds; }

private:
    uint64_t now_ = 0;
    int64_t start_ = 1'000'000'000;
};

} // namespace platform
