// The time limit for one call of a view's drawing procedure, and the events that can interrupt it.
// Internal to viewer.
#pragma once

#include "viewer/view/view.h"

namespace viewer {

// A procedure that is asked whether to stop, or none.
struct Poll {
    RTBool (*procedure)(RTWord clientData) = nullptr;
    RTWord clientData = 0;

    bool operator()() const { return procedure && procedure(clientData); }
};

// An interrupted drawing continues in the next slice; a canceled one is given up. Neither happens in
// the first moments. So a page that is quick to draw is shown completely even while a key repeats, and a
// slow one makes progress in every slice.
class TimeSlice {
public:
    // A slice of the pass kDrawAll has no end, and can only be canceled.
    TimeSlice(int32_t pass, int32_t ticks, Poll cancel, Poll interrupt);

    bool IsEndless() const { return ticks_ == 0; }
    bool IsOver();

    // Whether it was canceled only because an operator, such as one enormous path, could not be
    // interrupted. The drawing then has to begin again.
    bool GaveWay() const { return gaveWay_; }

    // For the document model: the milliseconds that are left, or 0 for no limit, and its two procedures.
    int32_t Budget() const;
    static RTBool AskCancel(RTWord slice);
    static RTBool AskInterrupt(RTWord slice);

private:
    uint32_t Elapsed() const;
    bool IsInterrupted();

    const uint32_t start_, ticks_, undisturbedTicks_;
    const Poll cancel_, interrupt_;
    uint32_t lastChance_ = 0; // the tick in which it could last have been interrupted
    bool isInterrupted_ = false, gaveWay_ = false;
};

} // namespace viewer
