// The window tree: parents, children and their order (tree.cpp). Call these functions with the desk's lock.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

void Link(Window* window, Window* parent, HWND behind);
void Unlink(Window* window);
// Returns the top level window that contains `window`, or null if `window` is not inside HWND_DESKTOP.
Window* TopLevel(Window* window);
// Whether a window is a surface, which has pixels of its own: a child of the screen, or a window whose parent
// belongs to a different process.
bool IsSurface(const Window* window);
Window* SurfaceWindow(Window* window); // the surface that a window draws on
bool OnScreen(const Window* window);   // whether it and all its parents are visible
bool IsWithin(const Window* window, const Window* parent);
// Returns the window that keeps input away from `window` and stays above it, or null. This is the cover of a
// locked screen, or a system-modal window of another process.
Window* ModalFor(const Window* window);
Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly);
POINTL ToScreen(const Window* window, POINTL at);

} // namespace platform
