/*
 * Turns packets into a stream of bytes and back. Send puts a header before the data, queues both
 * and tries to write them at once, and Flush continues when the socket has room again. Receive
 * collects whatever has arrived, and CutIntoPackets takes the complete packets out of it and
 * leaves an incomplete one for the next call. File descriptors travel beside the bytes and are
 * joined to their packets again by their order. The class has no lock, so the caller must prevent
 * simultaneous use of the outgoing queue.
 */
#include "platform/ipc/link.h"

#include "platform/control/bytes.h"

#include <cstring>
#include <sys/socket.h>

namespace platform {

namespace {

constexpr size_t kHeaderSize = 10, kLargestPacket = 256 << 20, kLargestBacklog = 2 * kLargestPacket;
// The number of file descriptors that may arrive before the rest of their packets. A process that sends more
// is disconnected.
constexpr size_t kMostDescriptors = 16;

// A message for sendmsg and recvmsg, with room for one file descriptor.
struct Envelope : msghdr {
    // The header points to members of the same object, so a copied Envelope would still refer to
    // the original. CMSG_LEN leaves out the padding, which on a 64-bit host would have room for a
    // second descriptor that Receive does not take over.
    Envelope(char* bytes, size_t size) : msghdr(), part{bytes, size} {
        msg_iov = &part, msg_iovlen = 1;
        msg_control = control, msg_controllen = CMSG_LEN(sizeof(int));
    }
    iovec part;
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
};

ssize_t SendWith(int socket, char* bytes, size_t size, const Descriptor* descriptor) {
    if (!descriptor) return send(socket, bytes, size, MSG_NOSIGNAL);
    Envelope envelope(bytes, size);
    cmsghdr* rights = CMSG_FIRSTHDR(&envelope);
    rights->cmsg_level = SOL_SOCKET, rights->cmsg_type = SCM_RIGHTS, rights->cmsg_len = CMSG_LEN(sizeof(int));
    const int number = **descriptor;
    std::memcpy(CMSG_DATA(rights), &number, sizeof number);
    return sendmsg(socket, &envelope, MSG_NOSIGNAL);
}

} // namespace

void Link::Send(const Packet& packet) {
    if (packet.bytes.size() > kLargestPacket || backlog_ > kLargestBacklog) {
        shutdown(*socket_, SHUT_RDWR);
        return;
    }
    Outgoing& next = outgoing_.emplace_back();
    // Shares the ownership, so the descriptor stays open until it is sent, even if the caller
    // drops the packet.
    if (packet.descriptor && *packet.descriptor) next.descriptor = packet.descriptor;
    next.bytes.reserve(kHeaderSize + packet.bytes.size());
    next.bytes += Bytes(packet.bytes.size(), 4);
    next.bytes += Bytes(packet.ticket, 4);
    next.bytes += {char(packet.kind), char(next.descriptor != nullptr)};
    next.bytes += packet.bytes;
    backlog_ += next.bytes.size();
    // If older packets are waiting, the socket was full, and the thread that polls it calls Flush
    // later.
    if (outgoing_.size() == 1) Flush();
}

void Link::Flush() {
    while (!outgoing_.empty()) {
        Outgoing& next = outgoing_.front();
        const ssize_t sent =
            SendWith(*socket_, &next.bytes[next.sent], next.bytes.size() - next.sent, next.descriptor.get());
        if (sent < 0 && (errno == EAGAIN || errno == EINTR)) return;
        // After the shutdown, Receive can still read what has already arrived.
        if (sent < 0) {
            shutdown(*socket_, SHUT_RDWR);
            outgoing_.clear();
            return;
        }
        // The descriptor has left with the first bytes of the packet. If only part of the packet
        // was sent, the next call must not send it again.
        next.descriptor.reset();
        next.sent += size_t(sent), backlog_ -= size_t(sent);
        if (next.sent == next.bytes.size()) outgoing_.pop_front();
    }
}

bool Link::Receive(std::vector<Packet>& packets) {
    char buffer[64 << 10];
    Envelope envelope(buffer, sizeof buffer);
    const ssize_t got = recvmsg(*socket_, &envelope, MSG_CMSG_CLOEXEC);
    // A result of 0 is the end of the connection. If there is merely nothing to read now, the link
    // stays open.
    if (got <= 0) return got < 0 && (errno == EAGAIN || errno == EINTR);
    if (cmsghdr* rights = CMSG_FIRSTHDR(&envelope); rights && rights->cmsg_type == SCM_RIGHTS) {
        int number = -1;
        std::memcpy(&number, CMSG_DATA(rights), sizeof number);
        descriptors_.emplace_back(number);
    }
    incoming_.append(buffer, size_t(got));
    return CutIntoPackets(packets) && descriptors_.size() <= kMostDescriptors;
}

bool Link::CutIntoPackets(std::vector<Packet>& packets) {
    std::string_view left = incoming_;
    while (left.size() >= kHeaderSize) {
        const size_t length = FromBytes(left.substr(0, 4));
        if (length > kLargestPacket) return false;
        if (left.size() - kHeaderSize < length) break;
        Packet& packet = packets.emplace_back(uint8_t(left[8]));
        packet.ticket = uint32_t(FromBytes(left.substr(4, 4)));
        packet.bytes = left.substr(kHeaderSize, length);
        // A descriptor arrives with the first bytes of its packet, so it is here once the packet
        // is complete, and the oldest one belongs to the first packet that announces one.
        if (left[9] && !descriptors_.empty()) {
            packet.descriptor = std::make_shared<Descriptor>(std::move(descriptors_.front()));
            descriptors_.pop_front();
        }
        left.remove_prefix(kHeaderSize + length);
    }
    // For example, 17 bytes that begin with a packet of 5 bytes of data lose 10 + 5 bytes, and 2
    // stay.
    incoming_.erase(0, incoming_.size() - left.size());
    return true;
}

} // namespace platform
