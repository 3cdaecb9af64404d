// Lets the client cancel a long operation.
// Internal to graphics.
#pragma once

#include "graphics/drawlib.h"

namespace graphics {

struct Canceled {}; // thrown to leave the operation, as when memory runs out

struct CancelCheck {
    static constexpr uint32_t kStepsBetween = 4096;

    DRWCancelProc procedure = nullptr;
    RTWord clientData = 0;
    uint32_t steps = 0;

    // For each piece of work of some microseconds at most.
    void Step() {
        if (++steps % kStepsBetween == 0 && procedure && procedure(clientData)) [[unlikely]]
            throw Canceled();
    }
};

} // namespace graphics
