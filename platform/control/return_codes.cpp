/*
 * Translates an errno value of the host into an APIRET code by a linear search of a constant
 * table. Several host errors share one code: EACCES, EPERM, EISDIR and ETXTBSY all give
 * ERROR_ACCESS_DENIED, so a result cannot be mapped back to its cause.
 */
#include "platform/control/return_codes.h"

#include <cerrno>

APIRET platform::ReturnCodeOf(int hostError) {
    constexpr struct {
        int host;
        APIRET code;
    } kCodes[] = {
        {0, NO_ERROR},
        {ENOENT, ERROR_FILE_NOT_FOUND},
        {ENOTDIR, ERROR_PATH_NOT_FOUND},
        {EMFILE, ERROR_TOO_MANY_OPEN_FILES},
        {ENFILE, ERROR_TOO_MANY_OPEN_FILES},
        {EACCES, ERROR_ACCESS_DENIED},
        {EPERM, ERROR_ACCESS_DENIED},
        {EISDIR, ERROR_ACCESS_DENIED},
        {EROFS, ERROR_WRITE_PROTECT},
        {ENOMEDIUM, ERROR_NOT_READY},
        {EMEDIUMTYPE, ERROR_NOT_DOS_DISK},
        {ETXTBSY, ERROR_ACCESS_DENIED},
        {EBADF, ERROR_INVALID_HANDLE},
        {ENOMEM, ERROR_NOT_ENOUGH_MEMORY},
        {EAGAIN, ERROR_NOT_ENOUGH_MEMORY},
        {EMSGSIZE, ERROR_MORE_DATA},
        {E2BIG, ERROR_BAD_ENVIRONMENT},
        {ENOEXEC, ERROR_BAD_FORMAT},
        {ELIBBAD, ERROR_BAD_FORMAT},
        {EBUSY, ERROR_SHARING_VIOLATION},
        {EINVAL, ERROR_INVALID_PARAMETER},
        {EPIPE, ERROR_BROKEN_PIPE},
        {ECONNRESET, ERROR_BROKEN_PIPE},
        {ENOSPC, ERROR_DISK_FULL},
        {EDQUOT, ERROR_DISK_FULL},
        {EEXIST, ERROR_ALREADY_EXISTS},
        {ECANCELED, ERROR_INTERRUPT},
    };
    for (const auto& [host, code] : kCodes)
        if (host == hostError) return code;
    // A host error without a row ends here, so the caller still sees a failure. NO_ERROR is
    // returned for 0 alone.
    return ERROR_GEN_FAILURE;
}
