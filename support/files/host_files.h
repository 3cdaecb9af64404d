// Functions for the files of the default file system, such as noticing that another program has changed a
// file.
#pragma once

#include "support/files/file.h"

#include <string>

inline constexpr RTErrorCode kErrorFileRewritten = 0x400A0017;    // another program has changed the file
inline constexpr RTErrorCode kErrorFileMustBeCopied = 0x400A0018; // the drive can't seek in the file

// Whether another program has replaced an open file or changed its contents since it was opened for reading.
// Usually, only the length and the parts that were already read count, not the date. Returns false for a file
// that was deleted, because it can still be read, and for the files of other file systems. Also returns false
// while the contents are still being compared.
VELX_API RTBool RTFileHasChanged(RTFile* file);

// Returns the time at which the file that is now at the path of `file` was last changed, in nanoseconds since
// 1970, or 0 if it is unknown.
VELX_API int64_t RTFileGetPresentDate(RTFile* file);

// Returns a path at which the latest version of an open file can be read. Usually, this is the path of the
// file itself. But if a file on the drive of another machine has changed, and its new version was copied to
// this machine, this is the path of the copy, so that nobody has to wait for the drive. Returns null while
// the file is still being compared or copied.
VELX_API RTPathName RTFileAcquirePresentPathName(RTFile* file);

// Raises kErrorFileRewritten if another program has written into an open file, and has changed its length or
// a part that was already read. What is read from the file after that may be a mixture of the old version and
// the new one.
VELX_TYPE void RTFileRequireIntact(RTFile* file);

// Sets the procedure that is called when another program may have changed a file that RTWatchOpenFiles
// watches. The procedure is called on another thread, without the core lock.
VELX_API void RTSetFileChangeProc(void (*changed)());

// Watches the files that are open for reading now, instead of those of the last call. Call this function
// after RTSetFileChangeProc. Returns false if some changes will not be noticed, for example because a file is
// on the drive of another machine. In this case, call RTFileHasChanged from time to time.
VELX_API RTBool RTWatchOpenFiles();

// Returns the text that is shown to people for a platform path. For a file on drive C: or on a drive that
// stands for a network share, this is the path itself. For all others, it is the path of the host, such as
// "/home/me/a.pdf".
VELX_TYPE std::string RTShownPath(const char* platformPath);
