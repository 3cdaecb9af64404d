// Timers of windows. A window gets WM_TIMER only when its thread has no other messages to handle. If the
// thread is busy for several periods, the window gets one WM_TIMER for them.
#pragma once

#include "platform/windows/types.h"

// Starts a timer, or restarts it with the new period if it is running.
VELX_API bool WinStartTimer(HWND window, uint32_t timer, uint32_t milliseconds);
VELX_API bool WinStopTimer(HWND window, uint32_t timer);
