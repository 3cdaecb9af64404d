// The monitors of an X display, and the scale that the user has set for the programs of the host.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/scale.h"

#include <optional>
#include <vector>

struct _XDisplay;

namespace platform {

// Returns the scale that the environment variable PM_SCALE sets for all monitors, or nothing if it is not
// set.
std::optional<Scale> ScaleFromEnvironment();

struct XMonitor {
    Box room; // in pixels, without the host's panels
    Scale scale;
};

// Returns the monitor at `place`, or the one with the pointer. Returns nothing if there is no X server. The
// scale is the largest that the user has set by Xft.dpi, GDK_SCALE or the window scaling of Xfce. If none is
// set, the scale is estimated from the monitor's resolution.
std::optional<XMonitor> FindXMonitor(std::optional<Point> place = std::nullopt);

// Returns the rectangles of all monitors, in pixels. They include the space that the host's panels cover.
std::vector<Box> XMonitorsOf(_XDisplay* display);

} // namespace platform
