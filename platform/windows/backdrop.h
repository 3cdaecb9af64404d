// A window style: the window stays below all others, even when it is activated.
#pragma once

#include <cstdint>

inline constexpr uint32_t WS_BACKDROP = 0x01000000;
