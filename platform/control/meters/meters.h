// Readings of the host's processors and its power supply.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

// How a processor has spent its time since the host started. Only differences and their ratios mean
// something. `time` is the sum of the other three.
struct ProcessorTimes {
    uint64_t time = 0, idle = 0, busy = 0, interrupt = 0;
};
// One for each processor that is switched on; none when the host does not tell.
VELX_TYPE std::vector<ProcessorTimes> QueryProcessorTimes(const char* hostFile = "/proc/stat");

enum class BatteryState { High, Low, Critical, Charging, Unknown };

struct PowerStatus {
    bool external = false; // the machine is plugged in
    BatteryState battery = BatteryState::Unknown;
    std::optional<int> percent; // the mean, if there are several batteries
};
// Nothing for a machine without a battery. Those of mice and other devices do not count.
VELX_TYPE std::optional<PowerStatus> QueryPower(const std::string& hostFolder = "/sys/class/power_supply");

} // namespace platform
