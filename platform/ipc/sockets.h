// Sockets between the processes of the machine. They are files in the run folder, where no other user can
// take their names.
// Internal to platform/ipc.
#pragma once

#include "platform/control/descriptor.h"

#include <cstdint>
#include <string>

namespace platform {

// A socket is found by the number of the process that listens, and by what it is for. None ever blocks.
// Accept and Connect refuse a process of another user.
Descriptor Listen(const std::string& what, int type);
Descriptor Accept(int listener);
Descriptor Connect(uint32_t process, const std::string& what, int type);

void RemoveSocket(const std::string& what); // after listening
void RemoveAbandonedSockets();              // of processes that have ended

bool WaitFor(int descriptor, short events, int timeout = -1);

} // namespace platform
