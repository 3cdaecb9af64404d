// The interface of the LAN service (platform/network) for the rest of the platform, which does not link to
// the service: files on network shares, and the check of the user's password.
//
// A remote path begins with a drive letter that is connected to a network share, or with the name of a share,
// as in \\SERVER\SHARE\FILE. The library of the service is loaded when a process first uses such a path, if
// the service has ever been started with this data folder. Functions that return an int return 0 or the
// host's errno.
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

// Returns the parts of a remote path. Returns nothing for a local path, or if ".." would leave the drive or
// share.
VELX_TYPE std::optional<RemotePath> AsRemotePath(std::string_view path);

class VELX_TYPE Redirector {
public:
    virtual std::optional<Drive> Find(const std::string& use) = 0;
    virtual int Permit(const RemotePath& path, uint16_t permissions) = 0;
    // Whether the size limits of the folders on the share allow `bytes` more bytes.
    virtual bool HasRoom(const RemotePath& path, uint64_t bytes) = 0;
    virtual int Opened(const RemotePath& path, uint16_t permissions, int descriptor) = 0;

    // The functions of files.h call these three functions, also for local files: Growing before something is
    // written or the length is set, Moved after bytes were read or written, and Closing before a file is
    // closed.
    virtual int Growing(int descriptor, int64_t length) = 0;
    virtual void Moved(int descriptor, size_t read, size_t written) = 0;
    virtual void Closing(int descriptor) = 0;

    // HasPassword returns whether this process's user has a password, and IsPassword whether `text` is this
    // password.
    virtual bool HasPassword() = 0;
    virtual bool IsPassword(const std::string& text) = 0;

protected:
    ~Redirector() = default;
};

// Returns the host folder in which the LAN service stores its data.
VELX_TYPE std::string NetworkFolder();

// FindRedirector loads the LAN service if necessary. It returns null if the service has never been started
// with this data folder, or cannot be loaded. LoadedRedirector returns null if this process has not loaded
// the service.
Redirector* FindRedirector();
Redirector* LoadedRedirector();

// Returns 0 if the path is local or the user has the permissions for the file, otherwise an errno.
int CheckPermission(std::string_view path, uint16_t permissions);

// Opens the file at the drive path `path`, whose host path is `hostPath`, with the flags of open(2). If the
// file is on a network share, the LAN service must also grant the user the permissions that the flags need.
// Otherwise, this function fails.
int OpenOnDrive(std::string_view path, const std::string& hostPath, int flags, int* descriptor);

} // namespace platform
