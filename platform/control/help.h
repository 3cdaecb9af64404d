// The answer of a program to --help: the text that the build links into it as the resource "10 1 help.txt"
// (module_resources in cmake/folders.cmake).
#pragma once

#include "platform/control/api.h"

#include <cstdio>

namespace platform {

// Returns whether --help is the first argument, after printing the text to the standard output. Programs
// ask this before anything else, so that no display or data folder is needed.
VELX_TYPE bool AnswersHelp(int count, char** arguments);

// For a program that was called wrongly, with stderr.
VELX_TYPE void PrintHelp(std::FILE* out);

} // namespace platform
