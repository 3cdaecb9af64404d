// The error code of the last failed call of a window, profile or desktop function in each thread.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

VELX_TYPE void SetLastError(uint32_t error);
VELX_TYPE uint32_t TakeLastError(); // returns the error code and clears it
// Returns the error code for WinGetErrorInfo, and clears it. SetLastError stores this code separately, so
// TakeLastError does not clear it.
uint32_t TakeErrorForInfo();

} // namespace platform
