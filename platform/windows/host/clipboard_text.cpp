// Text on the host's clipboard: on X in our own way (host_clipboard.h), elsewhere by SDL.
#include "platform/windows/host/host.h"
#include "platform/windows/host/host_clipboard.h"
#include "platform/windows/host/host_thread.h"
#include "platform/windows/host/late_sdl.h"

#include <poll.h>

namespace platform {

static thread_local bool isPasting = false;

} // namespace platform

// The loader finds this function before that of the C library. On Wayland SDL gives the program that has
// copied a text only 14 ms for each part of it, and would return an empty one on a busy computer.
VELX_API int poll(pollfd* files, nfds_t count, int timeout) {
    constexpr int kPatience = 1000;
    if (platform::isPasting && timeout > 0) timeout = kPatience;
    const timespec time = {timeout / 1000, timeout % 1000 * 1'000'000L};
    return ppoll(files, count, timeout < 0 ? nullptr : &time, nullptr);
}

namespace platform {

bool PutHostText(const std::string& utf8) {
    if (IsHostOnX() && PutTextOnX(utf8)) return true;
    return AskHost<bool>([utf8] { return SDL_SetClipboardText(utf8.c_str()) == 0; });
}

bool GetHostText(std::string* utf8) {
    if (const auto text = IsHostOnX() ? TextOnX() : std::nullopt) return *utf8 = *text, true;
    const auto found = AskHost<std::optional<std::string>>([]() -> std::optional<std::string> {
        isPasting = true;
        const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
        isPasting = false;
        return text ? std::optional<std::string>(text.get()) : std::nullopt;
    });
    if (found) *utf8 = *found;
    return found.has_value();
}

} // namespace platform
