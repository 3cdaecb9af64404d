#include "platform/windows/host/first_window.h"

#include "platform/windows/host/display_loss.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <SDL_syswm.h>
#include <X11/Xatom.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

namespace platform {

static thread_local ::Display* offered = nullptr; // the connection that SDL gets when it next opens one
// While this is true, SDL cannot move, resize or raise a window.
static thread_local bool keepsPlace = false;

} // namespace platform

// SDL calls this function instead of the one in Xlib, because the loader finds this one first. If a window
// was opened without SDL, SDL's first call returns the connection of that window. Every other call opens a
// new connection, with an exit handler that does nothing. Without this handler, Xlib would end the process
// when the connection is lost.
VELX_API Display* XOpenDisplay(const char* name) {
    if (Display* display = std::exchange(platform::offered, nullptr)) return display;
    Display* display = platform::XOpenDisplay(name);
    if (display)
        platform::XSetIOErrorExitHandler(
            display, [](Display*, void*) {}, nullptr);
    return display;
}

// When SDL makes a window resizable, it also moves, resizes and raises it. Some window managers then let a
// maximized window fill the whole screen. So these functions do nothing while `keepsPlace` is true.
VELX_API int XMoveWindow(Display* display, Window window, int x, int y) {
    return platform::keepsPlace || platform::XMoveWindow(display, window, x, y);
}
VELX_API int XResizeWindow(Display* display, Window window, unsigned width, unsigned height) {
    return platform::keepsPlace || platform::XResizeWindow(display, window, width, height);
}
VELX_API int XRaiseWindow(Display* display, Window window) {
    return platform::keepsPlace || platform::XRaiseWindow(display, window);
}

// Returns an empty name for an atom that does not exist, because SDL does not check for null. Any program can
// send an event with such an atom.
VELX_API char* XGetAtomName(Display* display, Atom atom) {
    char* name = platform::XGetAtomName(display, atom);
    return name ? name : static_cast<char*>(std::calloc(1, 1));
}

namespace platform {

LATE_FUNCTION(sdl, SDL_GetWindowWMInfo);

namespace {

void SetProperty(::Display* display, ::Window window, const char* name, Atom type, int bits, const void* data,
                 size_t count) {
    XChangeProperty(display, window, XInternAtom(display, name, false), type, bits, PropModeReplace,
                    static_cast<const unsigned char*>(data), int(count));
}

// Requests all atoms that SDL needs, and waits only once for the answers. If SDL had to wait for each atom
// over a slow connection, this would take seconds.
void LearnAtoms(::Display* display) {
    const char* names[] = {"_NET_WM_STATE",
                           "_NET_WM_STATE_HIDDEN",
                           "_NET_WM_STATE_FOCUSED",
                           "_NET_WM_STATE_FULLSCREEN",
                           "_NET_WM_STATE_ABOVE",
                           "_NET_WM_STATE_SKIP_TASKBAR",
                           "_NET_WM_STATE_SKIP_PAGER",
                           "_NET_WM_ALLOWED_ACTIONS",
                           "_NET_WM_ACTION_FULLSCREEN",
                           "_NET_WM_ICON_NAME",
                           "_NET_WM_WINDOW_OPACITY",
                           "_NET_WM_USER_TIME",
                           "_NET_ACTIVE_WINDOW",
                           "_NET_FRAME_EXTENTS",
                           "_SDL_WAKEUP",
                           "PRIMARY",
                           "XdndEnter",
                           "XdndPosition",
                           "XdndStatus",
                           "XdndTypeList",
                           "XdndActionCopy",
                           "XdndDrop",
                           "XdndFinished",
                           "XdndSelection",
                           "XKLAVIER_STATE",
                           "_NET_SUPPORTING_WM_CHECK",
                           "EDID"};
    Atom atoms[std::size(names)];
    XInternAtoms(display, const_cast<char**>(names), std::size(names), false, atoms);
}

// SDL calls this function for each of its events. When a maximized window becomes visible, SDL wrongly
// reports that the window was restored. So after each such report, this function sends SDL an event that says
// that the state of the window has changed. SDL then reads the real state.
int CorrectState(void* sdlWindow, SDL_Event* event) {
    if (event->type != SDL_WINDOWEVENT || event->window.event != SDL_WINDOWEVENT_RESTORED) return 0;
    const std::optional<XWindow> window = XWindowOf(static_cast<SDL_Window*>(sdlWindow));
    if (!window) return 0;
    XEvent changed = {};
    changed.xproperty.type = PropertyNotify;
    changed.xproperty.window = window->window;
    changed.xproperty.atom = XInternAtom(window->display, "_NET_WM_STATE", false);
    XSendEvent(window->display, window->window, false, 0, &changed);
    XSync(window->display, false);
    return 0;
}

} // namespace

void WatchState(SDL_Window* window) { SDL_AddEventWatch(CorrectState, window); }

std::optional<XWindow> XWindowOf(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11 || !x11.Load())
        return std::nullopt;
    return XWindow{info.info.x11.display, info.info.x11.window};
}

void SetTitle(const XWindow& window, const std::string& utf8) {
    for (const char* name : {"WM_NAME", "_NET_WM_NAME"}) // for old and for new window managers
        SetProperty(window.display, window.window, name, XInternAtom(window.display, "UTF8_STRING", false), 8,
                    utf8.data(), utf8.size());
    XFlush(window.display);
}

void SetLeastSize(const XWindow& window, Point least) {
    XSizeHints hints = {};
    long supplied = 0;
    XGetWMNormalHints(window.display, window.window, &hints, &supplied);
    hints.flags |= PMinSize;
    hints.min_width = least.x, hints.min_height = least.y;
    XSetWMNormalHints(window.display, window.window, &hints);
    XFlush(window.display);
}

void Unmaximize(const XWindow& window) {
    constexpr long kRemove = 0, kFromProgram = 1;
    XEvent request = {};
    request.xclient.type = ClientMessage;
    request.xclient.window = window.window;
    request.xclient.message_type = XInternAtom(window.display, "_NET_WM_STATE", false);
    request.xclient.format = 32;
    long* data = request.xclient.data.l;
    data[0] = kRemove, data[3] = kFromProgram;
    data[1] = long(XInternAtom(window.display, "_NET_WM_STATE_MAXIMIZED_VERT", false));
    data[2] = long(XInternAtom(window.display, "_NET_WM_STATE_MAXIMIZED_HORZ", false));
    XSendEvent(window.display, DefaultRootWindow(window.display), false,
               SubstructureNotifyMask | SubstructureRedirectMask, &request);
}

std::unique_ptr<FirstWindow> FirstWindow::Open(const HostPlace& place, void (*lost)()) {
    if (!x11.Load()) return nullptr;
    XInitThreads();
    ::Display* display = XOpenDisplay(nullptr);
    if (!display) return nullptr;
    WatchDisplay(display, lost);
    const Visual* visual = DefaultVisual(display, DefaultScreen(display));
    if (visual->red_mask == 0xFF0000 && visual->green_mask == 0xFF00 && visual->blue_mask == 0xFF)
        return std::unique_ptr<FirstWindow>(new FirstWindow(display, place));
    XCloseDisplay(display);
    return nullptr;
}

// Creates the window with the properties that SDL gives to its own windows.
FirstWindow::FirstWindow(::Display* display, const HostPlace& place) : display_(display) {
    const auto atom = [&](const char* name) { return XInternAtom(display_, name, false); };
    XSetWindowAttributes events = {};
    events.event_mask = FocusChangeMask | EnterWindowMask | LeaveWindowMask | ExposureMask | ButtonPressMask |
                        ButtonReleaseMask | PointerMotionMask | KeyPressMask | KeyReleaseMask |
                        PropertyChangeMask | StructureNotifyMask | KeymapStateMask;
    window_ =
        XCreateWindow(display_, DefaultRootWindow(display_), place.x, place.y, unsigned(place.width),
                      unsigned(place.height), 0, CopyFromParent, InputOutput, nullptr, CWEventMask, &events);
    std::error_code error;
    std::string program = std::filesystem::read_symlink("/proc/self/exe", error).filename();
    XClassHint name = {program.data(), program.data()};
    XWMHints input = {.flags = InputHint, .input = true};
    XSizeHints size = {.flags = USPosition, .x = place.x, .y = place.y};
    XSetWMProperties(display_, window_, nullptr, nullptr, nullptr, 0, &size, &input, &name);
    Atom protocols[] = {atom("WM_DELETE_WINDOW"), atom("WM_TAKE_FOCUS"), atom("_NET_WM_PING")};
    XSetWMProtocols(display_, window_, protocols, std::size(protocols));
    const long process = getpid();
    Set("_NET_WM_PID", XA_CARDINAL, 32, &process, 1);
    const Atom type = atom("_NET_WM_WINDOW_TYPE_NORMAL");
    Set("_NET_WM_WINDOW_TYPE", XA_ATOM, 32, &type, 1);
    const Atom version = 5;
    Set("XdndAware", XA_ATOM, 32, &version, 1);
    const Atom maximized[] = {atom("_NET_WM_STATE_MAXIMIZED_VERT"), atom("_NET_WM_STATE_MAXIMIZED_HORZ")};
    if (place.isMaximized) Set("_NET_WM_STATE", XA_ATOM, 32, maximized, std::size(maximized));
    XFlush(display_);
}

FirstWindow::~FirstWindow() {
    if (display_) XCloseDisplay(display_);
}

void FirstWindow::Set(const char* property, Atom type, int bits, const void* data, size_t count) {
    SetProperty(display_, window_, property, type, bits, data, count);
}

Point FirstWindow::Show(const std::string& title, const Pixmap* icon) {
    SetTitle({display_, window_}, title);
    if (icon) {
        std::vector<unsigned long> values = {unsigned(icon->width), unsigned(icon->height)};
        values.insert(values.end(), icon->data.get(), icon->data.get() + icon->width * icon->height);
        Set("_NET_WM_ICON", XA_CARDINAL, 32, values.data(), values.size());
    }
    XMapWindow(display_, window_);
    // Waits for a short time until the window is visible, because the window manager needs time to place it.
    constexpr int kMoments = 200;
    XWindowAttributes now = {};
    for (int i = 0; i < kMoments && XGetWindowAttributes(display_, window_, &now); i++) {
        if (now.map_state == IsViewable) break;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // If there is no window manager, no other program gives the keyboard focus to the window, so this
    // function does.
    ::Window focus = None;
    int revert = 0;
    XGetInputFocus(display_, &focus, &revert);
    if (focus == None || focus == PointerRoot) XSetInputFocus(display_, window_, RevertToNone, CurrentTime);
    return {now.width, now.height};
}

std::unique_ptr<XPicture> FirstWindow::MakePicture(Point size) const {
    return std::make_unique<XPicture>(XWindow{display_, window_}, size);
}

void FirstWindow::Put(XPicture& picture, const Box& part) {
    if (!firstRequest_) firstRequest_ = NextRequest(display_);
    picture.Show({&part, 1});
}

SDL_Window* FirstWindow::GiveToSdl() {
    // Removes requests to draw the window that are older than the first picture. Otherwise SDL would have the
    // window drawn again.
    XEvent exposed;
    while (firstRequest_ && XCheckTypedWindowEvent(display_, window_, Expose, &exposed)) {
        if (exposed.xexpose.serial < firstRequest_) continue;
        XPutBackEvent(display_, &exposed);
        break;
    }
    LearnAtoms(display_);
    offered = display_;
    const bool hasStarted = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    const bool isTaken = !std::exchange(offered, nullptr);
    if (isTaken) display_ = nullptr;
    SDL_Window* window =
        hasStarted && isTaken ? SDL_CreateWindowFrom(reinterpret_cast<void*>(window_)) : nullptr;
    if (!window) {
        if (hasStarted) SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    keepsPlace = true;
    SDL_SetWindowResizable(window, SDL_TRUE);
    keepsPlace = false;
    return window;
}

} // namespace platform
