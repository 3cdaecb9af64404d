#include "viewer/page/drawing/time_slice.h"

#include "support/util.h"
#include "viewer/base/calls.h"

#include <algorithm>
#include <utility>

namespace viewer {

namespace {
constexpr int32_t kMillisecondsPerTick = 16;
// The first tick has begun before the slice, and may end at once. Only after two ticks is it certain that a
// whole one has passed.
constexpr uint32_t kWholeTick = 2;
} // namespace

TimeSlice::TimeSlice(int32_t pass, int32_t ticks, Poll cancel, Poll interrupt)
    : start_(RTTicks()), ticks_(pass == kDrawAll ? 0 : uint32_t(std::max(ticks, 1))),
      undisturbedTicks_(pass == kDrawContinue ? 1 : kWholeTick), cancel_(cancel), interrupt_(interrupt) {}

uint32_t TimeSlice::Elapsed() const { return RTTicks() - start_; }

bool TimeSlice::IsOver() { return !IsEndless() && (Elapsed() >= ticks_ || IsInterrupted()); }

int32_t TimeSlice::Budget() const {
    return IsEndless() ? 0 : std::max(int32_t(ticks_ - Elapsed()), 1) * kMillisecondsPerTick;
}

// Called after every few operators of a page. Checks whether input is waiting, but only once in each tick,
// because that is often enough.
bool TimeSlice::IsInterrupted() {
    if (IsEndless() || isInterrupted_) return isInterrupted_;
    const uint32_t now = Elapsed();
    if (std::exchange(lastChance_, now) != now && now >= undisturbedTicks_) isInterrupted_ = interrupt_();
    return isInterrupted_;
}

RTBool TimeSlice::AskInterrupt(RTWord slice) { return FromWord<TimeSlice*>(slice)->IsInterrupted(); }

RTBool TimeSlice::AskCancel(RTWord word) {
    TimeSlice& slice = *FromWord<TimeSlice*>(word);
    const uint32_t now = slice.Elapsed();
    if (now < slice.undisturbedTicks_) return false;
    if (slice.cancel_()) return true;
    slice.gaveWay_ = !slice.IsEndless() && now - slice.lastChance_ >= kWholeTick && slice.interrupt_();
    return slice.gaveWay_;
}

} // namespace viewer
