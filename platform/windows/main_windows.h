// Several windows that fill the screen, of which the user sees the uppermost.
#pragma once

#include "platform/windows/screen.h"

#include <vector>

namespace platform {

// As SetMainWindow in screen.h; the uppermost gives the host's window its title and icon. `always` fills the
// screen in any case, even that of another process.
VELX_TYPE void SetMainWindows(const std::vector<HWND>& windows, HWND always = 0);
VELX_TYPE bool IsMainWindow(HWND window);

} // namespace platform
