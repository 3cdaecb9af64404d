// Reads passwords for console programs. This is safer than a password on the command line, which every user
// of the machine can read.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Asks for a password on the terminal, without showing what is typed. If the standard input is not a
// terminal, reads one line of it, and leaves the rest of the input unread. The result is in UTF-8.
VELX_TYPE std::string ReadPassword();

} // namespace platform
