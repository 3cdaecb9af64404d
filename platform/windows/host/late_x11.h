// The Xlib functions that the platform uses.
// Internal to platform/windows.
#pragma once

#include "platform/control/modules/late_library.h"

#include <X11/XKBlib.h>
#include <X11/Xutil.h>

namespace platform {

// Binds the Xlib functions to libX11 in the way late_sdl.h does for SDL, through one object that
// the whole program shares. ScreenSaver::Hold, for example, calls two of them after XWindowOf has
// given it a window of X11.
inline constinit LateLibrary x11("libX11.so.6");
LATE_FUNCTION(x11, XChangeProperty);
LATE_FUNCTION(x11, XCheckTypedWindowEvent);
LATE_FUNCTION(x11, XCloseDisplay);
LATE_FUNCTION(x11, XConvertSelection);
LATE_FUNCTION(x11, XCreatePixmap);
LATE_FUNCTION(x11, XCreateSimpleWindow);
LATE_FUNCTION(x11, XCreateWindow);
LATE_FUNCTION(x11, XDestroyWindow);
// Xlib collects requests in a buffer. ScreenSaver::Hold flushes right after XResetScreenSaver,
// because otherwise the reset could stay in the buffer until a later call.
LATE_FUNCTION(x11, XFlush);
// Releases memory that Xlib allocated for its caller, such as the name from XGetAtomName.
LATE_FUNCTION(x11, XFree);
LATE_FUNCTION(x11, XFreePixmap);
LATE_FUNCTION(x11, XGetAtomName);
LATE_FUNCTION(x11, XGetDefault);
LATE_FUNCTION(x11, XGetImage);
LATE_FUNCTION(x11, XGetInputFocus);
LATE_FUNCTION(x11, XGetSelectionOwner);
LATE_FUNCTION(x11, XGetWMNormalHints);
LATE_FUNCTION(x11, XGetWindowAttributes);
LATE_FUNCTION(x11, XGetWindowProperty);
LATE_FUNCTION(x11, XInitImage);
LATE_FUNCTION(x11, XInitThreads);
LATE_FUNCTION(x11, XInternAtom);
LATE_FUNCTION(x11, XInternAtoms);
LATE_FUNCTION(x11, XListPixmapFormats);
LATE_FUNCTION(x11, XMapWindow);
LATE_FUNCTION(x11, XMoveWindow);
LATE_FUNCTION(x11, XNextEvent);
LATE_FUNCTION(x11, XOpenDisplay);
LATE_FUNCTION(x11, XPending);
LATE_FUNCTION(x11, XPutBackEvent);
LATE_FUNCTION(x11, XPutImage);
LATE_FUNCTION(x11, XQueryExtension);
LATE_FUNCTION(x11, XQueryPointer);
LATE_FUNCTION(x11, XRaiseWindow);
LATE_FUNCTION(x11, XResetScreenSaver);
LATE_FUNCTION(x11, XResizeWindow);
LATE_FUNCTION(x11, XSelectInput);
LATE_FUNCTION(x11, XSendEvent);
LATE_FUNCTION(x11, XSetClassHint);
LATE_FUNCTION(x11, XSetErrorHandler);
LATE_FUNCTION(x11, XSetIOErrorExitHandler);
LATE_FUNCTION(x11, XSetIOErrorHandler);
LATE_FUNCTION(x11, XSetInputFocus);
LATE_FUNCTION(x11, XSetSelectionOwner);
LATE_FUNCTION(x11, XSetWMNormalHints);
LATE_FUNCTION(x11, XSetWMProperties);
LATE_FUNCTION(x11, XSetWMProtocols);
LATE_FUNCTION(x11, XSync);
// The Xkb functions are part of libX11 itself, so they need no library object of their own.
LATE_FUNCTION(x11, XkbGetState);
LATE_FUNCTION(x11, XkbKeycodeToKeysym);
LATE_FUNCTION(x11, XkbKeysymToModifiers);
LATE_FUNCTION(x11, XkbLookupKeySym);

} // namespace platform
