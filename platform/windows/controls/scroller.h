// Scrolling the contents of a control, pixel by pixel, with a scroll bar at its edge that
// shows itself when there is more than fits.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"

namespace platform {

class Scroller {
public:
    Scroller(HWND window, bool vertical) : window_(window), vertical_(vertical) {}

    // How much there is, how much of it is visible, and what one line is, in pixels.
    void SetExtent(int32_t content, int32_t page, int32_t line);
    // The bar's place; an empty rectangle hides it.
    void PlaceBar(const RECTL& rect);

    int32_t Last() const { return content_ > page_ ? content_ - page_ : 0; }
    int32_t Position() const { return position_; }
    int32_t Goal() const { return goal_; } // where a movement that is under way will end

    // These return how far the contents moved toward their end.
    int32_t GoTo(int32_t position);
    int32_t Show(int32_t from, int32_t to); // as little as needed
    int32_t Command(uint16_t command);      // SB_ command of the bar, or the wheel
    int32_t Tick();                         // of the timer kTimer

    static constexpr uint32_t kTimer = 0x7F00; // + 1 for the horizontal one
    uint32_t Timer() const { return kTimer + !vertical_; }

private:
    HWND window_, bar_ = 0;
    bool vertical_;
    int32_t content_ = 0, page_ = 0, line_ = 1, position_ = 0, goal_ = 0;
};

} // namespace platform
