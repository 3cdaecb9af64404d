// Waiting, for code that measures time in the ticks of RTTicks.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Waits until RTTicks has reached `tick`. Other threads may enter the core during the wait.
VELX_API void RTWaitForTick(uint32_t tick);
