// The monitors of an X display, and the scale that the user has set for the programs of the host.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/scale.h"

#include <optional>
#include <vector>

struct _XDisplay;

namespace platform {

// Returns the scale in the environment variable PM_SCALE, or nothing if it is not set. It overrides the scale
// of any monitor.
std::optional<Scale> ScaleFromEnvironment();

struct XMonitor {
    Box room; // in pixels, without the host's panels
    Scale scale;
};

// Returns the monitor at `place`, or the one with the pointer. Returns nothing if there is no X server. The
// scale is the largest that the user has set by Xft.dpi, GDK_SCALE or the window scaling of Xfce. If none of
// them is set, the scale is estimated from the resolution of the monitor.
std::optional<XMonitor> FindXMonitor(std::optional<Point> place = std::nullopt);

// Returns the rectangles of all monitors, in pixels, including the host's panels.
std::vector<Box> XMonitorsOf(_XDisplay* display);

} // namespace platform
