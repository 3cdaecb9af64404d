// Simulates a full drive in tests: while a FullDrive object exists, this process cannot make a file longer
// than `room` bytes.
#pragma once

#include <csignal>
#include <sys/resource.h>

namespace platform {

class FullDrive {
public:
    explicit FullDrive(rlim_t room) {
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit limit = {room, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDrive() {
        setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, handler_);
    }
    FullDrive(const FullDrive&) = delete;

private:
    void (*handler_)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before_ = {};
};

} // namespace platform
