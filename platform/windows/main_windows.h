// Main windows: several windows that fill the work area of the screen. The user sees the uppermost one.
#pragma once

#include "platform/windows/screen.h"

#include <vector>

namespace platform {

// Makes `windows` and the window `always` the main windows, which fill the work area. Other windows that were
// main windows get their former size back. The host's window gets the title and the icon of the uppermost
// main window. `always` can be 0.
//
// If the screen belongs to another process, such as the desktop, only `always` becomes a main window, for
// example while it shows a page in full screen. The title and the icon are not changed then.
VELX_TYPE void SetMainWindows(const std::vector<HWND>& windows, HWND always = 0);
VELX_TYPE bool IsMainWindow(HWND window);

} // namespace platform
