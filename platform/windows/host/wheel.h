// Scrolling with the wheel of a mouse, or with fingers on a touchpad.
//
// Both scroll by lines. An action that has no lines, such as turning a page, is done once for each notch. A
// notch of the wheel is three lines. For fingers, it has more, so that a short movement turns only one page.
// Internal to platform/windows.
#pragma once

#include <cstdint>
#include <functional>

struct SDL_MouseWheelEvent;

namespace platform {

class Wheel {
public:
    // Scrolls as far as `event` says. SDL counts this distance in notches of a wheel, even if the user
    // scrolls with fingers on a touchpad.
    //
    // `linesByFingers` must return 0 if the user turns a wheel. For a touchpad, it must return the number of
    // lines to scroll for each notch that SDL counts. It is called only for the first event after a pause,
    // because it can take long (see LinesByFingers in fingers.h).
    void Turned(const SDL_MouseWheelEvent& event, const std::function<float()>& linesByFingers);

private:
    struct Way {
        float rest = 0; // the part of a line that has not been scrolled yet
        int notch = 0;  // the number of lines since the last full notch
    };
    static void MoveFingers(Way& way, float lines, bool sideways);

    Way up_, left_;
    float linesByFingers_ = 0;
    uint32_t last_ = 0; // the time of the last event, as a value of SDL_GetTicks
};

} // namespace platform
