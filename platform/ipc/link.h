// A connection to one other process, which exchanges packets over a stream socket and never blocks.
//
// On the socket, a packet consists of its length (32 bits), its ticket (32 bits, see packet.h), its kind (8
// bits), a byte that says whether it has a file descriptor, and its data.
// Internal to platform/ipc.
#pragma once

#include "platform/ipc/packet.h"

#include <deque>
#include <vector>

namespace platform {

class Link {
public:
    Link(Descriptor socket, uint32_t toProcess) : process(toProcess), socket_(std::move(socket)) {}
    int Socket() const { return *socket_; }

    // Send queues what the socket cannot take at once, and Flush sends it later. If too much is waiting, or a
    // packet is too large, the other process is disconnected.
    void Send(const Packet& packet);
    void Flush();
    bool HasBacklog() const { return !outgoing_.empty(); }

    // Reads from the socket, and adds the complete packets to `packets`. Returns false if the other process
    // has closed the connection or sent invalid data.
    bool Receive(std::vector<Packet>& packets);

    uint32_t process; // the number of the other process, or 0 while it is unknown

private:
    struct Outgoing {
        std::string bytes;
        std::shared_ptr<Descriptor> descriptor;
        size_t sent = 0;
    };
    bool CutIntoPackets(std::vector<Packet>& packets);

    Descriptor socket_;
    std::deque<Outgoing> outgoing_;
    size_t backlog_ = 0;
    std::string incoming_;
    std::deque<Descriptor> descriptors_;
};

} // namespace platform
