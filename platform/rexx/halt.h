// Ctrl+C and SIGTERM, which the interpreter answers before the next clause of the script (SIGNAL ON HALT).
// A function that waits would keep it from getting there.
// Internal to platform/rexx.
#pragma once

namespace platform {

// Before this, the interpreter must have installed its own handlers.
void WatchForHalt();

// Exists while a function runs. If the script is to halt and the function does not return within a second,
// the process ends by the signal.
class HaltableCall {
public:
    HaltableCall();
    HaltableCall(const HaltableCall&) = delete;
    ~HaltableCall();
};

} // namespace platform
