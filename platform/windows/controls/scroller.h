// Scrolls the contents of a control smoothly, with a scroll bar at its edge.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"

namespace platform {

class Scroller {
public:
    Scroller(HWND window, bool vertical) : window_(window), vertical_(vertical) {}

    // Sets the size of the contents, of their visible part, and of one line, in units (logical pixels).
    void SetExtent(int32_t content, int32_t page, int32_t line);
    // Shows the scroll bar at `rect`. An empty rectangle hides it.
    void PlaceBar(const RECTL& rect);

    int32_t Last() const { return content_ > page_ ? content_ - page_ : 0; }
    int32_t Position() const { return position_; }
    // Returns the position at which smooth scrolling will end, or the current position if nothing is
    // scrolling.
    int32_t Goal() const { return goal_; }

    // Scrolls to `position`. Returns the distance from the former position, in units (logical pixels). The
    // distance is positive if the contents were scrolled toward their end.
    int32_t GoTo(int32_t position);
    // Scrolls only as far as needed to show the contents from `from` to `to`. Returns how far the contents
    // were scrolled (see GoTo).
    int32_t Show(int32_t from, int32_t to);
    // Handles an SB_ command of the scroll bar or the wheel. Returns how far the contents were scrolled (see
    // GoTo).
    int32_t Command(uint16_t command);
    // Does the next step of smooth scrolling. Call this for each WM_TIMER with the id Timer(). Returns how
    // far the contents were scrolled (see GoTo).
    int32_t Tick();

    static constexpr uint32_t kTimer = 0x7F00; // + 1 for horizontal scrolling
    uint32_t Timer() const { return kTimer + !vertical_; }

private:
    HWND window_, bar_ = 0;
    bool vertical_;
    int32_t content_ = 0, page_ = 0, line_ = 1, position_ = 0, goal_ = 0;
};

} // namespace platform
