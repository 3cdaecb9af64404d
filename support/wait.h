// Sleeping, for code that paces itself by the ticks of RTTicks.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Returns when RTTicks has reached the tick, at once when it is past. Other threads may enter the core
// meanwhile.
VELX_API void RTWaitForTick(uint32_t tick);
