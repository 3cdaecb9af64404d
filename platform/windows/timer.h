// Timers of windows. A window gets WM_TIMER only when its thread has no other messages to handle. If the
// thread is busy for several periods of a timer, it gets a single WM_TIMER for them.
#pragma once

#include "platform/windows/types.h"

// Starts a timer. If the timer is running already, it starts again with the new period.
VELX_API bool WinStartTimer(HWND window, uint32_t timer, uint32_t milliseconds);
VELX_API bool WinStopTimer(HWND window, uint32_t timer);
