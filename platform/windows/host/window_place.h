// The position and size of the host's window.
//
// After a monitor was removed or has become smaller, some window managers leave the window out of sight. This
// class then moves it back, and makes it smaller if necessary. When there is room again, the window returns
// to its old place, unless the user has changed its size in the meantime.
//
// Only the host's thread may call these functions, except Store. Positions and sizes are in points, without
// the frame of the window manager.
// Internal to platform/windows.
#pragma once

#include "platform/windows/host/first_window.h"
#include "platform/windows/host/late_sdl.h"

#include <mutex>
#include <vector>

namespace platform {

class WindowPlace {
public:
    // Returns where a new window opens. It has the stored size, as far as `room` allows. If none was stored,
    // it fills most of `room`, but is at most `widest` wide.
    HostPlace AtStart(const Box& room, int widest);

    // Writes the size that the user has chosen for the window to the user profile. This also works right
    // after the display is lost.
    void Store();

    // Resizes the window for a document. Until the user resizes the window, Store ignores the new size, and
    // stores the one that the user has chosen before.
    void Resize(SDL_Window* window, POINTL size);

    // Notes the size of the window, and whether it is maximized. Call this after each event of the window.
    void Follow(SDL_Window* window, const SDL_WindowEvent& event);
    bool IsMaximized() const { return isMaximized_; }

    // Makes the window at least as large as `least`, but on X not larger than the monitor. When a later call
    // needs less, the window returns to its former size and position.
    void KeepRoom(SDL_Window* window, POINTL least);

    // Moves the window back into sight if necessary. Call this after a change of the window or the monitors.
    // If it returns true, the window may still be moving, so call it again after kLook milliseconds.
    bool StayInSight(SDL_Window* window);
    static constexpr int kLook = 100;

    void SetFullScreen(SDL_Window* window, bool on, bool isWayland);

private:
    struct Placed {
        POINTL place, size; // the size has the meaning of normalSize_
    };
    struct Chosen {
        POINTL size;
        bool isMaximized;
    };
    Chosen ByUser() const;

    std::mutex mutex_; // protects the members that Store reads
    // Whether the window is maximized. If it is full screen, whether it was maximized before.
    bool isMaximized_ = false;
    // The size of the window when it is neither maximized nor full screen, nor enlarged for a dialog.
    POINTL normalSize_ = {};
    POINTL givenSize_ = {};   // the value that normalSize_ has got from Resize; {} if Resize was not called
    Chosen beforeGiven_ = {}; // what the user had chosen before that
    POINTL requested_ = {};   // the size that Resize has last requested
    uint32_t givenAt_ = 0;    // when Resize was called, as a value of SDL_GetTicks
    POINTL wanted_ = {};      // the argument of the last call of KeepRoom
    POINTL least_ = {};       // as much of `wanted_` as the monitor has room for
    // The positions from which and to which KeepRoom has moved the window. They are equal if KeepRoom has not
    // moved it.
    POINTL movedFrom_ = {}, movedTo_ = {};
    // The monitors for which StayInSight has last checked the place of the window. Only used on X.
    std::vector<Box> monitors_;
    // Whether `monitors_` already contained other monitors when StayInSight last stored monitors there.
    bool haveChanged_ = false;
    // The times at which the monitors have last changed, and at which the window has last moved, as values of
    // SDL_GetTicks.
    uint32_t changedAt_ = 0, movedAt_ = 0;
    Box lastFrame_ = {}; // the frame of the window manager at the last call of StayInSight
    // The position and size at the last call of StayInSight, and those that the user has chosen.
    Placed last_ = {}, chosen_ = {};
    Placed fitting_ = {}; // the position and size of the window soon after the monitors changed
    // Whether the window was moved or made smaller, because there was no room for it at the position and with
    // the size that the user has chosen.
    bool isFitted_ = false;
    // Whether StayInSight should try to return the window to the position and size that the user has chosen.
    // Becomes true if the monitors change while `isFitted_` is true, because there may be enough room now.
    bool mayReturn_ = false;
};

} // namespace platform
