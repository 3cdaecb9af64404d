// Loads a module (a shared library), and returns the folders of the suite's files. See modules.h for more
// functions.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/control/return_codes.h"

#include <vector>

// Loads a module. Returns ERROR_FILE_NOT_FOUND if there is no such module, and stores its name in `failed`.
// Returns ERROR_BAD_FORMAT if the host cannot load its file, and stores the host's error message in `failed`.
VELX_API APIRET DosLoadModule(std::string* failed, const char* name, platform::Module** module);

namespace platform {

// Returns the host folders with the files of the suite: the folder of the running program, and the folder of
// this library. They differ if a program of the host has loaded this library.
const std::vector<std::string>& SuiteFolders();

} // namespace platform
