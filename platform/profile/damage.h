// Checks whether a profile is intact. The functions that read profiles skip damaged parts without an error.
#pragma once

#include "platform/profile/profile.h"

namespace platform {

// Returns the offset of the first damage in the profile's file, or nullopt if the profile is intact.
VELX_TYPE std::optional<size_t> FirstDamage(HINI profile);

} // namespace platform
