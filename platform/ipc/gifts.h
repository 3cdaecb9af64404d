// Sends a block of shared memory to another process together with a packet. The receiver gets both or
// neither, even if the sender is killed meanwhile.
#pragma once

#include "platform/ipc/packet.h"

namespace platform {

// Adds the shared block at the address `block` to the packet. Returns false if this process has no such
// block.
bool AttachBlock(Packet& packet, const void* block);
// Opens the shared block that another process has sent with the packet. This process must later free the
// block with DosFreeMem. But if this process already had the block, no additional call of DosFreeMem is
// needed. Returns false if the block cannot be opened.
bool TakeAttachedBlock(Packet& packet);

} // namespace platform
