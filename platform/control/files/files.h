// Opens, reads, writes and manages files by their drive paths. Functions that can fail return 0 or the host's
// errno.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The handle of an open file. 0 means that there is none.
using FileHandle = int32_t;

enum class Access {
    Read,   // reads; others may read and write the file
    Write,  // reads and writes an existing file; others may only read it
    Create, // like Write, but creates the file if it is missing; keeps the contents of an existing one
};

VELX_TYPE int OpenFile(std::string_view path, Access access, FileHandle* file);
// Calls `open` until no file server holds the file any longer, or until a time-out. `open` opens a file with
// O_NONBLOCK and returns 0 or errno.
//
// A file server on this machine, such as Samba, holds files that another computer has open. It usually frees
// such a file soon after the first attempt to open it. But if the other computer does not answer, all its
// files can remain held for up to a minute. So for some seconds after a time-out, OpenHeld does not wait for
// any held file, and returns EWOULDBLOCK at once.
VELX_TYPE int OpenHeld(const std::function<int()>& open);
VELX_TYPE int CloseFile(FileHandle file);
VELX_TYPE int ReadFile(FileHandle file, void* buffer, size_t count, size_t* done);
VELX_TYPE int WriteFile(FileHandle file, const void* buffer, size_t count, size_t* done);
VELX_TYPE int SeekFile(FileHandle file, int64_t position);
VELX_TYPE int TellFile(FileHandle file, int64_t* position);
VELX_TYPE int SetFileLength(FileHandle file, int64_t length); // cuts the file off or extends it
VELX_TYPE int FileLength(FileHandle file, int64_t* length);
// Waits until everything written to the file is on the disk.
VELX_TYPE int FlushFile(FileHandle file);

VELX_TYPE int RemoveFile(std::string_view path);
// Renames or moves a file. Returns EEXIST if another file has the new name, and EXDEV if the new folder is on
// another file system.
VELX_TYPE int RenameFile(std::string_view from, std::string_view to);
// Atomically replaces the file `target` by the file `finished`, which gets the permissions of the old file.
// After a power failure, either the old or the new file is there.
VELX_TYPE int ReplaceFile(std::string_view finished, std::string_view target);
// Like ReplaceFile, but does not wait for the disk, so the target may be empty after a power failure.
VELX_TYPE int ReplaceFileUnsynced(std::string_view finished, std::string_view target);
VELX_TYPE bool FileExists(std::string_view path);
// Creates or replaces the file `target` with the contents `bytes`. The new file has no name while it is being
// written, so nothing is left behind if the process is killed. If `syncs` is true, waits until the file is on
// the disk.
//
// Returns EOPNOTSUPP if the file system does not support files without a name. Also returns EOPNOTSUPP if
// drives or shares may have size limits, because a file without a name would evade them.
int ReplaceByUnnamedFile(std::string_view target, std::string_view bytes, bool syncs);
// Whether two drive paths lead to the same file on the host.
VELX_TYPE bool SameFile(std::string_view a, std::string_view b);

// Copies a regular file and its permissions, replaces an existing target, and waits until the copy is on the
// disk. The host paths must not lead to the same file, because its contents would be lost. Use this instead
// of std::filesystem::copy_file, which can report success although the disk was full.
VELX_TYPE int CopyHostFile(const std::string& from, const std::string& to);

// Creates an empty file that only this user can read, with a name that begins with `prefix`, and stores its
// drive path in `path`. If `folder` is empty, uses the folder for temporary files.
VELX_TYPE int MakeTemporaryFile(std::string_view folder, std::string_view prefix, std::string* path);

VELX_TYPE int FreeSpace(std::string_view path, uint64_t* bytes);

// Returns the names, without the folder, of the regular files that match a path with the wildcards * and ?.
// Case does not matter, and hidden files are left out.
VELX_TYPE std::vector<std::string> FindFiles(std::string_view pattern);

// Looks for the file `name` in `folders`, which are separated by semicolons. Returns the path of the first
// file found, or an empty text.
VELX_TYPE std::string SearchPath(std::string_view folders, std::string_view name);
// Returns the environment variable DPATH: the folders in which programs look for their data, separated by
// semicolons.
VELX_TYPE std::string DataPath();

} // namespace platform
