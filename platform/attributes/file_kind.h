// What a file is to the desktop: a document, a program or a folder.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// A script counts as data, because running it would mean passing it to a command shell. So does a program
// that is named like a document, such as INVOICE.PDF: archives and USB sticks let any file be executed. For
// all other names the file decides.
enum class FileKind { None, Data, Program, Folder };
VELX_TYPE FileKind KindOfFile(const std::string& path);
FileKind KindOnHost(const std::string& hostPath);

} // namespace platform
