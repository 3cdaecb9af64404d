// Sockets between the processes that share a data folder. They are files in the run folder, which other users
// cannot access.
// Internal to platform/ipc.
#pragma once

#include "platform/control/descriptor.h"

#include <cstdint>
#include <string>

namespace platform {

// These functions return sockets that never block. A socket is identified by the number of the listening
// process and by its purpose, `what`. Accept and Connect refuse processes of other users.
Descriptor Listen(const std::string& what, int type);
Descriptor Accept(int listener);
Descriptor Connect(uint32_t process, const std::string& what, int type);

// Removes the file of the socket that Listen(what, ...) has created in this process.
void RemoveSocket(const std::string& what);
void RemoveAbandonedSockets();

bool WaitFor(int descriptor, short events, int timeout = -1);

} // namespace platform
