#include "platform/ipc/sockets.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/run_folder.h"

#include <cstdio>
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

namespace platform {

namespace {

using Attach = int (*)(int, const sockaddr*, socklen_t);

std::string FileOf(uint32_t process, const std::string& what) {
    return "socket" + std::to_string(process) + "." + what;
}

// Binds or connects a new socket. The host limits the length of a socket's path, so the path contains a file
// descriptor instead of the folder's name.
Descriptor Attached(Attach attach, const std::string& file, int type) {
    static const int folder = open(RunFolder().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    const std::string path = "/proc/self/fd/" + std::to_string(folder) + "/" + file;
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path) return Descriptor(-1);
    path.copy(address.sun_path, path.size());
    Descriptor made(socket(AF_UNIX, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    return made && attach(*made, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 ? std::move(made)
                                                                                             : Descriptor(-1);
}

Descriptor OfThisUser(Descriptor socket) {
    ucred peer = {};
    socklen_t size = sizeof peer;
    const bool ours =
        socket && getsockopt(*socket, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
    return ours ? std::move(socket) : Descriptor(-1);
}

} // namespace

Descriptor Listen(const std::string& what, int type) {
    LockedRunFolder folder;
    const std::string file = FileOf(ProcessNumber(), what);
    // An earlier process with the same number may have left its socket here.
    unlinkat(folder.Get(), file.c_str(), 0);
    Descriptor socket = Attached(bind, file, type);
    return socket && listen(*socket, SOMAXCONN) == 0 ? std::move(socket) : Descriptor(-1);
}

Descriptor Accept(int listener) {
    return OfThisUser(Descriptor(accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)));
}

Descriptor Connect(uint32_t process, const std::string& what, int type) {
    return OfThisUser(Attached(connect, FileOf(process, what), type));
}

void RemoveSocket(const std::string& what) {
    unlinkat(LockedRunFolder().Get(), FileOf(ProcessNumber(), what).c_str(), 0);
}

// Removes the sockets of processes that have ended. Both this function and Listen lock the folder. Otherwise
// a new process could take the number of an ended one just after IsNumberTaken has returned false, and its
// new socket would be removed.
void RemoveAbandonedSockets() {
    LockedRunFolder folder;
    for (const std::string& file : folder.Entries()) {
        uint32_t process = 0;
        if (std::sscanf(file.c_str(), "socket%10u.", &process) == 1 && !IsNumberTaken(process))
            unlinkat(folder.Get(), file.c_str(), 0);
    }
}

bool WaitFor(int descriptor, short events, int timeout) {
    pollfd wanted = {descriptor, events, 0};
    int ready = 0;
    do ready = poll(&wanted, 1, timeout);
    while (ready < 0 && errno == EINTR);
    return ready > 0;
}

} // namespace platform
