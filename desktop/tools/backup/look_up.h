// Looks up an object that is expected to exist.
#pragma once

#include "platform/control/clock.h"
#include "platform/desktop/objects.h"

#include <utility>

namespace desktools {

// A shell that is just starting gets a second chance, but only once: a restore may miss thousands.
inline HOBJECT LookUp(const std::string& name) {
    constexpr uint32_t kPatience = 300;
    static bool hasWaited = false;
    const HOBJECT object = WinQueryObject(name.c_str());
    if (object || std::exchange(hasWaited, true)) return object;
    platform::Wait(kPatience);
    return WinQueryObject(name.c_str());
}

} // namespace desktools
