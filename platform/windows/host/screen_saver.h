// Keeps the host's screen on while a page is shown in full screen.
//
// Most desktops of the host have a service for this on the user's message bus. For the others, this class
// regularly resets the time since the last input. SDL can do both, too, but without the service it never lets
// the screen saver start again.
//
// Internal to platform/windows.
#pragma once

#include <cstdint>
#include <future>
#include <optional>

struct SDL_Window;

namespace platform {

class ScreenSaver {
public:
    // The time, in milliseconds, within which Hold must be called again to keep the screen on.
    static constexpr int kStep = 20'000;

    // Keeps the screen on if `isHeld` is true, and otherwise lets the screen saver start again. While the
    // screen is kept on, call this at least every kStep milliseconds.
    void Hold(bool isHeld, SDL_Window* window);
    bool IsHeld() const { return held_.has_value(); }

private:
    std::optional<std::promise<void>> held_; // the service is told when this is destroyed
    uint32_t heldAt_ = 0;
};

} // namespace platform
