/*
 * Serializes work on the run folder: a process-wide mutex excludes other threads, which share one
 * directory stream, and flock on that stream excludes other processes.
 */
#include "platform/ipc/run_folder.h"

#include "platform/control/processes/machine.h"

#include <cerrno>
#include <sys/file.h>

namespace platform {

static std::mutex& Mutex() {
    static auto* mutex = new std::mutex;
    return *mutex;
}

LockedRunFolder::LockedRunFolder() : lock_(Mutex()) {
    static DIR* const listing = opendir(RunFolder().c_str());
    listing_ = listing;
    while (listing_ && flock(Get(), LOCK_EX) != 0 && errno == EINTR) continue;
}

LockedRunFolder::~LockedRunFolder() {
    if (listing_) flock(Get(), LOCK_UN);
}

std::vector<std::string> LockedRunFolder::Entries() {
    std::vector<std::string> all;
    // The stream is reused, so without this a second call would start where the last one ended.
    if (listing_) rewinddir(listing_);
    while (const dirent* file = listing_ ? readdir(listing_) : nullptr) all.push_back(file->d_name);
    return all;
}

} // namespace platform
