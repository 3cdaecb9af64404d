// One end of a named pipe.
//
// The data goes through a socket that keeps messages apart. The pipe's name is a shared file (held_file.h),
// which lists the instances of the pipe. A server claims an instance by entering its process number in this
// list, and while it listens, also in a second list. A client removes the number from the second list before
// it connects, so each instance gets only one client.
// Internal to platform/ipc.
#pragma once

#include "platform/ipc/held_file.h"
#include "platform/ipc/pipes.h"

#include <deque>

namespace platform {

class PipeEnd {
public:
    APIRET Create(const std::string& name, uint32_t openMode, uint32_t pipeMode, uint32_t defaultTimeout);
    APIRET Open(const std::string& name);
    static APIRET WaitForInstance(const std::string& name, uint32_t timeout);
    ~PipeEnd();

    APIRET Connect();
    APIRET Disconnect();
    APIRET Read(void* buffer, uint32_t size, uint32_t* done);
    APIRET Write(const void* buffer, uint32_t size, uint32_t* done);
    APIRET Peek(void* buffer, uint32_t size, uint32_t* done, AVAILDATA* available, uint32_t* state);
    uint32_t Mode() const { return mode_; }
    APIRET SetMode(uint32_t mode);

private:
    std::string SocketOf(const HeldFile& file) const; // the name of the instance's socket
    void StopListening();
    // Accepts a client if one is waiting. Returns whether there is a connection. A connection that only the
    // other end has closed counts, too.
    bool Connected();
    // Moves the messages that have arrived from the socket to `arrived_`.
    void Fetch();

    std::unique_ptr<HeldFile> file_; // the pipe's file; null at a client's end
    uint32_t instance_ = 0, mode_ = 0;
    bool reads_ = false, writes_ = false, otherClosed_ = false;
    Descriptor listener_{-1}, socket_{-1};
    std::deque<std::string> arrived_;
    size_t waiting_ = 0; // the number of bytes in arrived_
};

} // namespace platform
