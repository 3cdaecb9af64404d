// Finds a viewer for the browser's end of the link, or starts one.
// Internal to plugins/web/link.
#pragma once

#include "plugins/web/link/link.h"

namespace ewh {

// Sets `viewer` to the link window of a viewer on this screen. If there is none, starts the viewer that is
// registered on the desktop, and waits up to two minutes for its window. Returns 0 or an error.
int32_t FindOrStartViewer(EWHLink* link, HWND* viewer);

} // namespace ewh
