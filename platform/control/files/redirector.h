// What the platform needs of the LAN service (platform/network), without linking to it: files on its shares,
// and the check of the user's password.
//
// A remote path begins with the letter of a drive that is connected to a share, or with the name of a
// share: \\SERVER\SHARE\FOLDER\FILE. The service's library is loaded when such a path is first met on a
// machine where the service has been started. It says which folder stands behind the path and who may
// do what there, and it knows the files that are open. Errors are the host's errno.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

enum : uint16_t {
    ACCESS_READ = 0x01,
    ACCESS_WRITE = 0x02,
    ACCESS_CREATE = 0x04,
    ACCESS_EXEC = 0x08,
    ACCESS_DELETE = 0x10,
    ACCESS_ATRIB = 0x20,
    ACCESS_PERM = 0x40,
    ACCESS_ALL = 0x7F,
};

namespace platform {

struct Drive;

struct RemotePath {
    std::string use;  // "X:" or "\\SERVER\SHARE"
    std::string rest; // empty, or "\FOLDER\FILE" without "." and ".."
};

// Nothing for a path on a drive of this machine, and for one that climbs out of its drive or share.
VELX_TYPE std::optional<RemotePath> AsRemotePath(std::string_view path);

class VELX_TYPE Redirector {
public:
    virtual std::optional<Drive> Find(const std::string& use) = 0;
    virtual int Permit(const RemotePath& path, uint16_t permissions) = 0;
    virtual bool HasRoom(const RemotePath& path, uint64_t bytes) = 0; // within the directory limits
    virtual int Opened(const RemotePath& path, uint16_t permissions, int descriptor) = 0;

    // These are called for local files too.
    virtual int Growing(int descriptor, int64_t length) = 0;
    virtual void Moved(int descriptor, size_t read, size_t written) = 0;
    virtual void Closing(int descriptor) = 0;

    // Of the user whom this process belongs to.
    virtual bool HasPassword() = 0;
    virtual bool IsPassword(const std::string& text) = 0;

protected:
    ~Redirector() = default;
};

// The host folder in which the service keeps its store.
VELX_TYPE std::string NetworkFolder();

// For the inside of the platform.

Redirector* FindRedirector();   // null on a machine without the service
Redirector* LoadedRedirector(); // null too while this process has met no remote path

// 0 for every local path.
int CheckPermission(std::string_view path, uint16_t permissions);

// The host's open for a drive path and its host path, with the permissions that the flags need.
int OpenOnDrive(std::string_view path, const std::string& hostPath, int flags, int* descriptor);

} // namespace platform
