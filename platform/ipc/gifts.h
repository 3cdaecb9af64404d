// A shared block that travels with a packet, for the inside of the platform. The receiver gets both
// or neither, so a sender that is killed leaves it no block that it has not heard of.
#pragma once

#include "platform/ipc/packet.h"

namespace platform {

bool AttachBlock(Packet& packet, const void* block); // false if this process has no such block
bool TakeAttachedBlock(Packet& packet);              // as if it had been given

} // namespace platform
