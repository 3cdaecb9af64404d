// Changes to several applications (sections) of a profile, of which either all or none are stored.
#pragma once

#include "platform/profile/profile.h"

#include <functional>
#include <vector>

struct PrfChange {
    std::string application;
    PrfEntry entry;
};

// Whether a write waits for the disk, which takes far longer than the write itself. With PRF_SYNC_LATER, all
// processes can read the changes at once, even after this process has ended. But a power failure before the
// next PrfSyncProfile can undo them.
enum PrfSync { PRF_SYNC_NOW, PRF_SYNC_LATER };
VELX_API bool PrfWriteProfileChanges(HINI profile, std::span<const PrfChange> changes,
                                     PrfSync sync = PRF_SYNC_NOW);
VELX_API bool PrfSyncProfile(HINI profile);

// Returns a number that changes when another process or handle changes the profile. If `profile` is
// HINI_USERPROFILE or HINI_SYSTEMPROFILE, the number also changes when another file is selected as this
// profile. As long as the number stays the same, a program that keeps track of its own changes does not have
// to read the profile again.
VELX_API uint64_t PrfQueryForeignChanges(HINI profile);

// The type of the function with which a callback of PrfUpdateProfile reads the stored values. It returns the
// value of `key`, or nullopt if there is none.
using PrfValues = std::function<std::optional<std::string>(const std::string& key)>;
// Changes an application (section) of a profile, depending on its stored values. `decide` can read these
// values, and returns the changes. No other process can write to the profile meanwhile.
VELX_API bool PrfUpdateProfile(HINI profile, const char* application,
                               const std::function<std::vector<PrfEntry>(const PrfValues& stored)>& decide);
