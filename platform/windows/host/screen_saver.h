// Keeps the host's screen on while a page is shown in full screen, because the user may look at it for an
// hour without touching the keyboard or the mouse.
//
// Most desktops of the host have a service for this on the user's message bus. On the others, the X server
// and the screen savers measure the time since the last input, and this class resets that time regularly. SDL
// can do both, too. But if there is no such service, SDL never lets the screen saver start again.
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
    // The longest time between two calls of Hold while the screen is kept on, in milliseconds.
    static constexpr int kStep = 20'000;

    // Keeps the screen on if `isHeld` is true, and otherwise lets the screen saver start again. While the
    // screen is kept on, call this at least every kStep milliseconds. The screen saver can also start again
    // after this program has ended for whatever reason.
    void Hold(bool isHeld, SDL_Window* window);
    bool IsHeld() const { return held_.has_value(); }

private:
    std::optional<std::promise<void>> held_; // the service is told when this is destroyed
    uint32_t heldAt_ = 0;
};

} // namespace platform
