// Sockets between the processes of one user. Their names are not files, so none is left behind.
// Internal to platform/ipc.
#pragma once

#include "platform/control/descriptor.h"

#include <string>

namespace platform {

// None of the sockets ever blocks. Accept and Connect refuse a process of another user.
Descriptor Listen(const std::string& what, int type);
Descriptor Accept(int listener);
Descriptor Connect(const std::string& what, int type);

bool WaitFor(int descriptor, short events, int timeout = -1);

} // namespace platform
