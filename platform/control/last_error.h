// The error code of the last failed call of a window, profile or desktop function. Each thread has its own.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

VELX_TYPE void SetLastError(uint32_t error);
VELX_TYPE uint32_t TakeLastError(); // returns the error code and clears it
// Returns the code of the last error for WinGetErrorInfo, and clears only this copy of the code.
// TakeLastError does not affect this copy.
uint32_t TakeErrorForInfo();

} // namespace platform
