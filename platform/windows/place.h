// Enables and disables windows for modal dialogs (place.cpp).
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Enables or disables a window for a modal dialog, or for its own program if `dialog` is 0. The window stays
// disabled until all that have disabled it have enabled it again.
void Enable(Lock& lock, Window* window, bool enable, HWND dialog);
// Does what Enable does, for a window of any process. Call this without the lock.
bool EnableFor(HWND dialog, HWND window, bool enable);

} // namespace platform
