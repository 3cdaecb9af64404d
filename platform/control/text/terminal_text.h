// Text for a terminal. Titles and file names can come from anybody, and a terminal obeys the control
// characters in them: it changes its colors, overwrites what stands there, or types an answer. So U+FFFD
// replaces all but the bell, tabs and line breaks, and whatever is not UTF-8.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

VELX_TYPE std::string TerminalText(std::string utf8);

// For output that comes in pieces: takes the text up to its last complete character.
VELX_TYPE std::string TakeTerminalText(std::string* utf8);

} // namespace platform
