// The one clock: milliseconds for ticks and time-outs, calendar time, and waiting. A test can
// replace it with its own and control the time.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

class VELX_TYPE Clock {
public:
    virtual ~Clock() = default;
    virtual uint64_t Milliseconds() = 0; // since some moment; never goes back
    virtual int64_t Seconds() = 0;       // since 1970, UTC
    virtual void Wait(uint32_t milliseconds) = 0;
    virtual uint32_t UntilNextSecond() { return uint32_t(1000 - Milliseconds() % 1000); } // milliseconds
};

VELX_TYPE uint64_t Milliseconds();
VELX_TYPE int64_t Seconds();
VELX_TYPE void Wait(uint32_t milliseconds);
VELX_TYPE uint32_t UntilNextSecond();

// Null restores the real clock. Returns the previous one.
VELX_TYPE Clock* SetClock(Clock* clock);

// Stands still until it is advanced; waiting advances it too.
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
