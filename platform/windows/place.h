// Disables windows while a modal dialog is open, and enables them again (place.cpp).
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Enables or disables a window for a modal dialog, or for its own program if `dialog` is 0. The window stays
// disabled until all that have disabled it have enabled it again. Call this with the desk's lock, which this
// function may release.
void Enable(Lock& lock, Window* window, bool enable, HWND dialog);
// Enables or disables a window of any process for a modal dialog, or for this program if `dialog` is 0. Call
// this without the desk's lock.
bool EnableFor(HWND dialog, HWND window, bool enable);

} // namespace platform
