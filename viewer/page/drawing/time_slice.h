// The time limit for drawing a view, and the events that can interrupt it.
// Internal to viewer.
#pragma once

#include "viewer/view/view.h"

namespace viewer {

// A procedure that returns whether the drawing must stop. It may be null.
struct Poll {
    RTBool (*procedure)(RTWord clientData) = nullptr;
    RTWord clientData = 0;

    bool operator()() const { return procedure && procedure(clientData); }
};

// The time limit for one call of a drawing procedure. An interrupted drawing continues in the next slice. A
// canceled drawing is given up. In the first moments of a slice, a drawing is neither interrupted nor
// canceled. So a quick page is shown completely even while a key repeats, and a slow page makes progress in
// every slice.
class TimeSlice {
public:
    // If `pass` is kDrawAll, there is no time limit, and `interrupt` is never called. Then only `cancel` can
    // end the drawing early.
    TimeSlice(int32_t pass, int32_t ticks, Poll cancel, Poll interrupt);

    bool IsEndless() const { return ticks_ == 0; }
    bool IsOver();

    // Whether the drawing was canceled because input was waiting. Normally, input only interrupts a drawing,
    // which then continues in the next slice. But a single operator, such as an enormous path, can't be
    // interrupted. It is canceled instead, and the drawing must begin again.
    bool GaveWay() const { return gaveWay_; }

    // These functions tell the document model, for example PDContentDraw, when to stop drawing. Budget
    // returns how many milliseconds are left for this slice, or 0 if there is no time limit. AskCancel and
    // AskInterrupt are callbacks, whose client data is a pointer to the TimeSlice. If AskInterrupt returns
    // true, the drawing continues in the next slice. If AskCancel returns true, the drawing is given up.
    int32_t Budget() const;
    static RTBool AskCancel(RTWord slice);
    static RTBool AskInterrupt(RTWord slice);

private:
    uint32_t Elapsed() const;
    bool IsInterrupted();

    const uint32_t start_, ticks_, undisturbedTicks_;
    const Poll cancel_, interrupt_;
    uint32_t lastChance_ = 0; // the last tick in which the drawing could be interrupted
    bool isInterrupted_ = false, gaveWay_ = false;
};

} // namespace viewer
