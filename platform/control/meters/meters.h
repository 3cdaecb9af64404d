// Reads how busy the host's processors are, and the state of its power supply.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

// How a processor has spent its time since the host was started. `time` is the sum of the three other
// numbers. The unit depends on the host, so use only ratios between differences of readings.
struct ProcessorTimes {
    uint64_t time = 0, idle = 0, busy = 0, interrupt = 0;
};
// Returns the times of each processor that is switched on, or an empty list if the host does not provide
// them.
VELX_TYPE std::vector<ProcessorTimes> QueryProcessorTimes(const char* hostFile = "/proc/stat");

enum class BatteryState { High, Low, Critical, Charging, Unknown };

struct PowerStatus {
    bool external = false; // the machine is plugged in
    BatteryState battery = BatteryState::Unknown;
    std::optional<int> percent; // the charge of the battery; the mean if there are several
};
// Returns the state of the power supply, or nothing if the machine has no battery. The batteries of mice and
// other devices are ignored.
VELX_TYPE std::optional<PowerStatus> QueryPower(const std::string& hostFolder = "/sys/class/power_supply");

} // namespace platform
