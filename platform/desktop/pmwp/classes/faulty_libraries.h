// Class libraries that fault.
//
// One that faults while it makes its class is simply not used. After a later fault nothing in the shell can
// be trusted, so the shell ends and another is started; but it leaves a note of the library that was running,
// and the next shells do without that. The note holds until the desktop is started anew, or a class of the
// library is registered again. Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/control/processes/faults.h"

#include <functional>

namespace platform::desktop {

// Runs the code of a library that has touched no object yet. False if it faulted.
bool SurvivesFaults(const std::function<void()>& body);

// A fault on this thread with that entry's library on the stack is laid to it, while such a guard lives.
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
void Forgive(Module* library); // null: all
std::string TakeNewsOfFault(); // the path of the library, once; else empty

} // namespace platform::desktop
