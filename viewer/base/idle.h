// Idle-time work, and the busy count, which shows whether the viewer is idle.
//
// The shell calls UIAppIdle from its timer. Times are in the ticks of RTTicks. Each procedure runs in an
// exception frame of its own, newest first, and may register and unregister any procedure, even itself.
#pragma once

#include "viewer/base/types.h"

inline constexpr uint32_t kTicksPerSecond = 60;
inline constexpr uint32_t kNeverDue = 0xFFFFFFFF;

using UIIdleProc = void (*)(RTWord clientData);

// Runs at the next UIAppIdle, and then whenever the period has passed.
VELX_API void UIAppRegisterIdleProc(UIIdleProc procedure, RTWord clientData, uint32_t period);
// Runs once, after the delay. Then it is unregistered, as if by the function below.
VELX_API void UIAppRegisterDelayedProc(UIIdleProc procedure, RTWord clientData, uint32_t delay);
// Removes every registration of this procedure with this data.
VELX_API void UIAppUnregisterIdleProc(UIIdleProc procedure, RTWord clientData);
VELX_API void UIAppAddIdleEntry(UIIdleProc procedure, RTWord clientData, uint32_t period, RTBool oneShot);
VELX_API uint32_t UIAppGetIdleProcDueTime(UIIdleProc procedure, RTWord clientData); // 0: not registered

// Runs what is due and returns the tick at which something is due next. Nothing runs while a file is busy.
VELX_API uint32_t UIAppIdle();

// Commands, clicks and idle procedures raise the busy depth while they run. Returns the new depth.
VELX_API int32_t UIAppSetBusy(RTBool enter);
// True when nothing is busy but the calling idle procedure, or a command that waits for a modal dialog.
VELX_API RTBool UIAppIsIdle();
// True while a file waits for data.
VELX_API RTBool UIAppCheckFilesBusy(RTBool beep);

// Lets the page cache work at idle time until it has nothing left to do, if the user wants it used.
VELX_API void UIAppStartPageCacheIdle();
VELX_API void UIAppPageCacheIdle(RTWord);

namespace viewer {

class Busy {
public:
    Busy() { UIAppSetBusy(true); }
    ~Busy() { UIAppSetBusy(false); }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;
};

bool IsIdleProcRegistered(UIIdleProc procedure, RTWord clientData);
void ForgetIdleProcs(); // all of them, when the application ends

} // namespace viewer
