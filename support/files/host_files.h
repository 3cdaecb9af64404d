// What the default file system knows of its files beyond what all file systems do.
#pragma once

#include "support/files/file.h"

#include <string>

inline constexpr RTErrorCode kErrorFileRewritten = 0x400A0017;    // by another program, while it was open
inline constexpr RTErrorCode kErrorFileMustBeCopied = 0x400A0018; // its drive can't read it from the middle

// Whether another program has rewritten or replaced the file since it was opened for reading, and not only
// its date. Always false for the files of other file systems, and for one that was deleted, which can still
// be read.
VELX_API RTBool RTFileHasChanged(RTFile* file);

// When the file that its path leads to now was written, in nanoseconds; 0 if there is none.
VELX_API int64_t RTFileGetPresentDate(RTFile* file);

// A path from which that file can be read without waiting: a copy on this machine if another machine has it,
// unless it is large or would take long to copy. Null while the copy is being made.
VELX_API RTPathName RTFileAcquirePresentPathName(RTFile* file);

// Raises kErrorFileRewritten if another program has written into the open file itself. What is read from it
// may then be neither the old version nor the new one.
VELX_TYPE void RTFileRequireIntact(RTFile* file);

// The procedure is called on another thread, without the core lock, when another program may have changed a
// file that was open for reading at the last call of RTWatchOpenFiles. That returns false if not every change
// will be noticed (platform::FileWatch); RTFileHasChanged then has to be asked from time to time.
VELX_API void RTSetFileChangeProc(void (*changed)());
VELX_API RTBool RTWatchOpenFiles();

// A platform path as people write it: that of the host for a file outside the system's own drive.
VELX_TYPE std::string RTShownPath(const char* platformPath);
