// The host's window. Only the thread that is started here calls the video functions of SDL. Other threads
// queue tasks for it, and wake it with an event.
//
// SDL measures the window in points. On X, a point is a pixel. On Wayland, it can have several.
#include "platform/windows/host/host.h"

#include "platform/control/files/drives.h"
#include "platform/control/text/code_page.h"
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
#include "platform/windows/host/window_pixels.h"
#include "platform/windows/host/window_place.h"
#include "platform/windows/message.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <future>
#include <optional>
#include <semaphore>
#include <thread>

namespace platform {

namespace {

// The times, in milliseconds, for which changes can wait to be shown while the program continues to draw.
// kWhilePainting applies while a window is partially painted, kAtFirst until the host's window is first
// shown, and kFrame at all other times.
constexpr int kFrame = 16, kWhilePainting = 150, kAtFirst = 400;
constexpr int kRowsAtFirst = 128;

constexpr int kWidest = 1600;         // the largest width at the first start, in units
constexpr POINTL kLeast = {320, 240}; // the smallest size of the window, in units

class Host {
public:
    // Only the host's thread, which StartHost creates for the window, calls Open and Run.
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
    // These functions convert between units (logical pixels) of the screen and points of the host's window.
    int Points(int32_t units) const { return Points(units, scale_); }
    int32_t Units(int points) const { return scale_.Unit(int32_t(std::floor(points * pointSize_))); }

    bool IsWayland() const { return isWayland_; }
    bool IsOnX() const { return isOnX_; }
    void SetFullScreen(bool on);
    void StoreSize() { place_.Store(); }
    void Resize(int32_t cx, int32_t cy) {
        place_.Resize(window_, {Points(std::max(cx, kLeast.x)), Points(std::max(cy, kLeast.y))});
    }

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
    int Points(int32_t units, Scale scale) const { return int(std::lround(scale.Pixel(units) / pointSize_)); }
    bool PlaceOnX();
    bool StartSdl(const char* driver);
    void OpenSdlWindow();
    HostScreen ScreenOf(int width, int height);
    HostScreen Screen();
    void ShowFirstPicture();
    bool Measure();
    void TellSize();
    void RunTasks();
    void Handle(const SDL_Event& event);
    int Patience();
    void KeepRoomForDialogs();
    bool IsPresented();
    void Present();
    void WindowChanged(const SDL_WindowEvent& event);

    std::unique_ptr<FirstWindow> first_; // null after SDL has taken over the window
    std::unique_ptr<XPicture> picture_;  // the picture in `first_`, until `pixels_` gets it
    std::counting_semaphore<> woken_{0}; // wakes the thread before SDL is loaded
    std::atomic<bool> needsSdl_{false};
    SDL_Window* window_ = nullptr;
    std::optional<WindowPixels> pixels_; // empty until SDL has the window
    bool visible_ = false;
    std::atomic<bool> running_{true};
    std::atomic<bool> lost_{false}; // whether the display is lost
    bool isWayland_ = false;
    bool isOnX_ = false; // known before SDL is loaded
    Scale scale_, xScale_;
    // The scale that is used while no dialog needs more room. While a dialog does, `scale_` can be smaller.
    Scale usualScale_;
    POINTL dialogs_ = {};        // the size in units that the visible dialogs need
    unsigned timesAsked_ = 0;    // how often xScale_ was requested; only the last answer counts
    std::atomic<int> asking_{0}; // the number of threads that request xScale_
    double pointSize_ = 1;       // the number of pixels in a point
    HostPlace start_ = {};       // where the window opens
    WindowPlace place_;
    std::vector<std::string> dropped_;   // the dropped files, which SDL reports one by one
    std::atomic<uint32_t> wakeEvent_{0}; // the event that wakes the thread; 0 before SDL is started
    std::atomic<bool> now_{false}, askedNow_{false}, askedSoon_{false};
    std::mutex mutex_;
    std::vector<std::function<void()>> tasks_;
    std::string title_;            // in UTF-8
    std::shared_ptr<Pixmap> icon_; // the title and the icon are kept for the first window

    Keyboard keyboard_;
    Wheel wheel_;
};

Host* host = nullptr;

// Notes that the display is lost, and wakes the host's thread, which could otherwise wait forever.
void Host::DisplayLost() {
    host->lost_ = true;
    host->EndWaiting();
}

// Gives Xlib a folder for its table of dead keys, which it would otherwise parse at every start.
void OfferComposeCache() {
    const auto folder = HostPath("C:\\CACHE");
    std::error_code error;
    if (folder) std::filesystem::create_directories(*folder, error);
    if (folder && !error) setenv("XCOMPOSECACHE", folder->c_str(), false);
}

std::optional<HostScreen> Host::Open() {
    // Wayland is tried before X, because a Wayland compositor enlarges the pixels of programs that use X.
    if (getenv("WAYLAND_DISPLAY") && StartSdl("wayland")) return Screen();
    if (!getenv("SDL_VIDEODRIVER") && PlaceOnX() && (first_ = FirstWindow::Open(start_, DisplayLost))) {
        isOnX_ = true;
        return ScreenOf(start_.width, start_.height);
    }
    if (!StartSdl("x11")) return std::nullopt;
    isOnX_ = XWindowOf(window_).has_value();
    return Screen();
}

HostScreen Host::ScreenOf(int width, int height) {
    const Box units = scale_.Units({0, 0, width, height});
    return {units.right, units.bottom, scale_};
}

HostScreen Host::Screen() {
    const Point size = pixels_->Size();
    return ScreenOf(size.x, size.y);
}

// Determines the scale and the place of a new window on X. Returns false if there is no X server.
bool Host::PlaceOnX() {
    const std::optional<XMonitor> monitor = FindXMonitor();
    if (!monitor) return false;
    xScale_ = monitor->scale;
    scale_ = ScaleFromEnvironment().value_or(xScale_);
    start_ = place_.AtStart(monitor->room, scale_.Pixel(kWidest));
    return true;
}

// Starts SDL, which takes over `first_`, the window that was opened without SDL. If that is not possible, SDL
// opens a new window. Returns false if SDL cannot show a window.
bool Host::StartSdl(const char* driver) {
    if (!sdl.Load()) return false;
    SDL_SetHint(SDL_HINT_VIDEODRIVER, driver);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // SDL_QUIT then means only that the display is lost
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // Without this hint, SDL 2 would hide the scale of a Wayland display if SDL 2 is a layer over SDL 3.
    SDL_SetHintWithPriority("SDL_VIDEO_WAYLAND_SCALE_TO_DISPLAY", "0", SDL_HINT_OVERRIDE);
    // The click that activates the window also has its usual effect.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (first_) window_ = first_->GiveToSdl();
    first_.reset();
    if (!window_) picture_.reset();
    if (!window_ && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // The current driver can differ from `driver` if the user has set SDL_VIDEODRIVER.
    const char* current = SDL_GetCurrentVideoDriver();
    isWayland_ = SDL_strcmp(current, "wayland") == 0;
    // On most X displays, the pixels stay in memory, from where the X server reads them. On Wayland, and on X
    // displays with 10 bits per color, they are shown as textures, which need acceleration. Without textures,
    // SDL 2 cannot show anything on an X display with 10 bits per color, and SDL 3 shows wrong colors.
    SDL_DisplayMode mode = {.format = SDL_PIXELFORMAT_RGB888};
    SDL_GetDesktopDisplayMode(0, &mode);
    // SDL 2 reports an unknown format for a display with 10 bits per color.
    const bool hasTenBits =
        mode.format == SDL_PIXELFORMAT_UNKNOWN || SDL_PIXELLAYOUT(mode.format) == SDL_PACKEDLAYOUT_2101010;
    const bool needsTextures = isWayland_ || hasTenBits;
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, needsTextures ? "1" : "0");
    if (!window_ && (isWayland_ || (SDL_strcmp(current, "x11") == 0 && PlaceOnX()))) OpenSdlWindow();
    pixels_.emplace(window_, std::move(picture_));
    if (window_ && Measure()) {
        if (const auto window = XWindowOf(window_)) WatchDisplay(window->display, DisplayLost);
        WatchState(window_);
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
        start_ = place_.AtStart({room.x, room.y, room.x + room.w, room.y + room.h}, kWidest);
    }
    window_ = SDL_CreateWindow("", start_.x, start_.y, start_.width, start_.height,
                               SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIDDEN | SDL_WINDOW_ALLOW_HIGHDPI |
                                   (start_.isMaximized && !isWayland_ ? SDL_WINDOW_MAXIMIZED : 0));
}

bool Host::Measure() {
    const Point size = pixels_->Size();
    if (!size.x) return false;
    int points = 0;
    SDL_GetWindowSize(window_, &points, nullptr);
    pointSize_ = double(size.x) / std::max(points, 1);
    usualScale_ = ScaleFromEnvironment().value_or(isWayland_ ? Scale::Nearest(pointSize_) : xScale_);
    scale_ = usualScale_;
    while (!scale_.IsOne() && (scale_.Pixel(dialogs_.x) > size.x || scale_.Pixel(dialogs_.y) > size.y))
        scale_ = Scale(scale_.Quarters() - 1);
    return true;
}

void Host::TellSize() {
    if (!Measure()) return;
    const HostScreen screen = Screen();
    ScreenResized(screen.cx, screen.cy, screen.scale);
}

// Whether a window of a program is visible. Until then, the host's window is not shown, because it would be
// empty. The caller holds the desk's lock.
bool ShowsAnything() {
    const Window* window = TheDesk().screen->top;
    while (window && !window->Visible()) window = window->below;
    return window;
}

// Waits until the program has drawn something, and shows this first picture without SDL. If SDL is needed
// before that, or if the program takes too long, returns without showing a picture.
void Host::ShowFirstPicture() {
    using namespace std::chrono;
    // The picture is created now, while the program is still starting, because the first access to new memory
    // is slow.
    picture_ = first_->MakePicture({start_.width, start_.height});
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
            // The window manager has chosen another size, so the program must draw again before the picture
            // is shown.
            picture_->Resize(size);
            const HostScreen screen = ScreenOf(size.x, size.y);
            ScreenResized(screen.cx, screen.cy, screen.scale);
            continue;
        }
        lock.lock();
        TheDesk().damage.Take();
        lock.unlock();
        // The picture is shown in parts, so that the X server can copy one part while the next one is
        // composed.
        for (int top = 0; top < size.y; top += kRowsAtFirst) {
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
    pixels_->Prepare(); // while the program starts
    RunTasks();
    uint32_t due = 0; // when to check again whether changes can be shown, or 0 if there are none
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
            got = SDL_WaitEventTimeout(&event, mayHaveMoved           ? WindowPlace::kLook
                                               : screenSaver.IsHeld() ? ScreenSaver::kStep
                                                                      : -1);
        for (; got; got = SDL_PollEvent(&event)) {
            if (event.type == wakeEvent_)
                RunTasks();
            else
                Handle(event);
            mayHaveMoved |= event.type == SDL_WINDOWEVENT || event.type == SDL_DISPLAYEVENT;
        }
        if (mayHaveMoved) mayHaveMoved = visible_ && place_.StayInSight(window_);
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
    if (lost_) return HostGone(); // closing the window would wait for the display
    while (const int threads = asking_) asking_.wait(threads); // they still use Xlib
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

// Keeps the window so large that no dialog loses its buttons. If the monitor is too small, everything is
// drawn smaller until the dialog is closed.
void Host::KeepRoomForDialogs() {
    POINTL dialogs = {};
    Lock lock(TheDesk().mutex);
    for (const auto* window = TheDesk().screen->top; window; window = window->below)
        if (window->Visible())
            dialogs = {std::max(dialogs.x, window->least.x), std::max(dialogs.y, window->least.y)};
    lock.unlock();
    place_.KeepRoom(window_, {Points(std::max(dialogs.x, kLeast.x), usualScale_),
                              Points(std::max(dialogs.y, kLeast.y), usualScale_)});
    if (std::exchange(dialogs_, dialogs) != dialogs) TellSize();
}

// Whether a page is shown in full screen. With a second monitor, the user can work on one while the other
// shows the page, so the window needs no keyboard focus.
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
            // A Wayland compositor ends a program that maximizes its window before it is shown.
            const bool maximizes = isWayland_ && place_.IsMaximized();
            SDL_ShowWindow(window_);
            NameProgram(window_);
            if (maximizes) SDL_MaximizeWindow(window_);
            lock.lock();
        }
        area = pixels_->Update(DevicePixels(desk.damage.Take()));
    }
    pixels_->Show(area);
}

// If a window has drawn nothing while it was full screen, the Wayland compositor Weston does not notice when
// the window leaves full screen. Weston then ends the program when the window is maximized later. So the
// screen is drawn once more before the window leaves full screen.
void Host::SetFullScreen(bool on) {
    if (isWayland_ && !on) {
        Lock lock(TheDesk().mutex);
        TheDesk().damage.Add(TheDesk().screen->Extent());
        lock.unlock();
        Present();
    }
    place_.SetFullScreen(window_, on, isWayland_);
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
        // While a button is held, the window also gets the movements of the pointer outside of it.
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
        int x = 0, y = 0, left = 0, top = 0; // SDL reports no movements while something is dragged
        SDL_GetGlobalMouseState(&x, &y);
        SDL_GetWindowPosition(window_, &left, &top);
        isWayland_ ? PointerMoved(-1, -1) : PointerMoved(Units(x - left), Units(y - top));
        FilesDropped(std::exchange(dropped_, {}));
        break;
    }
    case SDL_WINDOWEVENT: WindowChanged(event.window); break;
    }
}

void Host::WindowChanged(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_CLOSE) return CloseAsked();
    if (event.event == SDL_WINDOWEVENT_FOCUS_LOST) HostLostFocus();
    if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED || event.event == SDL_WINDOWEVENT_EXPOSED)
        HostCameUp(event.event == SDL_WINDOWEVENT_FOCUS_GAINED);
    // The user may have changed the scale in the host's settings, or moved the window to another monitor. So
    // the scale is determined again.
    if (!isWayland_ &&
        (event.event == SDL_WINDOWEVENT_FOCUS_GAINED || event.event == SDL_WINDOWEVENT_DISPLAY_CHANGED)) {
        int x = 0, y = 0, width = 0, height = 0;
        SDL_GetWindowPosition(window_, &x, &y);
        SDL_GetWindowSize(window_, &width, &height);
        // Over a slow connection, finding the monitor takes seconds, so another thread does it.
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
    // When the pointer leaves the window, its position becomes -1, -1, because otherwise it would seem to
    // rest at the edge. While button 1 or 2 is held, the position is not changed here, because SDL still
    // reports the movements outside the window.
    const bool held = (WinGetKeyState(VK_BUTTON1) | WinGetKeyState(VK_BUTTON2)) & 0x8000;
    if (event.event == SDL_WINDOWEVENT_LEAVE && !held) PointerMoved(-1, -1);
    const bool resized = event.event == SDL_WINDOWEVENT_SIZE_CHANGED;
    place_.Follow(window_, event);
    if (!resized && event.event != SDL_WINDOWEVENT_EXPOSED) return;
    if (resized) TellSize();
    pixels_->Forget();
    Lock lock(TheDesk().mutex);
    TheDesk().damage.Add(TheDesk().screen->Extent());
    // After a change of the size, the screen is not shown at once, because programs first have to draw again.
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
    // On Wayland, the window cannot open without SDL. If the host's thread loaded SDL, it might have to wait
    // until this thread has loaded other libraries, because only one library can be loaded at a time. So SDL
    // is loaded here, before the host's thread starts.
    if (getenv("WAYLAND_DISPLAY")) sdl.Load();
    // SDL changes the locale of the process for a moment, so the calling thread gets its own.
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
    host->Do([cx, cy] { host->Resize(cx, cy); });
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

void StoreHostSize() { host->StoreSize(); }

void MoveHostPointer(int32_t x, int32_t y) {
    host->Do([x, y] { SDL_WarpMouseInWindow(host->Window(), host->Points(x), host->Points(y)); });
}

} // namespace platform
