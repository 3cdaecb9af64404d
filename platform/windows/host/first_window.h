// The host's window on X before SDL is loaded. That takes longer than all else that a program does until its
// first picture, so the picture is shown without it, and SDL takes the window over while the user looks.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/host/x_picture.h"

#include <memory>
#include <optional>
#include <string>

struct SDL_Window;

namespace platform {

struct HostPlace {
    int x, y, width, height; // without the title bar
    bool isMaximized;
};

class FirstWindow {
public:
    // A hidden window. Null without an X server, or if its pixels are not like ours. WatchDisplay explains
    // what happens when the connection is lost.
    static std::unique_ptr<FirstWindow> Open(const HostPlace& place, void (*lost)());
    ~FirstWindow();
    FirstWindow(const FirstWindow&) = delete;
    FirstWindow& operator=(const FirstWindow&) = delete;

    // Returns the size that the window manager has given it.
    Point Show(const std::string& title, const Pixmap* icon);
    std::unique_ptr<XPicture> MakePicture(Point size) const;
    void Put(XPicture& picture, const Box& part);

    // Starts SDL's video. It continues with this window and its connection, so that no event is lost. Null if
    // it has a connection of its own, or none.
    SDL_Window* GiveToSdl();

private:
    FirstWindow(_XDisplay* display, const HostPlace& place);
    void Set(const char* property, unsigned long type, int bits, const void* data, size_t count);

    _XDisplay* display_; // null: SDL closes it
    unsigned long window_;
    unsigned long picture_ = 0; // the number of the request that has put its first part
};

std::optional<XWindow> XWindowOf(SDL_Window* window); // empty on Wayland

// SDL leaves out the characters that the locale lacks.
void SetTitle(const XWindow& window, const std::string& utf8);

// SDL would also move and resize the window.
void SetLeastSize(const XWindow& window, Point least);

} // namespace platform
