// A window that stays below the others even when it is activated, such as the desktop.
#pragma once

#include <cstdint>

inline constexpr uint32_t WS_BACKDROP = 0x01000000;
