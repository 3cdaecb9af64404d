/*
 * Turns SDL's wheel events into calls of WheelTurned. Whole notches of a wheel become three lines
 * each, while finger movements are added up as fractions until whole lines come out. After a
 * pause, Turned finds out again which of the two it has, and drops the remainders.
 */
#include "platform/windows/host/wheel.h"

#include "platform/windows/host/input.h"

#include <SDL_events.h>

#include <cmath>
#include <cstdlib>

namespace platform {

namespace {

constexpr int kWheelLines = 3, kFingerLines = 5; // the number of lines in a notch
constexpr uint32_t kPause = 400;                 // the shortest pause between two movements, in milliseconds

void TurnByNotches(int notches, bool sideways) {
    for (int i = 0; i < std::abs(notches); i++)
        WheelTurned(notches > 0 ? kWheelLines : -kWheelLines, sideways);
}

} // namespace

void Wheel::MoveFingers(Way& way, float lines, bool sideways) {
    if (lines * float(way.notch) < 0) way = {};
    for (way.rest += lines; std::abs(way.rest) >= 1;) {
        const int line = way.rest > 0 ? 1 : -1;
        way.rest -= float(line);
        way.notch = (way.notch + line) % kFingerLines;
        // The last argument is the number of lines still missing from a full notch: 4 after the
        // first line, 0 after the fifth.
        WheelTurned(line, sideways, way.notch ? kFingerLines - std::abs(way.notch) : 0);
    }
}

void Wheel::Turned(const SDL_MouseWheelEvent& event, const std::function<float()>& linesByFingers) {
    // The difference is unsigned, so it stays right when the time wraps around.
    if (event.timestamp - last_ > kPause) {
        up_ = left_ = {};
        linesByFingers_ = linesByFingers();
    }
    last_ = event.timestamp;
    if (linesByFingers_ > 0) {
        MoveFingers(up_, event.preciseY * linesByFingers_, false);
        MoveFingers(left_, -event.preciseX * linesByFingers_, true);
    } else {
        TurnByNotches(event.y, false);
        TurnByNotches(-event.x, true);
    }
}

} // namespace platform
