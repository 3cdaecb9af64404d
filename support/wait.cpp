#include "support/wait.h"

#include "platform/control/clock.h"
#include "support/core_lock.h"

void RTWaitForTick(uint32_t tick) {
    constexpr uint32_t kTickLength = 16;
    const uint64_t now = platform::Milliseconds();
    const int32_t ticksLeft = int32_t(tick - uint32_t(now / kTickLength));
    if (ticksLeft <= 0) return;
    CoreBreak outside;
    platform::Wait(uint32_t(ticksLeft) * kTickLength - uint32_t(now % kTickLength));
}
