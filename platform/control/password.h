// Passwords for console programs. They are not taken from the command line, which every user of the machine
// can read.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Asks for it on the terminal, without showing it, or else reads one line of the standard input. The rest of
// the input is left to others. In UTF-8.
VELX_TYPE std::string ReadPassword();

} // namespace platform
