// Counts of the changes to files, in memory that all processes of a user share: they tell
// whether a file has changed without asking the host, which would cost more than reading
// a setting does.
// Internal to platform/profile.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace platform {

// The count for a file; other files can have the same one. Null when there is no such memory.
std::atomic<uint32_t>* ChangeCount(const std::string& hostPath);

} // namespace platform
