// Lets the client cancel a long operation.
// Internal to graphics.
#pragma once

#include "graphics/drawlib.h"

namespace graphics {

struct Canceled {}; // thrown to leave the operation, as when memory runs out

struct CancelCheck {
    static constexpr uint32_t kStepsBetween = 4096;
    static constexpr int64_t kPixelsBetween = 16 << 20;

    DRWCancelProc procedure = nullptr;
    RTWord clientData = 0;
    uint32_t steps = 0;
    int64_t pixels = 0; // painted since the procedure was last called for them

    // For each piece of work of some microseconds at most.
    void Step() {
        if (++steps % kStepsBetween == 0) [[unlikely]]
            Ask();
    }
    // Before an operation paints: many short ones can fill large areas.
    void BeforePainting() {
        if (pixels < kPixelsBetween) return;
        pixels = 0;
        Ask();
    }

private:
    void Ask() const {
        if (procedure && procedure(clientData)) throw Canceled();
    }
};

} // namespace graphics
