// The position of a window when it is neither minimized nor maximized, and positions that fit onto the screen
// (stored_place.cpp).
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Returns the position and size that a window has when it is neither minimized nor maximized. Call this with
// the desk's lock.
SWP NormalPlace(const Window* window);
// Moves a rectangle onto the screen, and shrinks it if it is too large. Call this without the desk's lock.
void FitOntoScreen(SWP* place);

} // namespace platform
