// Whether a profile is whole. The calls that read one pass over what is damaged without a word.
#pragma once

#include "platform/profile/profile.h"

namespace platform {

// The offset in the file of the first record that cannot be read; nothing for a sound profile.
VELX_TYPE std::optional<size_t> FirstDamage(HINI profile);

} // namespace platform
