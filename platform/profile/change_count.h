// Counts of the changes to profiles, in memory that all processes of a user share. With these counts, a
// process can tell whether a profile has changed without asking the host, which would take longer than
// reading a setting.
// Internal to platform/profile.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace platform {

// Returns the counter for the changes to a file, or null if there is no shared memory. Several files can
// share a counter, so it can also increase when another file is changed.
std::atomic<uint32_t>* ChangeCount(const std::string& hostPath);

} // namespace platform
