// Internal to platform/windows.
#pragma once

#include <cstdint>

// A flag for WinDrawText: a line that is too long ends in "...".
inline constexpr uint32_t DT_SHORTEN = 0x4000;
