// What the desktop starts by itself: the commands that startup folders lead to, and class libraries.
//
// The desktop remembers each of them, in a file that belongs to no profile. Once objects may have come from
// somebody else (foreign_objects.h), it starts by itself only what it remembers, and asks the user about the
// rest. What counts is the command as it is in the end, so it does not matter which object, association or
// default has led to it.
//
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/programs.h"

namespace platform::desktop {

// While one exists, the desktop starts programs by itself, and not because the user wants it now.
class StartsByItself {
public:
    StartsByItself();
    ~StartsByItself();
    StartsByItself(const StartsByItself&) = delete;
};

bool IsHeldBack(const PROGDETAILS& command); // until the user has agreed
bool MayLoadLibrary(const std::string& module);
void AllowLibrary(const std::string& module); // a program that the user has started registers its class

// For when a tool has moved or renamed a file or folder: now any command may lead to another program or
// script.
void ForgetStarts();

struct HeldStart {
    PROGDETAILS command; // of a library only its path
    bool isLibrary = false;
};
std::vector<HeldStart> TakeHeldStarts();
// From now on these may start. That is on the disk when this returns.
void AllowStarts(const std::vector<HeldStart>& starts);

} // namespace platform::desktop
