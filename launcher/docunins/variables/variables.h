// The variables that an installer shares with the programs that it runs.
//
// They are in a block of shared memory, as terminated texts "NAME=value". An empty text follows the last one.
// The names are in upper case. Another process may have written the block, so nothing in it is trusted.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>

namespace installer {

// Returns the value of a variable that the installer shares with the programs that it runs. If there is none
// with this name, returns the value of the environment variable.
std::optional<std::string> GetVariable(const std::string& name);
// Sets a variable that the installer shares with the programs that it runs. If there is no shared memory for
// the variables, creates it. It then exists at least until this process ends. Returns false if the variable
// does not fit.
bool SetVariable(const std::string& name, const std::string& value);

// Returns the installer's window, which the variable PKGIOWNER names, or 0.
HWND OwnerWindow();
bool SetDisabled(const std::string& yes); // disables if `yes` is "YES", otherwise enables

struct Paths {
    std::string file, work;
};
// Returns the folders of an application from the installer's profile, or nothing if the application is not
// installed. The three names form the name of the application's section in the profile.
std::optional<Paths> PathsOfApplication(const std::string& name, const std::string& second,
                                        const std::string& third);

} // namespace installer
