// Reads passwords for console programs, because every user of the machine can read those on a command line.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Asks for a password on the terminal, without showing what is typed. If the standard input is not a
// terminal, reads one line of it, and leaves the rest unread. The result is in UTF-8.
VELX_TYPE std::string ReadPassword();

} // namespace platform
