// Reads a resource from the file of a module (a shared library) without loading the module. So no code in the
// file runs, and the file may be untrusted.
// Internal to platform/control.
#pragma once

#include <string>

namespace platform {

// Returns the contents of a resource, or an empty text if the file is not a module, or the resource is
// missing or longer than `most` bytes.
std::string ResourceInFile(const std::string& hostPath, int type, int identifier, size_t most);

} // namespace platform
