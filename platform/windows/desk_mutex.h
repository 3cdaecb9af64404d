// The mutex of the desk (desk.h). In builds with a sanitizer, it notes which thread holds it, so that
// functions can check their callers.
// Internal to platform/windows.
#pragma once

#include <condition_variable>
#include <mutex>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

#include <atomic>
#include <cstdlib>
#include <sanitizer/common_interface_defs.h>
#include <thread>

namespace platform {

inline constexpr bool kMutexHasHolder = true;

class DeskMutex {
public:
    void lock() {
        mutex_.lock();
        holder_ = std::this_thread::get_id();
    }
    void unlock() {
        holder_ = std::thread::id();
        mutex_.unlock();
    }
    bool IsHeldHere() const { return holder_ == std::this_thread::get_id(); }

private:
    std::mutex mutex_;
    std::atomic<std::thread::id> holder_{};
};

using DeskCondition = std::condition_variable_any;

// Ends the program with a stack trace unless the calling thread holds the mutex.
inline void RequireHeld(const DeskMutex& mutex) {
    if (mutex.IsHeldHere()) return;
    __sanitizer_print_stack_trace();
    std::abort();
}

} // namespace platform

#else

namespace platform {

inline constexpr bool kMutexHasHolder = false;

using DeskMutex = std::mutex;
using DeskCondition = std::condition_variable;

inline void RequireHeld(const DeskMutex&) {}

} // namespace platform

#endif

namespace platform {
using Lock = std::unique_lock<DeskMutex>;
}
