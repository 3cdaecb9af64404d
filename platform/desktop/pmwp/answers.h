// Carries out the requests that programs send to the shell.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/requests.h"

namespace platform::desktop {

// Carries out a request and returns the answer. When this function returns, all changes are in the files,
// unless the answer has an error.
Message Answer(const Message& request);

} // namespace platform::desktop
