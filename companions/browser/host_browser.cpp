#include "companions/browser/host_browser.h"

#include <cerrno>
#include <csignal>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace browser {
namespace {

// Returns the environment without PM_SESSION, which names the suite's shared screen. The host's browser may
// outlive that screen. If it then starts a viewer, this viewer must not look for the old screen.
std::vector<char*> EnvironmentForHost() {
    std::vector<char*> environment;
    for (char** entry = environ; *entry; entry++)
        if (!std::string_view(*entry).starts_with("PM_SESSION=")) environment.push_back(*entry);
    environment.push_back(nullptr);
    return environment;
}

// Starts the program in a new session of the host. The program inherits the standard streams, but no other
// open files and no signal settings. Returns 0 if it cannot be started.
pid_t Start(std::string program, std::string address) {
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);

    char* const arguments[] = {program.data(), address.data(), nullptr};
    pid_t child = 0;
    const int error =
        posix_spawnp(&child, arguments[0], &actions, &attributes, arguments, EnvironmentForHost().data());
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    return error ? 0 : child;
}

bool Fails(pid_t child) {
    int status = 0;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    return WIFEXITED(status) && WEXITSTATUS(status) != 0;
}

} // namespace

void OpenOnHost(const std::string& address, std::function<void()> failed) {
    const pid_t child = Start("xdg-open", address);
    if (!child) return failed();
    std::thread([=] {
        if (Fails(child)) failed();
    }).detach();
}

} // namespace browser
