// A function for windows on Wayland that SDL does not have.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// Tells the compositor which program the window belongs to, so that the host finds its name and icon. SDL
// would report the name of the executable file, which is too general for the desktop. Has no effect on X.
void NameProgram(SDL_Window* window);

} // namespace platform
