// Halts a script on Ctrl+C, SIGTERM or SIGHUP. The interpreter reacts before the next clause of the script
// (SIGNAL ON HALT), but it cannot do so while a function of the script waits. So the process ends if the
// function takes too long.
// Internal to platform/rexx.
#pragma once

namespace platform {

// Installs the signal handlers. The interpreter must have installed its own handlers before, because these
// are called, too.
void WatchForHalt();

// An object of this class exists while the script waits for an external function or for input. If the user
// halts the script, and the function does not return within a second, the signal that halted the script ends
// the process.
class HaltableCall {
public:
    HaltableCall();
    HaltableCall(const HaltableCall&) = delete;
    ~HaltableCall();
};

} // namespace platform
