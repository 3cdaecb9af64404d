// The Xlib functions that the platform uses. SDL has loaded the library when they are called.
// Internal to platform/windows.
#pragma once

#include "platform/control/modules/late_library.h"

#include <X11/XKBlib.h>

namespace platform {

inline constinit LateLibrary x11("libX11.so.6");
LATE_FUNCTION(x11, XChangeProperty);
LATE_FUNCTION(x11, XCloseDisplay);
LATE_FUNCTION(x11, XCreateSimpleWindow);
LATE_FUNCTION(x11, XExtendedMaxRequestSize);
LATE_FUNCTION(x11, XFlush);
LATE_FUNCTION(x11, XGetDefault);
LATE_FUNCTION(x11, XInternAtom);
LATE_FUNCTION(x11, XNextEvent);
LATE_FUNCTION(x11, XOpenDisplay);
LATE_FUNCTION(x11, XPending);
LATE_FUNCTION(x11, XSendEvent);
LATE_FUNCTION(x11, XSetErrorHandler);
LATE_FUNCTION(x11, XSetIOErrorExitHandler);
LATE_FUNCTION(x11, XSetIOErrorHandler);
LATE_FUNCTION(x11, XSetSelectionOwner);
LATE_FUNCTION(x11, XkbGetState);
LATE_FUNCTION(x11, XkbKeycodeToKeysym);

} // namespace platform
