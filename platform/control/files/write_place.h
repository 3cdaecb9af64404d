// Finds the place on the host where a file is created, replaced or changed, without being misled by symbolic
// links of other users.
//
// In a shared folder such as /tmp, another user can create a symbolic link with the name of a file that a
// program of this user is about to write. The program would then overwrite another file of this user. The
// host refuses to follow such links only at the end of a path, and this protection can be switched off. It
// does not protect programs that resolve links themselves. So the platform uses these functions to look up
// paths for writing.
#pragma once

#include "platform/control/descriptor.h"

#include <string>

namespace platform {

bool IsTrustedOwner(uid_t owner); // this user or root

// The folder and name of a file to be written, after all symbolic links in the path have been followed.
struct WritePlace {
    // Returns a host path of the file. It leads to the same folder as long as this object exists, even if
    // another user moves the folder.
    std::string Path() const;

    Descriptor folder{-1};
    std::string name;        // the file need not exist yet
    bool isOpenFile = false; // a link in /proc to an open file without a path, such as a pipe
};

// Follows all symbolic links in `hostPath`, and stores in `place` where the file is or will be created.
// Returns 0 or an errno. Returns EACCES if one of the links belongs to another user, and is in a shared
// folder such as /tmp or inside a folder that another user has created there. Links of the user who owns the
// shared folder are followed.
int FindWritePlace(const std::string& hostPath, WritePlace* place);

// Checks whether a new file may replace the one at `place`. Returns 0 or errno: EACCES for a block device,
// such as /dev/sda, and for a file that another user has made in a shared folder such as /tmp; ESPIPE for
// other devices and for pipes. If a file replaced a device, all programs would lose the device.
int CheckReplaceable(const WritePlace& place);

// Opens a file for writing like open(2), with any flags except O_TRUNC. With O_CREAT, also returns EACCES if
// another user has already made this file in a shared folder such as /tmp.
int OpenToWrite(const std::string& hostPath, int flags, mode_t mode, Descriptor* file);

} // namespace platform
