// A window that stays under the others when it becomes the active one, as the desktop does.
#pragma once

#include <cstdint>

inline constexpr uint32_t WS_BACKDROP = 0x01000000;
