// The host's window on X, before SDL is loaded. Loading SDL takes longer than everything else before the
// first picture. So this picture is shown without SDL, which takes over the window afterwards.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/host/x_picture.h"

#include <memory>
#include <optional>
#include <string>

struct SDL_Window;

namespace platform {

// Where a window opens, in pixels on X and in points on Wayland. The size does not include the title bar.
struct HostPlace {
    int x, y, width, height;
    bool isMaximized;
};

class FirstWindow {
public:
    // Creates a hidden window. Returns null if there is no X server, or if its colors do not have the format
    // 0xRRGGBB. See WatchDisplay for `lost`.
    static std::unique_ptr<FirstWindow> Open(const HostPlace& place, void (*lost)());
    ~FirstWindow();
    FirstWindow(const FirstWindow&) = delete;
    FirstWindow& operator=(const FirstWindow&) = delete;

    // Shows the window. Returns the size that the window manager has given it. `icon` can be null.
    Point Show(const std::string& title, const Pixmap* icon);
    // Creates a picture for Put.
    std::unique_ptr<XPicture> MakePicture(Point size) const;
    // Shows `part` of the picture in the window.
    void Put(XPicture& picture, const Box& part);

    // Starts SDL, which continues to use this window and its connection, so that no event is lost. Returns
    // null if that fails.
    SDL_Window* GiveToSdl();

private:
    FirstWindow(_XDisplay* display, const HostPlace& place);
    void Set(const char* property, unsigned long type, int bits, const void* data, size_t count);

    _XDisplay* display_; // null if the connection belongs to SDL
    unsigned long window_;
    // The number of the first X request that has drawn on the window, or 0 if Put was not called yet.
    unsigned long firstRequest_ = 0;
};

// Makes sure that SDL knows whether a window on X is maximized, even after it was minimized.
void WatchState(SDL_Window* window);

// Returns the X window behind a window of SDL, or nothing on Wayland.
std::optional<XWindow> XWindowOf(SDL_Window* window);

// Sets the title of a window. SDL's own function would leave out characters that the locale does not have.
void SetTitle(const XWindow& window, const std::string& utf8);

// Sets the minimum size of a window. SDL's own function would also move and resize the window.
void SetLeastSize(const XWindow& window, Point least);

// Asks the window manager to restore a window if it is maximized. SDL's own function does nothing if SDL has
// not noticed that the window is maximized. SDL's function also fails while the window manager is opening the
// window.
void Unmaximize(const XWindow& window);

} // namespace platform
