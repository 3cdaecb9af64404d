// The lock of the core.
//
// Everything in the core library belongs to the thread that holds this lock. Window
// procedures, timers and the print thread take it on their way in, and give it up
// while they sleep or wait for messages:
//
//     CoreLock inside;                  // as often as one likes, it nests
//     ...
//     { CoreBreak outside; Wait(50); }  // others may come in, however deep we are
//
// The lock is granted in the order of requests, so a short break is enough to let another thread work.
#pragma once

#include "platform/control/api.h"

VELX_API void RTEnterCore();
VELX_API void RTLeaveCore();

// Releases the lock completely and returns its recursion count, to be passed to RTResumeCore. 0
// if this thread did not hold it.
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
