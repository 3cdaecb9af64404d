// For long operations that should yield to user input.
#pragma once

#include "platform/control/api.h"

namespace platform {

// Whether this thread has a message queue, so that its windows stand still while it waits for anything else.
VELX_TYPE bool HasMessageQueue();

// Whether a key or button that went down, or a turn of the wheel, waits in this thread's queue. Unlike
// peeking it sees past the releases and moves in front of them, and runs no window procedure.
VELX_TYPE bool PressIsWaiting();

// Whether the user wants the program or one of its windows to end: Ctrl+Q or Alt+F4 waits, wherever it is in
// the queue, or the window was closed.
VELX_TYPE bool EndIsWaiting();

// Whether that or Esc waits.
VELX_TYPE bool CancelIsWaiting();

} // namespace platform
