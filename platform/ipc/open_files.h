// The semaphores or queues that this process has open, by handle. State is the type of their records in
// shared memory.
// Internal to platform/ipc.
#pragma once

#include "platform/ipc/held_file.h"

#include <map>
#include <mutex>
#include <pthread.h>

namespace platform {

template <class State> class OpenFiles {
public:
    static OpenFiles& All() {
        static auto* all = new OpenFiles;
        return *all;
    }

    // Adds an opened file, and returns its handle. Returns 0 if `file` is null, or if the file is too short
    // to contain a State.
    uint32_t Add(std::unique_ptr<HeldFile> file) {
        if (!file || !file->As<State>()) return 0;
        std::lock_guard lock(mutex_);
        const uint32_t handle = file->Number();
        Open& open = open_[handle];
        if (open.uses++ == 0) open.file = std::move(file);
        return handle;
    }
    // Returns the shared record of the semaphore or queue, or null if the handle is not open. The record
    // remains valid while the caller keeps the pointer.
    std::shared_ptr<State> Find(uint32_t handle) {
        const std::shared_ptr<HeldFile> file = FileOf(handle);
        return file ? std::shared_ptr<State>(file, file->As<State>()) : nullptr;
    }
    std::shared_ptr<HeldFile> FileOf(uint32_t handle) { return Copy(handle).file; }
    uint32_t Uses(uint32_t handle) { return Copy(handle).uses; }
    bool Close(uint32_t handle) {
        std::lock_guard lock(mutex_);
        const auto found = open_.find(handle);
        if (found == open_.end()) return false;
        if (--found->second.uses == 0) open_.erase(found);
        return true;
    }

private:
    struct Open {
        std::shared_ptr<HeldFile> file;
        uint32_t uses = 0;
    };
    Open Copy(uint32_t handle) {
        std::lock_guard lock(mutex_);
        const auto found = open_.find(handle);
        return found == open_.end() ? Open() : found->second;
    }

    std::mutex mutex_;
    std::map<uint32_t, Open> open_;
};

// Initializes a mutex in shared memory. If a thread ends while it holds the mutex, the next one gets it with
// the result EOWNERDEAD.
inline void InitSharedMutex(pthread_mutex_t* mutex) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_setpshared(&attributes, PTHREAD_PROCESS_SHARED);
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_ERRORCHECK);
    pthread_mutex_init(mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

} // namespace platform
