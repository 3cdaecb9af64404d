// Reads a resource from the file of a module (a shared library) without loading the module. So no code in the
// file runs, and the file may come from anybody.
// Internal to platform/control.
#pragma once

#include <string>

namespace platform {

// Returns the contents of a resource. Returns an empty text if the file is not a module, if the resource is
// missing, or if it is longer than `most` bytes.
std::string ResourceInFile(const std::string& hostPath, int type, int identifier, size_t most);

} // namespace platform
