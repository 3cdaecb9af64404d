// One connection to another process: packets in and out of a stream that never blocks.
//
// A packet travels as its length (32 bits), ticket (32 bits), kind, whether a descriptor belongs to
// it, and its bytes.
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

    // What the socket does not take now waits for Flush. A process that lets too much wait is disconnected.
    void Send(const Packet& packet);
    void Flush();
    bool HasBacklog() const { return !outgoing_.empty(); }

    // Adds what has arrived. Returns false when the other end is gone or has sent nonsense.
    bool Receive(std::vector<Packet>& packets);

    uint32_t process; // 0 until it has said who it is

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
