#include "platform/windows/host/wayland_window.h"

#include "platform/control/modules/late_library.h"
#include "platform/windows/host/late_sdl.h"

#include <SDL_syswm.h>

#include <filesystem>

// This function is declared here because nothing else in this file needs the headers of Wayland.
struct wl_proxy;
extern "C" void wl_proxy_marshal(wl_proxy* proxy, uint32_t request, ...);

namespace platform {

namespace {

inline constinit LateLibrary wayland("libwayland-client.so.0");
LATE_FUNCTION(wayland, wl_proxy_marshal);
LATE_FUNCTION(sdl, SDL_GetWindowWMInfo);

constexpr uint32_t kSetAppId = 3; // the number of the request set_app_id of xdg_toplevel

} // namespace

void NameProgram(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND ||
        !info.info.wl.xdg_toplevel || !wayland.Load())
        return;
    const std::string suite = "vellixa";
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error).filename();
    const std::string id = program == suite ? suite : suite + "-" + program;
    wl_proxy_marshal(reinterpret_cast<wl_proxy*>(info.info.wl.xdg_toplevel), kSetAppId, id.c_str());
}

} // namespace platform
