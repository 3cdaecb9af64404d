// The lock of the core library.
//
// With a few exceptions, such as memory allocation, only the thread that holds this lock may use the core
// library. Window procedures, timers and the print thread take the lock when they enter the core, and release
// it while they sleep or wait:
//
//     CoreLock inside;                  // can be nested
//     ...
//     { CoreBreak outside; Wait(50); }  // releases the lock completely, even if it is nested
//
// Threads get the lock in the order in which they have asked for it, so even a short break lets a waiting
// thread work.
#pragma once

#include "platform/control/api.h"

VELX_API void RTEnterCore();
VELX_API void RTLeaveCore();

// Releases the core lock completely. Returns how many times this thread had taken it, or 0. Pass this number
// to RTResumeCore, which takes the lock again.
VELX_API int RTSuspendCore();
VELX_API void RTResumeCore(int depth);

class CoreLock {
public:
    CoreLock() { RTEnterCore(); }
    ~CoreLock() { RTLeaveCore(); }
    CoreLock(const CoreLock&) = delete;
    CoreLock& operator=(const CoreLock&) = delete;
};

class CoreBreak {
public:
    CoreBreak() : depth_(RTSuspendCore()) {}
    ~CoreBreak() { RTResumeCore(depth_); }
    CoreBreak(const CoreBreak&) = delete;
    CoreBreak& operator=(const CoreBreak&) = delete;

private:
    int depth_;
};
