// A ticket shows whether the process that has opened a file or logged on a user still exists. It is an empty
// file, whose name is the number of the open file or logon in the database. The process holds a lock on it,
// which the host releases when the process ends in any way.
// Internal to platform/network.
#pragma once

#include "platform/control/descriptor.h"

#include <cstdint>
#include <string>

namespace platform::network {

std::string TicketFolder();

Descriptor TakeTicket(uint32_t number); // throws a Refusal if this fails
bool IsTicketHeld(uint32_t number);
bool IsTicketRevoked(const Descriptor& ticket);

// Deletes the file of a ticket. If `wait` is true, also waits until the process that has locked this file has
// noticed the deletion and released its lock, but at most two seconds.
void RevokeTicket(uint32_t number, bool wait);

} // namespace platform::network
