#include "platform/windows/host/display_loss.h"

#include "platform/windows/host/late_x11.h"

namespace platform {

void WatchDisplay(::Display* display, void (*lost)()) {
    static void (*procedure)();
    procedure = lost;
    // Errors are ignored, because some are normal: a program can ask for the clipboard and close its window
    // before it gets the answer.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    // When the connection is lost, the default handler would print a message.
    XSetIOErrorHandler([](Display*) { return 0; });
    XSetIOErrorExitHandler(
        display, [](Display*, void*) { procedure(); }, nullptr);
}

} // namespace platform
