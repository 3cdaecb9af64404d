// Making, listing, copying, moving and deleting files and folders, with their extended attributes.
// None of these follows a symbolic link inside a folder that it works on.
#pragma once

#include "platform/control/return_codes.h"

#include <string>
#include <vector>

enum : uint32_t { DCPY_EXISTING = 1 }; // a file may be written over

// A file, or a folder with all that is in it. ERROR_ACCESS_DENIED when the target exists or lies
// inside the source. A copy that fails leaves nothing of itself behind.
VELX_API APIRET DosCopy(const char* from, const char* to, uint32_t options);
VELX_API APIRET DosMove(const char* from, const char* to); // also between drives
VELX_API APIRET DosDelete(const char* file);
VELX_API APIRET DosCreateDir(const char* folder);
VELX_API APIRET DosDeleteDir(const char* folder); // an empty one

namespace platform {

VELX_TYPE APIRET DeleteTree(const std::string& path); // a file, or a folder with all that is in it

// Like FormatVolume of platform/control/files/volumes.h, but also deletes the attributes of the files.
VELX_TYPE APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label);

// A script counts as data, because running it would mean passing it to a command shell.
enum class FileKind { None, Data, Program, Folder };
VELX_TYPE FileKind KindOfFile(const std::string& path);

struct FolderEntry {
    std::string name;
    FileKind kind;
};
// Without the names that begin with a dot, which the host hides.
VELX_TYPE std::vector<FolderEntry> FolderEntries(const std::string& folder);

} // namespace platform
