// Timers of windows. A timer sends no message while the one before still waits, and
// WM_TIMER comes only when there is nothing else to do.
#pragma once

#include "platform/windows/types.h"

// Starting a running timer gives it the new period from now on.
VELX_API bool WinStartTimer(HWND window, uint32_t timer, uint32_t milliseconds);
VELX_API bool WinStopTimer(HWND window, uint32_t timer);
