#include "platform/windows/host/display_loss.h"

#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <SDL_syswm.h>

namespace platform {

LATE_FUNCTION(sdl, SDL_GetWindowWMInfo);

void WatchDisplay(::Display* display, void (*lost)()) {
    static void (*procedure)();
    procedure = lost;
    // A program that asks for the clipboard and goes leaves an answer to no window. Xlib would end us for
    // that.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    XSetIOErrorHandler([](Display*) { return 0; }); // it prints nothing
    XSetIOErrorExitHandler(
        display, [](Display*, void*) { procedure(); }, nullptr);
}

void WatchDisplay(SDL_Window* window, void (*lost)()) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11 && x11.Load())
        WatchDisplay(info.info.x11.display, lost);
}

} // namespace platform
