// The variables that an installer shares with the programs that it runs.
//
// They stand in a block of shared memory: texts "NAME=value", each terminated, and an empty one after the
// last. Names are in upper case there. The block is another process's, so nothing in it is trusted.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>

namespace installer {

// From the block, else from the environment.
std::optional<std::string> GetVariable(const std::string& name);
// Makes the block if there is none; it lasts while this process does. False when it is full.
bool SetVariable(const std::string& name, const std::string& value);

HWND OwnerWindow();                       // the installer's window; 0 when it names none that exists
bool SetDisabled(const std::string& yes); // for "YES", and else enabled

struct Paths {
    std::string file, work;
};
// Of an installed application, from the installer's profile. Nothing when it has no such entry.
std::optional<Paths> PathsOfApplication(const std::string& name, const std::string& second,
                                        const std::string& third);

} // namespace installer
