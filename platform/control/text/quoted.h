// Prepares names and texts from files and documents for our own messages. They are shortened, on one line and
// in quotes, so that nobody takes them for a part of the message.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

// Returns `text` on one line, without quotes around it. Double quotes inside the text become single ones. If
// the user would see more than `longest` characters, the middle is replaced by "...", because the end of a
// path and the beginning of an address are important.
VELX_TYPE std::string OneLine(std::string_view text, size_t longest = 100);

inline std::string Quoted(std::string_view text) { return '"' + OneLine(text) + '"'; }

} // namespace platform
