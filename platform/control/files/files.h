// Files by drive path. Every function that can fail returns 0 or the host's errno.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// An open file; 0 is none.
using FileHandle = int32_t;

enum class Access {
    Read,   // others may read and write
    Write,  // an existing file, to read and write; others may only read
    Create, // the same, made when missing; its contents are kept
};

VELX_TYPE int OpenFile(std::string_view path, Access access, FileHandle* file);
// Calls `open`, which opens a file with O_NONBLOCK and returns 0 or errno, until nobody holds the file.
//
// A file server of this machine, such as Samba, holds files that another computer has open. The first attempt
// asks for the file, and a moment later it is free. If that computer does not answer, the server keeps all of
// its files for up to a minute. Then only the first of many is waited for.
VELX_TYPE int OpenHeld(const std::function<int()>& open);
VELX_TYPE int CloseFile(FileHandle file);
VELX_TYPE int ReadFile(FileHandle file, void* buffer, size_t count, size_t* done);
VELX_TYPE int WriteFile(FileHandle file, const void* buffer, size_t count, size_t* done);
VELX_TYPE int SeekFile(FileHandle file, int64_t position);
VELX_TYPE int TellFile(FileHandle file, int64_t* position);
VELX_TYPE int SetFileLength(FileHandle file, int64_t length); // exactly that length
VELX_TYPE int FileLength(FileHandle file, int64_t* length);
VELX_TYPE int FlushFile(FileHandle file); // to the disk

VELX_TYPE int RemoveFile(std::string_view path);
VELX_TYPE int RenameFile(std::string_view from, std::string_view to); // an existing target is refused
// Atomically replaces a file with a finished one, which gets the permissions of the old file.
VELX_TYPE int ReplaceFile(std::string_view finished, std::string_view target);
// The same without waiting for the disk: after a power failure the target may be empty.
VELX_TYPE int ReplaceFileUnsynced(std::string_view finished, std::string_view target);
VELX_TYPE bool FileExists(std::string_view path);
// Replaces a file by a new one of these bytes, or creates it. What is being written has no name until it is
// whole, so a kill leaves nothing. EOPNOTSUPP if the drive cannot do that.
int ReplaceByUnnamedFile(std::string_view target, std::string_view bytes, bool syncs);
VELX_TYPE bool SameFile(std::string_view a, std::string_view b); // the same file on the host

// Copies a plain file, with its permissions, to a new one or over an old one. The paths are the host's.
// std::filesystem::copy_file can return success for a copy that a full disk has cut off.
VELX_TYPE int CopyHostFile(const std::string& from, const std::string& to);

// Makes a new empty file that only this user can read, in a folder (empty: the folder for
// temporary files), and returns its path.
VELX_TYPE int MakeTemporaryFile(std::string_view folder, std::string_view prefix, std::string* path);

VELX_TYPE int FreeSpace(std::string_view path, uint64_t* bytes);

// The plain files that match a pattern with * and ?, without regard to case: names only.
VELX_TYPE std::vector<std::string> FindFiles(std::string_view pattern);

// The path of a file in the first of the folders, with semicolons between them, that has it; else empty.
VELX_TYPE std::string SearchPath(std::string_view folders, std::string_view name);
VELX_TYPE std::string DataPath(); // the folders of DPATH, where programs look for their data

} // namespace platform
