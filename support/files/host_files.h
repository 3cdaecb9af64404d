// Functions for the files of the default file system, such as noticing that another program has changed a
// file.
#pragma once

#include "support/files/file.h"

#include <string>

inline constexpr RTErrorCode kErrorFileRewritten = 0x400A0017;    // another program has changed the file
inline constexpr RTErrorCode kErrorFileMustBeCopied = 0x400A0018; // the drive can't seek in the file

// Whether another program has replaced an open file or changed its contents since it was opened for reading.
// A new date alone does not count. Returns false for a file that was deleted, because it can still be read,
// and for the files of other file systems.
VELX_API RTBool RTFileHasChanged(RTFile* file);

// Returns the time at which the file that is now at the path of `file` was last changed, in nanoseconds since
// 1970, or 0 if it is unknown.
VELX_API int64_t RTFileGetPresentDate(RTFile* file);

// Returns a path at which the latest version of an open file can be read without waiting. If the file has
// changed on another machine, this is a copy on this machine, unless the latest version is large or would
// take long to copy. Returns null while it is being copied.
VELX_API RTPathName RTFileAcquirePresentPathName(RTFile* file);

// Raises kErrorFileRewritten if another program has written into an open file. What is read from the file
// after that may be a mixture of the old version and the new one.
VELX_TYPE void RTFileRequireIntact(RTFile* file);

// Sets a procedure that is called when another program may have changed one of the files that were open for
// reading at the last call of RTWatchOpenFiles. It is called on another thread, without the core lock.
// RTWatchOpenFiles returns false if some changes will not be noticed (see platform::FileWatch). In this case,
// call RTFileHasChanged from time to time.
VELX_API void RTSetFileChangeProc(void (*changed)());
VELX_API RTBool RTWatchOpenFiles();

// Returns the text that is shown to people for a platform path. For a file on drive C: or on a drive that
// stands for a network share, this is the path itself. For all others, it is the path of the host, such as
// "/home/me/a.pdf".
VELX_TYPE std::string RTShownPath(const char* platformPath);
