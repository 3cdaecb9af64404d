// A row for an open file or a logon counts only while its process lives. The process holds a lock on a
// ticket, an empty file named by the row's number, and the host lifts that lock however the process ends.
// Internal to platform/network.
#pragma once

#include "platform/control/descriptor.h"

#include <cstdint>
#include <string>

namespace platform::network {

std::string TicketFolder();

Descriptor TakeTicket(uint32_t number); // refuses the call if it cannot
bool IsTicketHeld(uint32_t number);
bool IsTicketRevoked(const Descriptor& ticket);

// Removes a ticket. With `wait` it gives the holder two seconds to notice that and let go.
void RevokeTicket(uint32_t number, bool wait);

} // namespace platform::network
