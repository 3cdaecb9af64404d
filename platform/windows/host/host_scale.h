// The monitors of an X display, and the scale that the user has set for the programs of the host.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/scale.h"

#include <optional>
#include <vector>

struct _XDisplay;

namespace platform {

std::optional<Scale> ScaleFromEnvironment(); // PM_SCALE, which overrides all others

struct XMonitor {
    Box room; // without the host's panels
    Scale scale;
};
// The monitor at a place, or at the pointer; empty without an X server. The scale comes from Xft.dpi,
// GDK_SCALE or the window scaling of Xfce, otherwise it is a guess from the size of the monitor.
std::optional<XMonitor> FindXMonitor(std::optional<Point> place = std::nullopt);

std::vector<Box> XMonitorsOf(_XDisplay* display); // with the host's panels

} // namespace platform
