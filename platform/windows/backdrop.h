// A window style. The window stays below all others even when it is activated, as the desktop does.
#pragma once

#include <cstdint>

inline constexpr uint32_t WS_BACKDROP = 0x01000000;
