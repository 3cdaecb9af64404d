// Formats the time of the bar's stopwatch.
#pragma once

#include <cstdint>
#include <string>

namespace traybar {

std::string FormatStopwatch(uint32_t milliseconds,
                            const std::string& separator); // dashes for less than a second

} // namespace traybar
