// Main windows: several windows that fill the work area of the screen. The user sees the uppermost one.
#pragma once

#include "platform/windows/screen.h"

#include <vector>

namespace platform {

// Makes `windows` the main windows. They fill the work area, and the host's window gets the title and the
// icon of the uppermost one. On a screen that another process owns, only the window `always` becomes a main
// window.
VELX_TYPE void SetMainWindows(const std::vector<HWND>& windows, HWND always = 0);
VELX_TYPE bool IsMainWindow(HWND window);

} // namespace platform
