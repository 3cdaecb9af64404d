// Prints the help text of a program when it is called with --help. This text is the resource "10 1 help.txt"
// of the program (module_resources in cmake/folders.cmake).
#pragma once

#include "platform/control/api.h"

#include <cstdio>

namespace platform {

// If the first argument is --help, prints the help text to the standard output and returns true. Call this
// before anything else, so that --help works without a display or data folder.
VELX_TYPE bool AnswersHelp(int count, char** arguments);

VELX_TYPE void PrintHelp(std::FILE* out);

} // namespace platform
