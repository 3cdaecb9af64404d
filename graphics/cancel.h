// Estimates the time that a port spends on drawing, and lets the client cancel drawing that takes long.
// Internal to graphics.
#pragma once

#include "graphics/drawlib.h"

namespace graphics {

struct Canceled {}; // the exception that ends a canceled operation

struct CancelCheck {
    DRWCancelProc procedure = nullptr;
    RTWord clientData = 0;
    int64_t work = 0; // estimated nanoseconds of drawing for which `procedure` was not called yet

    // Adds estimated time to `work`. Throws Canceled if the client wants to cancel.
    void Count(int64_t nanoseconds) {
        work += nanoseconds;
        if (work >= kDRWWorkBetweenCalls) [[unlikely]]
            Ask();
    }

private:
    void Ask() {
        if (!procedure) work = 0;
        while (work >= kDRWWorkBetweenCalls) {
            work -= kDRWWorkBetweenCalls;
            if (procedure(clientData)) throw Canceled();
        }
    }
};

} // namespace graphics
