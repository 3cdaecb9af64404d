// Where a file is created, replaced or changed on the host.
//
// In a folder like /tmp, another user can put a link under the name that a program of this user is about to
// write, and so have one of this user's own files overwritten. The host refuses to follow such a link only at
// the end of a path, unless even that is switched off, and never to a program that resolves links by itself.
// So the platform looks up every place for writing here.
#pragma once

#include "platform/control/descriptor.h"

#include <string>

namespace platform {

bool IsTrustedOwner(uid_t owner); // this user or the system

// An entry of a host folder, with all links on the way and at its end followed.
struct WritePlace {
    // While this exists, the path leads to the same folder, even if another user moves that.
    std::string Path() const;

    Descriptor folder{-1};
    std::string name;        // there may be no such file yet
    bool isOpenFile = false; // a link below /proc to a pipe, which has no path
};

// Returns 0 or errno: EACCES for a link that another user has made in a folder like /tmp, or below a folder
// that they have made there.
int FindWritePlace(const std::string& hostPath, WritePlace* place);

// Returns 0 or errno: EACCES for a disk, and for a file that another user has made in a folder like /tmp;
// ESPIPE for other devices and pipes. All programs would lose them if a file replaced them.
int CheckReplaceable(const WritePlace& place);

// The host's open, with any flags but O_TRUNC. EACCES also for a file that another user has made in a folder
// like /tmp, if it would be created otherwise.
int OpenToWrite(const std::string& hostPath, int flags, mode_t mode, Descriptor* file);

} // namespace platform
