// Keeps the host's screen on while a page is shown in full screen, which may stay for an hour.
//
// Most desktops have a service for this on the user's message bus. Elsewhere programs measure the time since
// the last key or movement, and so does the X server itself; there that time is set back regularly. SDL knows
// both ways, but without such a service it never lets the screen saver start again.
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
    static constexpr int kStep = 20'000; // in milliseconds

    // To be called at least once in each step while it is held. It can also start again when this program
    // ends in whatever way.
    void Hold(bool isHeld, SDL_Window* window);
    bool IsHeld() const { return held_.has_value(); }

private:
    std::optional<std::promise<void>> held_; // when it goes, the service is notified
    uint32_t heldAt_ = 0;
};

} // namespace platform
