// Tells whether a window may be painted, and paints some windows without waiting for WM_PAINT (paint.cpp).
//
// Call these functions with the desk's lock.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Whether WinEnableWindowUpdate has switched off the painting of the window or of a window around it.
bool UpdatesOff(const Window* window);
// Paints the invalid windows of this thread that have the style WS_SYNCPAINT. May release the desk's lock.
void PaintAtOnce(Lock& lock);

} // namespace platform
