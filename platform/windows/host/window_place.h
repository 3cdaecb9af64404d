// Where the host's window is and how large, which the user, the window manager and we change.
//
// When a monitor has gone or become smaller, some window managers leave the window where none is any more, or
// only a corner of it in sight. Then it is moved and made smaller here. It returns when there is room again,
// as after a game or with a projector, unless the user has given it another size meanwhile.
//
// For the host's thread, except Store. Places and sizes are in points, without the frame.
// Internal to platform/windows.
#pragma once

#include "platform/windows/host/first_window.h"
#include "platform/windows/host/late_sdl.h"

#include <mutex>
#include <vector>

namespace platform {

class WindowPlace {
public:
    // For a new window: the stored size, otherwise most of the room.
    HostPlace AtStart(const Box& room, int widest);
    void Store(); // the size, in the user profile; also right after the display is lost

    void Follow(SDL_Window* window, const SDL_WindowEvent& event); // after each event of the window
    bool IsMaximized() const { return isMaximized_; }

    // Makes the window at least this large, on X as far as the monitor has room. The window gets its size and
    // place back when less is needed.
    void KeepRoom(SDL_Window* window, POINTL least);

    // To be called after a change of the window or the monitors. Returns true if it is to be called again
    // after kLook milliseconds, because the window manager or the user may be moving the window.
    bool StayInSight(SDL_Window* window);
    static constexpr int kLook = 100;

    void SetFullScreen(SDL_Window* window, bool on, bool isWayland);

private:
    struct Placed {
        POINTL place, size; // the size is like normalSize_
    };

    std::mutex mutex_;         // for what Store needs
    bool isMaximized_ = false; // and not full screen
    POINTL normalSize_ = {};   // when neither maximized nor full screen, nor enlarged for a dialog
    POINTL wanted_ = {};       // the latest argument of KeepRoom
    POINTL least_ = {};        // as much of `wanted_` as the monitor has room for
    // The places from which and to which KeepRoom has moved the window. They are equal if it has not.
    POINTL movedFrom_ = {}, movedTo_ = {};
    std::vector<Box> monitors_; // on X, when the window was last placed
    bool haveChanged_ = false;  // since the start
    uint32_t placedAt_ = 0, movedAt_ = 0;
    Box lastFrame_ = {};             // of the window manager
    Placed last_ = {}, chosen_ = {}; // at the last look; by the user
    Placed fitting_ = {};            // after the monitors changed
    bool isFitted_ = false;          // by us, because there was no room for it as it was chosen
    bool mayReturn_ = false;         // there may be room again
};

} // namespace platform
