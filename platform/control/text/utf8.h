// UTF-8 as single characters.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string Utf8ToUnicode(std::string_view utf8); // U+FFFD for what is no UTF-8

// The contents of a text file that users edit, in the code page. The file is UTF-8, or in the code page
// already.
VELX_TYPE std::string TextOfFile(std::string_view bytes);

} // namespace platform
