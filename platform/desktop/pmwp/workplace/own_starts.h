// Decides what the desktop may start without being told to by the user: the programs in startup folders, and
// class libraries that are named with a path.
//
// The desktop remembers all commands and libraries that it has started in this way, in a file that belongs to
// no profile. If some objects may have been made by somebody else (foreign_objects.h), the desktop starts
// only what it remembers, and asks the user about everything else. It compares the final command, no matter
// how that was found.
//
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/programs.h"

namespace platform::desktop {

// Marks the time in which the desktop starts programs by itself, not for the user. While an object of this
// class exists, IsHeldBack checks for each program whether the desktop may start it.
class StartsByItself {
public:
    StartsByItself();
    ~StartsByItself();
    StartsByItself(const StartsByItself&) = delete;
};

// Whether the user must be asked before the desktop starts this program. If so, the caller must not start the
// program. TakeHeldStarts returns it later, so that the user can be asked. Always returns false if there is
// no StartsByItself object.
bool IsHeldBack(const PROGDETAILS& command);
bool MayLoadLibrary(const std::string& module);
// Lets the desktop load a library from now on. Called when a program registers a class of this library.
void AllowLibrary(const std::string& module);

// Makes the desktop forget which programs and libraries it may start without asking the user. Called when a
// program has moved or renamed a file or folder, because a known command may start something else now. Does
// nothing if MayHaveForeignObjects returns false, because the desktop then never asks.
void ForgetStarts();

struct HeldStart {
    PROGDETAILS command; // only the path if it is a library
    bool isLibrary = false;
};
std::vector<HeldStart> TakeHeldStarts();
// Lets the desktop start these programs and libraries from now on.
void AllowStarts(const std::vector<HeldStart>& starts);

} // namespace platform::desktop
