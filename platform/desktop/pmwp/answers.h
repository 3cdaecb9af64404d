// Carries out the requests that programs send to the shell.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/requests.h"

namespace platform::desktop {

// Carries out a request and returns the answer. If the answer has no error, all changes are in the files when
// this function returns.
Message Answer(const Message& request);

} // namespace platform::desktop
