// Idle-time work, and the busy count, which shows whether the viewer is idle.
//
// The shell calls UIAppIdle from its timer. Times are in the ticks of RTTicks. The newest procedure runs
// first. An error in one procedure does not stop the others. A procedure may register and unregister any
// procedure, even itself.
#pragma once

#include "viewer/base/types.h"

inline constexpr uint32_t kTicksPerSecond = 60;
inline constexpr uint32_t kNeverDue = 0xFFFFFFFF;

using UIIdleProc = void (*)(RTWord clientData);

// Registers a procedure that runs at the next call of UIAppIdle, and then each time that `period` ticks have
// passed.
VELX_API void UIAppRegisterIdleProc(UIIdleProc procedure, RTWord clientData, uint32_t period);
// Registers a procedure that runs once, after `delay` ticks. Then all registrations of `procedure` with the
// same client data are removed.
VELX_API void UIAppRegisterDelayedProc(UIIdleProc procedure, RTWord clientData, uint32_t delay);
// Removes all registrations of `procedure` with this client data.
VELX_API void UIAppUnregisterIdleProc(UIIdleProc procedure, RTWord clientData);
VELX_API void UIAppAddIdleEntry(UIIdleProc procedure, RTWord clientData, uint32_t period, RTBool oneShot);
VELX_API uint32_t UIAppGetIdleProcDueTime(UIIdleProc procedure, RTWord clientData); // 0 if not registered

// Runs the idle procedures that are due, and returns the tick at which the next one is due. Runs nothing
// while a file waits for data.
VELX_API uint32_t UIAppIdle();

// Increases the busy count if `enter` is true, and decreases it otherwise. Returns the new count. Commands,
// clicks and idle procedures increase the count while they run.
VELX_API int32_t UIAppSetBusy(RTBool enter);
// Returns true if the busy count (UIAppSetBusy) is 0. Also returns true if the count is 1 only because an
// idle procedure calls this function, or because a command waits for a modal dialog (UIDlgAppModalVisP).
VELX_API RTBool UIAppIsIdle();
// Returns whether a file is waiting for data. If there is such a file and `beep` is true, also beeps.
VELX_API RTBool UIAppCheckFilesBusy(RTBool beep);

// Lets the page cache work at idle time until it has nothing left to do. Does nothing if the user has turned
// the cache off.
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
void ForgetIdleProcs(); // unregisters all of them when the application ends

} // namespace viewer
