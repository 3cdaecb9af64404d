// One end of a named pipe.
//
// The data goes through a socket that keeps messages apart. The name is a held file: a server claims
// an instance by noting its process there, and notes it a second time while it listens. A client takes
// that second note before it connects, so each instance gets one client.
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
    std::string SocketOf(const HeldFile& file) const; // of the instance
    void StopListening();
    bool Connected(); // takes a client that has come
    void Fetch();     // what has arrived

    std::unique_ptr<HeldFile> file_; // a server's
    uint32_t instance_ = 0, mode_ = 0;
    bool reads_ = false, writes_ = false, otherClosed_ = false;
    Descriptor listener_{-1}, socket_{-1};
    std::deque<std::string> arrived_;
    size_t waiting_ = 0; // bytes of those
};

} // namespace platform
