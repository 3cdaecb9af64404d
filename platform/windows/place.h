// Disables windows while a modal dialog is open, and enables them again (place.cpp).
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Enables or disables a window. If this is done for a modal dialog, `dialog` is its handle, otherwise 0. The
// window stays disabled until it has been enabled again for each `dialog` for which it was disabled. The
// caller holds the desk's lock. This function may release the lock for some time, but holds it again when it
// returns.
void Enable(Lock& lock, Window* window, bool enable, HWND dialog);
// Enables or disables a window of any process. If this is done for a modal dialog, `dialog` is its handle,
// otherwise 0. Call this without the desk's lock.
bool EnableFor(HWND dialog, HWND window, bool enable);

} // namespace platform
