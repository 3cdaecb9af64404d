// On X, a notch of the wheel causes the same event as 15 points of movement by fingers. A property of the
// device tells the two apart: it lists the methods to scroll without a wheel, and a mouse has none enabled by
// default.
//
// On Wayland, the compositor reports what scrolls, but SDL does not pass this on. So this file creates a
// pointer and a keyboard object of its own, which get the same events on the host's thread.
#include "platform/windows/host/fingers.h"

#include "platform/windows/host/first_window.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/extensions/XInput2.h>
#include <wayland-client-protocol.h>

#include <algorithm>
#include <cstring>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

// --- X ------------------------------------------------------------------------------------------

inline constinit LateLibrary xi("libXi.so.6");
LATE_FUNCTION(xi, XIFreeDeviceInfo);
LATE_FUNCTION(xi, XIGetProperty);
LATE_FUNCTION(xi, XIQueryDevice);

// Returns the number of the pointing device that was used last, or 0 if it is not known.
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

constexpr uint32_t kSeatVersion = WL_POINTER_AXIS_SOURCE_SINCE_VERSION;

const wl_interface* Interface(const char* name) {
    return static_cast<const wl_interface*>(wayland.Find(name));
}

bool Is(const wl_message* event, const char* name) { return std::strcmp(event->name, name) == 0; }

bool isByFingers = false;

int OnPointer(const void*, void*, uint32_t, const wl_message* event, wl_argument* values) {
    if (Is(event, "axis_source"))
        isByFingers =
            values[0].u != WL_POINTER_AXIS_SOURCE_WHEEL && values[0].u != WL_POINTER_AXIS_SOURCE_WHEEL_TILT;
    return 0;
}

unsigned modifiers = 0;

int OnKeyboard(const void*, void*, uint32_t, const wl_message* event, wl_argument* values) {
    if (Is(event, "keymap")) close(values[1].h);
    if (Is(event, "modifiers")) modifiers = values[1].u | values[2].u | values[3].u; // down, latched, locked
    if (Is(event, "leave")) modifiers = 0;
    return 0;
}

// Handles the events of a seat, which is a group of input devices. Creates a pointer or keyboard object when
// the seat gets its first device of that kind, and destroys it when the last one is removed.
int OnSeat(const void*, void* seat, uint32_t, const wl_message* event, wl_argument* values) {
    static struct {
        uint32_t capability, get, release;
        const char* interface;
        wl_dispatcher_func_t onEvent;
        wl_proxy* proxy = nullptr;
    } kinds[] = {{WL_SEAT_CAPABILITY_POINTER, WL_SEAT_GET_POINTER, WL_POINTER_RELEASE, "wl_pointer_interface",
                  OnPointer},
                 {WL_SEAT_CAPABILITY_KEYBOARD, WL_SEAT_GET_KEYBOARD, WL_KEYBOARD_RELEASE,
                  "wl_keyboard_interface", OnKeyboard}};
    if (!Is(event, "capabilities")) return 0;
    for (auto& kind : kinds) {
        const bool isThere = values[0].u & kind.capability;
        if (isThere && !kind.proxy) {
            kind.proxy = wl_proxy_marshal_constructor(static_cast<wl_proxy*>(seat), kind.get,
                                                      Interface(kind.interface), nullptr);
            wl_proxy_add_dispatcher(kind.proxy, kind.onEvent, nullptr, nullptr);
        } else if (!isThere && kind.proxy) {
            wl_proxy_marshal(kind.proxy, kind.release);
            wl_proxy_destroy(std::exchange(kind.proxy, nullptr));
        }
    }
    return 0;
}

int OnRegistry(const void*, void* registry, uint32_t, const wl_message* event, wl_argument* values) {
    static wl_proxy* seat = nullptr; // the first seat of a sufficient version
    if (!Is(event, "global") || seat || std::strcmp(values[1].s, "wl_seat") != 0 ||
        values[2].u < kSeatVersion)
        return 0;
    seat = wl_proxy_marshal_constructor_versioned(static_cast<wl_proxy*>(registry), WL_REGISTRY_BIND,
                                                  Interface("wl_seat_interface"), kSeatVersion, values[0].u,
                                                  "wl_seat", kSeatVersion, nullptr);
    wl_proxy_add_dispatcher(seat, OnSeat, nullptr, nullptr);
    return 0;
}

} // namespace

void WatchFingers(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND || !wayland.Load()) return;
    wl_proxy* registry =
        wl_proxy_marshal_constructor(reinterpret_cast<wl_proxy*>(info.info.wl.display),
                                     WL_DISPLAY_GET_REGISTRY, Interface("wl_registry_interface"), nullptr);
    wl_proxy_add_dispatcher(registry, OnRegistry, nullptr, nullptr);
}

unsigned ModifiersOnWayland() { return modifiers; }

// Returns how many lines the fingers scroll for each notch that SDL reports. Returns 0 if the user turns a
// real wheel. The caller then scrolls by a fixed number of lines for each notch.
//
// SDL reports the movement of fingers in notches, as if they turned a wheel. A notch is 15 points on X, and
// 10 points on Wayland. Fingers that move by 16 points scroll by one line. So a notch is about one line on X,
// and 10/16 of a line on Wayland.
float LinesByFingers(SDL_Window* window) {
    const auto x = XWindowOf(window);
    if (x) return ScrollsWithoutWheel(x->display, LastDevice(x->display)) ? 1 : 0;
    return isByFingers ? 10 / 16.F : 0;
}

} // namespace platform
