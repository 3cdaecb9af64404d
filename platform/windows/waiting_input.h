// For long operations that should yield to user input.
#pragma once

#include "platform/control/api.h"

namespace platform {

// Whether a key or button that went down, or a turn of the wheel, waits in this thread's queue. Unlike
// peeking it sees past the releases and moves in front of them, and runs no window procedure.
VELX_TYPE bool PressIsWaiting();

} // namespace platform
