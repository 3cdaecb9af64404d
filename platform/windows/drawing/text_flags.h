// Internal to platform/windows.
#pragma once

#include <cstdint>

// A flag for WinDrawText: a line that is too long ends in "...", unless there is only room for these dots.
inline constexpr uint32_t DT_SHORTEN = 0x4000;
