// How the browser's end of the link comes by a viewer.
// Internal to plugins/web/link.
#pragma once

#include "plugins/web/link/link.h"

namespace ewh {

// Gives the link window of a viewer on this screen. If there is none, it starts the program that the desktop
// knows as the viewer, and waits up to two minutes.
int32_t FindOrStartViewer(EWHLink* link, HWND* viewer);

} // namespace ewh
