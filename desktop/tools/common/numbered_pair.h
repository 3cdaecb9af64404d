// Finds free names for backups of the desktop's profiles, such as OS2.001 and OS2SYS.001.
#pragma once

#include "desktop/tools/common/format.h"
#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <array>
#include <optional>

namespace desktools {

using ProfilePair = std::array<std::string, 2>; // the user profile, then the system profile

// Returns the paths in `files` in upper case, with a number from 001 to 999 as their extension. Uses the
// first number for which none of the returned files exists. Returns nullopt if there is no such number.
template <size_t N>
std::optional<std::array<std::string, N>> FreeNumberedNames(const std::array<std::string, N>& files) {
    constexpr int kLastNumber = 999;
    for (int number = 1; number <= kLastNumber; number++) {
        std::array<std::string, N> names = files;
        for (std::string& name : names) {
            name = platform::Upper(name);
            name.replace(name.rfind('.') + 1, std::string::npos, Format("%03d", number));
        }
        if (std::ranges::none_of(names, platform::FileExists)) return names;
    }
    return std::nullopt;
}

} // namespace desktools
