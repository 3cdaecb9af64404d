// Makes texts safe for a terminal. Titles and file names can come from anybody, and a terminal obeys the
// control characters in them. They can change its colors, overwrite other text, or make it type an answer. So
// all control characters except the bell, tabs and line breaks are replaced by U+FFFD. Bytes that are not
// valid UTF-8 are replaced, too.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

VELX_TYPE std::string TerminalText(std::string utf8);

// Like TerminalText, but for output that arrives in pieces. Removes the text up to its last complete
// character from `utf8` and returns it in safe form. An incomplete character at the end remains in `utf8`.
VELX_TYPE std::string TakeTerminalText(std::string* utf8);

} // namespace platform
