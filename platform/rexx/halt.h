// Halts a script on Ctrl+C, SIGTERM or SIGHUP. The interpreter reacts before the next clause of the script
// (SIGNAL ON HALT).
// Internal to platform/rexx.
#pragma once

namespace platform {

// Installs the signal handlers. The interpreter must have installed its own ones before, because these are
// called, too.
void WatchForHalt();

// An object of this class exists while the script waits for an external function or for input. If the user
// halts the script, and the function does not return within a second, the signal ends the process.
class HaltableCall {
public:
    HaltableCall();
    HaltableCall(const HaltableCall&) = delete;
    ~HaltableCall();
};

} // namespace platform
