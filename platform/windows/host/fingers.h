// What SDL leaves out of its events: whether fingers on a touchpad or the wheel of a mouse have scrolled, and
// which modifiers hold on Wayland.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// Once, before the user scrolls. Has no effect on X.
void WatchFingers(SDL_Window* window);

// The lines that fingers have scrolled for each turn that SDL reports; 0 if the last device is a wheel. Asks
// the X server, which may be far away.
float LinesByFingers(SDL_Window* window);

// The modifiers that hold for the event that SDL is just reporting, down or not. The bits are those of X,
// where this returns 0.
unsigned ModifiersOnWayland();

} // namespace platform
