#include "platform/ipc/sockets.h"

#include "platform/control/processes/machine.h"

#include <cstddef>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

namespace platform {

namespace {

using Attach = int (*)(int, const sockaddr*, socklen_t);

Descriptor Attached(Attach attach, const std::string& what, int type) {
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    const size_t length = SocketName(what).copy(address.sun_path + 1, sizeof address.sun_path - 1);
    Descriptor made(socket(AF_UNIX, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + length);
    return made && attach(*made, reinterpret_cast<sockaddr*>(&address), size) == 0 ? std::move(made)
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
    Descriptor socket = Attached(bind, what, type);
    return socket && listen(*socket, SOMAXCONN) == 0 ? std::move(socket) : Descriptor(-1);
}

Descriptor Accept(int listener) {
    return OfThisUser(Descriptor(accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)));
}

Descriptor Connect(const std::string& what, int type) { return OfThisUser(Attached(connect, what, type)); }

bool WaitFor(int descriptor, short events, int timeout) {
    pollfd wanted = {descriptor, events, 0};
    int ready = 0;
    do ready = poll(&wanted, 1, timeout);
    while (ready < 0 && errno == EINTR);
    return ready > 0;
}

} // namespace platform
