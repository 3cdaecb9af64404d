// Handles errors that the X server reports, and the loss of the connection to it.
// Internal to platform/windows.
#pragma once

struct _XDisplay;

namespace platform {

// Keeps Xlib from ending the process after an error, because programs may still have something to save. After
// the connection `display` is lost, all calls that use it fail, and the thread that notices this calls
// `lost`. `lost` can be called more than once.
void WatchDisplay(_XDisplay* display, void (*lost)());

} // namespace platform
