#include "platform/windows/host/host_scale.h"

#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <cstdlib>

namespace platform {

namespace {

constexpr double kPlainDpi = 96;

// The desktops store their setting in the display's resources. A new connection reads what is there now.
double DpiFromResources() {
    Display* display = x11.Load() ? XOpenDisplay(nullptr) : nullptr;
    if (!display) return 0;
    const char* dpi = XGetDefault(display, "Xft", "dpi");
    const double value = dpi ? std::atof(dpi) : 0;
    XCloseDisplay(display);
    return value;
}

// Monitors report their size, which for some is wrong; so only a clear case counts, and what is left must
// still be large enough to work on.
Scale GuessFor(int monitor) {
    constexpr float kFineDpi = 192;
    constexpr int kLeastHeight = 1100;
    float dpi = 0;
    SDL_Rect room = {};
    const bool isFine = SDL_GetDisplayDPI(monitor, &dpi, nullptr, nullptr) == 0 && dpi >= kFineDpi &&
                        SDL_GetDisplayUsableBounds(monitor, &room) == 0 && room.h >= kLeastHeight;
    return Scale::Nearest(isFine ? 2 : 1);
}

} // namespace

std::optional<Scale> ScaleFromEnvironment() {
    const char* scale = std::getenv("PM_SCALE");
    return scale ? std::optional(Scale::Nearest(std::atof(scale))) : std::nullopt;
}

Scale ScaleOfXDisplay(int monitor) {
    const char* gdk = std::getenv("GDK_SCALE");
    const double set = std::max(DpiFromResources() / kPlainDpi, gdk ? std::atof(gdk) : 0);
    return set > 0 ? Scale::Nearest(set) : GuessFor(monitor);
}

} // namespace platform
