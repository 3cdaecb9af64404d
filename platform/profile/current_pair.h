// The two files that are used as the user profile and the system profile. The choice applies to all processes
// that use the same data folder, including running ones. If one of the files no longer exists, OS2.INI and
// OS2SYS.INI on the boot drive are used.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PRFPROFILE {
    std::string userName, systemName; // full drive paths
    friend bool operator==(const PRFPROFILE&, const PRFPROFILE&) = default;
};

VELX_API bool PrfQueryProfile(PRFPROFILE* pair);

namespace platform {

// Selects two other files as the user and system profile. Call this only when no desktop shell is using the
// old files any longer. Otherwise the shell would write data from the old files into the new ones. Programs
// call PrfReset (platform/desktop/reset.h) instead, which ends the shell first.
VELX_TYPE bool SwitchProfiles(const PRFPROFILE& pair);

} // namespace platform
