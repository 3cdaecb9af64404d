// Names for an earlier pair of profiles that is kept: OS2.001 and OS2SYS.001, and so on.
#pragma once

#include "desktop/tools/common/format.h"
#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"

#include <array>
#include <optional>

namespace desktools {

using ProfilePair = std::array<std::string, 2>; // the user profile, then the system profile

// In capitals, with the first number for which neither file exists. Nothing if all numbers are taken.
inline std::optional<ProfilePair> FreeNumberedNames(const ProfilePair& pair) {
    constexpr int kLastNumber = 999, kDigits = 3;
    for (int number = 1; number <= kLastNumber; number++) {
        ProfilePair names = pair;
        for (std::string& name : names) {
            platform::UpperCase(name.data());
            name.replace(name.size() - kDigits, kDigits, Format("%03d", number));
        }
        if (!platform::FileExists(names[0]) && !platform::FileExists(names[1])) return names;
    }
    return std::nullopt;
}

} // namespace desktools
