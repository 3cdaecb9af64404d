// The error code of the last failed call of this thread, shared by profiles and windows.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

namespace platform {

VELX_TYPE void SetLastError(uint32_t error);
VELX_TYPE uint32_t TakeLastError(); // reading it clears it
uint32_t TakeErrorForInfo();        // the same number, cleared by this call alone

} // namespace platform
