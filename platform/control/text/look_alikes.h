// Replacements for characters that the code page lacks, in texts that people type, paste and read.
//
// A letter loses its accent, and typographic quotation marks, dashes and spaces become the plain ones.
// Names of files need exact conversions: see code_page.h.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

// One to three ASCII characters; empty when nothing looks like the character.
VELX_TYPE std::string LookAlike(char32_t character);

// As FromUtf8, but only a character without a look-alike becomes '?'; `complete` tells whether there were
// any.
VELX_TYPE std::string FromUtf8Loosely(std::string_view utf8, bool* complete = nullptr);

} // namespace platform
