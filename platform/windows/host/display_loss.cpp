#include "platform/windows/host/display_loss.h"

#include "platform/windows/host/late_x11.h"

namespace platform {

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

} // namespace platform
