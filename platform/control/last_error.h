// The error code of the last failed call of a window, profile or desktop function. Each thread has its own.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

VELX_TYPE void SetLastError(uint32_t error);
VELX_TYPE uint32_t TakeLastError(); // returns the error code and clears it
// SetLastError stores the error code twice: for TakeLastError, and for WinGetErrorInfo. Returns the code for
// WinGetErrorInfo and clears only this one.
uint32_t TakeErrorForInfo();

} // namespace platform
