// Locks files in tests as if they were on a file server, where an exclusive lock requires that the file is
// open for writing.
#pragma once

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

inline int LockAsOnServer(int file, int operation) {
    struct stat status;
    const bool isReadOnly = (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY;
    if (operation & LOCK_EX && isReadOnly && fstat(file, &status) == 0 && S_ISREG(status.st_mode))
        return errno = EBADF, -1;
    return int(syscall(SYS_flock, file, operation));
}

} // namespace platform
