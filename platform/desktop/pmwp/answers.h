// The shell's handlers for requests.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/requests.h"

namespace platform::desktop {

// Its changes are in the files when it returns.
Message Answer(const Message& request);

} // namespace platform::desktop
