// The time that one call of a view's drawing may take, and what may cut it short.
// Internal to viewer.
#pragma once

#include "support/util.h"
#include "viewer/view/view.h"

#include <algorithm>
#include <utility>

namespace viewer {

// A procedure that is asked whether to stop, or none.
struct Poll {
    RTBool (*procedure)(RTWord clientData) = nullptr;
    RTWord clientData = 0;

    bool operator()() const { return procedure && procedure(clientData); }
};

// Waiting input is not looked at in the first moments. So a page that is quick to draw is shown whole
// even while a key repeats, and a slow one gets on in every slice.
class TimeSlice {
public:
    // An interrupted drawing goes on in the next slice; a cancelled one is given up.
    TimeSlice(int32_t pass, int32_t ticks, Poll cancel, Poll interrupt)
        : ticks_(pass == kDrawAll ? 0 : uint32_t(std::max(ticks, 1))),
          undisturbedTicks_(pass == kDrawContinue ? 1 : 2), cancel_(cancel), interrupt_(interrupt) {}

    bool IsEndless() const { return ticks_ == 0; }
    bool IsOver() const { return !IsEndless() && (Elapsed() >= ticks_ || IsInterrupted()); }

    // For the document model, which counts in milliseconds and takes 0 for no limit.
    int32_t Budget() const {
        constexpr int32_t kMillisecondsPerTick = 16;
        return IsEndless() ? 0 : std::max(int32_t(ticks_ - Elapsed()), 1) * kMillisecondsPerTick;
    }

    // For the document model too, with Word() as their client data.
    static RTBool AskCancel(RTWord word) {
        const auto* slice = reinterpret_cast<const TimeSlice*>(word);
        return slice->Elapsed() >= slice->undisturbedTicks_ && slice->cancel_();
    }
    static RTBool AskInterrupt(RTWord word) {
        return reinterpret_cast<const TimeSlice*>(word)->IsInterrupted();
    }
    RTWord Word() const { return reinterpret_cast<RTWord>(this); }

private:
    uint32_t Elapsed() const { return RTTicks() - start_; }

    // The contents ask after every few operators; once in a tick is enough.
    bool IsInterrupted() const {
        if (IsEndless() || isInterrupted_) return isInterrupted_;
        const uint32_t elapsed = Elapsed();
        if (elapsed >= undisturbedTicks_ && std::exchange(askedAt_, elapsed) != elapsed)
            isInterrupted_ = interrupt_();
        return isInterrupted_;
    }

    const uint32_t start_ = RTTicks();
    const uint32_t ticks_, undisturbedTicks_;
    const Poll cancel_, interrupt_;
    mutable uint32_t askedAt_ = 0;
    mutable bool isInterrupted_ = false;
};

} // namespace viewer
