// Handles class libraries that crash.
//
// A library that crashes while it creates its class is simply not used. After a later crash nothing in the
// shell can be trusted, so another shell is started. The next shells do not load the library that was running
// until the desktop is restarted, or a class of the library is registered again.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/control/processes/faults.h"

#include <functional>

namespace platform::desktop {

// Calls `body`, and returns false if it crashes. The shell continues after the crash. So use this only for
// code that cannot have damaged any of the desktop's objects, because its library has not had access to them
// yet.
bool SurvivesFaults(const std::function<void()>& body);

// Adds a library to those that can be blamed for a crash. `entry` is any function of the library.
void NoteClassLibrary(Module* library, const void* entry);
// While a FaultWitness exists, a crash on its thread is recorded, and blamed on the class library that was
// running. If no class library was running, nothing is recorded.
class FaultWitness {
public:
    FaultWitness();
    ~FaultWitness() { DosUnsetExceptionHandler(&record_); }
    FaultWitness(const FaultWitness&) = delete;

private:
    EXCEPTIONREGISTRATIONRECORD record_;
};

bool HasFaulted(Module* library);
void Forgive(Module* library); // null: all libraries
std::string TakeNewsOfFault(); // path of the library that crashed, only once; otherwise empty

} // namespace platform::desktop
