// Lets lengthy drawing yield to user input.
#pragma once

#include "support/util.h"
#include "viewer/base/app_server.h"

namespace viewer {

// Whether a key or a click is waiting to be handled.
inline bool InputIsWaiting() {
    RTWord data = 0;
    const UICancelProc interrupt = UIAppGetDrawingInterruptProc(&data);
    return interrupt && interrupt(data);
}

// The time that one step of idle drawing may take, from its construction on.
class DrawingSlice {
public:
    bool IsOver() const { return RTTicks() - start_ >= kTicks || InputIsWaiting(); }

private:
    static constexpr uint32_t kTicks = 12;
    uint32_t start_ = RTTicks();
};

} // namespace viewer
