// Carries out the requests that programs send to the shell.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/requests.h"

namespace platform::desktop {

// Carries out a request and returns the answer. Unless the answer has an error, all changes are in the files
// then.
Message Answer(const Message& request);

} // namespace platform::desktop
