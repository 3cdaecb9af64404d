// Reads the times of the processors from /proc/stat, and the state of the batteries from
// /sys/class/power_supply.
#include "platform/control/meters/meters.h"

#include <cinttypes>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <memory>

namespace platform {

namespace {

// Both limits are inclusive: 10 is critical, 11 to 30 is low, and 31 is high.
constexpr int kLowPercent = 30, kCriticalPercent = 10;

// A unique_ptr does not call its deleter for null, so a failed fopen or opendir needs no special
// case here.
struct Close {
    void operator()(FILE* file) const { fclose(file); }
    void operator()(DIR* folder) const { closedir(folder); }
};
using TextFile = std::unique_ptr<FILE, Close>;

// Returns at most 63 characters, without the line break. A file that is missing or empty gives an
// empty text, so callers treat both as an absent value.
std::string FirstLine(const std::string& path) {
    char line[64] = "";
    const TextFile file(fopen(path.c_str(), "re"));
    return file && fgets(line, sizeof line, file.get()) ? std::string(line, strcspn(line, "\n")) : "";
}

// An empty level, from a battery without this file, becomes Unknown.
BatteryState StateOfLevel(const std::string& level) {
    if (level == "Critical") return BatteryState::Critical;
    if (level == "Low") return BatteryState::Low;
    return level == "Normal" || level == "High" || level == "Full" ? BatteryState::High
                                                                   : BatteryState::Unknown;
}

BatteryState StateOfPercent(int percent) {
    return percent <= kCriticalPercent ? BatteryState::Critical
           : percent <= kLowPercent    ? BatteryState::Low
                                       : BatteryState::High;
}

} // namespace

std::vector<ProcessorTimes> QueryProcessorTimes(const char* hostFile) {
    std::vector<ProcessorTimes> processors;
    const TextFile file(fopen(hostFile, "re"));
    char line[512];
    // The lines of the processors stand together at the start of the file, so the first other line
    // ends the loop.
    while (file && fgets(line, sizeof line, file.get()) && strncmp(line, "cpu", 3) == 0) {
        if (line[3] == ' ') continue; // the line "cpu" has the sum of all processors
        uint64_t user, nice, system, idle, waiting, hard, soft;
        // `%*s` skips the name and is not counted, so a complete line gives 7. Shorter lines are
        // left out, so an index in the result need not be the processor's number.
        if (sscanf(line,
                   "%*s %" SCNu64 " %" SCNu64 " %" SCNu64 " %" SCNu64 " %" SCNu64 " %" SCNu64 " %" SCNu64,
                   &user, &nice, &system, &idle, &waiting, &hard, &soft) != 7)
            continue;
        // Waiting for input or output counts as idle. The line "cpu0 1 2 3 40 5 6 7" gives idle
        // 45, busy 6, interrupt 13 and time 64.
        ProcessorTimes times = {0, idle + waiting, user + nice + system, hard + soft};
        times.time = times.idle + times.busy + times.interrupt;
        processors.push_back(times);
    }
    return processors;
}

std::optional<PowerStatus> QueryPower(const std::string& hostFolder) {
    PowerStatus power;
    int batteries = 0, readings = 0, sum = 0;
    bool charging = false;
    const std::unique_ptr<DIR, Close> folder(opendir(hostFolder.c_str()));
    while (const dirent* entry = folder ? readdir(folder.get()) : nullptr) {
        const auto value = [&](const char* name) {
            return FirstLine(hostFolder + '/' + entry->d_name + name);
        };
        if (entry->d_name[0] == '.' || value("/scope") == "Device") continue;
        if (value("/type") != "Battery") {
            // A supply of another type, or without a type, counts as external power. One that is
            // online is enough.
            power.external |= value("/online") == "1";
        } else if (value("/present") != "0") {
            // A battery without the file "present" also gets here, since only "0" excludes it.
            batteries++;
            charging |= value("/status") == "Charging";
            // With several batteries, the last one read decides this state. It remains only if no
            // battery reports a percentage.
            power.battery = StateOfLevel(value("/capacity_level"));
            if (const std::string capacity = value("/capacity"); !capacity.empty())
                readings++, sum += atoi(capacity.c_str());
        }
    }
    if (!batteries) return std::nullopt;
    // The order matters: a percentage replaces the level, and charging then replaces both. Charges
    // of 10 and 40 give 25, which is low. Batteries without a reading do not lower the mean.
    if (readings) power.percent = sum / readings, power.battery = StateOfPercent(*power.percent);
    if (charging) power.external = true, power.battery = BatteryState::Charging;
    return power;
}

} // namespace platform
