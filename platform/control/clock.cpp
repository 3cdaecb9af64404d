#include "platform/control/clock.h"

#include <atomic>
#include <cerrno>
#include <ctime>

namespace platform {

namespace {

class HostClock : public Clock {
public:
    uint64_t Milliseconds() override {
        timespec now;
        clock_gettime(CLOCK_MONOTONIC, &now);
        return uint64_t(now.tv_sec) * 1000 + uint64_t(now.tv_nsec) / 1'000'000;
    }
    int64_t Seconds() override { return time(nullptr); }
    uint32_t UntilNextSecond() override {
        constexpr uint32_t kLag = 10; // time() can be a few milliseconds behind the exact clock
        timespec now;
        clock_gettime(CLOCK_REALTIME, &now);
        return uint32_t(1000 - now.tv_nsec / 1'000'000) + kLag;
    }
    void Wait(uint32_t milliseconds) override {
        timespec left = {milliseconds / 1000, long(milliseconds % 1000) * 1'000'000};
        while (nanosleep(&left, &left) != 0 && errno == EINTR) {
        }
    }
};

// The real clock is never destroyed, because other threads may still read it while the process ends.
constinit union Lasting {
    HostClock clock = {};
    ~Lasting() {}
} host;
constinit std::atomic<Clock*> current{&host.clock};

} // namespace

uint64_t Milliseconds() { return current.load()->Milliseconds(); }
int64_t Seconds() { return current.load()->Seconds(); }
uint32_t UntilNextSecond() { return current.load()->UntilNextSecond(); }
void Wait(uint32_t milliseconds) { current.load()->Wait(milliseconds); }

Clock* SetClock(Clock* clock) { return current.exchange(clock ? clock : &host.clock); }

} // namespace platform
