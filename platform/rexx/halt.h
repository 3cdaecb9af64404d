// Halts a script on Ctrl+C, SIGTERM or SIGHUP. The interpreter reacts before the next clause of the script
// (SIGNAL ON HALT).
// Internal to platform/rexx.
#pragma once

namespace platform {

// Installs the signal handlers. Call this after the interpreter has installed its own handlers, because the
// new handlers call one of the interpreter's handlers.
void WatchForHalt();

// An object of this class exists while the script waits for an external function or for input. If the user
// halts the script, and the function does not return within a second, the process ends.
class HaltableCall {
public:
    HaltableCall();
    HaltableCall(const HaltableCall&) = delete;
    ~HaltableCall();
};

} // namespace platform
