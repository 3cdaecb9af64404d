// What happens when the X server reports an error, ends, or closes our connection as at the end of the user's
// session.
// Internal to platform/windows.
#pragma once

struct _XDisplay;

namespace platform {

// Xlib would end the process on the spot, while programs still have something to save. Instead a call with an
// error has no effect. When the connection is lost, all calls fail from then on, and the procedure is called,
// on whichever thread uses Xlib next, and more than once.
void WatchDisplay(_XDisplay* display, void (*lost)());

} // namespace platform
