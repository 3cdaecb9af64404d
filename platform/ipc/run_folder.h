// The machine's run folder, locked against other threads and processes. The shared files and sockets of
// platform/ipc are created and removed only under this lock.
// Internal to platform/ipc.
#pragma once

#include <dirent.h>
#include <mutex>
#include <string>
#include <vector>

namespace platform {

class LockedRunFolder {
public:
    LockedRunFolder();
    ~LockedRunFolder();

    int Get() const { return listing_ ? dirfd(listing_) : -1; }
    std::vector<std::string> Entries();

private:
    std::lock_guard<std::mutex> lock_;
    DIR* listing_;
};

} // namespace platform
