// Sends a block of shared memory to another process together with a packet. Only the platform itself uses
// this. The receiver gets both the block and the packet, or neither. Otherwise, if the sender were killed
// between the two, the receiver would keep a block that it knows nothing about.
#pragma once

#include "platform/ipc/packet.h"

namespace platform {

// Adds the shared block at the address `block` to the packet. Returns false if this process has no such
// block.
bool AttachBlock(Packet& packet, const void* block);
// Maps the shared block that came with the packet, as if it had been given by DosGiveSharedMem. Returns false
// if this fails.
bool TakeAttachedBlock(Packet& packet);

} // namespace platform
