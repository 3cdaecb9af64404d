// Makes texts safe for a terminal. Titles and file names can come from anybody, and control characters in
// them can overwrite other text, or make the terminal type an answer. So all control characters except the
// bell, tabs and line breaks, and invalid UTF-8, are replaced by U+FFFD.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

VELX_TYPE std::string TerminalText(std::string utf8);

// Like TerminalText, but for output that arrives in pieces. Removes the text up to its last complete
// character from `utf8`, and returns it in safe form.
VELX_TYPE std::string TakeTerminalText(std::string* utf8);

} // namespace platform
