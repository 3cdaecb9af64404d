// Counts the work of a port, and lets the client cancel it.
// Internal to graphics.
#pragma once

#include "graphics/drawlib.h"

namespace graphics {

struct Canceled {}; // thrown to leave the operation, as when memory runs out

struct CancelCheck {
    DRWCancelProc procedure = nullptr;
    RTWord clientData = 0;
    int64_t work = 0; // nanoseconds, by estimate, that the procedure has not been called for

    // Before or after a piece of work that takes about so long.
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
