// The keyboard focus and the active frame (focus.cpp).
//
// Call these functions with the desk's lock. A function with a parameter for the lock may release the lock
// for some time.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// These functions do what WinSetFocus and WinSetActiveWindow do.
void Focus(Lock& lock, HWND window);
void Activate(Lock& lock, HWND window);
// Returns the innermost frame that is or contains `window`, or the top level window if there is none. Pages
// of a notebook do not count as frames.
Window* FrameOf(Window* window);
// Returns the uppermost visible frame, or a minimized one only if there is no other.
Window* UppermostFrame();
// Brings the windows that `window` owns in front of it.
void RaiseOwned(Window* window);
// Takes focus, activation and capture from a window that is being destroyed, hidden or minimized.
void Leave(Lock& lock, HWND window);

} // namespace platform
