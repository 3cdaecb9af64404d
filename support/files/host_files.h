// Functions for the files of the default file system, such as noticing changes by other programs.
#pragma once

#include "support/files/file.h"

#include <string>

inline constexpr RTErrorCode kErrorFileRewritten = 0x400A0017;
inline constexpr RTErrorCode kErrorFileMustBeCopied = 0x400A0018; // the drive can't seek in the file

// Whether another program has replaced an open file or changed its contents since it was opened for reading.
// Usually, a new date alone is not a change: the length and the parts that were already read are compared.
// Returns false for a deleted file, because it can still be read. Also returns false for files of other file
// systems than the default one, and while the contents are still being compared.
//
// Inside RTNoWaiting, this function also begins to copy the open file in the background, unless it is large.
// Later reads then use the copy, so that another program can't change what they return.
VELX_API RTBool RTFileHasChanged(RTFile* file);

// Returns the date of the file that is now at the path of `file`, in nanoseconds since 1970, or 0 if it is
// unknown.
VELX_API int64_t RTFileGetPresentDate(RTFile* file);

// Returns a path at which the latest version of an open file can be read. Usually, this is the path of the
// file itself.
//
// If the file is on the drive of another machine, this function first checks whether the file has changed
// (see RTFileHasChanged). If the new version was copied to this machine for the check, the function returns
// the path of the copy. While the check is still going on, it returns null.
VELX_API RTPathName RTFileAcquirePresentPathName(RTFile* file);

// Raises kErrorFileRewritten if another program has written into an open file, and has changed its length or
// a part that was already read. Later reads may return a mixture of both versions. Does nothing if reads use
// a copy of the file (see RTFileHasChanged).
VELX_TYPE void RTFileRequireIntact(RTFile* file);

// Sets the procedure that is called when a file that RTWatchOpenFiles watches may have changed. It is also
// called when a background copy that RTFileHasChanged has begun is complete. The procedure should call
// RTFileHasChanged, which then closes the original, so that only the copy is used. The procedure is called
// on another thread, without the core lock.
VELX_API void RTSetFileChangeProc(void (*changed)());

// Watches the files that are open for reading now, and stops watching all others. Call this function after
// RTSetFileChangeProc. Returns false if some changes will not be noticed, for example on the drive of another
// machine. In this case, call RTFileHasChanged from time to time.
VELX_API RTBool RTWatchOpenFiles();

// Returns the text that is shown to people for a platform path. Usually, this is the path of the host, such
// as "/home/me/a.pdf". But paths on drive C:, on drives that stand for network shares, and on missing drives
// are returned unchanged.
VELX_TYPE std::string RTShownPath(const char* platformPath);
