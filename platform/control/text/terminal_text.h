// Makes texts safe for a terminal. Titles and file names can come from anybody, and control characters in
// them can overwrite other text, or make the terminal type an answer. So all control characters except the
// bell, tabs and line breaks, and invalid UTF-8, are replaced by U+FFFD.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

VELX_TYPE std::string TerminalText(std::string utf8);

// Makes output safe for a terminal, like TerminalText, but also if the output arrives in pieces. Removes all
// complete characters from `utf8`, and returns them without dangerous control characters. An incomplete
// character at the end stays in `utf8`, so that the next piece can be added to it.
VELX_TYPE std::string TakeTerminalText(std::string* utf8);

} // namespace platform
