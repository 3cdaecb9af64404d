/*
 * Ties the life of a process to a lock on a file. The process keeps the exclusive lock through the
 * Descriptor it gets, and others detect it by trying for a shared lock. Deleting the file is the
 * signal to the holder, which sees the link count fall to zero.
 */
#include "platform/network/service/tickets.h"

#include "platform/network/service/store.h"

#include <fcntl.h>
#include <sys/file.h>

namespace platform::network {

namespace {

std::string TicketPath(uint32_t number) { return TicketFolder() + '/' + std::to_string(number); }
Descriptor LookAt(uint32_t number) {
    return Descriptor(open(TicketPath(number).c_str(), O_RDONLY | O_CLOEXEC));
}
// A ticket that cannot be opened counts as not held.
bool IsHeld(const Descriptor& ticket) { return ticket && flock(*ticket, LOCK_SH | LOCK_NB) != 0; }

} // namespace

std::string TicketFolder() { return NetworkFolder() + "/tickets"; }

Descriptor TakeTicket(uint32_t number) {
    mkdir(TicketFolder().c_str(), 0700);
    // On a network drive, an exclusive lock requires that the file is open for writing.
    Descriptor ticket(open(TicketPath(number).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (!ticket || flock(*ticket, LOCK_EX | LOCK_NB) != 0) throw Refusal{ReturnCodeOf(errno)};
    return ticket;
}

bool IsTicketHeld(uint32_t number) { return IsHeld(LookAt(number)); }

bool IsTicketRevoked(const Descriptor& ticket) {
    struct stat status;
    return fstat(*ticket, &status) == 0 && status.st_nlink == 0;
}

void RevokeTicket(uint32_t number, bool wait) {
    constexpr int kTries = 2000, kPause = 1000; // microseconds
    // Opened before the deletion, because afterwards the path no longer leads to the file whose
    // lock is watched.
    const Descriptor ticket = LookAt(number);
    unlink(TicketPath(number).c_str());
    for (int i = 0; wait && i < kTries && IsHeld(ticket); i++) usleep(kPause);
}

} // namespace platform::network
