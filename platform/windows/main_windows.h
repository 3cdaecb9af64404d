// Main windows: several windows that fill the work area of the screen. The user sees the uppermost one.
#pragma once

#include "platform/windows/screen.h"

#include <vector>

namespace platform {

// Makes `windows` the main windows. The host's window gets the title and the icon of the uppermost one. If
// another process owns the screen, such as the desktop, only the window `always` becomes a main window.
VELX_TYPE void SetMainWindows(const std::vector<HWND>& windows, HWND always = 0);
VELX_TYPE bool IsMainWindow(HWND window);

} // namespace platform
