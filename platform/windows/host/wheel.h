// The wheel of a mouse, and fingers on a touchpad.
//
// Both scroll by lines. What can't be done by lines, such as turning a page, is done once for each notch. A
// notch of the wheel is three lines. Fingers scroll as far as they move, and a notch of theirs is longer, so
// that a short stroke turns only one page.
// Internal to platform/windows.
#pragma once

#include <cstdint>
#include <functional>

struct SDL_MouseWheelEvent;

namespace platform {

class Wheel {
public:
    // The function is called when a movement begins; see fingers.h.
    void Turned(const SDL_MouseWheelEvent& event, const std::function<float()>& linesByFingers);

private:
    struct Way {
        float rest = 0; // of a line
        int notch = 0;  // lines of the present one
    };
    static void MoveFingers(Way& way, float lines, bool sideways);

    Way up_, left_;
    float linesByFingers_ = 0;
    uint32_t last_ = 0; // when it turned, in SDL's milliseconds
};

} // namespace platform
