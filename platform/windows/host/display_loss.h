// What happens when the X server ends, or closes our connection as at the end of the user's session.
// Internal to platform/windows.
#pragma once

struct SDL_Window;

namespace platform {

// Xlib would end the process on the spot, while programs still have something to save. Instead its functions
// fail from then on, and the procedure is called, on whichever thread uses Xlib next, and more than once.
void WatchDisplay(SDL_Window* window, void (*lost)());

} // namespace platform
