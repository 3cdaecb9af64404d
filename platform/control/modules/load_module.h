// Loading a module for those who must tell a missing one from a broken one, and where the suite's files are.
// See modules.h for the rest.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/control/return_codes.h"

#include <vector>

// ERROR_FILE_NOT_FOUND if there is no such module, and `failed` gets its name. ERROR_BAD_FORMAT if the host
// refuses its file, and `failed` gets the host's reason.
VELX_API APIRET DosLoadModule(std::string* failed, const char* name, platform::Module** module);

namespace platform {

// Folders of the host: the program's own, and that of this library, which a program of the host may have
// loaded.
const std::vector<std::string>& SuiteFolders();

} // namespace platform
