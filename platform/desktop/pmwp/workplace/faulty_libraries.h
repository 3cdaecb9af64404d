// Handles class libraries that crash.
//
// A library that crashes while it creates its class is simply not used. After a later crash nothing in the
// shell can be trusted, so the shell ends and another is started; but it records the library that was
// running, and the next shells do not load it. The record is kept until the desktop is restarted, or a class
// of the library is registered again.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/control/processes/faults.h"

#include <functional>

namespace platform::desktop {

// Runs the code of a library that has touched no object yet. False if it faulted.
bool SurvivesFaults(const std::function<void()>& body);

// While such a guard exists, a fault on this thread is blamed on the entry's library if that is on the stack.
void NoteClassLibrary(Module* library, const void* entry);
class FaultWitness {
public:
    FaultWitness();
    ~FaultWitness() { DosUnsetExceptionHandler(&record_); }
    FaultWitness(const FaultWitness&) = delete;

private:
    EXCEPTIONREGISTRATIONRECORD record_;
};

bool HasFaulted(Module* library);
void Forgive(Module* library); // null for all
std::string TakeNewsOfFault(); // the path of the library, once; otherwise empty

} // namespace platform::desktop
