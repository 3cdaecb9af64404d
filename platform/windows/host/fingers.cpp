// On X both come as the same event, a notch of the wheel and each 15 points of the fingers. A property of the
// device tells them apart. It holds the ways to scroll without a wheel, and a mouse uses none.
//
// On Wayland the compositor says what scrolls, but SDL keeps it to itself. So we have a pointer of our own,
// to which the compositor sends the same events. SDL handles them together with its own, on the host's
// thread.
#include "platform/windows/host/fingers.h"

#include "platform/windows/host/first_window.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/extensions/XInput2.h>

#include <algorithm>
#include <cstring>
#include <utility>

// Of Wayland's own library, whose headers are not needed for anything else.
struct wl_proxy;
union wl_argument {
    uint32_t number;
    const char* text;
    void* object;
};
extern "C" {
using wl_dispatcher = int (*)(const void* kind, void* proxy, uint32_t event, const void*, wl_argument*);
int wl_proxy_add_dispatcher(wl_proxy* proxy, wl_dispatcher dispatcher, const void* kind, void* data);
wl_proxy* wl_proxy_marshal_constructor(wl_proxy* proxy, uint32_t request, const void* interface, ...);
wl_proxy* wl_proxy_marshal_constructor_versioned(wl_proxy* proxy, uint32_t request, const void* interface,
                                                 uint32_t version, ...);
void wl_proxy_marshal(wl_proxy* proxy, uint32_t request, ...);
void wl_proxy_destroy(wl_proxy* proxy);
}

namespace platform {

namespace {

// --- X ------------------------------------------------------------------------------------------

inline constinit LateLibrary xi("libXi.so.6");
LATE_FUNCTION(xi, XIFreeDeviceInfo);
LATE_FUNCTION(xi, XIGetProperty);
LATE_FUNCTION(xi, XIQueryDevice);

int LastDevice(::Display* display) {
    int count = 0;
    XIDeviceInfo* devices = xi.Load() ? XIQueryDevice(display, XIAllMasterDevices, &count) : nullptr;
    if (!devices) return 0;
    const auto* pointer = std::find_if(devices, devices + count, [](const XIDeviceInfo& device) {
        return device.use == XIMasterPointer && device.num_classes > 0;
    });
    const int last = pointer == devices + count ? 0 : pointer->classes[0]->sourceid;
    XIFreeDeviceInfo(devices);
    return last;
}

bool ScrollsWithoutWheel(::Display* display, int device) {
    const Atom methods = XInternAtom(display, "libinput Scroll Method Enabled Default", true);
    Atom type = 0;
    int bits = 0;
    unsigned long size = 0, left = 0;
    unsigned char* data = nullptr;
    if (device && methods)
        XIGetProperty(display, device, methods, 0, 1, false, XA_INTEGER, &type, &bits, &size, &left, &data);
    const bool scrolls = data && bits == 8 && std::any_of(data, data + size, [](uint8_t on) { return on; });
    if (data) XFree(data);
    return scrolls;
}

// --- Wayland ------------------------------------------------------------------------------------

inline constinit LateLibrary wayland("libwayland-client.so.0");
LATE_FUNCTION(wayland, wl_proxy_add_dispatcher);
LATE_FUNCTION(wayland, wl_proxy_destroy);
LATE_FUNCTION(wayland, wl_proxy_marshal);
LATE_FUNCTION(wayland, wl_proxy_marshal_constructor);
LATE_FUNCTION(wayland, wl_proxy_marshal_constructor_versioned);
LATE_FUNCTION(sdl, SDL_GetWindowWMInfo);

constexpr uint32_t kGetRegistry = 1, kBind = 0, kGetPointer = 0, kRelease = 1;              // requests
constexpr uint32_t kGlobal = 0, kCapabilities = 0, kAxisSource = 6;                         // events
constexpr uint32_t kSeatVersion = 5, kHasPointer = 1, kSourceIsWheel = 0, kTiltedWheel = 3; // values

bool isByFingers = false;

int OnPointer(const void*, void*, uint32_t event, const void*, wl_argument* values) {
    if (event == kAxisSource)
        isByFingers = values[0].number != kSourceIsWheel && values[0].number != kTiltedWheel;
    return 0;
}

// A pointer ends with the last device that moves it.
int OnSeat(const void*, void* seat, uint32_t event, const void*, wl_argument* values) {
    static wl_proxy* pointer = nullptr;
    if (event != kCapabilities) return 0;
    const bool hasPointer = values[0].number & kHasPointer;
    if (hasPointer && !pointer) {
        pointer = wl_proxy_marshal_constructor(static_cast<wl_proxy*>(seat), kGetPointer,
                                               wayland.Find("wl_pointer_interface"), nullptr);
        wl_proxy_add_dispatcher(pointer, OnPointer, nullptr, nullptr);
    } else if (!hasPointer && pointer) {
        wl_proxy_marshal(pointer, kRelease);
        wl_proxy_destroy(std::exchange(pointer, nullptr));
    }
    return 0;
}

int OnRegistry(const void*, void* registry, uint32_t event, const void*, wl_argument* values) {
    static wl_proxy* seat = nullptr; // the first one
    if (event != kGlobal || seat || std::strcmp(values[1].text, "wl_seat") != 0 ||
        values[2].number < kSeatVersion)
        return 0;
    seat = wl_proxy_marshal_constructor_versioned(static_cast<wl_proxy*>(registry), kBind,
                                                  wayland.Find("wl_seat_interface"), kSeatVersion,
                                                  values[0].number, "wl_seat", kSeatVersion, nullptr);
    wl_proxy_add_dispatcher(seat, OnSeat, nullptr, nullptr);
    return 0;
}

} // namespace

void WatchFingers(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND || !wayland.Load()) return;
    wl_proxy* registry =
        wl_proxy_marshal_constructor(reinterpret_cast<wl_proxy*>(info.info.wl.display), kGetRegistry,
                                     wayland.Find("wl_registry_interface"), nullptr);
    wl_proxy_add_dispatcher(registry, OnRegistry, nullptr, nullptr);
}

// SDL divides the points of Wayland by 10. A line is 16.
float LinesByFingers(SDL_Window* window) {
    const auto x = XWindowOf(window);
    if (x) return ScrollsWithoutWheel(x->display, LastDevice(x->display)) ? 1 : 0;
    return isByFingers ? 10 / 16.F : 0;
}

} // namespace platform
