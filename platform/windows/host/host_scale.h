// The scale that the user has set for the programs of the host.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/scale.h"

#include <optional>

namespace platform {

std::optional<Scale> ScaleFromEnvironment(); // PM_SCALE, which overrides all others

// Of an X display: from Xft.dpi or GDK_SCALE, else a guess from the size of the monitor. Called on the host's
// thread.
Scale ScaleOfXDisplay(int monitor);

} // namespace platform
