// Decides whether the desktop treats a file as a document, a program or a folder.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// The kind of a file. `None` means that there is no such file. A `Program` contains machine code, has the
// permission to execute, and is not named like a document, such as INVOICE.PDF. The permission alone proves
// nothing, because all files from archives and USB sticks can have it. Any other file is `Data`, even a
// script.
enum class FileKind { None, Data, Program, Folder };
VELX_TYPE FileKind KindOfFile(const std::string& path);
FileKind KindOnHost(const std::string& hostPath);

} // namespace platform
