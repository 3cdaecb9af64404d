// Messages of the console tools for common error codes of the desktop and of profiles.
#pragma once

#include <cstdint>
#include <string>

namespace desktools {

// Returns a text with the error code and its message, or an empty string if the tools have no message for
// `code`.
std::string KnownErrorText(uint32_t code);

} // namespace desktools
