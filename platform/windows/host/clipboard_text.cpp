// Text on the host's clipboard. On X, the functions of host_clipboard.h transfer it, otherwise SDL.
#include "platform/windows/host/host.h"
#include "platform/windows/host/host_clipboard.h"
#include "platform/windows/host/host_thread.h"
#include "platform/windows/host/late_sdl.h"

#include <csignal>
#include <poll.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

// Waits like ppoll, but gives other programs more time. On Wayland, SDL waits only 14 ms for each piece of a
// copied text or of a list of dropped files. This is too short if the other program is busy.
//
// The compiler must not inline this function into `ppoll` and `poll` below. The C library declares that these
// two only write to `files`. The compiler would print a warning, because this function also reads `files`.
[[gnu::noinline]] static int Wait(pollfd* files, nfds_t count, const timespec* timeout,
                                  const sigset_t* signals) {
    constexpr timespec kPatience = {1, 0};
    constexpr long kPatienceOfSdl = 14'000'000;
    timespec time = timeout ? *timeout : timespec{};
    struct stat file;
    if (count == 1 && time.tv_sec == 0 && time.tv_nsec == kPatienceOfSdl && fstat(files->fd, &file) == 0 &&
        S_ISFIFO(file.st_mode))
        time = kPatience;
    return int(syscall(SYS_ppoll, files, count, timeout ? &time : nullptr, signals, _NSIG / 8));
}

// SDL calls these functions instead of those of the C library, because the loader finds these first.
VELX_API int ppoll(pollfd* files, nfds_t count, const timespec* timeout, const sigset_t* signals) {
    return Wait(files, count, timeout, signals);
}
VELX_API int poll(pollfd* files, nfds_t count, int timeout) {
    const timespec time = {timeout / 1000, timeout % 1000 * 1'000'000L};
    return Wait(files, count, timeout < 0 ? nullptr : &time, nullptr);
}

namespace platform {

bool PutHostText(const std::string& utf8) {
    if (IsHostOnX() && PutTextOnX(utf8)) return true;
    return AskHost<bool>([utf8] { return SDL_SetClipboardText(utf8.c_str()) == 0; });
}

bool GetHostText(std::string* utf8) {
    if (const auto text = IsHostOnX() ? TextOnX() : std::nullopt) return *utf8 = *text, true;
    const auto found = AskHost<std::optional<std::string>>([]() -> std::optional<std::string> {
        const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
        return text ? std::optional<std::string>(text.get()) : std::nullopt;
    });
    if (found) *utf8 = *found;
    return found.has_value();
}

} // namespace platform
