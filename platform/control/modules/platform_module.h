// Returns the platform library itself as a module, to find its own resources (platform/resources).
#pragma once

#include "platform/control/modules/modules.h"

namespace platform {

VELX_TYPE Module* PlatformModule();

} // namespace platform
