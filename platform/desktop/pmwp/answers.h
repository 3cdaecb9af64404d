// What the shell does for each request.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/requests.h"

namespace platform::desktop {

// What it has changed is in the files when it returns.
Message Answer(const Message& request);

} // namespace platform::desktop
