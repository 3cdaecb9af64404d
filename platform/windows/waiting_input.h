// Tells long operations whether user input waits, so that they can pause or stop.
#pragma once

#include "platform/control/api.h"

namespace platform {

// Whether this thread has a message queue. Such a thread should not wait long for anything but messages,
// because its windows do not respond meanwhile.
VELX_TYPE bool HasMessageQueue();

// Whether a press of a key or button, or a turn of the wheel, waits in this thread's queue. Unlike
// WinPeekMsg, this function also finds a press behind pointer moves and releases, and runs no window
// procedure.
VELX_TYPE bool PressIsWaiting();

// Whether the user wants to end the program or close one of its windows: Ctrl+Q, Alt+F4, WM_CLOSE or WM_QUIT
// waits in the queue.
VELX_TYPE bool EndIsWaiting();

// Whether the user wants to cancel the operation: Esc waits in the queue, or EndIsWaiting returns true.
VELX_TYPE bool CancelIsWaiting();

} // namespace platform
