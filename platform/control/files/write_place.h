// Finds the place on the host where a file is created, replaced or changed, without being misled by other
// users' symbolic links.
//
// In a shared folder such as /tmp, another user can create a symbolic link with the name of a file that this
// user's program is about to write. The program would then overwrite another file of this user.
#pragma once

#include "platform/control/descriptor.h"

#include <string>

namespace platform {

bool IsTrustedOwner(uid_t owner); // this user or root

// The folder and name of a file to be written, after following all symbolic links.
struct WritePlace {
    // Returns a host path for the file. It refers to the open folder instead of the folder's name, so it
    // remains valid if the folder is moved, as long as this object exists.
    std::string Path() const;

    Descriptor folder{-1};
    std::string name;        // the file need not exist yet
    bool isOpenFile = false; // a link in /proc to an open file without a path, such as a pipe
};

// Follows all symbolic links in `hostPath`, and stores in `place` where the file is or will be created.
// Returns 0 or an errno.
//
// Returns EACCES for a link that another user may have created to mislead this user. Such a link belongs to
// another user, and is in a shared folder such as /tmp, or inside another user's folder there. But links of
// the user who owns the shared folder are followed.
int FindWritePlace(const std::string& hostPath, WritePlace* place);

// Checks whether a new file may replace the one at `place`. Returns 0 or errno: EACCES for a block device,
// such as /dev/sda, and for another user's file in a shared folder such as /tmp; ESPIPE for other devices and
// for pipes. If a file replaced a device, all programs would lose the device.
int CheckReplaceable(const WritePlace& place);

// Opens a file for writing like open(2), with any flags except O_TRUNC. With O_CREAT, also returns EACCES for
// another user's file in a shared folder such as /tmp.
int OpenToWrite(const std::string& hostPath, int flags, mode_t mode, Descriptor* file);

} // namespace platform
