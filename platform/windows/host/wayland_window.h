// A function for windows on Wayland that SDL does not have.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// Tells the compositor which program the window belongs to, so that the host finds the name and the icon for
// its lists of programs. SDL would report the name of the executable file, which is too general in the case
// of the desktop. Has no effect on X.
void NameProgram(SDL_Window* window);

} // namespace platform
