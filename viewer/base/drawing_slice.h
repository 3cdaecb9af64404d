// Lets lengthy drawing yield to user input.
#pragma once

#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/base/app_server.h"

#include <utility>

namespace viewer {

// Whether a key or a click is waiting to be handled.
inline bool InputIsWaiting() {
    RTWord data = 0;
    const UICancelProc interrupt = UIAppGetDrawingInterruptProc(&data);
    return interrupt && interrupt(data);
}

// Whether the user has pressed Esc or wants to quit. This works also while a press of the mouse is followed.
inline bool DrawingIsCanceled() {
    RTWord data = 0;
    const UICancelProc cancel = UIAppGetCancelProc(&data);
    return cancel && cancel(data);
}

// While it lives, commands that wait for data of a slow server give way to the next key or click.
class WaitUntilInput : RTWaitLimit {
public:
    WaitUntilInput() : RTWaitLimit([](RTWord) -> RTBool { return InputIsWaiting(); }, 0) {}
};

// The time that one step of idle drawing may take, from its construction on.
class DrawingSlice {
public:
    bool IsOver() const { return RTTicks() - start_ >= kTicks || InputIsWaiting(); }

private:
    static constexpr uint32_t kTicks = 12;
    uint32_t start_ = RTTicks();
};

// While one exists, the forms that are drawn on canvases can be interrupted by user input, but not in the
// first half second: nearly all are finished by then. What was interrupted must be drawn again.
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
