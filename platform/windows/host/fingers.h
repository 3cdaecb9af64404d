// Information that is missing in the events of SDL: whether fingers on a touchpad or the wheel of a mouse
// have scrolled, and, on Wayland, which modifiers are active.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// On Wayland, starts to observe whether the user scrolls with fingers, and which modifiers are active.
// LinesByFingers and ModifiersOnWayland need this. Call WatchFingers once. It has no effect on X.
void WatchFingers(SDL_Window* window);

// If the user scrolls with fingers on a touchpad, returns the number of lines to scroll for each notch that
// SDL reports. Returns 0 if the user turns a wheel. On X, this function asks the X server, which can take
// long over a slow connection.
float LinesByFingers(SDL_Window* window);

// Returns the modifiers on Wayland for the event that SDL is just reporting, including those of sticky keys.
// The result has the modifier masks of the X server, such as ShiftMask. On X, returns 0.
unsigned ModifiersOnWayland();

} // namespace platform
