// Splits UTF-8 into characters, and reads text files.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string Utf8ToUnicode(std::string_view utf8); // U+FFFD for invalid bytes

// Converts the contents of a text file to the process code page. The file may have been saved with any
// editor, so it is taken to be in the code page if it is not valid UTF-8.
VELX_TYPE std::string TextOfFile(std::string_view bytes);

} // namespace platform
