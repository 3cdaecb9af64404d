// Checks whether a profile is intact. The calls that read profiles silently skip damaged parts.
#pragma once

#include "platform/profile/profile.h"

namespace platform {

// The offset in the file of the first record that cannot be read; nothing for a sound profile.
VELX_TYPE std::optional<size_t> FirstDamage(HINI profile);

} // namespace platform
