// Looks up an object that is expected to exist.
#pragma once

#include "platform/control/clock.h"
#include "platform/desktop/objects.h"

#include <utility>

namespace desktools {

// Returns the object with this identifier or path, or 0 if there is none. If the object is not found, waits a
// moment and tries again, because the shell may just be starting. This second attempt is made only once in
// each process.
inline HOBJECT LookUp(const std::string& name) {
    constexpr uint32_t kPatience = 300;
    static bool hasWaited = false;
    const HOBJECT object = WinQueryObject(name.c_str());
    if (object || std::exchange(hasWaited, true)) return object;
    platform::Wait(kPatience);
    return WinQueryObject(name.c_str());
}

} // namespace desktools
