/*
 * Connects drive paths to the LAN service, which is loaded on demand and kept in one pointer for
 * the process. Opening a remote file first derives the permissions from the flags, then asks the
 * service for them, opens the host file and reports the descriptor to the service. Local paths
 * skip these service calls.
 */
#include "platform/control/files/redirector.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/write_place.h"
#include "platform/control/modules/modules.h"

#include <atomic>
#include <fcntl.h>

namespace platform {

namespace {

std::atomic<Redirector*> loaded = nullptr;

uint16_t PermissionsFor(int flags, const std::string& hostPath) {
    const int mode = flags & O_ACCMODE;
    // A missing file needs only ACCESS_CREATE, even with O_RDWR, so this must run before the open
    // that creates it.
    if ((flags & O_CREAT) && access(hostPath.c_str(), F_OK) != 0) return ACCESS_CREATE;
    // O_RDWR passes both tests and gives 0x01 | 0x02 = 0x03.
    return (mode == O_WRONLY ? 0 : ACCESS_READ) | (mode == O_RDONLY ? 0 : ACCESS_WRITE);
}

} // namespace

Redirector* FindRedirector() {
    // A failed load leaves the pointer null, so the next call tries again.
    if (loaded || access(NetworkFolder().c_str(), F_OK) != 0) return loaded;
    Module* const service = LoadModule("NETAPI");
    if (void* entry = service ? ModuleEntry(service, "NetRedirector") : nullptr)
        loaded = reinterpret_cast<Redirector* (*)()>(entry)();
    return loaded;
}

Redirector* LoadedRedirector() { return loaded; }

int CheckPermission(std::string_view path, uint16_t permissions) {
    const std::optional<RemotePath> remote = AsRemotePath(path);
    if (!remote) return 0;
    return FindRedirector() ? FindRedirector()->Permit(*remote, permissions) : ENOENT;
}

int OpenOnDrive(std::string_view path, const std::string& hostPath, int flags, int* descriptor) {
    const std::optional<RemotePath> remote = AsRemotePath(path);
    const uint16_t permissions = remote ? PermissionsFor(flags, hostPath) : 0;
    if (int error = remote ? CheckPermission(path, permissions) : 0) return error;
    const bool isPrivate = flags & O_CREAT && FullPath(path)[0] == BootDrive();
    Descriptor opened(-1);
    if ((flags & O_ACCMODE) != O_RDONLY) {
        if (int error = OpenToWrite(hostPath, flags, isPrivate ? 0600 : 0666, &opened)) return error;
    } else if (opened = Descriptor(open(hostPath.c_str(), flags | O_CLOEXEC)); !opened) {
        return errno;
    }
    // `*descriptor` stays unchanged if the service refuses the file at this point.
    if (int error = remote ? FindRedirector()->Opened(*remote, permissions, *opened) : 0) return error;
    *descriptor = opened.Release();
    return 0;
}

} // namespace platform
