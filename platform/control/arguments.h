// Converts the argument and environment blocks of DosExecPgm to those of the host.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Splits the part of a command line after the program's name into words. The texts are in the process code
// page. Backslashes are special only before a double quote.
std::vector<std::string> SplitTail(std::string_view tail);

// Returns the environment for a new program, in UTF-8. If `block` is null, the program gets the variables of
// this process, but not PM_SCRIPT. Otherwise it gets those in `block`. Variables that connect the program
// with our data folder and screen are added if necessary.
std::vector<std::string> ChildEnvironment(const char* block);

} // namespace platform
