// Splits UTF-8 into characters, and reads text files.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string Utf8ToUnicode(std::string_view utf8); // U+FFFD for invalid bytes

// Converts the contents of a text file to the process code page. Users may edit such a file. If it is valid
// UTF-8, it is converted. Otherwise it is taken to be in the code page already.
VELX_TYPE std::string TextOfFile(std::string_view bytes);

} // namespace platform
