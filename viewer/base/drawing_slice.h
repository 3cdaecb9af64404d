// Lets lengthy drawing yield to user input.
#pragma once

#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/base/app_server.h"

#include <utility>

namespace viewer {

// Whether a key press or a click is waiting to be handled. Returns false while the viewer follows the mouse
// with a button held.
inline bool InputIsWaiting() {
    RTWord data = 0;
    const UICancelProc interrupt = UIAppGetDrawingInterruptProc(&data);
    return interrupt && interrupt(data);
}

// Whether the user has pressed Esc, or wants to close a window or to quit. This function also works while the
// viewer follows the mouse with a button held.
inline bool DrawingIsCanceled() {
    RTWord data = 0;
    const UICancelProc cancel = UIAppGetCancelProc(&data);
    return cancel && cancel(data);
}

// While an object of this class exists, a key or a click ends any wait for data from a slow server.
class WaitUntilInput : RTWaitLimit {
public:
    WaitUntilInput() : RTWaitLimit([](RTWord) -> RTBool { return InputIsWaiting(); }, 0) {}
};

// The limit for one step of drawing at idle time. The step is over after a fifth of a second, or as soon as
// user input is waiting.
class DrawingSlice {
public:
    bool IsOver() const { return RTTicks() - start_ >= kTicks || InputIsWaiting(); }

private:
    static constexpr uint32_t kTicks = 12;
    uint32_t start_ = RTTicks();
};

// While an object of this class exists, user input can interrupt the drawing of PDF form objects on canvases.
// No form is interrupted in the first half second, because nearly all forms are finished by then. The caller
// must draw an interrupted form again.
class InterruptibleForms {
public:
    InterruptibleForms() : outer_(std::exchange(current_, this)) {}
    ~InterruptibleForms() { current_ = outer_; }
    InterruptibleForms(const InterruptibleForms&) = delete;
    InterruptibleForms& operator=(const InterruptibleForms&) = delete;

    bool AreInterrupted() {
        return isInterrupted_ = isInterrupted_ ||
                                (RTTicks() - start_ >= kTicks && (InputIsWaiting() || DrawingIsCanceled()));
    }
    static RTBool Ask(RTWord) { return current_ && current_->AreInterrupted(); }

private:
    static constexpr uint32_t kTicks = 30;
    static inline InterruptibleForms* current_ = nullptr;
    InterruptibleForms* const outer_;
    const uint32_t start_ = RTTicks();
    bool isInterrupted_ = false;
};

} // namespace viewer
