// The links to the other processes of the machine, for the inside of the platform.
//
// A process has one listening socket and one thread that serves it. That thread calls the handlers,
// which must never wait for another process or for a window procedure. Sending never blocks, so it
// can be done under any lock, and what is sent to one process arrives in order.
#pragma once

#include "platform/control/api.h"
#include "platform/control/return_codes.h"
#include "platform/ipc/packet.h"

#include <optional>

namespace platform {

// The kinds of packets from kFirstFreeKind on are their users' to define.
enum : uint8_t { kHelloPacket, kAnswerPacket, kGiftPacket, kFirstFreeKind };

void SetPacketHandler(uint8_t kind, void (*handler)(Packet& packet));
// Called when a process that we have a link to has ended, after all that it sent was handled.
void SetDepartureHandler(void (*handler)(uint32_t process));

// From now on others can reach this process. False if it has to stay alone.
bool OpenLinks();

// Whether a process of this computer can be reached, even out of a sandbox that hides the others.
bool TakesLinks(uint32_t process);

// False if there is no such process.
bool SendPacket(uint32_t process, const Packet& packet);

// Waits for what the other's handler passes to Answer. Nothing if the process or the time ends first.
std::optional<Packet> Ask(uint32_t process, Packet question, uint32_t timeout = SEM_INDEFINITE_WAIT);
void Answer(const Packet& question, Packet answer);

// Has the serving thread call a procedure after a while, unless such a call is due already.
void CallLater(void (*procedure)(), uint32_t milliseconds);

// Removes the shared memory, semaphores, pipes and queues of processes that ended without closing them.
VELX_TYPE void RemoveAbandonedFiles();

} // namespace platform
