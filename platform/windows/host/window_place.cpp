#include "platform/windows/host/window_place.h"

#include "platform/control/processes/machine.h"
#include "platform/profile/profile.h"
#include "platform/windows/host/host_scale.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <span>
#include <string>
#include <utility>

namespace platform {

namespace {

// How long window managers can still move or resize the window after the monitors have changed, or after they
// were asked for another size, in milliseconds.
constexpr uint32_t kSettling = 1000;

// The user profile keeps the size of each program's window as a text: "1200x900", with "+" if it was
// maximized.
constexpr char kApplication[] = "PM_Host";
const char* SizeKey() { return program_invocation_short_name; }

// Returns the left or upper edge of a new window. `from` is the left or upper edge of the part of the monitor
// that has no panels. `room` is the width or height of this part, minus that of the window.
//
// The window opens in the middle, but is moved by one step for each program that is already running.
int FreePlace(int from, int room) {
    constexpr int kStep = 32;
    const int others = int(NumberedProcesses().size()) - 1;
    return room > 0 ? from + (room / 2 + kStep * others) % room : from;
}

POINTL Larger(POINTL a, POINTL b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

POINTL PlaceOf(SDL_Window* window) {
    POINTL place = {};
    SDL_GetWindowPosition(window, &place.x, &place.y);
    return place;
}

// Returns the rectangle of a window with this size, including the frame of the window manager.
Box FrameOf(SDL_Window* window, Point size) {
    int x = 0, y = 0, left = 0, top = 0, right = 0, bottom = 0;
    SDL_GetWindowPosition(window, &x, &y);
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    return {x - left, y - top, x + size.x + right, y + size.y + bottom};
}

// Moves a window on X so that it can grow from the size `from` to the size `to` on its monitor. Some window
// managers would let it grow beyond the monitor's edge. Returns `to`, as far as the monitor has room for it.
POINTL MakeRoomOnMonitor(SDL_Window* window, POINTL from, POINTL to) {
    int x = 0, y = 0;
    SDL_GetWindowPosition(window, &x, &y);
    const auto monitor = FindXMonitor(Point{x + from.x / 2, y + from.y / 2});
    if (!monitor) return to;
    const Box frame = FrameOf(window, {0, 0}), &room = monitor->room;
    const Box inside = {room.left + x - frame.left, room.top + y - frame.top, room.right + x - frame.right,
                        room.bottom + y - frame.bottom};
    const int left = std::max(std::min(x, inside.right - to.x), inside.left),
              top = std::max(std::min(y, inside.bottom - to.y), inside.top);
    if (left != x || top != y) SDL_SetWindowPosition(window, left, top);
    return {std::min(to.x, inside.right - inside.left), std::min(to.y, inside.bottom - inside.top)};
}

} // namespace

HostPlace WindowPlace::AtStart(const Box& room, int widest) {
    constexpr int kTitleBar = 40, kBorders = 12; // of the window manager
    const int roomWidth = room.right - room.left, roomHeight = room.bottom - room.top;
    int width = std::min(roomWidth * 9 / 10, widest), height = roomHeight * 9 / 10;
    char stored[32], maximized = 0;
    PrfQueryProfileString(HINI_USERPROFILE, kApplication, SizeKey(), "", stored, sizeof stored);
    if (int w = 0, h = 0; std::sscanf(stored, "%5dx%5d%c", &w, &h, &maximized) >= 2 && w >= 320 && h >= 240)
        width = w > roomWidth ? roomWidth - kBorders : w,
        height = h > roomHeight ? roomHeight - kTitleBar : h, chosen_.size = {w, h};
    else
        chosen_.size = {width, height};
    normalSize_ = {width, height};
    isMaximized_ = maximized;
    const POINTL place = {FreePlace(room.left, roomWidth - width),
                          FreePlace(room.top, roomHeight - height - kTitleBar)};
    isFitted_ = chosen_.size != normalSize_;
    last_ = fitting_ = {chosen_.place = place, normalSize_};
    return {place.x, place.y, width, height, isMaximized_};
}

// Returns the size that the user has chosen for the window, and whether it was maximized. The caller holds
// `mutex_`.
WindowPlace::Chosen WindowPlace::ByUser() const {
    if (normalSize_ == givenSize_) return {beforeGiven_.size, beforeGiven_.isMaximized || isMaximized_};
    return {isFitted_ && normalSize_ == fitting_.size ? chosen_.size : normalSize_, isMaximized_};
}

void WindowPlace::Store() {
    std::unique_lock lock(mutex_);
    const auto [size, isMaximized] = ByUser();
    lock.unlock();
    const std::string text = std::to_string(size.x) + "x" + std::to_string(size.y) + (isMaximized ? "+" : "");
    PrfWriteProfileString(HINI_USERPROFILE, kApplication, SizeKey(), text.c_str());
}

// The window manager may choose a size that differs from `size`. So this function does not store the new
// size, but leaves this to Follow.
void WindowPlace::Resize(SDL_Window* window, POINTL size) {
    SDL_Rect room = {0, 0, 1280, 960};
    SDL_GetDisplayUsableBounds(0, &room);
    std::unique_lock lock(mutex_);
    beforeGiven_ = ByUser();
    givenSize_ = normalSize_;
    givenAt_ = SDL_GetTicks();
    // The window gets at most nine tenths of the room on the display, so that the title bar fits, too.
    requested_ = {std::min(size.x, room.w * 9 / 10), std::min(size.y, room.h * 9 / 10)};
    lock.unlock();
    SDL_RestoreWindow(window); // a maximized window would keep its size
    if (const std::optional<XWindow> onX = XWindowOf(window)) Unmaximize(*onX);
    SDL_SetWindowSize(window, requested_.x, requested_.y);
}

void WindowPlace::Follow(SDL_Window* window, const SDL_WindowEvent& event) {
    // SDL may have reported wrongly that a maximized window was restored (see CorrectState in
    // first_window.cpp). It corrects the flags when it handles the next events.
    if (event.event == SDL_WINDOWEVENT_RESTORED) SDL_PumpEvents();
    const uint32_t flags = SDL_GetWindowFlags(window);
    if (flags & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED)) return;
    const std::lock_guard lock(mutex_);
    isMaximized_ = flags & SDL_WINDOW_MAXIMIZED;
    const POINTL size = {event.data1, event.data2};
    if (event.event != SDL_WINDOWEVENT_SIZE_CHANGED || isMaximized_ || size == Larger(normalSize_, least_))
        return;
    normalSize_ = size;
    // A busy window manager may need more than kSettling milliseconds to resize the window. So the requested
    // size never counts as chosen by the user.
    const bool isRequested = size == Larger(requested_, least_);
    if (givenSize_ != POINTL() && (isRequested || SDL_GetTicks() - givenAt_ <= kSettling)) givenSize_ = size;
}

// Some window managers do not enlarge a window that is smaller than its minimum size, so this function
// enlarges it. A maximized window is changed only after it is restored, because some window managers would
// otherwise forget its normal size.
void WindowPlace::KeepRoom(SDL_Window* window, POINTL least) {
    if (SDL_GetWindowFlags(window) & (SDL_WINDOW_MAXIMIZED | SDL_WINDOW_FULLSCREEN)) return;
    if (std::exchange(wanted_, least) == least) return;
    const std::optional<XWindow> onX = XWindowOf(window);
    const POINTL from = Larger(normalSize_, least_), to = Larger(normalSize_, least);
    if (onX && Larger(from, to) != from) {
        const POINTL place = PlaceOf(window), room = MakeRoomOnMonitor(window, from, to);
        if (place != movedTo_) movedFrom_ = place;
        movedTo_ = PlaceOf(window);
        least = {std::min(least.x, room.x), std::min(least.y, room.y)};
    }
    least_ = least;
    onX ? SetLeastSize(*onX, {least.x, least.y}) : SDL_SetWindowMinimumSize(window, least.x, least.y);
    const POINTL size = Larger(normalSize_, least);
    if (size != from) SDL_SetWindowSize(window, size.x, size.y);
    if (size != normalSize_ || movedFrom_ == movedTo_) return;
    if (PlaceOf(window) == movedTo_) SDL_SetWindowPosition(window, movedFrom_.x, movedFrom_.y);
    movedTo_ = movedFrom_;
}

// Moves the window back into sight after the monitors have changed. Returns true if the caller must call this
// function again soon.
//
// If the monitors change while the window is maximized or full screen, some window managers later restore it
// to a position that is no longer visible. So this function also checks the position after the window was
// restored.
bool WindowPlace::StayInSight(SDL_Window* window) {
    const std::optional<XWindow> onX = XWindowOf(window);
    const uint32_t flags = SDL_GetWindowFlags(window);
    if (!onX || flags & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED)) return false;
    Point size = {};
    SDL_GetWindowSize(window, &size.x, &size.y);
    const Box frame = FrameOf(window, size);
    const int x = (frame.left + frame.right) / 2, y = (frame.top + frame.bottom) / 2;
    const std::vector<Box> monitors = XMonitorsOf(onX->display);
    const Area sight{std::span<const Box>(monitors)};
    const bool isMaximized = flags & SDL_WINDOW_MAXIMIZED;
    if (isMaximized && !(sight & Box{x, y, x + 1, y + 1}).Empty()) {
        // The maximized window is in sight. But if the monitors have changed shortly before, it may be out of
        // sight after it is restored. So `monitors_` is cleared. This function then checks the position when
        // the window is restored, because it takes the monitors for new ones.
        //
        // If the user has maximized the window more than kSettling milliseconds after the change, `monitors_`
        // is kept. The position is then not checked, because the user may have chosen it.
        if (SDL_GetTicks() - changedAt_ <= kSettling) monitors_.clear();
        return false;
    }
    const Placed now = {PlaceOf(window), normalSize_};
    std::unique_lock lock(mutex_);
    if (monitors != monitors_) {
        if (last_.place != fitting_.place) chosen_.place = last_.place;
        if (last_.size != fitting_.size) chosen_.size = last_.size, isFitted_ = false;
        haveChanged_ = !monitors_.empty();
        mayReturn_ = isFitted_ && haveChanged_;
        monitors_ = monitors, movedAt_ = changedAt_ = SDL_GetTicks();
    }
    last_ = now;
    if (frame != lastFrame_) lastFrame_ = frame, movedAt_ = SDL_GetTicks();
    const bool isSettling = movedAt_ - changedAt_ <= kSettling;
    if (isSettling && haveChanged_) fitting_ = now; // the window manager may also have placed the window
    lock.unlock();
    if (!isSettling || (!mayReturn_ && (Area(frame) - sight).Empty())) return false;
    if (SDL_GetTicks() - movedAt_ < uint32_t(kLook) || SDL_GetGlobalMouseState(nullptr, nullptr)) return true;
    if (isMaximized) SDL_RestoreWindow(window); // a window is always maximized on the monitor where it is
    const auto [left, top] = chosen_.place;
    const Area chosen = Box{left, top, left + chosen_.size.x, top + chosen_.size.y};
    const bool hasRoom = (chosen - sight).Empty(); // the frame may be out of sight
    if (mayReturn_ && now.place != chosen_.place && hasRoom) SDL_SetWindowPosition(window, left, top);
    const POINTL from = isMaximized ? normalSize_ : POINTL{size.x, size.y};
    const POINTL wanted = mayReturn_ ? Larger(chosen_.size, least_) : from,
                 to = MakeRoomOnMonitor(window, from, wanted);
    if (to != from) SDL_SetWindowSize(window, to.x, to.y);
    if (isMaximized) SDL_MaximizeWindow(window);
    const Placed fitting = {PlaceOf(window), to};
    lock.lock();
    isFitted_ |= !hasRoom, last_ = fitting_ = fitting, movedAt_ = SDL_GetTicks();
    mayReturn_ = mayReturn_ && to != wanted; // the window manager may still use the size of the old monitors
    return mayReturn_;
}

// Switches full screen on or off. If the window was maximized before, SDL 2 does not maximize it again
// afterwards, so this function does. On Wayland, SDL also forgets the size of the window, so this function
// sets it.
//
// On Wayland, a maximized window is restored before it becomes full screen. Otherwise the maximized window
// could later be too tall by the height of SDL's title bar, and a compositor may end a program with such a
// window. Weston also ends the program if the window is restored while it is full screen.
void WindowPlace::SetFullScreen(SDL_Window* window, bool on, bool isWayland) {
    const bool isFullScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    if (on && isWayland && isMaximized_) SDL_RestoreWindow(window);
    SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // If the compositor has already ended full screen, the window keeps its present size.
    if (on || !isFullScreen) return;
    if (isWayland) {
        SDL_PumpEvents();
        SDL_SetWindowSize(window, normalSize_.x, normalSize_.y);
        SDL_PumpEvents();
    }
    // If the window was maximized before it became full screen, it is maximized again. But on X, it may still
    // be maximized if SDL 2 is a layer over SDL 3. SDL_MaximizeWindow is then not called, because SDL 3 would
    // not notice afterwards that the window must be drawn again.
    if (isMaximized_ && (isWayland || !(SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED)))
        SDL_MaximizeWindow(window);
}

} // namespace platform
