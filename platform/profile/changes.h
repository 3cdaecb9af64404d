// Changes to several applications of a profile that are on the disk together or not at all.
#pragma once

#include "platform/profile/profile.h"

#include <functional>
#include <vector>

struct PrfChange {
    std::string application;
    PrfEntry entry;
};

// Waiting for the disk takes far longer than writing. With PRF_SYNC_LATER the changes are in the file for
// all to read, and outlast the process; but a power failure before PrfSyncProfile can take the profile back
// to what it was at the last sync.
enum PrfSync { PRF_SYNC_NOW, PRF_SYNC_LATER };
VELX_API bool PrfWriteProfileChanges(HINI profile, std::span<const PrfChange> changes,
                                     PrfSync sync = PRF_SYNC_NOW);
VELX_API bool PrfSyncProfile(HINI profile);

// Another number whenever another process has changed the profile, or another file is in use. A program that
// notes its own changes need not read the others again until then.
VELX_API uint64_t PrfQueryForeignChanges(HINI profile);

// Changes that depend on what is stored: from the call of `decide` until the write no other process writes.
using PrfValues = std::function<std::optional<std::string>(const std::string& key)>;
VELX_API bool PrfUpdateProfile(HINI profile, const char* application,
                               const std::function<std::vector<PrfEntry>(const PrfValues& stored)>& decide);
