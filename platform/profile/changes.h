// Changes to several applications of a profile that are on the disk together or not at all.
#pragma once

#include "platform/profile/profile.h"

struct PrfChange {
    std::string application;
    PrfEntry entry;
};
VELX_API bool PrfWriteProfileChanges(HINI profile, std::span<const PrfChange> changes);
