// Messages of the console tools for common error codes of the desktop and of profiles.
#pragma once

#include <cstdint>
#include <string>

namespace desktools {

// Returns the error code and its message in one text, such as "Error 0x1702 : Objects superclass is invalid".
// Returns an empty string if there is no message for `code`.
std::string KnownErrorText(uint32_t code);

} // namespace desktools
