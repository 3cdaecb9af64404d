// Connections between the processes that share a data folder.
//
// Each process has one listening socket, and one thread that serves all its connections. This thread calls
// the packet handlers, which must never wait for another process or for a window procedure, because no
// packets are received meanwhile. Sending never blocks, so it is allowed under any lock. Packets for the same
// process arrive in order.
#pragma once

#include "platform/control/api.h"
#include "platform/control/return_codes.h"
#include "platform/ipc/packet.h"

#include <optional>

namespace platform {

// The kinds of packets. Users of this header define their own kinds from kFirstFreeKind on. These numbers
// must never change, because programs of different versions exchange packets after an update.
enum : uint8_t { kHelloPacket, kAnswerPacket, kGiftPacket, kFirstFreeKind };

void SetPacketHandler(uint8_t kind, void (*handler)(Packet& packet));
// Sets the function that is called when no connection to the process `process` is left, usually because that
// process has ended. All packets from it have been handled by then.
void SetDepartureHandler(void (*handler)(uint32_t process));

// Starts to accept connections from other processes. If this fails, returns false, and the process has no
// connections at all.
bool OpenLinks();

// Returns whether the process whose ProcessNumber is `process` runs on this computer and accepts connections
// (OpenLinks). This function also finds processes that a sandbox hides from ProcessWithNumber.
bool TakesLinks(uint32_t process);

// Sends a packet to the process with this number. Returns false if the process cannot be reached.
bool SendPacket(uint32_t process, const Packet& packet);

// Sends `question`, and waits until the handler in the other process has passed a reply to Answer. Returns
// nullopt if the other process cannot be reached or ends, or after `timeout` milliseconds.
std::optional<Packet> Ask(uint32_t process, Packet question, uint32_t timeout = SEM_INDEFINITE_WAIT);
void Answer(const Packet& question, Packet answer);

// Calls `procedure` after a delay, on the thread that serves the connections. Does nothing if a call of
// `procedure` is already scheduled.
void CallLater(void (*procedure)(), uint32_t milliseconds);

// Removes the files of shared memory, semaphores, pipes and queues that are no longer in use. A process that
// is killed leaves such files behind.
VELX_TYPE void RemoveAbandonedFiles();

} // namespace platform
