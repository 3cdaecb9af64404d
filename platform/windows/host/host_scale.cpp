#include "platform/windows/host/host_scale.h"

#include "platform/windows/host/late_x11.h"

#include <X11/Xatom.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <string>
#include <string_view>

namespace platform {

namespace {

inline constinit LateLibrary xrandr("libXrandr.so.2");
LATE_FUNCTION(xrandr, XRRFreeMonitors);
LATE_FUNCTION(xrandr, XRRGetMonitors);
LATE_FUNCTION(xrandr, XRRQueryVersion);

constexpr double kPlainDpi = 96;

struct Monitor {
    Box box;
    int millimeters; // the height of the monitor
};

bool ListsMonitors(::Display* display) {
    int code = 0, event = 0, error = 0, major = 0, minor = 0;
    return XQueryExtension(display, "RANDR", &code, &event, &error) && xrandr.Load() &&
           XRRQueryVersion(display, &major, &minor) && major * 100 + minor >= 105;
}

// Returns all monitors, the main one first.
std::vector<Monitor> ListMonitors(::Display* display) {
    int count = 0;
    XRRMonitorInfo* monitors =
        ListsMonitors(display) ? XRRGetMonitors(display, DefaultRootWindow(display), true, &count) : nullptr;
    std::vector<Monitor> found;
    for (int i = 0; i < count; i++) {
        const XRRMonitorInfo& monitor = monitors[i];
        found.push_back(
            {{monitor.x, monitor.y, monitor.x + monitor.width, monitor.y + monitor.height}, monitor.mheight});
    }
    if (monitors) XRRFreeMonitors(monitors);
    const int screen = DefaultScreen(display);
    if (found.empty())
        found.push_back({{0, 0, DisplayWidth(display, screen), DisplayHeight(display, screen)},
                         DisplayHeightMM(display, screen)});
    return found;
}

Monitor MonitorAt(::Display* display, Point place) {
    const std::vector<Monitor> monitors = ListMonitors(display);
    const auto found = std::find_if(monitors.rbegin(), monitors.rend(), [&](const Monitor& monitor) {
        return !(Area(monitor.box) & Area(Box{place.x, place.y, place.x + 1, place.y + 1})).Empty();
    });
    return found == monitors.rend() ? monitors.front() : *found;
}

// Returns the part of a monitor that the host's panels leave free. The window manager reports one rectangle
// for all monitors together, so the result is the part of the monitor inside this rectangle.
Box WithoutPanels(::Display* display, const Box& monitor) {
    Atom type = 0;
    int bits = 0;
    unsigned long count = 0, left = 0;
    unsigned char* data = nullptr;
    Area room = monitor;
    XGetWindowProperty(display, DefaultRootWindow(display), XInternAtom(display, "_NET_WORKAREA", false), 0,
                       4, false, XA_CARDINAL, &type, &bits, &count, &left, &data);
    if (data && bits == 32 && count == 4) {
        const auto* area = reinterpret_cast<const long*>(data);
        room &=
            Box{int32_t(area[0]), int32_t(area[1]), int32_t(area[0] + area[2]), int32_t(area[1] + area[3])};
    }
    if (data) XFree(data);
    return room.Empty() ? monitor : room.Bounds();
}

// Whether everything should be shown at twice the size. This is so if the pixels of the monitor are very
// small, and `room` is high enough for it. Some monitors report a wrong size, so the pixels must be much
// smaller than usual.
bool NeedsDoubleScale(const Monitor& monitor, const Box& room) {
    constexpr double kFineDpi = 192, kInch = 25.4;
    constexpr int kLeastHeight = 1100;
    return monitor.millimeters > 0 && room.bottom - room.top >= kLeastHeight &&
           (monitor.box.bottom - monitor.box.top) * kInch / monitor.millimeters >= kFineDpi;
}

// Returns the factor that the user has set as "Window Scaling" in Xfce, or 0 if there is none. While no
// program provides the list of Xfce's settings, returns the last known value.
//
// In this list, the name of the setting is padded to 24 bytes. A serial number and the value follow, with 4
// bytes each, in either byte order. The value is less than 256, so only its first and last byte are read.
int WindowScaling(::Display* display) {
    constexpr std::string_view kName = "Gdk/WindowScalingFactor";
    constexpr size_t kValue = 28, kEnd = 32;
    constexpr long kMost = 16384; // numbers of four bytes
    const std::string manager = "_XSETTINGS_S" + std::to_string(DefaultScreen(display));
    const ::Window owner = XGetSelectionOwner(display, XInternAtom(display, manager.c_str(), false));
    static std::atomic<int> factor = 0; // several threads call this function
    if (!owner) return factor;
    Atom type = 0;
    int bits = 0;
    unsigned long count = 0, left = 0;
    unsigned char* data = nullptr;
    const XErrorHandler before =
        XSetErrorHandler([](::Display*, XErrorEvent*) { return 0; }); // the owner may just have ended
    XGetWindowProperty(display, owner, XInternAtom(display, "_XSETTINGS_SETTINGS", false), 0, kMost, false,
                       AnyPropertyType, &type, &bits, &count, &left, &data);
    XSetErrorHandler(before);
    if (data && bits == 8) {
        const std::string_view settings(reinterpret_cast<const char*>(data), count);
        const size_t at = settings.find(kName);
        const bool isThere = at != settings.npos && at + kEnd <= count;
        factor = isThere ? data[at + kValue] | data[at + kEnd - 1] : 0;
    }
    if (data) XFree(data);
    return factor;
}

} // namespace

std::vector<Box> XMonitorsOf(::Display* display) {
    std::vector<Box> boxes;
    for (const Monitor& monitor : ListMonitors(display)) boxes.push_back(monitor.box);
    return boxes;
}

std::optional<Scale> ScaleFromEnvironment() {
    const char* scale = std::getenv("PM_SCALE");
    return scale ? std::optional(Scale::Nearest(std::atof(scale))) : std::nullopt;
}

std::optional<XMonitor> FindXMonitor(std::optional<Point> place) {
    // Only a new connection knows the scale that the user has set last. So this function opens one.
    ::Display* display = x11.Load() ? XOpenDisplay(nullptr) : nullptr;
    if (!display) return std::nullopt;
    XSetIOErrorExitHandler(
        display, [](::Display*, void*) {}, nullptr); // the default handler would end the process
    if (!place) {
        ::Window root = 0, child = 0;
        int x = 0, y = 0, inWindow = 0;
        unsigned buttons = 0;
        XQueryPointer(display, DefaultRootWindow(display), &root, &child, &x, &y, &inWindow, &inWindow,
                      &buttons);
        place = {x, y};
    }
    const Monitor monitor = MonitorAt(display, *place);
    const Box room = WithoutPanels(display, monitor.box);
    const char *dpi = XGetDefault(display, "Xft", "dpi"), *gdk = std::getenv("GDK_SCALE");
    const int scaling = WindowScaling(display);
    const double set = std::max({dpi ? std::atof(dpi) / kPlainDpi : 0, gdk ? std::atof(gdk) : 0,
                                 scaling > 1 ? double(scaling) : 0}); // 1 is also the default
    XCloseDisplay(display);
    return XMonitor{room, Scale::Nearest(set > 0 ? set : NeedsDoubleScale(monitor, room) ? 2 : 1)};
}

} // namespace platform
