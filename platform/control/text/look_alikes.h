// Replaces characters that the code page lacks by similar ones, in texts that people type, paste and read.
//
// For example, a letter loses its accent, and typographic quotation marks, dashes and spaces become plain
// ones. Do not use this for file names, which need exact conversions (code_page.h).
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

// Returns one or more ASCII characters that look like `character`, or an empty text if there are none.
VELX_TYPE std::string LookAlike(char32_t character);

// Converts UTF-8 to the process code page. A character that the code page lacks is replaced by a similar one,
// or by '?' if there is none. In the latter case, `complete` receives false.
VELX_TYPE std::string FromUtf8Loosely(std::string_view utf8, bool* complete = nullptr);

} // namespace platform
