// What SDL lacks of a window on Wayland.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// The host's lists of programs have the name and the icon for it. SDL takes the file's name, and that of the
// desktop says little. Has no effect on X.
void NameProgram(SDL_Window* window);

} // namespace platform
