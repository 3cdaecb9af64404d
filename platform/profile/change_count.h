// Counts of the changes to profiles, in memory that all processes of a user share. So a process can tell
// quickly whether a profile has changed.
// Internal to platform/profile.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace platform {

// Returns the counter for the changes to a file, or null if there is no shared memory. Several files can
// share a counter, so changes of another file can increase it, too.
std::atomic<uint32_t>* ChangeCount(const std::string& hostPath);

} // namespace platform
