// A function for windows on Wayland that SDL does not have.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// Tells the compositor which program the window belongs to, so that the host finds its name and icon. The
// host knows the desktop as "vellixa-desktop", for example, but SDL would report the name of its executable
// file, "desktop". Has no effect on X.
void NameProgram(SDL_Window* window);

} // namespace platform
