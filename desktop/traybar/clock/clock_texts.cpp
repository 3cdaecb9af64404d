/*
 * Splits a number of milliseconds into hours, minutes and seconds of at least two digits each.
 */
#include "desktop/traybar/clock/clock_texts.h"

namespace traybar {

std::string FormatStopwatch(uint32_t milliseconds, const std::string& separator) {
    const uint32_t seconds = milliseconds / 1000;
    if (seconds == 0) return "--" + separator + "--" + separator + "--";
    const auto twoDigits = [](uint32_t number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    // The hours have no upper limit: 360,000 seconds give 100.
    return twoDigits(seconds / 3600) + separator + twoDigits(seconds / 60 % 60) + separator +
           twoDigits(seconds % 60);
}

} // namespace traybar
