// Waiting, for code that measures time in the ticks of RTTicks.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Waits until RTTicks has reached `tick`. Releases the core lock (core_lock.h) during the wait, so that other
// threads can work.
VELX_API void RTWaitForTick(uint32_t tick);
