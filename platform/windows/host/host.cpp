// The host's window. All of SDL's video calls are made on the thread that is started here;
// other threads queue tasks for it and wake it with an event of ours. On X the window and the
// first picture in it are there before SDL is loaded (first_window.h).
//
// SDL measures the window in points. On X a point is a pixel. A Wayland compositor can have several pixels
// for each, and these are the ones that we fill.
#include "platform/windows/host/host.h"

#include "platform/control/files/drives.h"
#include "platform/control/processes/machine.h"
#include "platform/control/text/code_page.h"
#include "platform/profile/profile.h"
#include "platform/windows/host/display_loss.h"
#include "platform/windows/host/fingers.h"
#include "platform/windows/host/first_window.h"
#include "platform/windows/host/host_clipboard.h"
#include "platform/windows/host/host_scale.h"
#include "platform/windows/host/host_thread.h"
#include "platform/windows/host/keyboard.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/screen_saver.h"
#include "platform/windows/host/wayland_window.h"
#include "platform/windows/host/wheel.h"
#include "platform/windows/message.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <functional>
#include <future>
#include <optional>
#include <semaphore>
#include <sys/mman.h>
#include <thread>

namespace platform {

namespace {

// The longest time in milliseconds until a change is shown while the program continues to draw.
// A partially painted window, or a program that is just starting, is shown later.
constexpr int kFrame = 16, kWhilePainting = 150, kAtFirst = 400;
constexpr int kRowsAtFirst = 128;

// So long after a change of the monitors window managers can still be moving the window.
constexpr uint32_t kSettling = 1000;
constexpr int kLook = 100;

constexpr int kWidest = 1600; // in units, at the first start

// The user profile keeps the size of each program's window as a text: "1200x900", with "+" if it was
// maximized.
constexpr char kApplication[] = "PM_Host";
const char* SizeKey() { return program_invocation_short_name; }

class Host {
public:
    // On the host's thread, until Stop.
    std::optional<HostScreen> Open();
    void Run();

    void Do(std::function<void()> task) {
        {
            std::lock_guard lock(mutex_);
            tasks_.push_back(std::move(task));
        }
        Wake();
    }
    void Wanted(Show when) {
        if (when == Show::Now) now_ = true;
        if (when == Show::Now ? !askedNow_.exchange(true) : !askedSoon_.exchange(true)) Wake();
    }
    void Stop() {
        if (!thread.joinable()) return;
        running_ = false;
        Wake();
        thread.join();
        LeaveHostClipboard();
    }
    // SDL is loaded after the first picture, unless it is needed earlier.
    void NeedSdl() { needsSdl_ = true; }
    bool IsLost() const { return lost_; }
    static void DisplayLost();
    SDL_Window* Window() { return window_; }
    void SetTitle(const std::string& utf8) {
        std::lock_guard lock(mutex_);
        title_ = utf8;
    }
    void SetIcon(std::shared_ptr<Pixmap> image) {
        std::lock_guard lock(mutex_);
        icon_ = std::move(image);
    }
    // Between units of the screen and points of the host's window.
    int Points(int32_t units) const { return int(std::lround(scale_.Pixel(units) / pointSize_)); }
    int32_t Units(int points) const { return scale_.Unit(int32_t(std::floor(points * pointSize_))); }

    // As the user profile keeps it; also right after the display is lost.
    std::string Size() {
        std::lock_guard lock(mutex_);
        const POINTL size = isFitted_ && normalSize_ == fitting_.size ? chosen_.size : normalSize_;
        return std::to_string(size.x) + "x" + std::to_string(size.y) + (maximized_ ? "+" : "");
    }

    bool IsWayland() const { return isWayland_; }
    bool IsOnX() const { return isOnX_; }
    void SetFullScreen(bool on);

    std::thread thread;

private:
    void Wake() {
        if (!lost_) EndWaiting();
    }
    void EndWaiting() {
        if (!wakeEvent_) return woken_.release();
        SDL_Event event = {};
        event.type = wakeEvent_;
        SDL_PushEvent(&event);
    }
    HostPlace PlaceIn(const Box& room, int widest);
    bool PlaceOnX();
    bool StartSdl(const char* driver);
    void OpenSdlWindow();
    HostScreen ScreenOf(int width, int height);
    Point WindowSize();
    HostScreen Screen();
    void ShowFirstPicture();
    bool Measure();
    void TellSize();
    void RunTasks();
    void Handle(const SDL_Event& event);
    int Patience();
    void KeepRoomForDialogs();
    bool StayInSight();
    bool IsPresented();
    void Present();
    void ComposeOnSurface(const Area& area);
    void ShowSurface(const Area& area);
    void WindowChanged(const SDL_WindowEvent& event);

    std::unique_ptr<FirstWindow> first_; // until SDL is there
    std::counting_semaphore<> woken_{0}; // while it is not
    std::atomic<bool> needsSdl_{false};
    SDL_Window* window_ = nullptr;
    std::unique_ptr<XPicture> picture_; // null: the window shows SDL's surface
    bool visible_ = false;
    std::atomic<bool> running_{true};
    std::atomic<bool> lost_{false}; // the display has gone, and with it all that we showed
    bool isWayland_ = false;
    bool isOnX_ = false; // since it was opened
    Scale scale_, xScale_;
    unsigned timesAsked_ = 0;    // for xScale_; only the last answer counts
    std::atomic<int> asking_{0}; // threads
    double pointSize_ = 1;       // in pixels
    HostPlace place_ = {};       // at the start
    POINTL least_ = {};
    POINTL normalSize_ = {}; // in points, when neither maximized nor full screen, nor enlarged for a dialog
    bool maximized_ = false; // and not full screen
    std::vector<Box> monitors_; // on X, when the window was last placed
    bool haveChanged_ = false;  // since the start
    uint32_t placedAt_ = 0;
    Box lastFrame_ = {}; // of the window manager
    uint32_t movedAt_ = 0;
    struct Placed {
        POINTL place, size; // in points, without the frame; the size is like normalSize_
    };
    Placed last_ = {}, chosen_ = {};     // at the last look; by the user
    Placed fitting_ = {};                // after the monitors changed
    bool isFitted_ = false;              // by us, because there was no room for it as it was chosen
    bool mayReturn_ = false;             // there may be room again
    std::vector<std::string> dropped_;   // files, one after the other
    std::atomic<uint32_t> wakeEvent_{0}; // 0: the window is not open yet
    std::atomic<bool> now_{false}, askedNow_{false}, askedSoon_{false};
    std::mutex mutex_;
    std::vector<std::function<void()>> tasks_;
    std::string title_;            // in UTF-8
    std::shared_ptr<Pixmap> icon_; // both for the first window

    Keyboard keyboard_;
    Wheel wheel_;
    std::unique_ptr<Pixmap> frame_; // only for unusual formats
};

Host* host = nullptr;

// Waiting for an event of the display would not end by itself.
void Host::DisplayLost() {
    host->lost_ = true;
    host->EndWaiting();
}

// Xlib parses its table of dead keys at every start, unless it has a folder to keep the result in.
void OfferComposeCache() {
    const auto folder = HostPath("C:\\CACHE");
    std::error_code error;
    if (folder) std::filesystem::create_directories(*folder, error);
    if (folder && !error) setenv("XCOMPOSECACHE", folder->c_str(), false);
}

// The middle of the room that a window leaves, and for each program that runs already a step beside it.
int FreePlace(int from, int room) {
    constexpr int kStep = 32;
    const int others = int(NumberedProcesses().size()) - 1;
    return room > 0 ? from + (room / 2 + kStep * others) % room : from;
}

std::optional<HostScreen> Host::Open() {
    // A Wayland compositor enlarges what reaches it by way of X. Looking for one when none is configured only
    // makes its library complain.
    if (getenv("WAYLAND_DISPLAY") && StartSdl("wayland")) return Screen();
    if (!getenv("SDL_VIDEODRIVER") && PlaceOnX() && (first_ = FirstWindow::Open(place_, DisplayLost))) {
        isOnX_ = true;
        return ScreenOf(place_.width, place_.height);
    }
    if (!StartSdl("x11")) return std::nullopt;
    isOnX_ = XWindowOf(window_).has_value();
    return Screen();
}

HostScreen Host::ScreenOf(int width, int height) {
    const Box units = scale_.Units({0, 0, width, height});
    return {units.right, units.bottom, scale_};
}

// In pixels; empty if SDL can't draw on the window.
Point Host::WindowSize() {
    Point size = {};
    if (picture_)
        SDL_GetWindowSize(window_, &size.x, &size.y);
    else if (const SDL_Surface* surface = SDL_GetWindowSurface(window_))
        size = {surface->w, surface->h};
    return size;
}

HostScreen Host::Screen() {
    const Point size = WindowSize();
    return ScreenOf(size.x, size.y);
}

// False without an X server.
bool Host::PlaceOnX() {
    const std::optional<XMonitor> monitor = FindXMonitor();
    if (!monitor) return false;
    xScale_ = monitor->scale;
    scale_ = ScaleFromEnvironment().value_or(xScale_);
    place_ = PlaceIn(monitor->room, scale_.Pixel(kWidest));
    return true;
}

// The stored size, otherwise most of the display.
HostPlace Host::PlaceIn(const Box& room, int widest) {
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
    maximized_ = maximized;
    const POINTL place = {FreePlace(room.left, roomWidth - width),
                          FreePlace(room.top, roomHeight - height - kTitleBar)};
    isFitted_ = chosen_.size != normalSize_;
    last_ = fitting_ = {chosen_.place = place, normalSize_};
    return {place.x, place.y, width, height, maximized_};
}

// SDL continues with the window that is there, or opens one. False if it can't show any.
bool Host::StartSdl(const char* driver) {
    if (!sdl.Load()) return false;
    SDL_SetHint(SDL_HINT_VIDEODRIVER, driver);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // what is left of SDL_QUIT means a lost display
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // Where SDL 2 is a layer over SDL 3, it would hide the scale of a Wayland display.
    SDL_SetHintWithPriority("SDL_VIDEO_WAYLAND_SCALE_TO_DISPLAY", "0", SDL_HINT_OVERRIDE);
    // The click that brings the window forward reaches what was clicked.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (first_) window_ = first_->GiveToSdl();
    first_.reset();
    if (!window_) picture_.reset();
    if (!window_ && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    const char* current = SDL_GetCurrentVideoDriver(); // not ours if SDL_VIDEODRIVER is set
    isWayland_ = SDL_strcmp(current, "wayland") == 0;
    // X takes pixels from memory; SDL has only textures for Wayland.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, isWayland_ ? "1" : "0");
    if (!window_ && (isWayland_ || (SDL_strcmp(current, "x11") == 0 && PlaceOnX()))) OpenSdlWindow();
    if (window_ && Measure()) {
        if (const auto window = XWindowOf(window_)) WatchDisplay(window->display, DisplayLost);
        WatchFingers(window_);
        Keyboard::WatchModifiers();
        wakeEvent_ = SDL_RegisterEvents(1);
        SDL_StartTextInput();
        return true;
    }
    if (window_) SDL_DestroyWindow(std::exchange(window_, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
}

void Host::OpenSdlWindow() {
    if (isWayland_) {
        SDL_Rect room = {0, 0, 1280, 960};
        SDL_GetDisplayUsableBounds(0, &room);
        place_ = PlaceIn({room.x, room.y, room.x + room.w, room.y + room.h}, kWidest);
    }
    window_ = SDL_CreateWindow("", place_.x, place_.y, place_.width, place_.height,
                               SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIDDEN | SDL_WINDOW_ALLOW_HIGHDPI |
                                   (place_.isMaximized && !isWayland_ ? SDL_WINDOW_MAXIMIZED : 0));
}

bool Host::Measure() {
    const int width = WindowSize().x;
    if (!width) return false;
    int points = 0;
    SDL_GetWindowSize(window_, &points, nullptr);
    pointSize_ = double(width) / std::max(points, 1);
    scale_ = ScaleFromEnvironment().value_or(isWayland_ ? Scale::Nearest(pointSize_) : xScale_);
    return true;
}

// The window's size or its scale may have changed.
void Host::TellSize() {
    if (!Measure()) return;
    const HostScreen screen = Screen();
    ScreenResized(screen.cx, screen.cy, screen.scale);
}

// With the lock. Before the program has begun, and when it is about to end, a bare screen would only flash.
bool ShowsAnything() {
    const Window* window = TheDesk().screen->top;
    while (window && !window->Visible()) window = window->below;
    return window;
}

// Returns once it is shown, or earlier if SDL is needed or the program takes long.
void Host::ShowFirstPicture() {
    using namespace std::chrono;
    // The first touch of its memory is slow, and there is time while the program starts.
    picture_ = first_->MakePicture({place_.width, place_.height});
    const auto latest = steady_clock::now() + milliseconds(kAtFirst);
    while (running_ && !lost_ && !needsSdl_ && woken_.try_acquire_until(latest)) {
        if (!now_) continue;
        now_ = askedNow_ = askedSoon_ = false;
        Lock lock(TheDesk().mutex);
        if (!ShowsAnything()) continue;
        lock.unlock();
        std::unique_lock names(mutex_);
        const std::string title = title_;
        const std::shared_ptr<Pixmap> icon = icon_;
        names.unlock();
        const Point size = first_->Show(title, icon.get());
        if (lost_) return;
        if (size != picture_->Size()) {
            // The program draws again for the size that the window manager wants.
            picture_->Resize(size);
            const HostScreen screen = ScreenOf(size.x, size.y);
            ScreenResized(screen.cx, screen.cy, screen.scale);
            continue;
        }
        lock.lock();
        TheDesk().damage.Take();
        lock.unlock();
        for (int top = 0; top < size.y; top += kRowsAtFirst) { // the server copies a part during the next
            const Box part = {0, top, size.x, std::min(top + kRowsAtFirst, size.y)};
            lock.lock();
            Compose(part, picture_->Pixels(), size.x);
            lock.unlock();
            first_->Put(*picture_, part);
        }
        picture_->Wait();
        visible_ = true;
        return;
    }
}

void Host::Run() {
    if (first_) {
        ShowFirstPicture();
        if (!running_) return first_.reset();
        if (lost_ || !StartSdl("x11")) {
            if (!lost_) std::fprintf(stderr, "%s\n", LateLibraryProblem().c_str());
            return HostGone();
        }
        now_ = true;
        Wake();
    }
    // The first touch of the window's memory is slow, and there is time while the program starts.
    if (const SDL_Surface* surface = picture_ ? nullptr : SDL_GetWindowSurface(window_)) {
        const size_t size = size_t(surface->pitch) * size_t(surface->h);
        madvise(surface->pixels, size, MADV_POPULATE_WRITE); // quicker than page by page
        std::memset(surface->pixels, 0, size);
    }
    RunTasks();
    uint32_t due = 0; // when what was drawn is shown at the latest; 0: nothing was
    uint32_t since = 0;
    ScreenSaver screenSaver;
    bool mayHaveMoved = true;
    while (running_ && !lost_) {
        SDL_Event event;
        int got = 0;
        if (due) {
            int left = int(due - SDL_GetTicks());
            got = left > 0 && !now_ ? SDL_WaitEventTimeout(&event, left) : SDL_PollEvent(&event);
        } else
            got = SDL_WaitEventTimeout(&event, mayHaveMoved           ? kLook
                                               : screenSaver.IsHeld() ? ScreenSaver::kStep
                                                                      : -1);
        for (; got; got = SDL_PollEvent(&event)) {
            if (event.type == wakeEvent_)
                RunTasks();
            else
                Handle(event);
            mayHaveMoved |= event.type == SDL_WINDOWEVENT || event.type == SDL_DISPLAYEVENT;
        }
        if (mayHaveMoved) mayHaveMoved = StayInSight();
        screenSaver.Hold(IsPresented(), window_);
        if (askedSoon_ && !due) since = SDL_GetTicks(), due = since + kFrame;
        if (due && int(due - SDL_GetTicks()) <= 0 && int(SDL_GetTicks() - since) < Patience()) due += kFrame;
        if (now_ || (due && int(due - SDL_GetTicks()) <= 0)) {
            now_ = askedNow_ = askedSoon_ = false;
            due = 0;
            Present();
            Lock lock(TheDesk().mutex);
            QuestionsShown();
        }
    }
    if (lost_) return HostGone(); // taking the window down would wait for the display
    while (const int threads = asking_) asking_.wait(threads); // Xlib can't end under them
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Host::RunTasks() {
    std::vector<std::function<void()>> tasks;
    {
        std::lock_guard lock(mutex_);
        tasks.swap(tasks_);
    }
    for (auto& task : tasks) task();
}

int Host::Patience() {
    if (!visible_) return kAtFirst;
    Lock lock(TheDesk().mutex);
    return Painting() ? kWhilePainting : kFrame;
}

POINTL Larger(POINTL a, POINTL b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

POINTL PlaceOf(SDL_Window* window) {
    POINTL place = {};
    SDL_GetWindowPosition(window, &place.x, &place.y);
    return place;
}

// With the frame that the window manager has added.
Box FrameOf(SDL_Window* window, Point size) {
    int x = 0, y = 0, left = 0, top = 0, right = 0, bottom = 0;
    SDL_GetWindowPosition(window, &x, &y);
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    return {x - left, y - top, x + size.x + right, y + size.y + bottom};
}

// Some window managers let a window on X grow beyond the monitor's edge. Returns the size that it can have
// there.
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

// The window can't be made so small that a dialog loses its buttons. A small one grows for a dialog, which
// not all window managers see to, and gets its size back afterwards. A maximized one has to wait until it is
// restored, because some window managers would forget its normal size.
void Host::KeepRoomForDialogs() {
    if (SDL_GetWindowFlags(window_) & (SDL_WINDOW_MAXIMIZED | SDL_WINDOW_FULLSCREEN)) return;
    POINTL least = {320, 240};
    Lock lock(TheDesk().mutex);
    for (auto* window = TheDesk().screen->top; window; window = window->below)
        if (window->Visible()) least = Larger(least, window->least);
    lock.unlock();
    const POINTL room = {Points(least.x), Points(least.y)}, last = std::exchange(least_, room);
    if (room == last) return;
    const std::optional<XWindow> window = XWindowOf(window_);
    window ? SetLeastSize(*window, {room.x, room.y}) : SDL_SetWindowMinimumSize(window_, room.x, room.y);
    const POINTL from = Larger(normalSize_, last), to = Larger(normalSize_, room);
    if (to == from) return;
    if (window && Larger(from, to) != from) MakeRoomOnMonitor(window_, from, to);
    SDL_SetWindowSize(window_, to.x, to.y);
}

// When a monitor has gone or become smaller, some window managers leave the window where none is any more, or
// only a corner of it in sight. They may do so only when it is no longer full screen or maximized. Returns
// true if this is to be called again soon, because the window manager or the user may be moving the window.
//
// A window that was moved or made smaller here returns when there is room again, as after a game or with a
// projector, unless the user has given it another size meanwhile. Others are left to the window manager.
bool Host::StayInSight() {
    const std::optional<XWindow> window = XWindowOf(window_);
    const uint32_t flags = SDL_GetWindowFlags(window_);
    if (!window || !visible_ || flags & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED)) return false;
    Point size = {};
    SDL_GetWindowSize(window_, &size.x, &size.y);
    const Box frame = FrameOf(window_, size);
    const int x = (frame.left + frame.right) / 2, y = (frame.top + frame.bottom) / 2;
    const std::vector<Box> monitors = XMonitorsOf(window->display);
    const Area sight{std::span<const Box>(monitors)};
    const bool isMaximized = flags & SDL_WINDOW_MAXIMIZED;
    if (isMaximized && !(sight & Box{x, y, x + 1, y + 1}).Empty()) {
        // It is placed again when it is restored, unless the user has placed it among the same monitors.
        if (SDL_GetTicks() - placedAt_ <= kSettling) monitors_.clear();
        return false;
    }
    const Placed now = {PlaceOf(window_), normalSize_};
    std::unique_lock lock(mutex_);
    if (monitors != monitors_) {
        if (last_.place != fitting_.place) chosen_.place = last_.place;
        if (last_.size != fitting_.size) chosen_.size = last_.size, isFitted_ = false;
        haveChanged_ = !monitors_.empty();
        mayReturn_ = isFitted_ && haveChanged_;
        monitors_ = monitors, movedAt_ = placedAt_ = SDL_GetTicks();
    }
    last_ = now;
    if (frame != lastFrame_) lastFrame_ = frame, movedAt_ = SDL_GetTicks();
    const bool isSettling = movedAt_ - placedAt_ <= kSettling;
    if (isSettling && haveChanged_) fitting_ = now; // the window manager may have changed it, too
    lock.unlock();
    if (!isSettling || (!mayReturn_ && (Area(frame) - sight).Empty())) return false;
    if (SDL_GetTicks() - movedAt_ < uint32_t(kLook) || SDL_GetGlobalMouseState(nullptr, nullptr)) return true;
    if (isMaximized) SDL_RestoreWindow(window_); // it is maximized on the monitor where it is
    const auto [left, top] = chosen_.place;
    const Area chosen = Box{left, top, left + chosen_.size.x, top + chosen_.size.y};
    const bool hasRoom = (chosen - sight).Empty(); // without its frame
    if (mayReturn_ && now.place != chosen_.place && hasRoom) SDL_SetWindowPosition(window_, left, top);
    const POINTL from = isMaximized ? normalSize_ : POINTL{size.x, size.y};
    const POINTL wanted = mayReturn_ ? Larger(chosen_.size, least_) : from,
                 to = MakeRoomOnMonitor(window_, from, wanted);
    if (to != from) SDL_SetWindowSize(window_, to.x, to.y);
    if (isMaximized) SDL_MaximizeWindow(window_);
    const Placed fitting = {PlaceOf(window_), to};
    lock.lock();
    isFitted_ |= !hasRoom, last_ = fitting_ = fitting, movedAt_ = SDL_GetTicks();
    mayReturn_ = mayReturn_ && to != wanted; // the window manager may still count with the old monitors
    return mayReturn_;
}

// With a second monitor, the user can work on the one while the other shows the page to an audience.
bool Host::IsPresented() {
    const uint32_t flags = SDL_GetWindowFlags(window_);
    return flags & SDL_WINDOW_FULLSCREEN && !(flags & SDL_WINDOW_MINIMIZED) &&
           (flags & SDL_WINDOW_INPUT_FOCUS || SDL_GetNumVideoDisplays() > 1);
}

void Host::Present() {
    KeepRoomForDialogs();
    Desk& desk = TheDesk();
    Area area;
    {
        Lock lock(desk.mutex);
        if (!ShowsAnything()) return;
        if (!visible_) {
            visible_ = true;
            desk.damage.Add(desk.screen->Extent());
            lock.unlock();
            // A Wayland compositor ends a program whose hidden window is maximized already.
            const bool maximizes = isWayland_ && maximized_;
            SDL_ShowWindow(window_);
            NameProgram(window_);
            if (maximizes) SDL_MaximizeWindow(window_);
            lock.lock();
        }
        const Point size = WindowSize();
        area = DevicePixels(desk.damage.Take());
        const Area whole = Box{0, 0, size.x, size.y};
        if (picture_ && picture_->Size() != size) picture_->Resize(size), area = whole;
        area &= whole;
        if (area.Empty()) return;
        picture_ ? Compose(area, picture_->Pixels(), size.x) : ComposeOnSurface(area);
    }
    if (!picture_) return ShowSurface(area);
    picture_->Show(area.Boxes());
    picture_->Wait();
}

bool IsLikeOurs(const SDL_Surface* surface) {
    return surface->format->format == SDL_PIXELFORMAT_RGB888 ||
           surface->format->format == SDL_PIXELFORMAT_ARGB8888;
}

// With the lock.
void Host::ComposeOnSurface(const Area& area) {
    const SDL_Surface* surface = SDL_GetWindowSurface(window_);
    if (IsLikeOurs(surface))
        return Compose(area, static_cast<uint32_t*>(surface->pixels), surface->pitch / 4);
    if (!frame_ || frame_->width != surface->w || frame_->height != surface->h)
        frame_ = std::make_unique<Pixmap>(surface->w, surface->h);
    Compose(area, frame_->data.get(), frame_->width);
}

void Host::ShowSurface(const Area& area) {
    std::vector<SDL_Rect> rects;
    for (const Box& box : area.Boxes())
        rects.push_back({box.left, box.top, box.right - box.left, box.bottom - box.top});
    if (SDL_Surface* surface = SDL_GetWindowSurface(window_); !IsLikeOurs(surface)) {
        SDL_Surface* from = SurfaceOn(*frame_);
        SDL_SetSurfaceBlendMode(from, SDL_BLENDMODE_NONE);
        for (SDL_Rect source : rects) {
            SDL_Rect target = source;
            SDL_BlitScaled(from, &source, surface, &target);
        }
        SDL_FreeSurface(from);
    }
    SDL_UpdateWindowSurfaceRects(window_, rects.data(), int(rects.size()));
}

void Host::Handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT: lost_ = true; break;
    case SDL_MOUSEMOTION: PointerMoved(Units(event.motion.x), Units(event.motion.y)); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        PointerMoved(Units(event.button.x), Units(event.button.y));
        int button = event.button.button == SDL_BUTTON_LEFT     ? 1
                     : event.button.button == SDL_BUTTON_RIGHT  ? 2
                     : event.button.button == SDL_BUTTON_MIDDLE ? 3
                                                                : 0;
        // The pointer is captured while a button is held, even outside the window.
        SDL_CaptureMouse(event.type == SDL_MOUSEBUTTONDOWN ? SDL_TRUE : SDL_FALSE);
        keyboard_.Button(button, event.button);
        break;
    }
    case SDL_MOUSEWHEEL: wheel_.Turned(event.wheel, [this] { return LinesByFingers(window_); }); break;
    case Keyboard::kModifiers: keyboard_.SetModifiers(event.user); break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: keyboard_.Key(event.key); break;
    case SDL_TEXTINPUT: keyboard_.Typed(event.text.text); break;
    case SDL_CLIPBOARDUPDATE: HostClipboardChanged(); break;
    case SDL_DROPFILE:
        dropped_.emplace_back(event.drop.file);
        SDL_free(event.drop.file);
        break;
    case SDL_DROPCOMPLETE: {
        int x = 0, y = 0, left = 0, top = 0; // no motion is reported while something is dragged
        SDL_GetGlobalMouseState(&x, &y);
        SDL_GetWindowPosition(window_, &left, &top);
        isWayland_ ? PointerMoved(-1, -1) : PointerMoved(Units(x - left), Units(y - top));
        FilesDropped(std::exchange(dropped_, {}));
        break;
    }
    case SDL_WINDOWEVENT: WindowChanged(event.window); break;
    }
}

// SDL forgets that the window was maximized. On Wayland it also forgets the size, and where it draws the
// title bar itself, a maximized window is too high by that until it is maximized once more.
void Host::SetFullScreen(bool on) {
    SDL_SetWindowFullscreen(window_, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (on) return;
    if (isWayland_) {
        SDL_PumpEvents();
        maximized_ ? SDL_RestoreWindow(window_) : SDL_SetWindowSize(window_, normalSize_.x, normalSize_.y);
        SDL_PumpEvents();
    }
    if (maximized_) SDL_MaximizeWindow(window_);
}

void Host::WindowChanged(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_CLOSE) return CloseAsked();
    if (event.event == SDL_WINDOWEVENT_FOCUS_LOST) HostLeft();
    if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED || event.event == SDL_WINDOWEVENT_EXPOSED)
        HostCameUp(event.event == SDL_WINDOWEVENT_FOCUS_GAINED);
    // The user may come back from the host's settings, or have moved the window to another monitor.
    if (!isWayland_ &&
        (event.event == SDL_WINDOWEVENT_FOCUS_GAINED || event.event == SDL_WINDOWEVENT_DISPLAY_CHANGED)) {
        int x = 0, y = 0, width = 0, height = 0;
        SDL_GetWindowPosition(window_, &x, &y);
        SDL_GetWindowSize(window_, &width, &height);
        // Over a slow connection this takes seconds, in which the window would not answer.
        asking_++;
        std::thread([this, at = Point{x + width / 2, y + height / 2}, number = ++timesAsked_] {
            if (const auto monitor = FindXMonitor(at))
                Do([this, number, scale = monitor->scale] {
                    if (number == timesAsked_ && std::exchange(xScale_, scale) != scale) TellSize();
                });
            asking_--;
            asking_.notify_one();
        }).detach();
    }
    // Otherwise the pointer would seem to rest at the edge. It is still tracked while a button is held.
    const bool held = (WinGetKeyState(VK_BUTTON1) | WinGetKeyState(VK_BUTTON2)) & 0x8000;
    if (event.event == SDL_WINDOWEVENT_LEAVE && !held) PointerMoved(-1, -1);
    const bool resized = event.event == SDL_WINDOWEVENT_SIZE_CHANGED;
    const uint32_t flags = SDL_GetWindowFlags(window_);
    if (!(flags & SDL_WINDOW_FULLSCREEN)) {
        std::lock_guard lock(mutex_);
        maximized_ = flags & SDL_WINDOW_MAXIMIZED;
        const POINTL size = {event.data1, event.data2};
        if (resized && !maximized_ && size != Larger(normalSize_, least_)) normalSize_ = size;
    }
    if (!resized && event.event != SDL_WINDOWEVENT_EXPOSED) return;
    if (resized) TellSize();
    if (picture_) picture_->Forget();
    Lock lock(TheDesk().mutex);
    TheDesk().damage.Add(TheDesk().screen->Extent());
    // After a new size the windows have to follow first.
    Wanted(resized || Painting() ? Show::Soon : Show::Now);
}

} // namespace

void DoOnHost(std::function<void()> task) {
    if (host) host->Do(std::move(task));
}
bool IsHostLost() { return host->IsLost(); }
void NeedSdl() { host->NeedSdl(); }
bool IsHostOnWayland() { return host->IsWayland(); }
bool IsHostOnX() { return host->IsOnX(); }
int HostPoints(int32_t units) { return host->Points(units); }

SDL_Surface* SurfaceOn(Pixmap& image) {
    return SDL_CreateRGBSurfaceWithFormatFrom(image.data.get(), image.width, image.height, 32,
                                              image.width * 4, SDL_PIXELFORMAT_ARGB8888);
}

std::future<std::optional<HostScreen>> StartHost() {
    OfferComposeCache();
    // The loader handles one library at a time, and the window needs this one before the program needs
    // others.
    if (getenv("WAYLAND_DISPLAY")) sdl.Load();
    // SDL changes the locale of the process for a moment. This thread keeps the one that it has.
    uselocale(duplocale(LC_GLOBAL_LOCALE));
    host = new Host;
    std::promise<std::optional<HostScreen>> opened;
    std::future<std::optional<HostScreen>> answer = opened.get_future();
    host->thread = std::thread([opened = std::move(opened)]() mutable {
        const std::optional<HostScreen> screen = host->Open();
        opened.set_value(screen);
        if (screen)
            host->Run();
        else if (sdl.Load())
            SDL_Quit();
    });
    CloseHostAtExit();
    return answer;
}

void CloseHostAtExit() {
    std::atexit([] { host->Stop(); });
}

void WakeHost(Show when) { host->Wanted(when); }

void SetHostTitle(const std::string& utf8) {
    host->SetTitle(utf8);
    host->Do([utf8] {
        const std::optional<XWindow> window = XWindowOf(host->Window());
        window ? SetTitle(*window, utf8) : SDL_SetWindowTitle(host->Window(), utf8.c_str());
    });
}

void SetHostIcon(std::shared_ptr<Pixmap> image) {
    static std::shared_ptr<Pixmap> last;
    if (std::exchange(last, image) == image) return;
    host->SetIcon(image);
    host->Do([image] {
        SDL_Surface* surface = SurfaceOn(*image);
        SDL_SetWindowIcon(host->Window(), surface);
        SDL_FreeSurface(surface);
    });
}

void ResizeHost(int32_t cx, int32_t cy) {
    host->Do([cx, cy] {
        SDL_Rect room = {0, 0, 1280, 960};
        SDL_GetDisplayUsableBounds(0, &room);
        SDL_RestoreWindow(host->Window()); // a maximized window would keep its size
        // At most as much of the display as at the start, which leaves room for the host's title bar.
        SDL_SetWindowSize(host->Window(), std::min(host->Points(cx), room.w * 9 / 10),
                          std::min(host->Points(cy), room.h * 9 / 10));
    });
}

void PlaceHost(uint32_t placement) {
    host->Do([placement] {
        if (placement & SWP_MINIMIZE)
            SDL_MinimizeWindow(host->Window());
        else if (placement & SWP_MAXIMIZE)
            SDL_MaximizeWindow(host->Window());
        else
            SDL_RestoreWindow(host->Window());
    });
}

void RaiseHost() {
    host->Do([] {
        if (SDL_GetWindowFlags(host->Window()) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(host->Window());
        SDL_RaiseWindow(host->Window());
    });
}

void FlashHost() {
    host->Do([] {
        if (!(SDL_GetWindowFlags(host->Window()) & SDL_WINDOW_INPUT_FOCUS))
            SDL_FlashWindow(host->Window(), SDL_FLASH_UNTIL_FOCUSED);
    });
}

void SetHostFullScreen(bool on) {
    host->Do([on] { host->SetFullScreen(on); });
}

void StoreHostSize() {
    PrfWriteProfileString(HINI_USERPROFILE, kApplication, SizeKey(), host->Size().c_str());
}

void MoveHostPointer(int32_t x, int32_t y) {
    host->Do([x, y] { SDL_WarpMouseInWindow(host->Window(), host->Points(x), host->Points(y)); });
}

} // namespace platform
