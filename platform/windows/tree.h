// The window tree: parents, children and their order (tree.cpp).
//
// Call these functions with the desk's lock.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Puts a window without a parent into `parent`, behind the sibling `behind`. `behind` can also be HWND_TOP or
// HWND_BOTTOM.
void Link(Window* window, Window* parent, HWND behind);
// Removes a window from its parent.
void Unlink(Window* window);
// Returns the top level window that is or contains `window`. If `window` is the screen itself (HWND_DESKTOP),
// returns the screen. Returns null if `window` is not inside the screen, but inside HWND_OBJECT, for example.
Window* TopLevel(Window* window);
// Whether a window is a surface, which has pixels of its own: a child of the screen, or a window whose parent
// belongs to a different process.
bool IsSurface(const Window* window);
// Returns the window whose pixels `window` draws on: `window` itself if it is a surface, otherwise the
// innermost surface around it. If `window` is the screen itself (HWND_DESKTOP), returns the screen. Returns
// null if there is no surface, for example inside HWND_OBJECT.
Window* SurfaceWindow(Window* window);
// Whether a window and all its parents are visible. Other windows may cover it.
bool OnScreen(const Window* window);
// Whether `window` is `parent` or inside it, at any depth.
bool IsWithin(const Window* window, const Window* parent);
// Returns the window that keeps input away from `window` and stays above it, or null. This is the cover of a
// locked screen, or a system-modal window of another process.
Window* ModalFor(const Window* window);
// Returns the innermost visible window at a point of `parent`, which can be `parent` itself. Returns null if
// the point is outside of `parent`. If `deep` is false, does not look inside the children of `parent`. If
// `enabledOnly` is true, a disabled window counts as a part of its parent.
Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly);
// Converts a point of a window to coordinates of the screen.
POINTL ToScreen(const Window* window, POINTL at);

} // namespace platform
