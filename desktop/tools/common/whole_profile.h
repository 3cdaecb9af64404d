// Opens a profile that is to replace other settings, and must therefore be complete.
#pragma once

#include "desktop/tools/common/command_line.h"
#include "platform/control/files/files.h"
#include "platform/profile/damage.h"

namespace desktools {

// 0 for a file that is missing, is not a profile, or is damaged; a message then says where.
inline HINI OpenWholeProfile(const std::string& path) {
    const HINI profile = platform::FileExists(path) ? PrfOpenProfile(path.c_str()) : 0;
    const std::optional<size_t> damage = profile ? platform::FirstDamage(profile) : std::nullopt;
    if (!damage) return profile;
    Print("%s is damaged at byte %zu\n", path.c_str(), *damage);
    PrfCloseProfile(profile);
    return 0;
}

} // namespace desktools
