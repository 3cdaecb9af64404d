// UTF-8 as single characters.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string Utf8ToUnicode(std::string_view utf8); // U+FFFD for what is no UTF-8

} // namespace platform
