// Decides whether the desktop treats a file as a document, a program or a folder.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// The kind of a file. `None` means that there is no such file.
//
// A script is `Data`, because running it would mean passing it to a command shell. A program that is named
// like a document, such as INVOICE.PDF, is also `Data`. A file with any other name is a `Program` if it
// contains machine code and has the permission to execute. This permission alone proves nothing, because all
// files from archives and USB sticks can have it.
enum class FileKind { None, Data, Program, Folder };
VELX_TYPE FileKind KindOfFile(const std::string& path);
FileKind KindOnHost(const std::string& hostPath);

} // namespace platform
