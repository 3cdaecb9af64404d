// Formats the time of the bar's stopwatch.
#pragma once

#include <cstdint>
#include <string>

namespace traybar {

// Returns hours, minutes and seconds with `separator` between them, or dashes instead of digits for less than
// a second.
std::string FormatStopwatch(uint32_t milliseconds, const std::string& separator);

} // namespace traybar
