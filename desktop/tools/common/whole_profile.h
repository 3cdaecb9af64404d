// Opens a profile whose settings are to replace others. A damaged profile is refused, because only a part of
// it could be read.
#pragma once

#include "desktop/tools/common/command_line.h"
#include "platform/control/files/files.h"
#include "platform/profile/damage.h"

namespace desktools {

// Opens a profile. Returns 0 if the file is missing, damaged or not a profile. Prints the position of any
// damage.
inline HINI OpenWholeProfile(const std::string& path) {
    const HINI profile = platform::FileExists(path) ? PrfOpenProfile(path.c_str()) : 0;
    const std::optional<size_t> damage = profile ? platform::FirstDamage(profile) : std::nullopt;
    if (!damage) return profile;
    Print("%s is damaged at byte %zu\n", path.c_str(), *damage);
    PrfCloseProfile(profile);
    return 0;
}

} // namespace desktools
