// Which two files are the user and the system profile. The setting applies to all processes of the machine,
// including running ones, and lasts until it is changed again. A pair that has lost a file is given up for
// OS2.INI and OS2SYS.INI on the boot drive.
#pragma once

#include "platform/control/api.h"

#include <string>

struct PRFPROFILE {
    std::string userName, systemName; // full drive paths
    friend bool operator==(const PRFPROFILE&, const PRFPROFILE&) = default;
};

VELX_API bool PrfQueryProfile(PRFPROFILE* pair);

namespace platform {

// Only while no desktop shell uses the old pair: programs call PrfReset (platform/desktop/reset.h).
VELX_TYPE bool SwitchProfiles(const PRFPROFILE& pair);

} // namespace platform
