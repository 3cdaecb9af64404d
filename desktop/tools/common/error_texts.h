// The tools' own messages for errors of the desktop and of the profiles.
#pragma once

#include <cstdint>
#include <string>

namespace desktools {

// The code and its text. Empty for a code that only the platform can describe.
std::string KnownErrorText(uint32_t code);

} // namespace desktools
